set_target_properties(hearthwall PROPERTIES SUFFIX .js)
target_sources(hearthwall PRIVATE tools/phone/entry.c)
set_source_files_properties(tools/phone/entry.c PROPERTIES SKIP_PRECOMPILE_HEADERS ON)

# What files of browser/ need of JavaScript lies beside them.
file(GLOB_RECURSE scripts CONFIGURE_DEPENDS src/*.js)
list(FILTER scripts INCLUDE REGEX /browser/[^/]+$)
set_target_properties(hearthwall PROPERTIES LINK_DEPENDS "${scripts}")
file(WRITE ${CMAKE_BINARY_DIR}/for_sdl.json [=[["$autoResumeAudioContext", "$dynCall"]]=])
list(TRANSFORM scripts PREPEND "SHELL:--js-library ")
target_link_options(hearthwall PRIVATE ${scripts} -O2 -fwasm-exceptions
  -sSUPPORT_LONGJMP=wasm -sENVIRONMENT=web -sFORCE_FILESYSTEM=1 -sEXIT_RUNTIME=0
  -sMIN_WEBGL_VERSION=2 -sMAX_WEBGL_VERSION=2 -sGL_SUPPORT_AUTOMATIC_ENABLE_EXTENSIONS=0 -sALLOW_MEMORY_GROWTH=1 -sINITIAL_MEMORY=134217728 -sTOTAL_STACK=2097152
  -sDEFAULT_LIBRARY_FUNCS_TO_INCLUDE=@${CMAKE_BINARY_DIR}/for_sdl.json)

# The page around the program: build/phone/site, a folder that any server hands out.
set(desktop ${CMAKE_SOURCE_DIR}/build/release)
file(GLOB_RECURSE page CONFIGURE_DEPENDS src/app/browser/site/*)
add_custom_command(OUTPUT page.txt
  COMMAND tools/phone/site ${desktop} node_modules ${CMAKE_BINARY_DIR} build/phone/site > ${CMAKE_BINARY_DIR}/page.txt
  COMMAND ${CMAKE_COMMAND} -E cat ${CMAKE_BINARY_DIR}/page.txt
  DEPENDS hearthwall ${page} tools/phone/site ${desktop}/pack ${desktop}/hearthwall.pack
  WORKING_DIRECTORY ${CMAKE_SOURCE_DIR} COMMENT "Making the page")
add_custom_target(site ALL DEPENDS page.txt)
