// tools/phone/Phone.mjs has true fingers and offers them as HEARTHWALL_TOUCH.
mergeInto(LibraryManager.library, {
  TouchPage: function(finger, how, x, y) {
    if (!window.HEARTHWALL_TOUCH) return false;
    window.HEARTHWALL_TOUCHED = false;  // true once it was felt
    window.HEARTHWALL_TOUCH(JSON.stringify([finger, UTF8ToString(how), x * innerWidth, y * innerHeight]));
    return true;
  },
  IsPageTouched: function() { return window.HEARTHWALL_TOUCHED; },
});
