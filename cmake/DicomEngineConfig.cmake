# find_package(DicomEngine) gives the library DicomEngine::platform, with the headers, and add_dicom_engine.

include(CMakeFindDependencyMacro)
find_dependency(Threads)
include(${CMAKE_CURRENT_LIST_DIR}/DicomEngineTargets.cmake)

# add_dicom_engine(PROGRAM): makes the program a host. The engine looks for its components and its dictionary beside
# the program, so each build copies them there, and the engine with them.
function(add_dicom_engine program)
  target_link_libraries(${program} PRIVATE DicomEngine::platform)
  # So that the program runs wherever it is shipped with those copies.
  set_property(TARGET ${program} APPEND PROPERTY BUILD_RPATH $ORIGIN)
  set_property(TARGET ${program} APPEND PROPERTY INSTALL_RPATH $ORIGIN)

  get_target_property(platform DicomEngine::platform LOCATION)
  cmake_path(GET platform PARENT_PATH folder)
  file(GLOB files ${folder}/*.so ${folder}/DICOM_STANDARD_DDE)
  # A project that builds a data broker of its own keeps that.
  set(broker ${folder}/DataBrokerProvider.so)
  list(REMOVE_ITEM files ${broker})
  add_custom_command(TARGET ${program} POST_BUILD VERBATIM COMMAND_EXPAND_LISTS
                     COMMAND ${CMAKE_COMMAND} -E copy_if_different ${files}
                             $<$<NOT:$<TARGET_EXISTS:DataBrokerProvider>>:${broker}> $<TARGET_FILE_DIR:${program}>)
endfunction()
