# The main module: one object library a room, linked into one shared library. Its classes are
# visible, because the stand-in of the design module and the tests link to it.

set(rooms store drawing gs project parts pathway annotations editing sections shell api)

foreach(room IN LISTS rooms)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${room}/*.cpp)
    if(sources)
        add_library(${room} OBJECT ${sources})
        list(APPEND room_objects $<TARGET_OBJECTS:${room}>)
    endif()
endforeach()

if(room_objects)
    korvex_library(main_module FILE ZovazArorere17.arx SOURCES ${room_objects}
                   LINKS host maker_libraries)
    korvex_install_files(main_module . project/Korvex.mnu)
endif()
