# How every folder builds. A folder holds a CMakeLists.txt of one call:
#   riro_library(engine_text [DEPENDS folder_library...] [PACKAGES system_library...] [GENERATED_BY program]
#                [OPTIONS option_of_the_compiler...])
#   riro_program(room_server DEPENDS ...)
#   riro_tests(engine_text_tests [SEPARATE] DEPENDS ...)
#   riro_pictures(pictures)
#   riro_bundles(streaming_assets pictures)
#   riro_sounds(sounds)
#   riro_checked_content(checked_content pictures)
# and takes all of the folder's own sources: *Tests.cpp are tests, *Bench.cpp join the one benchmark program. Tests that
# take long are SEPARATE: ctest runs them side by side.

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin)

set(RIRO_SANITISE "" CACHE STRING "Sanitisers to build with, as -fsanitize takes them")
set(RIRO_STRICTNESS "" CACHE STRING "Further options on warnings")
option(RIRO_TESTS "Whether all that is built includes the tests and benchmarks" ON)

find_program(RIRO_CCACHE ccache)
if(RIRO_CCACHE)
    set(CMAKE_CXX_COMPILER_LAUNCHER
        env CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime
        CCACHE_DEPEND=1 CCACHE_INODECACHE=1 # Neither runs the preprocessor nor reads each header anew.
        # Checkouts in other folders share what is built.
        CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1 ${RIRO_CCACHE})
endif()
find_program(RIRO_MOLD mold)
if(RIRO_MOLD)
    add_link_options(-fuse-ld=mold)
endif()

# -fno-pch-timestamp: ccache finds what was built with a header that is the same, but newer.
# -ffp-contract=off: every machine of a match has to compute the same bits.
add_compile_options(
    -Wall -Wextra -Wpedantic -Wshadow -Wnon-virtual-dtor -Woverloaded-virtual ${RIRO_STRICTNESS}
    -ffp-contract=off -Xclang -fno-pch-timestamp)
if(RIRO_SANITISE)
    add_compile_options(-fsanitize=${RIRO_SANITISE} -fno-sanitize-recover=all -fno-omit-frame-pointer)
    # Half the size of what is linked are relocations and debug information.
    add_link_options(-fsanitize=${RIRO_SANITISE} -no-pie -Wl,--compress-debug-sections=zlib)
    set(RIRO_TEST_OPTIONS -O0) # Test files take longer to compile than to run; what they test is optimised.
endif()
set(RIRO_TEST_FAULTS "WARNING:.ThreadSanitizer") # Also where a server that a test has started says so.
if(RIRO_SANITISE STREQUAL "thread")
    add_library(uninstrumented_libraries OBJECT cmake/UninstrumentedLibraries.cpp)
    link_libraries($<$<STREQUAL:$<TARGET_PROPERTY:TYPE>,EXECUTABLE>:uninstrumented_libraries>)
endif()

find_package(Threads REQUIRED)
find_package(GTest REQUIRED)
find_package(benchmark REQUIRED)
include(GoogleTest)

# Compiles a system header once, for all targets that name it in riro_settings. It is compiled in the root folder, so
# that no path of this checkout gets into the result, and ccache finds what other checkouts have built with it.
function(riro_precompiled name folder header)
    string(TOUPPER "${CMAKE_BUILD_TYPE}" type)
    separate_arguments(flags NATIVE_COMMAND "${CMAKE_CXX_FLAGS} ${CMAKE_CXX_FLAGS_${type}} -std=c++${CMAKE_CXX_STANDARD}")
    get_directory_property(options COMPILE_OPTIONS)
    find_file(${name}_header ${header} PATHS ${folder} REQUIRED NO_DEFAULT_PATH)
    set(output ${CMAKE_BINARY_DIR}/${name}.pch)
    add_custom_command(
        OUTPUT ${output}
        COMMAND ${CMAKE_COMMAND} -E chdir / ${CMAKE_CXX_COMPILER} ${flags} ${options} ${ARGN}
                -fpch-instantiate-templates -x c++-header ${${name}_header} -o ${output}
        DEPENDS ${${name}_header}
        VERBATIM)
    add_custom_target(${name} DEPENDS ${output})
endfunction()
set(system_headers ${CMAKE_CXX_IMPLICIT_INCLUDE_DIRECTORIES})
riro_precompiled(riro_standard "${system_headers}" bits/stdc++.h)
riro_precompiled(riro_standard_tests "${system_headers}" gmock/gmock.h -include bits/stdc++.h -DGTEST_HAS_PTHREAD=1 ${RIRO_TEST_OPTIONS})

