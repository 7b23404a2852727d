# The sources of this folder and those below, without `main.cc`, as the library NAME, and the files
# `*_test.cc` beside them as the program NAME_test. New files need not be named anywhere.
function(add_package name)
  cmake_parse_arguments(PARSE_ARGV 1 package "" "" LIBRARIES)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS *.cc)
  list(FILTER sources EXCLUDE REGEX "/main\\.cc$")
  set(tests ${sources})
  list(FILTER sources EXCLUDE REGEX "_test\\.cc$")
  list(FILTER tests INCLUDE REGEX "_test\\.cc$")

  add_library(${name} STATIC ${sources})
  target_link_libraries(${name} PUBLIC ${package_LIBRARIES})
  if(tests)
    add_executable(${name}_test ${tests})
    target_link_libraries(${name}_test PRIVATE ${name} test_machine GTest::gtest_main)
    add_test(NAME ${name}_test COMMAND ${name}_test)
  endif()
endfunction()

# The same, and with `main.cc` the finished program, which the tests may start.
function(add_program name)
  add_package(${name}_code ${ARGN})
  add_executable(${name} main.cc)
  target_link_libraries(${name} PRIVATE ${name}_code)
  set_target_properties(${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${DIST_DIRECTORY})
  if(TARGET ${name}_code_test)
    add_dependencies(${name}_code_test ${name})
  endif()
endfunction()
