// What the page has fetched moves into the game's memory, where it lies only once.
mergeInto(LibraryManager.library, {
  TakeFile__deps: ['malloc'],
  TakeFile: function(path, size) {
    const name = UTF8ToString(path).split('/').pop(), bytes = Module.files[name];
    if (!bytes) return 0;
    delete Module.files[name];
    const start = bytes.start || _malloc(bytes.length);  // it may be there already
    if (!bytes.start) HEAPU8.set(bytes, start);
    HEAPU32[size >> 2] = bytes.length;
    return start;
  },
});
