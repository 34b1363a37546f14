# One library for each folder, and one test program for the *_test.cpp files that stand beside the code.

# Sets `sources` and `tests` to the files of a folder and its subfolders.
macro(list_folder folder)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${folder}/*.cpp)
  set(tests ${sources})
  list(FILTER sources EXCLUDE REGEX "_test\\.cpp$")
  list(FILTER tests INCLUDE REGEX "_test\\.cpp$")
endmacro()

# add_room(NAME FOLDER [SHARED] [ROOM...]): the folder's library, linked to the rooms that it may use.
function(add_room name folder)
  cmake_parse_arguments(room SHARED "" "" ${ARGN})
  list_folder(${folder})
  if(room_SHARED)
    add_library(${name} SHARED ${sources})
  else()
    add_library(${name} STATIC ${sources})
  endif()
  target_include_directories(${name} PUBLIC "$<BUILD_INTERFACE:${PROJECT_SOURCE_DIR};${PROJECT_SOURCE_DIR}/src>")
  target_link_libraries(${name} PUBLIC ${room_UNPARSED_ARGUMENTS} Threads::Threads ${CMAKE_DL_LIBS})
  add_test_program(${name}_test "${tests}" ${name})
endfunction()

# add_component(NAME FOLDER [LIBRARY...]): a sibling component, a shared library that is loaded by its name.
function(add_component name folder)
  list_folder(${folder})
  add_library(${name} SHARED ${sources})
  set_target_properties(${name} PROPERTIES PREFIX "" CXX_VISIBILITY_PRESET hidden)
  target_link_libraries(${name} PRIVATE platform ${ARGN})
  target_link_options(${name} PRIVATE -Wl,--exclude-libs,ALL)
  add_dependencies(components ${name})
  add_test_program(${name}_test "${tests}" platform)
endfunction()

# add_program(NAME SOURCES [LIBRARY...]): a program that finds the components beside it.
add_custom_target(components)
function(add_program name sources)
  add_executable(${name} ${sources})
  target_link_libraries(${name} PRIVATE ${ARGN})
  add_dependencies(${name} components)
endfunction()

# add_test_program(NAME SOURCES [LIBRARY...]): a GoogleTest program that CTest runs; nothing without sources.
function(add_test_program name sources)
  if(NOT TEST_PROGRAMS OR NOT sources)
    return()
  endif()
  add_program(${name} "${sources}" ${ARGN} GTest::gmock GTest::gtest_main)
  add_test(NAME ${name} COMMAND ${name})
  set_tests_properties(${name} PROPERTIES TIMEOUT 1200)
endfunction()
