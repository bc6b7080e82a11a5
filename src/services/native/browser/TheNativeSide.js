mergeInto(LibraryManager.library, {
  $phone__deps: ['OnInterruption', 'OnShared'],
  $phone: {
    light: null,          // what keeps the screen on; it goes out whenever the page is put aside
    isInterrupted: false,

    // A page that has lost the player's attention while it is still seen: a call comes in.
    interrupt: isSo => {
      if (phone.isInterrupted === isSo) return;
      phone.isInterrupted = isSo;
      _OnInterruption(isSo);
    },
    keepAwake: () => {
      if (document.hidden || !navigator.wakeLock || phone.light && !phone.light.released) return;
      navigator.wakeLock.request('screen').then(light => { phone.light = light; }, () => {});
    },
    isBack: () => {
      phone.keepAwake();
      if (!document.hidden) phone.interrupt(false);
    },
  },

  BeginPhone__deps: ['$phone'],
  BeginPhone: function() {
    phone.keepAwake();
    addEventListener('blur', () => phone.interrupt(true));
    for (const sign of ['focus', 'pointerup']) addEventListener(sign, phone.isBack);
    document.addEventListener('visibilitychange', phone.isBack);
  },

  HasVibrator: function() { return 'vibrate' in navigator && navigator.maxTouchPoints > 0; },
  // Steps of a pause, a strength and a length: 0-120-80;90-200-120. A page knows but one strength.
  Vibrate: function(pattern) {
    const steps = UTF8ToString(pattern).split(';').map(step => step.split('-').map(Number));
    if (navigator.vibrate) navigator.vibrate([0].concat(...steps.map(step => [step[0], step[1] && step[2]])));
  },

  IsDark: function() { return matchMedia('(prefers-color-scheme: dark)').matches; },
  IsTablet: function() { return Math.min(screen.width, screen.height) >= 600; },
  ScreenHeight: function() { return screen.height * devicePixelRatio; },
  Density: function() { return devicePixelRatio; },
  Notch__deps: ['$unsafeEdges'],
  Notch: function() { return unsafeEdges()[1] * devicePixelRatio; },

  Share__deps: ['$phone'],
  Share: function(what) {
    if (!navigator.share) return false;
    const wanted = JSON.parse(UTF8ToString(what));
    navigator.share({text: wanted.text, url: wanted.link}).then(() => _OnShared(true), () => _OnShared(false));
    return true;
  },
});
