# How rooms, deliverables, tests and benchmarks are declared. A folder's CMakeLists.txt is usually one or two lines.

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_CXX_VISIBILITY_PRESET hidden)
set(CMAKE_C_VISIBILITY_PRESET hidden)
set(CMAKE_VISIBILITY_INLINES_HIDDEN ON)
set(CMAKE_POSITION_INDEPENDENT_CODE ON)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin)
set(CMAKE_LIBRARY_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin)

option(BENCHWISE_SANITIZE "Build with AddressSanitizer and UndefinedBehaviorSanitizer" OFF)
if(NOT CMAKE_BUILD_TYPE)
  set(CMAKE_BUILD_TYPE Release)
endif()

# All work trees and a clean clone share one cache: paths are taken relative to the source folder. With a blank in it
# they aren't, and what is cached then would have other trees look for files of this one.
find_program(CCACHE ccache)
if(CCACHE AND NOT CMAKE_SOURCE_DIR MATCHES " ")
  set(CMAKE_CXX_COMPILER_LAUNCHER
      ${CMAKE_COMMAND} -E env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1 ${CCACHE})
  set(CMAKE_C_COMPILER_LAUNCHER ${CMAKE_CXX_COMPILER_LAUNCHER})
endif()

# -Wno-restrict: g++ 12 sees overlaps in joined texts that aren't there (its bug 105651). Window styles come from
# several enumerations and are combined freely.
add_compile_options(-Wall -Wextra -Werror -Wno-unused-parameter -Wno-missing-field-initializers
                    -Wno-restrict -Wno-deprecated-enum-enum-conversion)
if(BENCHWISE_SANITIZE)
  # Interfaces have no virtual destructor and their type information is hidden in each library: no vptr check.
  add_compile_options(-O1 -g1 -fsanitize=address,undefined -fno-sanitize=vptr -fno-sanitize-recover=undefined
                      -fno-omit-frame-pointer)
  add_link_options(-fsanitize=address,undefined)
else()
  # False alarms of g++ 12's optimizer on std::optional and on copies of small vectors.
  add_compile_options(-Wno-maybe-uninitialized -Wno-array-bounds -Wno-stringop-overflow -Wno-stringop-overread)

  # Most of what small files compile is the standard library: eight at once take less than half of the time. With
  # the sanitizers each file is compiled by itself, which shows missing includes.
  set(CMAKE_UNITY_BUILD ON)
  set(CMAKE_UNITY_BUILD_BATCH_SIZE 8)
  add_compile_options(-Wno-subobject-linkage)
endif()
include_directories(${CMAKE_SOURCE_DIR} ${CMAKE_SOURCE_DIR}/platform ${CMAKE_SOURCE_DIR}/src
                    ${CMAKE_SOURCE_DIR}/partners)

# benchwise_room(<name> [CLASSES] [LINK libraries...] [ALONE folders...]): a room of platform/, one shared library of
# the folder's sources. Sources in sub-folders take part, except those in tests/, testing/ and frame/. CLASSES: it
# offers classes through the registry, by a table as in com/module.h. ALONE: folders whose files use equal names for
# their own things, so that they can't be compiled together.
function(benchwise_room name)
  cmake_parse_arguments(arg "CLASSES" "" "LINK;ALONE" ${ARGN})
  benchwise_sources(sources ${arg_ALONE})
  add_library(${name} SHARED ${sources})
  set_target_properties(${name} PROPERTIES OUTPUT_NAME benchwise_${name})
  target_link_libraries(${name} PUBLIC ${arg_LINK} ${CMAKE_DL_LIBS})
  if(arg_CLASSES)
    benchwise_offer_classes(${name})
  endif()
endfunction()

