# One compiler and one set of flags for host, libraries and modules, so that objects and
# exceptions can cross between them.

option(KORVEX_CHECKED "Build with sanitizers, and with warnings as errors" OFF)

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_POSITION_INDEPENDENT_CODE ON)
set(CMAKE_VISIBILITY_INLINES_HIDDEN ON)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_LINK_DEPENDS_NO_SHARED ON)

# Programs, libraries and modules lie in one folder, as in an installation.
set(KORVEX_BIN_DIR ${PROJECT_BINARY_DIR}/bin)
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${KORVEX_BIN_DIR})
set(CMAKE_LIBRARY_OUTPUT_DIRECTORY ${KORVEX_BIN_DIR})
set(CMAKE_BUILD_RPATH_USE_ORIGIN ON)

include_directories(${PROJECT_SOURCE_DIR})

# Designated initialisers leave fields to their defaults on purpose.
add_compile_options(-Wall -Wextra -Wno-missing-field-initializers)
# Unique symbols would keep an unloaded module mapped, with its old static state.
add_compile_options($<$<CXX_COMPILER_ID:GNU>:-fno-gnu-unique>)
add_compile_options(-fno-semantic-interposition)
# Filed coordinates must not depend on whether the processor fuses a multiply and an add.
add_compile_options(-ffp-contract=off)
add_link_options(LINKER:--no-undefined)

if(KORVEX_CHECKED)
    add_compile_options(-Werror -fsanitize=address,undefined -fno-sanitize-recover=all)
    add_compile_definitions(_GLIBCXX_ASSERTIONS)
    add_link_options(-fsanitize=address,undefined)
else()
    # So that a processor fault can leave any function as an exception (platform/windows/faults.h).
    # In a checked build the sanitizers stop at the fault's cause instead.
    add_compile_options(-fnon-call-exceptions)
endif()

find_program(CCACHE ccache)
if(CCACHE)
    # With paths relative to the checkout, all checkouts on a machine share one compiler cache.
    set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_COMMAND} -E env CCACHE_BASEDIR=${PROJECT_SOURCE_DIR}
        CCACHE_NOHASHDIR=1 ${CCACHE})
endif()

find_program(MOLD mold)
if(MOLD)
    add_link_options(-fuse-ld=mold)
endif()

find_package(Threads REQUIRED)
find_package(ZLIB REQUIRED)
