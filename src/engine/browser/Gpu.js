mergeInto(LibraryManager.library, {
  // How many pixels of the canvas lie on one of the page. A picture wider than that looks the same on every phone and
  // only takes longer.
  emscripten_get_device_pixel_ratio: function() {
    const widest = 1080, width = Math.min(innerWidth, innerHeight * 9 / 16);
    return Math.min(devicePixelRatio, Math.max(1, widest / width));
  },
});
