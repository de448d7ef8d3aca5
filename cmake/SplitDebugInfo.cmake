# Moves the debug information of the installed LIBRARY into the folder .debug beside it, where debuggers look for it.

cmake_path(ABSOLUTE_PATH LIBRARY BASE_DIRECTORY ${CMAKE_INSTALL_PREFIX} OUTPUT_VARIABLE library)
cmake_path(GET library PARENT_PATH folder)
cmake_path(GET library FILENAME name)
set(library $ENV{DESTDIR}${library})
set(debugInfo $ENV{DESTDIR}${folder}/.debug/${name}.debug)

file(MAKE_DIRECTORY $ENV{DESTDIR}${folder}/.debug)
execute_process(COMMAND ${OBJCOPY} --only-keep-debug --compress-debug-sections ${library} ${debugInfo}
  COMMAND_ERROR_IS_FATAL ANY)
execute_process(COMMAND ${OBJCOPY} --strip-unneeded --remove-section=.gnu_debuglink --add-gnu-debuglink=${debugInfo}
  ${library} COMMAND_ERROR_IS_FATAL ANY)
