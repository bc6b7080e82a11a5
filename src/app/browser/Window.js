mergeInto(LibraryManager.library, {
  // Whoever plays by a script gets its pictures before the page goes.
  $handOverShots__deps: ['$FS'],
  $handOverShots: function() {
    if (!window.HEARTHWALL_SHOT || !FS.analyzePath('/shots').exists) return;
    for (const name of FS.readdir('/shots').filter(name => /png$/.test(name)))
      HEARTHWALL_SHOT(name + ' ' + btoa(Array.from(FS.readFile('/shots/' + name), byte => String.fromCharCode(byte)).join('')));
  },
  // The game's first picture is there.
  Uncover: function() {
    Module.uncover();
  },
  // A page stays when its player leaves. So it begins anew, once all that he did has been written: what he erased would
  // be back otherwise. Whoever plays by a script waits for the code instead.
  EndPage__deps: ['$handOverShots', '$kept'],
  EndPage: function(code) {
    handOverShots();
    window.HEARTHWALL_ENDED = code;
    if (window.HEARTHWALL_SHOT) return;
    const beginAnew = () => location.reload();
    try {
      const last = kept.base.transaction('values').objectStore('values').count();
      last.onsuccess = last.onerror = beginAnew;
    } catch (problem) {  // nothing can be kept, or the phone closed it while the tab slept
      beginAnew();
    }
  },
  // The page is loaded anew as it stands, and takes its words from there.
  RestartPage__deps: ['$handOverShots'],
  RestartPage: function(words) {
    handOverShots();
    sessionStorage.hearthwallWords = UTF8ToString(words);
    location.reload();
  },
});
