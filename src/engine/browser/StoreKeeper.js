// The folder of the saved game lies in memory. The browser keeps it in its IndexedDB, from which it comes back before the
// game starts.
mergeInto(LibraryManager.library, {
  $keptFiles__deps: ['$FS', '$IDBFS'],
  $keptFiles: {
    folder: '/libsdl',  // where SDL_GetPrefPath looks
    waiting: 0,
    start: () => {
      FS.mkdir(keptFiles.folder);
      FS.mount(IDBFS, {}, keptFiles.folder);
      addRunDependency('saved game');
      FS.syncfs(true, () => removeRunDependency('saved game'));
    },
  },
  $keptFiles__postset: 'addOnPreRun(keptFiles.start);',

  KeepFiles__deps: ['$keptFiles'],
  KeepFiles: () => {
    keptFiles.waiting = keptFiles.waiting || setTimeout(() => {
      FS.syncfs(false, () => { keptFiles.waiting = 0; });
    }, 300);
  },
});
