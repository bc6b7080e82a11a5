# The page around the program: build/phone/site, a folder that any server hands out.
set(site ${CMAKE_SOURCE_DIR}/build/phone/site)
file(MAKE_DIRECTORY ${site})
set_target_properties(hearthwall PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${site} SUFFIX .js)
target_sources(hearthwall PRIVATE tools/phone/entry.c)
set_source_files_properties(tools/phone/entry.c PROPERTIES SKIP_PRECOMPILE_HEADERS ON)

# What files of browser/ need of JavaScript lies beside them.
file(GLOB_RECURSE scripts CONFIGURE_DEPENDS src/*.js)
list(FILTER scripts INCLUDE REGEX /browser/)
set_target_properties(hearthwall PROPERTIES LINK_DEPENDS "${scripts}")
file(WRITE ${CMAKE_BINARY_DIR}/for_sdl.json [=[["$autoResumeAudioContext", "$dynCall"]]=])
list(TRANSFORM scripts PREPEND "SHELL:--js-library ")
target_link_options(hearthwall PRIVATE ${scripts} -O2 -fwasm-exceptions
  -sSUPPORT_LONGJMP=wasm -sENVIRONMENT=web -sFORCE_FILESYSTEM=1 -sEXIT_RUNTIME=0
  -sMIN_WEBGL_VERSION=2 -sMAX_WEBGL_VERSION=2 -sALLOW_MEMORY_GROWTH=1 -sINITIAL_MEMORY=268435456 -sTOTAL_STACK=2097152
  -sDEFAULT_LIBRARY_FUNCS_TO_INCLUDE=@${CMAKE_BINARY_DIR}/for_sdl.json)

# Everything else that the site has: pages of the game's own, and the pack of the build for desktops.
file(GLOB_RECURSE pages CONFIGURE_DEPENDS src/app/browser/site/*)
foreach(file ${pages} ${CMAKE_SOURCE_DIR}/build/release/hearthwall.pack)
  cmake_path(GET file FILENAME name)
  add_custom_command(OUTPUT ${site}/${name} COMMAND ${CMAKE_COMMAND} -E copy ${file} ${site}/${name} DEPENDS ${file})
  list(APPEND copies ${site}/${name})
endforeach()
add_custom_target(site ALL DEPENDS hearthwall ${copies})