# benchwise_server(<Name> [LINK libraries...] [ALONE folders...]): a deliverable, the library <Name> of the folder's
# sources, loaded by class id. <name>.rc beside them holds its resources, <name>.<language>.rc the same in another
# language. Tests of its plain code link <Name>_objects, the same sources without the entry points.
function(benchwise_server name)
  cmake_parse_arguments(arg "" "" "LINK;ALONE" ${ARGN})
  benchwise_sources(sources ${arg_ALONE})
  add_library(${name}_objects OBJECT ${sources})
  target_link_libraries(${name}_objects PUBLIC ${arg_LINK} com)
  add_library(${name} SHARED)
  set_target_properties(${name} PROPERTIES PREFIX "")
  target_link_libraries(${name} PRIVATE ${name}_objects)
  benchwise_offer_classes(${name})
  benchwise_version(${name})
  string(TOLOWER ${name} file)
  if(EXISTS ${CMAKE_CURRENT_SOURCE_DIR}/${file}.rc)
    benchwise_resources(${name}_objects ${file}.rc)
  endif()
  file(GLOB translation CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/${file}.*.rc)
  if(translation)
    benchwise_translation(${name} ${translation})
  endif()
endfunction()

# benchwise_exports(<target> <file>): the library offers only what a linker's version script names, which keeps out
# what the standard library's templates add.
function(benchwise_exports target file)
  get_filename_component(script ${file} ABSOLUTE)
  target_link_options(${target} PRIVATE LINKER:--version-script=${script})
  set_property(TARGET ${target} APPEND PROPERTY LINK_DEPENDS ${script})
endfunction()

