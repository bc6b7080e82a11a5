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
  EndPage__deps: ['$handOverShots'],
  EndPage: function(code) {
    handOverShots();
    window.HEARTHWALL_ENDED = code;
  },
  // The page is loaded anew as it stands, and takes its words from there.
  RestartPage__deps: ['$handOverShots'],
  RestartPage: function(words) {
    handOverShots();
    sessionStorage.hearthwallWords = UTF8ToString(words);
    location.reload();
  },
});
