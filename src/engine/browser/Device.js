mergeInto(LibraryManager.library, {
  // "de" comes from Germany most likely.
  TellLanguage: function(to, room) {
    let name = 'en';
    try {
      const told = new Intl.Locale(navigator.language), locale = told.region ? told : told.maximize();
      name = locale.region ? `${locale.language}-${locale.region}` : locale.language;
    } catch (problem) {
      // some apps that show pages tell none, or write it as nobody else does
    }
    stringToUTF8(name, to, room);
  },
  TellSystem: function(to, room) { stringToUTF8((navigator.userAgentData || navigator).platform, to, room); },
  PageMemory: function() { return (navigator.deviceMemory || 0) * 1024; },

  // What others have copied a browser tells later, and only if the player agrees: it is there for the next question.
  $copied: {text: ''},
  CopyText__deps: ['$copied'],
  CopyText: function(text) {
    copied.text = UTF8ToString(text);
    if (navigator.clipboard) navigator.clipboard.writeText(copied.text).catch(() => {});
  },
  TellCopied__deps: ['$copied'],
  TellCopied: function(to, room) {
    if (navigator.clipboard && navigator.clipboard.readText)
      navigator.clipboard.readText().then(text => { copied.text = text; }, () => {});
    stringToUTF8(copied.text, to, room);
  },

  OpenAddress: function(address) {
    const url = UTF8ToString(address);
    if (/^https?:[/][/]/.test(url)) open(url, '_blank', 'noopener');
    return /^https?:[/][/]/.test(url);
  },

  // Left, top, right, bottom. Only style sheets know them.
  $unsafeEdges: function() {
    const probe = document.createElement('div'), sides = ['left', 'top', 'right', 'bottom'];
    probe.style.cssText = 'position: fixed; visibility: hidden';
    for (const side of sides) probe.style.setProperty(`padding-${side}`, `env(safe-area-inset-${side})`);
    document.body.append(probe);
    const style = getComputedStyle(probe), edges = sides.map(side => parseFloat(style.getPropertyValue(`padding-${side}`)));
    probe.remove();
    return edges;
  },
  UnsafeEdges__deps: ['$unsafeEdges'],
  UnsafeEdges: function(to) { HEAPF32.set(unsafeEdges(), to >> 2); },
});
