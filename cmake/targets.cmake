# The few kinds of target that Korvex is made of. A target takes every source file of its folder,
# so that adding a file never means editing a list.

# Adds every folder at or below `top` that has a CMakeLists.txt, but for the caller's own.
function(korvex_add_folders top)
    cmake_path(ABSOLUTE_PATH top NORMALIZE)
    file(GLOB_RECURSE lists CONFIGURE_DEPENDS ${top}/CMakeLists.txt)
    list(TRANSFORM lists REPLACE "/CMakeLists.txt$" "" OUTPUT_VARIABLE folders)
    list(REMOVE_ITEM folders ${CMAKE_CURRENT_SOURCE_DIR})
    list(SORT folders) # A folder comes before those inside it.
    foreach(folder IN LISTS folders)
        add_subdirectory(${folder})
    endforeach()
endfunction()

# korvex_library(TARGET [FILE name] [SOURCES file...] [LINKS target...])
# A shared library that others link to. FILE is its name on disk, such as "ZirnUtil.dll".
# Without SOURCES it takes those of its folder and the folders below.
function(korvex_library target)
    cmake_parse_arguments(PARSE_ARGV 1 arg "" FILE "SOURCES;LINKS")
    if(NOT arg_SOURCES)
        file(GLOB_RECURSE arg_SOURCES CONFIGURE_DEPENDS *.cpp)
    endif()
    add_library(${target} SHARED ${arg_SOURCES})
    target_link_libraries(${target} PUBLIC ${arg_LINKS})
    if(arg_FILE)
        set_target_properties(${target} PROPERTIES PREFIX "" SUFFIX "" OUTPUT_NAME ${arg_FILE})
    endif()
    if(KORVEX_FOR_TESTS)
        add_dependencies(test_modules ${target})
    else()
        add_dependencies(product ${target})
    endif()
endfunction()

# korvex_module(TARGET FILE name [SOURCES file...] [LINKS target...])
# A library that is loaded at run time and shows only what it marks as exported.
function(korvex_module target)
    korvex_library(${target} ${ARGN})
    set_target_properties(${target} PROPERTIES CXX_VISIBILITY_PRESET hidden)
endfunction()

# korvex_install_files(TARGET FOLDER file...)
# Lays data files beside the programs, in bin/FOLDER, whenever TARGET is built.
function(korvex_install_files target folder)
    foreach(file IN LISTS ARGN)
        cmake_path(ABSOLUTE_PATH file)
        cmake_path(GET file FILENAME name)
        set(copy ${KORVEX_BIN_DIR}/${folder}/${name})
        add_custom_command(OUTPUT ${copy} COMMAND ${CMAKE_COMMAND} -E copy ${file} ${copy} DEPENDS ${file})
        target_sources(${target} PRIVATE ${copy})
    endforeach()
endfunction()

# korvex_tests(TARGET [SHARDS count] [LINKS target...] [NEEDS target...])
# One test program of the sources in the caller's folder. NEEDS names what it loads or starts.
# CTest runs it whole, because starting a sanitized process costs more than most tests do. A long
# one is dealt out to SHARDS processes. Each leaves its results in KORVEX_RESULTS_DIR.
function(korvex_tests target)
    cmake_parse_arguments(PARSE_ARGV 1 arg "" SHARDS "LINKS;NEEDS")
    file(GLOB sources CONFIGURE_DEPENDS *.cpp)
    add_executable(${target} ${sources})
    target_link_libraries(${target} PRIVATE ${arg_LINKS} test_support GTest::gmock_main)
    if(arg_NEEDS)
        add_dependencies(${target} ${arg_NEEDS})
    endif()
    if(NOT arg_SHARDS)
        set(arg_SHARDS 1)
    endif()
    math(EXPR last "${arg_SHARDS} - 1")
    foreach(shard RANGE ${last})
        set(name ${target}.${shard})
        add_test(NAME ${name}
                 COMMAND ${target} --gtest_output=json:${KORVEX_RESULTS_DIR}/${name}.json)
        set_tests_properties(${name} PROPERTIES TIMEOUT 900 COST ${arg_SHARDS} ENVIRONMENT
                             "GTEST_TOTAL_SHARDS=${arg_SHARDS};GTEST_SHARD_INDEX=${shard}")
    endforeach()
endfunction()
