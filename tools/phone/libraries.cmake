# The libraries of the game, compiled for the page out of the sources of Debian's packages. They are called as
# find_package and pkg_check_modules call them on a desktop.
set(sources ${CMAKE_SOURCE_DIR}/build/phone/sources)
set(packages libsdl2 libzstd freetype libvorbis libogg pugixml fmtlib mbedtls protobuf zlib)
foreach(package ${packages})
  if(NOT EXISTS ${sources}/${package})
    message(STATUS "Fetching the sources of the libraries")
    execute_process(COMMAND ${CMAKE_SOURCE_DIR}/tools/phone/sources ${sources} ${packages} COMMAND_ERROR_IS_FATAL ANY)
    break()
  endif()
endforeach()

# library(<name> <package> FILES <pattern>... [WITHOUT <regex>] [HEADERS <folder>...] [FLAGS <flag>...])
function(library name package)
  cmake_parse_arguments(arg "" "WITHOUT" "FILES;HEADERS;FLAGS" ${ARGN})
  list(TRANSFORM arg_FILES PREPEND ${sources}/${package}/)
  list(TRANSFORM arg_HEADERS PREPEND ${sources}/${package}/)
  file(GLOB files ${arg_FILES})
  if(arg_WITHOUT)
    list(FILTER files EXCLUDE REGEX ${arg_WITHOUT})
  endif()
  add_library(${package} STATIC ${files})
  add_library(${name} ALIAS ${package})
  target_compile_options(${package} PRIVATE -w ${arg_FLAGS})
  target_include_directories(${package} SYSTEM PUBLIC ${arg_HEADERS})
endfunction()

library(fmt::fmt fmtlib FILES src/format.cc HEADERS include)
library(pugixml::pugixml pugixml FILES src/pugixml.cpp HEADERS src)
library(ZLIB::ZLIB zlib FILES *.c WITHOUT /gz HEADERS .)
library(PkgConfig::ZSTD libzstd FILES lib/common/*.c lib/compress/*.c lib/decompress/*.c HEADERS lib
  FLAGS -DZSTD_DISABLE_ASM)
library(mbedcrypto mbedtls HEADERS include
  FILES library/aes.c library/base64.c library/constant_time.c library/md5.c library/platform_util.c library/sha256.c)

library(protobuf::libprotobuf protobuf HEADERS src WITHOUT "test|mock|gzip" FLAGS -DHAVE_PTHREAD
  FILES src/google/protobuf/*.cc src/google/protobuf/io/*.cc src/google/protobuf/stubs/*.cc)
add_executable(protobuf::protoc IMPORTED)
set_target_properties(protobuf::protoc PROPERTIES IMPORTED_LOCATION /usr/bin/protoc)
set(Protobuf_FIND_QUIETLY ON)
include(FindProtobuf)  # for protobuf_generate

foreach(bits 16 32 64)
  set(SIZE${bits} int${bits}_t)
  set(USIZE${bits} uint${bits}_t)
endforeach()
set(INCLUDE_STDINT_H 1)
set(INCLUDE_INTTYPES_H 0)
set(INCLUDE_SYS_TYPES_H 0)
configure_file(${sources}/libogg/include/ogg/config_types.h.in ${sources}/libogg/include/ogg/config_types.h)
library(ogg libogg FILES src/*.c HEADERS include)
library(PkgConfig::VORBIS libvorbis FILES lib/*.c WITHOUT "/(barkmel|tone|psytune|vorbisenc).c" HEADERS include lib)
target_link_libraries(libvorbis PUBLIC ogg)

# Of FreeType only what our typefaces need.
file(WRITE ${CMAKE_BINARY_DIR}/freetype_modules.h "
FT_USE_MODULE(FT_Driver_ClassRec, tt_driver_class)
FT_USE_MODULE(FT_Driver_ClassRec, cff_driver_class)
FT_USE_MODULE(FT_Module_Class, psaux_module_class)
FT_USE_MODULE(FT_Module_Class, psnames_module_class)
FT_USE_MODULE(FT_Module_Class, pshinter_module_class)
FT_USE_MODULE(FT_Module_Class, sfnt_module_class)
FT_USE_MODULE(FT_Renderer_Class, ft_smooth_renderer_class)
")
library(PkgConfig::FREETYPE freetype HEADERS include
  FILES src/base/ftbase.c src/base/ftbitmap.c src/base/ftdebug.c src/base/ftinit.c src/base/ftsystem.c src/base/ftmm.c
    src/truetype/truetype.c src/cff/cff.c src/psaux/psaux.c src/psnames/psnames.c src/pshinter/pshinter.c
    src/sfnt/sfnt.c src/smooth/smooth.c src/gzip/ftgzip.c
  FLAGS -DFT2_BUILD_LIBRARY -DFT_CONFIG_OPTION_SYSTEM_ZLIB -DFT_CONFIG_MODULES_H="${CMAKE_BINARY_DIR}/freetype_modules.h")
target_link_libraries(freetype PUBLIC zlib)

library(PkgConfig::SDL libsdl2 HEADERS include
  FILES src/*.c src/atomic/*.c src/audio/*.c src/audio/disk/*.c src/audio/dummy/*.c src/audio/emscripten/*.c
    src/cpuinfo/*.c src/dynapi/*.c src/events/*.c src/file/*.c src/filesystem/emscripten/*.c src/haptic/*.c
    src/haptic/dummy/*.c src/joystick/*.c src/joystick/emscripten/*.c src/loadso/dlopen/*.c src/locale/*.c
    src/locale/emscripten/*.c src/misc/*.c src/misc/emscripten/*.c src/power/*.c src/power/emscripten/*.c src/render/*.c
    src/render/*/*.c src/sensor/*.c src/sensor/dummy/*.c src/stdlib/*.c src/thread/*.c src/thread/generic/*.c
    src/timer/*.c src/timer/unix/*.c src/video/*.c src/video/dummy/*.c src/video/emscripten/*.c src/video/yuv2rgb/*.c)

# Those that are nothing but headers lie in /usr/include, among others that are none of ours.
file(MAKE_DIRECTORY ${CMAKE_BINARY_DIR}/headers)
foreach(folder glm nlohmann stb)
  file(CREATE_LINK /usr/include/${folder} ${CMAKE_BINARY_DIR}/headers/${folder} SYMBOLIC)
endforeach()
add_library(headers INTERFACE)
target_include_directories(headers SYSTEM INTERFACE ${CMAKE_BINARY_DIR}/headers ${CMAKE_SOURCE_DIR}/tools/phone/std)
link_libraries(headers)

# What a page has by itself, or does without.
foreach(name glm::glm nlohmann_json::nlohmann_json Threads::Threads PkgConfig::GLES PkgConfig::SQLITE CURL::libcurl mimalloc)
  add_library(${name} INTERFACE IMPORTED)
endforeach()
