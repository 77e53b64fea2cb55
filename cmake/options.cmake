set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_POSITION_INDEPENDENT_CODE ON)
# Scripts reach native modules by symbol, so the programs export theirs.
set(CMAKE_ENABLE_EXPORTS ON)

set(TARN_SANITIZE "" CACHE STRING "Sanitizers to build with, such as address,undefined or thread")
option(TARN_FUZZ "Build the fuzz targets as fuzzers (needs clang)" OFF)

# Paths below the source folder count as relative, so all clones and worktrees share one compiler cache.
find_program(CCACHE_PROGRAM ccache)
if(CCACHE_PROGRAM)
  set(CMAKE_CXX_COMPILER_LAUNCHER env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1
      CCACHE_SLOPPINESS=pch_defines,time_macros CCACHE_PCH_EXTSUM=1 ${CCACHE_PROGRAM})
endif()
# An object from the cache would otherwise name the sources of the clone that compiled it first.
add_compile_options(-ffile-prefix-map=${CMAKE_SOURCE_DIR}/= -ffile-prefix-map=../../=
                    -ffile-prefix-map=${CMAKE_BINARY_DIR}=.)

find_program(MOLD_PROGRAM mold)
if(MOLD_PROGRAM)
  add_link_options(-fuse-ld=mold)
  set(CMAKE_CXX_ARCHIVE_FINISH "")  # it needs no index
endif()
# Thin archives point at their objects instead of copying them.
set(CMAKE_CXX_ARCHIVE_CREATE "<CMAKE_AR> qcST <TARGET> <OBJECTS>")
set(CMAKE_CXX_ARCHIVE_APPEND "<CMAKE_AR> qST <TARGET> <OBJECTS>")

add_compile_options(-Wall -Wextra -Wsuggest-override -Wno-unused-parameter -Wno-missing-field-initializers
                    -fno-strict-aliasing)
if(TARN_SANITIZE)
  add_compile_options(-fsanitize=${TARN_SANITIZE} -fno-omit-frame-pointer -fno-sanitize-recover=undefined)
  add_link_options(-fsanitize=${TARN_SANITIZE})
endif()
if(TARN_FUZZ)
  add_compile_options(-fsanitize=fuzzer-no-link)
endif()

# Gives all sources of a target the usual standard headers and any others named, compiled once. GCC never writes
# the same precompiled header twice, so a .sum file tells the cache what went into it. Clang's would only serve
# the clone that made it, so there the headers are just included.
function(precompile target)
  set(header ${CMAKE_SOURCE_DIR}/src/engine/precompiled.h)
  if(CMAKE_CXX_COMPILER_ID STREQUAL "GNU")
    target_precompile_headers(${target} PRIVATE ${header} ${ARGN})
    set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${header})
    file(SHA1 ${header} sum)
    file(CONFIGURE OUTPUT CMakeFiles/${target}.dir/cmake_pch.hxx.gch.sum
         CONTENT "${sum} ${ARGN} ${CMAKE_CXX_COMPILER_VERSION}")
  else()
    target_compile_options(${target} PRIVATE "SHELL:-include engine/precompiled.h")
  endif()
endfunction()
