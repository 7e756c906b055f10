# The main module: one object library a room, linked into one shared library. Its classes are
# visible, because the stand-in of the design module and the tests link to it.

find_package(tinyxml2 REQUIRED)

set(rooms store drawing gs project parts pathway annotations editing sections shell api)

foreach(room IN LISTS rooms)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${room}/*.cpp)
    if(sources)
        add_library(${room} OBJECT ${sources})
        list(APPEND room_objects $<TARGET_OBJECTS:${room}>)
    endif()
endforeach()

korvex_library(main_module FILE ZovazArorere17.arx SOURCES ${room_objects} LINKS host maker_libraries)
target_link_libraries(main_module PRIVATE tinyxml2::tinyxml2)
korvex_install_files(main_module . project/Korvex.mnu)
