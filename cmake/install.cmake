# An installed client: everything in one folder, the program in the path, and what the desktop knows of it.
set(folder lib/qarn-meeting)
install(TARGETS web_video_sound LIBRARY DESTINATION ${folder}/web_video)
install(TARGETS clienthost clientcore toolkit media web_video_player RUNTIME DESTINATION ${folder} LIBRARY DESTINATION ${folder})
install(FILES ${PROJECT_BINARY_DIR}/lib/liblivekit_ffi.so ${PROJECT_BINARY_DIR}/lib/libtensorflowlite_c.so
        DESTINATION ${folder})
install(FILES ${window_icon} DESTINATION ${folder}/data)
install(DIRECTORY ${assets} DESTINATION ${folder}/data/assets)
install(FILES app/assets/README.md DESTINATION share/doc/qarn-meeting)
install(DIRECTORY app/assets/licences DESTINATION share/doc/qarn-meeting)

file(CREATE_LINK ../${folder}/clienthost ${PROJECT_BINARY_DIR}/qarn-meeting SYMBOLIC)
install(FILES ${PROJECT_BINARY_DIR}/qarn-meeting DESTINATION bin)
install(FILES host/com.qarn.meeting.desktop DESTINATION share/applications)
install(FILES app/assets/brand/app_icon.svg DESTINATION share/icons/hicolor/scalable/apps RENAME com.qarn.meeting.svg)

# Desktops read these lists. Whoever builds a package (DESTDIR) leaves them to the package manager.
install(CODE [[
  if(NOT DEFINED ENV{DESTDIR})
    execute_process(COMMAND update-desktop-database -q ${CMAKE_INSTALL_PREFIX}/share/applications ERROR_QUIET)
    execute_process(COMMAND gtk-update-icon-cache -q -t -f ${CMAKE_INSTALL_PREFIX}/share/icons/hicolor ERROR_QUIET)
  endif()]])
