# Compiler settings that every target shares, as the interface target velmora_settings.
option(VELMORA_TESTS "Build the tests" OFF)
option(VELMORA_BENCH "Build the benchmarks" OFF)
set(VELMORA_SANITIZE "" CACHE STRING "Sanitizers to build with, as the compiler names them")

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_ENABLE_EXPORTS ON)  # call stacks have names
set(CMAKE_CXX_FLAGS_CHECK "-O1 -g1 -fno-omit-frame-pointer")

find_program(CCACHE ccache)
if(CCACHE)
  # Worktrees beside each other share one cache: paths are hashed relative to the folder above them.
  cmake_path(GET CMAKE_SOURCE_DIR PARENT_PATH above)
  set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_COMMAND} -E env CCACHE_BASEDIR=${above} CCACHE_NOHASHDIR=1 ${CCACHE})
endif()
find_program(LLD ld.lld)

add_library(velmora_settings INTERFACE)
target_include_directories(velmora_settings INTERFACE ${CMAKE_SOURCE_DIR}/src)
target_compile_definitions(velmora_settings INTERFACE GLM_FORCE_CTOR_INIT GLM_ENABLE_EXPERIMENTAL)
# Warnings are errors where we test, not where a stranger's compiler builds the game. g++ 12 at its highest level sees two
# that are not there: in counted pointers and in text that is put together.
target_compile_options(velmora_settings INTERFACE -Wall -Wextra -Wno-missing-field-initializers
  $<$<CONFIG:Check>:-Werror> $<$<CONFIG:Release>:-Wno-restrict> $<$<CONFIG:Release>:-Wno-use-after-free>)
if(LLD)
  add_link_options(-fuse-ld=lld)
endif()
if(CMAKE_CXX_COMPILER_ID STREQUAL "GNU")
  # It sets parts of functions apart that hardly ever run, some of them empty. In lld's table of places an empty one
  # hides the next one, and whatever is thrown there ends the program.
  add_compile_options($<$<CONFIG:Release>:-fno-reorder-blocks-and-partition>)
endif()
if(CMAKE_UNITY_BUILD AND CMAKE_CXX_COMPILER_ID STREQUAL "GNU")
  # It takes the private types of a joined file for those of a header.
  target_compile_options(velmora_settings INTERFACE -Wno-subobject-linkage)
endif()
if(VELMORA_SANITIZE)
  # The address sanitizer ends at null pointers, too; these two checks take two fifths of the build.
  add_compile_options(-fsanitize=${VELMORA_SANITIZE} -fno-sanitize=null,alignment -fno-sanitize-recover=all)
  add_link_options(-fsanitize=${VELMORA_SANITIZE})
endif()
