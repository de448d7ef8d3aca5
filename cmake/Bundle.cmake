# Most of the time of compiling goes into headers, so the files of a folder are compiled a dozen at a time. The names that
# a file keeps to itself must therefore differ from those of its neighbours.
#
# CMake's own unity builds name their files by absolute paths, which a compiler cache can't share between clones.

# Puts files that include those of a list in their place.
function(bundle_sources list)
  if(NOT CORVANE_BUNDLE)
    return()
  endif()
  set(names)
  foreach(source IN LISTS ${list})
    file(RELATIVE_PATH path ${PROJECT_SOURCE_DIR} ${source})
    get_filename_component(folder ${path} DIRECTORY)
    string(REPLACE "/" "_" folder ${folder})
    list(LENGTH seen_${folder} count)
    list(APPEND seen_${folder} ${path})
    math(EXPR index "${count} / 12")
    list(APPEND names ${folder}_${index})
    string(APPEND text_${folder}_${index} "#include \"${path}\"\n")
  endforeach()
  list(REMOVE_DUPLICATES names)
  foreach(name IN LISTS names)
    file(CONFIGURE OUTPUT ${PROJECT_BINARY_DIR}/bundles/${name}.cpp CONTENT "${text_${name}}")
  endforeach()
  list(TRANSFORM names REPLACE ".+" "${PROJECT_BINARY_DIR}/bundles/\\0.cpp" OUTPUT_VARIABLE bundles)
  set(${list} ${bundles} PARENT_SCOPE)
endfunction()