# Writes what a library tells about itself, <target>.version beside it (src/sysbits/version_info.h reads it).
function(benchwise_version target)
  file(CONFIGURE OUTPUT ${CMAKE_LIBRARY_OUTPUT_DIRECTORY}/${target}.version @ONLY CONTENT
"CompanyName=Vosk
FileDescription=Vosk Benchwise @target@
FileVersion=8.3.0.800
InternalName=@target@
OriginalFilename=@target@@CMAKE_SHARED_LIBRARY_SUFFIX@
ProductName=Benchwise
ProductVersion=8.3.0.800
")
endfunction()

# Gives a library the entry points of a component server and registers it in the build's registry when it was built.
function(benchwise_offer_classes target)
  set_property(GLOBAL APPEND PROPERTY BENCHWISE_SERVERS ${target})
  target_sources(${target} PRIVATE ${CMAKE_SOURCE_DIR}/platform/com/frame/entry_points.cpp)
  add_custom_command(TARGET ${target} POST_BUILD VERBATIM
    COMMAND ${CMAKE_COMMAND} -E env BENCHWISE_REGISTRY=${CMAKE_BINARY_DIR}/registry
            ASAN_OPTIONS=detect_leaks=0  # its end of the process fails now and then on a busy machine
            $<TARGET_FILE:register> $<TARGET_FILE:${target}>)
endfunction()

# What a workspace with surveys needs, for SERVERS below.
set(SURVEY_DATABASE Kitbench Markwork SurveyEngine Fieldstore Unitbase Hubkit geodb geometry)

# benchwise_test(<name> [LINK libraries...] [SERVERS targets...]): the GoogleTest binary of the folder's tests/, each
# case a process with a registry of its own (com/testing/host.h). SERVERS are what it creates objects of, also through
# other servers: ./test <name> builds no more. With create_server_workspace among them, a macro says where that is.
function(benchwise_test name)
  cmake_parse_arguments(arg "" "" "LINK;SERVERS" ${ARGN})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/tests/*.cpp)
  if(NOT sources)
    return()
  endif()
  find_package(GTest REQUIRED)
  include(GoogleTest)
  add_executable(${name}_tests ${sources})
  set_target_properties(${name}_tests PROPERTIES UNITY_BUILD OFF)
  target_link_libraries(${name}_tests PRIVATE ${arg_LINK} GTest::gtest_main)
  if(NOT name STREQUAL os)
    target_link_libraries(${name}_tests PRIVATE com_testing)
  endif()
  if(arg_SERVERS)
    add_dependencies(${name}_tests ${arg_SERVERS})
  endif()
  if("create_server_workspace" IN_LIST arg_SERVERS)
    target_compile_definitions(${name}_tests
                               PRIVATE CREATE_SERVER_WORKSPACE="$<TARGET_FILE:create_server_workspace>")
  endif()
  if(BENCHWISE_SANITIZE)
    # Half of the build's time went into the tests' own sources; the product keeps both sanitizers.
    target_compile_options(${name}_tests PRIVATE -O0 -fno-sanitize=undefined)
  endif()
  target_compile_definitions(${name}_tests PRIVATE TEST_DATA="${CMAKE_CURRENT_SOURCE_DIR}/tests/data")
  gtest_discover_tests(${name}_tests TEST_PREFIX ${name}. DISCOVERY_MODE PRE_TEST
                       PROPERTIES TIMEOUT 300 LABELS ${name})
endfunction()

# benchwise_bench(<source> [LINK libraries...]): a program of bench/.
function(benchwise_bench source)
  cmake_parse_arguments(arg "" "" "LINK" ${ARGN})
  get_filename_component(name ${source} NAME_WE)
  add_executable(bench_${name} ${source})
  set_target_properties(bench_${name} PROPERTIES UNITY_BUILD OFF)
  target_link_libraries(bench_${name} PRIVATE ${arg_LINK})
endfunction()

# benchwise_resources(<target> <file.rc>): strings, dialogs, menus, pictures and data that the target finds through
# os::ModuleResources(). Headers are looked for beside the file, then in the
# project's folder, platform/ and src/.
function(benchwise_resources target file)
  benchwise_resource_block(${target} ${file} benchwise_resource_block hidden)
endfunction()

# benchwise_translation(<target> <file.rc> [<language>]): the same resources in another language, the library
# Res<Target> beside it. With a language ("de") it serves its speakers only, and there may be one for each: the
# library Res<Target>.<language>.
function(benchwise_translation target file)
  set(library ${target}_translation)
  set(suffix "")
  if(ARGC GREATER 2)
    set(library ${target}_translation_${ARGV2})
    set(suffix ".${ARGV2}")
  endif()
  add_library(${library} MODULE)
  set_target_properties(${library} PROPERTIES PREFIX ""
                        OUTPUT_NAME Res$<TARGET_FILE_BASE_NAME:${target}>${suffix}
                        LIBRARY_OUTPUT_DIRECTORY $<TARGET_FILE_DIR:${target}>)
  benchwise_resource_block(${library} ${file} benchwise_translation_block protected)
endfunction()

function(benchwise_resource_block target file symbol visibility)
  get_filename_component(source ${file} ABSOLUTE)
  set(block ${CMAKE_CURRENT_BINARY_DIR}/${target}.resources)
  add_custom_command(OUTPUT ${block}
    COMMAND rescomp ${source} ${block} -d ${block}.d
            -I ${CMAKE_SOURCE_DIR} -I ${CMAKE_SOURCE_DIR}/platform -I ${CMAKE_SOURCE_DIR}/src
    DEPENDS rescomp ${source} DEPFILE ${block}.d COMMENT "Resources of ${target}" VERBATIM)
  set(unit ${CMAKE_CURRENT_BINARY_DIR}/${target}_resources.cpp)
  file(CONFIGURE OUTPUT ${unit} @ONLY CONTENT [[
asm(R"(
  .section .rodata
  .balign 16
  .globl @symbol@
  .@visibility@ @symbol@
  .type @symbol@, @object
@symbol@:
  .incbin "@block@"
  .size @symbol@, . - @symbol@
  .previous
)");
]])
  set_source_files_properties(${unit} PROPERTIES OBJECT_DEPENDS ${block} SKIP_UNITY_BUILD_INCLUSION ON)
  target_sources(${target} PRIVATE ${unit})
endfunction()

function(benchwise_sources out)
  file(GLOB_RECURSE found CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/*.cpp)
  list(FILTER found EXCLUDE REGEX "/(tests|testing|frame)/")
  foreach(folder IN LISTS ARGN)
    file(GLOB alone CONFIGURE_DEPENDS ${folder}/*.cpp)
    set_source_files_properties(${alone} PROPERTIES SKIP_UNITY_BUILD_INCLUSION ON)
  endforeach()
  set(${out} ${found} PARENT_SCOPE)
endfunction()
