// Phones open their keyboard only for a line of the page's own. It lies unseen over the one that the game draws, and the
// game hears of all that is written in it.
mergeInto(LibraryManager.library, {
  $keyboard__deps: ['OnKeyboardWrote', 'OnKeyboardDone'],
  $keyboard: {
    line: null,
    place: null,         // in the page; none while nobody writes
    isComposing: false,  // a word is not decided yet, and must be left alone

    make: () => {
      const line = keyboard.line = document.createElement('input');
      const looks = {
        autocomplete: 'off', autocorrect: 'off', autocapitalize: 'off', spellcheck: 'false', enterkeyhint: 'done',
        // iPhones enlarge the page for smaller letters
        style: 'position: fixed; opacity: 0; pointer-events: none; border: 0; padding: 0; font-size: 16px',
      };
      for (const name in looks) line.setAttribute(name, looks[name]);
      document.body.append(line);

      line.addEventListener('compositionstart', () => { keyboard.isComposing = true; });
      line.addEventListener('compositionend', () => {
        keyboard.isComposing = false;
        keyboard.tell();
      });
      line.addEventListener('input', keyboard.tell);
      document.addEventListener('selectionchange', keyboard.tell);
      line.addEventListener('blur', keyboard.finish);
      line.addEventListener('keydown', event => {
        if (!event.isComposing && ['Enter', 'Escape'].includes(event.key)) keyboard.finish();
      });
      // Whoever else listens for keys would take some away.
      for (const kind of ['keydown', 'keyup', 'keypress']) line.addEventListener(kind, event => event.stopPropagation());
      if (window.visualViewport)
        for (const kind of ['resize', 'scroll']) visualViewport.addEventListener(kind, keyboard.keepInSight);
    },

    tell: () => {
      const line = keyboard.line;
      if (!keyboard.place || document.activeElement !== line) return;
      ccall('OnKeyboardWrote', null, ['string', 'number'],
            [line.value, lengthBytesUTF8(line.value.slice(0, line.selectionEnd))]);
    },
    finish: () => {
      if (keyboard.place) _OnKeyboardDone();
    },

    // The page is as high as before when the keyboard covers its lower half: then all moves up.
    keepInSight: () => {
      const margin = 16, place = keyboard.place;
      const hidden = place && window.visualViewport
          ? Math.min(place.top, place.bottom + margin - visualViewport.offsetTop - visualViewport.height) : 0;
      for (const one of [Module.canvas, keyboard.line]) one.style.transform = hidden > 0 ? `translateY(${-hidden}px)` : '';
    },
  },

  OpenKeyboard__deps: ['$keyboard'],
  OpenKeyboard: function(left, top, right, bottom) {
    if (!keyboard.line) keyboard.make();
    keyboard.place = null;
    keyboard.line.blur();  // or who has put it away would not see it again
    const canvas = Module.canvas, x = canvas.offsetLeft, y = canvas.offsetTop;
    keyboard.place = {top: y + top, bottom: y + bottom};
    Object.assign(keyboard.line.style, {
      left: `${x + left}px`, top: `${y + top}px`, width: `${right - left}px`, height: `${bottom - top}px`,
    });
    keyboard.line.focus();
    keyboard.keepInSight();
  },
  CloseKeyboard__deps: ['$keyboard'],
  CloseKeyboard: function() {
    if (!keyboard.place) return;
    keyboard.place = null;
    keyboard.line.blur();
    keyboard.keepInSight();
    scrollTo(0, 0);  // some browsers have moved the page as well
  },
  ShowInKeyboard__deps: ['$keyboard'],
  ShowInKeyboard: function(text, caret) {
    if (!keyboard.place || keyboard.isComposing) return;
    const line = keyboard.line, value = UTF8ToString(text), at = UTF8ToString(text, caret).length;
    if (line.value !== value) line.value = value;
    if (line.selectionEnd !== at) line.setSelectionRange(at, at);
  },
});
