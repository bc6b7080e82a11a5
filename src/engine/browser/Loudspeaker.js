// Browsers keep silent until the player touches the page, and some once more after a phone call.
mergeInto(LibraryManager.library, {
  $loudspeaker: {context: null, isOpen: false},

  OpenLoudspeaker__deps: ['$loudspeaker', '$getWasmTableEntry'],
  OpenLoudspeaker: function(rate, samples, stereo, fill) {
    const Context = window.AudioContext || window.webkitAudioContext;
    if (!Context) return false;
    if (loudspeaker.context) {
      loudspeaker.isOpen = true;
      loudspeaker.context.resume();
      return true;
    }
    try {
      loudspeaker.context = new Context({sampleRate: rate});
    } catch (problem) {  // there is none, or other pages have it
      return false;
    }
    loudspeaker.isOpen = true;
    const context = loudspeaker.context;
    const ask = getWasmTableEntry(fill);
    const node = context.createScriptProcessor(samples, 0, 2);
    node.onaudioprocess = event => {
      if (!loudspeaker.isOpen) return;
      ask();
      const heard = HEAPF32.subarray(stereo >> 2, (stereo >> 2) + 2 * samples);
      const left = event.outputBuffer.getChannelData(0), right = event.outputBuffer.getChannelData(1);
      for (let i = 0; i < samples; ++i) {
        left[i] = heard[2 * i];
        right[i] = heard[2 * i + 1];
      }
    };
    node.connect(context.destination);

    const isSilenced = () => loudspeaker.isOpen && context.state !== 'running';
    for (const touch of ['pointerdown', 'pointerup', 'touchend', 'keydown'])
      addEventListener(touch, () => isSilenced() && context.resume(), true);
    // Time goes on meanwhile, or all that was missed would be heard at once.
    setInterval(() => isSilenced() && ask(), 1000 * samples / rate);
    return true;
  },

  CloseLoudspeaker__deps: ['$loudspeaker'],
  CloseLoudspeaker: function() {
    loudspeaker.isOpen = false;
    loudspeaker.context.suspend();
  },
});