# The sources in this folder and below it, but for folders that build something of their own.
function(riro_sources result)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${ARGN})
    file(GLOB_RECURSE inner CONFIGURE_DEPENDS CMakeLists.txt)
    list(REMOVE_ITEM inner ${CMAKE_CURRENT_SOURCE_DIR}/CMakeLists.txt)
    foreach(file IN LISTS inner)
        cmake_path(GET file PARENT_PATH folder)
        list(FILTER sources EXCLUDE REGEX "^${folder}/")
    endforeach()
    set(${result} ${sources} PARENT_SCOPE)
endfunction()

function(riro_settings target standard)
    target_include_directories(${target} PUBLIC ${PROJECT_SOURCE_DIR})
    target_compile_options(${target} PRIVATE -include-pch ${CMAKE_BINARY_DIR}/${standard}.pch)
    add_dependencies(${target} ${standard})
endfunction()

# Libraries are linked whole, since types register themselves by name and nothing else may refer to them.
function(riro_link target scope)
    foreach(library IN LISTS ARGN)
        target_link_libraries(${target} ${scope} $<LINK_LIBRARY:WHOLE_ARCHIVE,${library}>)
    endforeach()
endfunction()

# A program that generates writes one more source, whose path it is given.
function(riro_library name)
    cmake_parse_arguments(arg "" "GENERATED_BY" "DEPENDS;PACKAGES;OPTIONS" ${ARGN})
    riro_sources(sources *.cpp)
    if(arg_GENERATED_BY)
        set(generated ${CMAKE_CURRENT_BINARY_DIR}/Generated.cpp)
        add_custom_command(
            OUTPUT ${generated}
            COMMAND ${arg_GENERATED_BY} ${generated}
            DEPENDS ${arg_GENERATED_BY}
            VERBATIM)
        list(APPEND sources ${generated})
    endif()
    if(NOT sources) # A library of headers.
        file(WRITE ${CMAKE_CURRENT_BINARY_DIR}/Empty.cpp "")
        set(sources ${CMAKE_CURRENT_BINARY_DIR}/Empty.cpp)
    endif()
    add_library(${name} STATIC ${sources})
    riro_settings(${name} riro_standard)
    target_compile_options(${name} PRIVATE ${arg_OPTIONS})
    riro_link(${name} PUBLIC ${arg_DEPENDS})
    target_link_libraries(${name} PUBLIC Threads::Threads ${arg_PACKAGES})
endfunction()

function(riro_program name)
    cmake_parse_arguments(arg "" "" "DEPENDS;PACKAGES" ${ARGN})
    riro_sources(sources *.cpp)
    add_executable(${name} ${sources})
    riro_settings(${name} riro_standard)
    riro_link(${name} PRIVATE ${arg_DEPENDS})
    target_link_libraries(${name} PRIVATE Threads::Threads ${arg_PACKAGES})
endfunction()

function(riro_tests name)
    cmake_parse_arguments(arg "SEPARATE" "" "DEPENDS;PACKAGES" ${ARGN})
    riro_sources(sources *.cpp)
    riro_sources(benches *Bench.cpp)
    list(REMOVE_ITEM sources ${benches})
    if(sources)
        add_executable(${name} ${sources} ${PROJECT_SOURCE_DIR}/tests/OwnFolder.cpp)
        riro_settings(${name} riro_standard_tests)
        target_compile_options(${name} PRIVATE ${RIRO_TEST_OPTIONS})
        riro_link(${name} PRIVATE ${arg_DEPENDS})
        target_link_libraries(${name} PRIVATE GTest::gmock GTest::gtest_main ${arg_PACKAGES})
        if(arg_SEPARATE)
            gtest_discover_tests(
                ${name} TEST_PREFIX ${name}. NO_PRETTY_VALUES DISCOVERY_TIMEOUT 60
                WORKING_DIRECTORY ${PROJECT_SOURCE_DIR}
                PROPERTIES FAIL_REGULAR_EXPRESSION ${RIRO_TEST_FAULTS})
        else()
            add_test(NAME ${name} COMMAND ${name} WORKING_DIRECTORY ${PROJECT_SOURCE_DIR})
            set_tests_properties(${name} PROPERTIES FAIL_REGULAR_EXPRESSION ${RIRO_TEST_FAULTS})
        endif()
    endif()
    if(benches)
        if(NOT TARGET riro_bench)
            add_executable(riro_bench)
            riro_settings(riro_bench riro_standard)
            target_link_libraries(riro_bench PRIVATE benchmark::benchmark_main)
            add_dependencies(riro_bench streaming_assets)
            # Each runs once, so that none rots.
            add_test(NAME riro_bench COMMAND riro_bench --benchmark_min_time=0 WORKING_DIRECTORY ${PROJECT_SOURCE_DIR})
            set_tests_properties(riro_bench PROPERTIES FAIL_REGULAR_EXPRESSION "ERROR OCCURRED;${RIRO_TEST_FAULTS}")
        endif()
        target_sources(riro_bench PRIVATE ${benches})
        riro_link(riro_bench PRIVATE ${arg_DEPENDS})
        target_link_libraries(riro_bench PRIVATE ${arg_PACKAGES})
    endif()
