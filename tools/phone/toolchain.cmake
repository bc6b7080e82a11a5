# WebAssembly, which every phone's browser plays. Clang itself compiles, since emcc takes seconds to start; emcc links.
set(CMAKE_SYSTEM_NAME Generic)
set(EMSCRIPTEN ON)
set(CMAKE_TRY_COMPILE_TARGET_TYPE STATIC_LIBRARY)
set(CMAKE_SYSROOT /usr/share/emscripten/cache/sysroot)
set(CMAKE_FIND_ROOT_PATH_MODE_LIBRARY ONLY)

# What emcc 3.1.6 tells its own clang. That is an older one, which cannot compile our coroutines.
set(flags "-msimd128 -DEMSCRIPTEN -D__EMSCRIPTEN_major__=3 -D__EMSCRIPTEN_minor__=1 -D__EMSCRIPTEN_tiny__=6 -Dunix -D__unix__")
string(APPEND flags " -fwasm-exceptions -mllvm -wasm-enable-eh -mllvm -wasm-enable-sjlj -mllvm -disable-lsr")
string(APPEND flags " -Xclang -iwithsysroot/include/compat")
foreach(language C CXX)
  set(CMAKE_${language}_COMPILER_TARGET wasm32-unknown-emscripten)
  set(CMAKE_${language}_FLAGS_INIT ${flags})
endforeach()
string(APPEND CMAKE_CXX_FLAGS_INIT " -D_LIBCPP_ABI_VERSION=2")

set(CMAKE_AR /usr/lib/llvm-16/bin/llvm-ar)
set(CMAKE_RANLIB /usr/lib/llvm-16/bin/llvm-ranlib)
string(CONCAT CMAKE_CXX_LINK_EXECUTABLE "env EM_LLVM_ROOT=/usr/lib/llvm-16/bin EM_LLVM_ADD_VERSION= EM_CLANG_ADD_VERSION= "
  "NODE_PATH=/usr/share/nodejs emcc <LINK_FLAGS> <OBJECTS> -o <TARGET> <LINK_LIBRARIES>")
