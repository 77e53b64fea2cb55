# Every library from outside. The packages that bring them stand in packages.txt.
find_package(PkgConfig REQUIRED)
find_package(Threads REQUIRED)
find_package(ZLIB REQUIRED)
find_package(CURL REQUIRED)
find_package(OpenSSL REQUIRED)
find_package(Freetype REQUIRED)
find_package(Protobuf REQUIRED)
find_package(nlohmann_json REQUIRED)
find_package(glm REQUIRED)
find_package(pugixml REQUIRED)
find_package(GTest REQUIRED)
find_package(benchmark REQUIRED)

# Each becomes a target such as PkgConfig::sdl2.
foreach(module
    SDL2_mixer
    bullet
    egl
    glesv2
    liblz4
    libpcre2-16
    libpcre2-8
    libpng
    libturbojpeg
    libxxhash
    libzip
    luajit
    sdl2
    tinygltf)
  string(MAKE_C_IDENTIFIER ${module} id)
  pkg_check_modules(${id} REQUIRED IMPORTED_TARGET ${module})
endforeach()

# The script modules' own pkg-config files ask for the other Lua interpreter, so they are found by name.
foreach(module cjson lpeg socket mime)
  find_library(LUA_${module} lua5.1-${module} REQUIRED)
endforeach()

# Recast and Detour come without any description.
find_path(RECAST_INCLUDES Recast.h PATH_SUFFIXES recastnavigation REQUIRED)
add_library(recast INTERFACE)
target_include_directories(recast SYSTEM INTERFACE ${RECAST_INCLUDES})
foreach(part DetourCrowd Detour Recast)
  find_library(RECAST_${part} ${part} REQUIRED)
  target_link_libraries(recast INTERFACE ${RECAST_${part}})
endforeach()