endfunction()

# Makes sprites of the folder's drawings.
function(riro_pictures name)
    set(output ${CMAKE_BINARY_DIR}/${name})
    file(GLOB_RECURSE drawings CONFIGURE_DEPENDS *.svg)
    file(GLOB_RECURSE files CONFIGURE_DEPENDS Texture.json Atlas.json)
    list(APPEND files ${drawings})
    foreach(drawing IN LISTS drawings)
        string(REGEX REPLACE "svg$" "json" sprite ${drawing})
        if(EXISTS ${sprite})
            list(APPEND files ${sprite})
        endif()
    endforeach()
    file(CONFIGURE OUTPUT ${output}.txt CONTENT "${files}") # A file that goes is a change too.
    add_custom_command(
        OUTPUT ${output}.made
        COMMAND draw_pictures ${CMAKE_CURRENT_SOURCE_DIR} ${output}
        COMMAND ${CMAKE_COMMAND} -E touch ${output}.made
        DEPENDS draw_pictures ${files} ${output}.txt
        VERBATIM)
    add_custom_target(${name} ALL DEPENDS ${output}.made)
endfunction()

# Packs the folders below Bundles/, with their pictures, for a program whose streaming assets are in that folder of the
# build.
function(riro_bundles name pictures)
    set(output ${CMAKE_BINARY_DIR}/${name})
    set(drawn ${CMAKE_BINARY_DIR}/${pictures})
    file(GLOB_RECURSE files CONFIGURE_DEPENDS Bundles/*)
    file(CONFIGURE OUTPUT ${output}.txt CONTENT "${files}")
    add_custom_command(
        OUTPUT ${output}/AssetBundles/assetbundlemanager-def
        COMMAND pack_bundles ${CMAKE_CURRENT_SOURCE_DIR}/Bundles ${output} ${drawn}/Bundles
        DEPENDS pack_bundles ${files} ${output}.txt ${drawn}.made
        VERBATIM)
    add_custom_target(${name} ALL DEPENDS ${output}/AssetBundles/assetbundlemanager-def)
endfunction()

# Makes the bank of the recipes below Sounds/, beside the bundles. That takes seconds, so it waits for a change of the
# recipes or of the tool's own sources, not of the engine's.
function(riro_sounds name)
    set(bank ${CMAKE_BINARY_DIR}/streaming_assets/Sounds.bank)
    file(GLOB_RECURSE files CONFIGURE_DEPENDS Sounds/* ${PROJECT_SOURCE_DIR}/tools/make_sounds/*)
    file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/${name}.txt CONTENT "${files}") # A file that goes is a change too.
    add_custom_command(
        OUTPUT ${bank}
        COMMAND make_sounds ${CMAKE_CURRENT_SOURCE_DIR}/Sounds ${bank}
        DEPENDS ${files} ${CMAKE_BINARY_DIR}/${name}.txt
        VERBATIM)
    add_custom_target(${name} ALL DEPENDS ${bank})
endfunction()

# Looks for faults in this folder's content whenever it has changed.
function(riro_checked_content name pictures)
    file(GLOB_RECURSE files CONFIGURE_DEPENDS *.json)
    set(checked ${CMAKE_BINARY_DIR}/${name}.txt)
    file(CONFIGURE OUTPUT ${checked}.in CONTENT "${files}") # A file that goes is a change too.
    add_custom_command(
        OUTPUT ${checked}
        COMMAND check_content ${CMAKE_CURRENT_SOURCE_DIR} ${CMAKE_BINARY_DIR}/${pictures}
        COMMAND ${CMAKE_COMMAND} -E touch ${checked}
        DEPENDS check_content ${files} ${checked}.in ${CMAKE_BINARY_DIR}/${pictures}.made
        VERBATIM)
    add_custom_target(${name} ALL DEPENDS ${checked})
endfunction()

# Adds each folder that builds something, and looks for more below it.
function(riro_add_folders)
    foreach(folder IN LISTS ARGN)
        set(path ${CMAKE_CURRENT_SOURCE_DIR}/${folder})
        if(EXISTS ${path}/CMakeLists.txt)
            add_subdirectory(${path} ${RIRO_FOLDER_OPTIONS})
        endif()
        file(GLOB children CONFIGURE_DEPENDS RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} ${path}/*)
        foreach(child IN LISTS children)
            if(IS_DIRECTORY ${CMAKE_CURRENT_SOURCE_DIR}/${child})
                riro_add_folders(${child})
            endif()
        endforeach()
    endforeach()
endfunction()
