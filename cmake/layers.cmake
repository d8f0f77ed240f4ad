# layer(TARGET FOLDER [SHARED] [USES library ...] [SOURCES generated ...] [EXCEPT file ...] [COMMON header ...])
#
# A library from every source below FOLDER, except those named. Its headers are included by the folder's name, as in
# "toolkit/async/task.h", and only by layers that use it: each layer's include path holds nothing
# but a link to its own folder. So an arrow that points upwards does not compile.
function(layer target folder)
  cmake_parse_arguments(layer "SHARED" "" "USES;SOURCES;EXCEPT;COMMON" ${ARGN})
  set(type STATIC)
  if(layer_SHARED)
    set(type SHARED)
  endif()
  cmake_path(ABSOLUTE_PATH folder NORMALIZE)
  cmake_path(GET folder FILENAME name)
  set(include ${PROJECT_BINARY_DIR}/include/${target})
  file(MAKE_DIRECTORY ${include})
  file(CREATE_LINK ${folder} ${include}/${name} SYMBOLIC)

  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${folder}/*.cpp ${folder}/*.c)
  list(TRANSFORM layer_EXCEPT PREPEND ${folder}/)
  list(REMOVE_ITEM sources ${layer_EXCEPT})
  if(sources OR layer_SOURCES)
    add_library(${target} ${type} ${sources} ${layer_SOURCES})
    target_include_directories(${target} PUBLIC ${include})
    target_link_libraries(${target} PUBLIC ${layer_USES})
    warnings(${target})
    precompile(${target} ${layer_COMMON})
  else() # headers only, or nothing yet
    add_library(${target} INTERFACE)
    target_include_directories(${target} INTERFACE ${include})
    target_link_libraries(${target} INTERFACE ${layer_USES})
  endif()
endfunction()

# What most C++ files of a target include, compiled once. Changing one of these headers rebuilds them all, so name
# only what seldom changes. Never the texts: a new one would not be seen (tables.py tells why).
function(precompile target)
  foreach(header ${ARGN})
    target_precompile_headers(${target} PRIVATE $<$<COMPILE_LANGUAGE:CXX>:<${header}$<ANGLE-R>>)
  endforeach()
endfunction()

# A switch without `default` lists every value, so a new one doesn't compile until each switch knows it.
function(warnings target)
  target_compile_options(${target} PRIVATE $<$<COMPILE_LANGUAGE:CXX>:-Wall -Wextra -Wshadow -Werror=switch
    -Wno-missing-field-initializers -Wno-missing-designated-field-initializers>)
endfunction()
