# Beside the program's folder: the commands, and the entry in the desktop's menu, which needs to know where that is.
set(prefix "$ENV{DESTDIR}${CMAKE_INSTALL_PREFIX}")
file(MAKE_DIRECTORY ${prefix}/bin)
foreach(command ondalis kestrin)
  file(CREATE_LINK ../lib/ondalis/${command} ${prefix}/bin/${command} SYMBOLIC)
endforeach()
configure_file(${CMAKE_CURRENT_LIST_DIR}/ondalis.desktop.in ${prefix}/share/applications/ondalis.desktop @ONLY)
