# What `cmake --install` lays out. The prefix may be moved afterwards.
#
#   lib/dicom-engine/        the engine and all that it looks for beside the program, and the viewer
#   bin/viewer               a link to the viewer
#   include/dicom-engine/    the headers of include/ and platform/
#   lib/cmake/DicomEngine/   the package

include(GNUInstallDirs)
set(engine_folder ${CMAKE_INSTALL_LIBDIR}/dicom-engine)
set(header_folder ${CMAKE_INSTALL_INCLUDEDIR}/dicom-engine)
set(package_folder ${CMAKE_INSTALL_LIBDIR}/cmake/DicomEngine)

get_target_property(installed_components components MANUALLY_ADDED_DEPENDENCIES)
install(TARGETS server viewer ${installed_components} DESTINATION ${engine_folder})
install(TARGETS platform EXPORT DicomEngine DESTINATION ${engine_folder} INCLUDES DESTINATION ${header_folder})
install(FILES data/DICOM_STANDARD_DDE DESTINATION ${engine_folder})

file(RELATIVE_PATH way_to_viewer ${CMAKE_INSTALL_FULL_BINDIR} ${CMAKE_INSTALL_FULL_LIBDIR}/dicom-engine/viewer)
file(CREATE_LINK ${way_to_viewer} ${PROJECT_BINARY_DIR}/viewer SYMBOLIC)
install(FILES ${PROJECT_BINARY_DIR}/viewer TYPE BIN)

install(DIRECTORY include platform DESTINATION ${header_folder} FILES_MATCHING PATTERN *.h PATTERN x11 EXCLUDE)

install(EXPORT DicomEngine NAMESPACE DicomEngine:: FILE DicomEngineTargets.cmake DESTINATION ${package_folder})
install(FILES cmake/DicomEngineConfig.cmake DESTINATION ${package_folder})
