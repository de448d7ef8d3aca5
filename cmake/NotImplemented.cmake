# Writes a body for each function that the public header declares and nobody has built yet: it reports "This function
# is not implemented!" and fails in the way of its kind.
#
#   cmake -D HEADER=include/corvane.h -D LIST=pdf/interface/not_implemented.txt -D OUTPUT=... -P NotImplemented.cmake

file(READ ${HEADER} text)
string(REGEX REPLACE "[ \n]+" " " text "${text}")
string(REPLACE ";" "@" text "${text}")
string(REGEX MATCHALL "CORVANE_API [^@]*\\)@" declarations "${text}")
foreach(declaration IN LISTS declarations)
  string(REGEX MATCH "^CORVANE_API ([^(]*[ *])([A-Za-z0-9_]+)\\((.*)\\)@$" matched "${declaration}")
  set(result_${CMAKE_MATCH_2} "${CMAKE_MATCH_1}")
  set(arguments_${CMAKE_MATCH_2} "${CMAKE_MATCH_3}")
endforeach()

set(bodies "#include \"pdf/interface/guard.h\"\n\n#pragma GCC diagnostic ignored \"-Wunused-parameter\"\n")
file(STRINGS ${LIST} lines REGEX "^[^#]")
foreach(line IN LISTS lines)
  string(REGEX MATCH "^([A-Za-z0-9_]+)( value)?$" matched "${line}")
  set(name ${CMAKE_MATCH_1})
  set(answersValue ${CMAKE_MATCH_2})
  if(NOT DEFINED result_${name})
    message(FATAL_ERROR "${LIST}: ${HEADER} doesn't declare \"${line}\"")
  endif()
  set(result "${result_${name}}")

  # Errors are reported under the name without the family and the form of its text.
  string(REGEX REPLACE "^(pdf|ras|tbl)(.*[^AW])[AW]?$" "\\2" method ${name})
  set(report "")
  if(arguments_${name} MATCHES "^IPDF\\* pdf")
    set(report "Corvane::NotImplemented(pdf, \"${method}\")")
  endif()
  if(result MATCHES "\\*")
    set(body "${report}; return nullptr;")
  elseif(NOT report OR NOT answersValue)
    set(body "${report}; return ${result}();")
  else()
    set(body "return ${report};")
  endif()
  string(APPEND bodies "${result}${name}(${arguments_${name}}) { ${body} }\n")
endforeach()
file(WRITE ${OUTPUT} "${bodies}")
