// Where a page keeps what the player owns: in the browser's IndexedDB, with a record for each value.
//
// - All is read before main begins. What changed in a frame leaves the page at the end of that frame, as one transaction
//   that waits for no answer, so whoever kills the tab a moment later loses nothing.
// - Each transaction brings all that is not known to have arrived, so one that fails leaves no hole.
// - A browser gives up transactions of a tab that dies before their turn came. What is not known to have arrived lies in
//   localStorage as well, which takes a text at once, and is laid over the rest at the next start.
// - The game runs in one tab. Every start takes the next turn; a transaction fails as soon as somebody has a later one,
//   even if its own tab slept meanwhile.
mergeInto(LibraryManager.library, {
  $kept__deps: ['$FS', '$Browser', '$loudspeaker'],
  $kept__postset: 'kept.start();',
  $kept: {
    DONE: 0, FAILED: 2, DAMAGED: 3, FORBIDDEN: 5,  // as StorePlace::EResult
    state: 0,
    base: null,
    turn: 0,
    sent: 0,        // transactions with values
    arrived: 0,     // the newest commit among those that came through
    anew: 0,        // the first of those after which nothing older may stand
    owed: null,     // key -> [value, the transaction that brought it]
    values: null,   // as they were at the start, until the first is written
    copies: null,
    isRead: false,  // or nothing is written: it would replace a game that is only out of reach now
    isOver: false,  // another tab plays

    start: async () => {
      kept.owed = new Map(), kept.values = new Map(), kept.copies = new Map();
      addRunDependency('saved game');
      await kept.beAlone();
      for (let tries = 0; !kept.isRead && tries < 3; ++tries)
        await kept.read().catch(problem => { kept.fail(problem); return kept.makeRoom(problem); });
      if (navigator.storage && navigator.storage.persist) navigator.storage.persist();
      if (!kept.isOver) removeRunDependency('saved game');
    },
    answer: request => new Promise((done, fail) => {
      request.onsuccess = () => done(request.result);
      request.onerror = () => fail(request.error);
    }),
    open: async () => {
      const request = indexedDB.open('hearthwall', 1);
      request.onupgradeneeded = () =>
        ['turns', 'values', 'copies', 'files'].forEach(name => request.result.createObjectStore(name));
      kept.base = await kept.answer(request);
      kept.base.onclose = () => { kept.base = null; kept.fail('it was closed'); };
    },
    read: async () => {
      await kept.open();
      const aside = kept.aside(), newest = Math.max(0, ...aside);
      const turns = kept.base.transaction('turns', 'readwrite').objectStore('turns');
      const last = (await kept.answer(turns.getAllKeys())).pop() || 0;
      kept.turn = Math.max(last, newest) + 1;  // without room only localStorage knows the newest
      turns.put(0, kept.turn);
      turns.delete(IDBKeyRange.upperBound(kept.turn - 1000));

      const all = kept.base.transaction(['turns', 'values', 'copies', 'files']);  // after that, whoever else writes
      const map = async (name, range) => {
        const store = all.objectStore(name);
        const [keys, values] = await Promise.all([store.getAllKeys(range), store.getAll(range)].map(kept.answer));
        return new Map(keys.map((key, i) => [key, values[i]]));
      };
      const [values, copies, files] =
        await Promise.all([map('values'), map('copies', IDBKeyRange.lowerBound('0')), map('files')]);
      addOnPreRun(() => files.forEach((bytes, path) => {  // no file can be written until the program has memory
        FS.mkdirTree(path.replace(/[^/]*$/, ''));
        FS.writeFile(path, bytes);
      }));
      kept.values = values, kept.copies = copies, kept.isRead = true, kept.state = kept.DONE;
      try {
        const text = localStorage.getItem('hearthwall ' + newest) || '';
        const owed = kept.unpack(Uint8Array.from(text, letter => letter.charCodeAt(0)));
        owed.forEach((value, key) => kept.owed.set(key, [value, 0]));
        localStorage.setItem('hearthwall ' + kept.turn, text);
        aside.forEach(turn => localStorage.removeItem('hearthwall ' + turn));
      } catch (problem) {
        // nothing was on its way, or nobody may know
      }
    },

    // The turns from which localStorage has something.
    aside: () => {
      try {
        return Object.keys(localStorage).filter(key => /^hearthwall \d+$/.test(key)).map(key => +key.slice(11));
      } catch (problem) {
        return [];
      }
    },

    // ---- one tab
    lock: options => new Promise(done => {
      if (!navigator.locks) return done(true);  // then whoever comes last plays
      navigator.locks.request('hearthwall', options, lock => {
        done(Boolean(lock));
        return lock && new Promise(() => {});
      }).catch(problem => problem.name == 'AbortError' ? kept.stop() : done(true));  // or pages may keep nothing here
    }),
    beAlone: async () => {
      const takesOver = history.state && history.state.takesOver;
      if (takesOver) history.replaceState(null, '');
      for (let tries = 0; !takesOver && tries < 5; ++tries) {  // the last game may be closing
        if (await kept.lock({ifAvailable: true})) return;
        await new Promise(done => setTimeout(done, 100));
      }
      if (!takesOver) await new Promise(kept.tell);
      await kept.lock({steal: true});
    },
    stop: () => {
      if (kept.isOver) return;
      kept.end();
      kept.tell(() => {
        history.replaceState({takesOver: true}, '');
        location.reload();
      });
    },
    tell: action => Module.tell('page_elsewhere', 'page_here', action),
    // Nothing is played, heard or written any more.
    end: () => {
      kept.isOver = true;
      Browser.mainLoop.pause();
      loudspeaker.isOpen = false;
      if (loudspeaker.context) loudspeaker.context.suspend();
    },

    // ---- writing
    fail: problem => {
      if (problem && problem.name == 'ConstraintError') return kept.stop();
      const state = kept.isForbidden() ? kept.FORBIDDEN : kept.FAILED;
      if (kept.state != state) console.warn('the browser does not save: ' + problem);
      kept.state = state;
    },
    // In frames of other pages, or because the player wants it so. Then nobody may even ask for this.
    isForbidden: () => {
      try {
        localStorage.getItem('');
      } catch (problem) {
        return problem.name == 'SecurityError';
      }
      return false;
    },
    // False if that was not the problem, or nothing could give way.
    makeRoom: async problem => Boolean(problem) && problem.name == 'QuotaExceededError' && Module.makeRoom(),
    begin: name => {
      const all = kept.base.transaction(['turns', name], 'readwrite', {durability: 'relaxed'});
      const turns = all.objectStore('turns');
      turns.add(0, kept.turn + 1);  // fails if there is a later turn, and with it all of this
      turns.delete(kept.turn + 1);
      turns.put(0, kept.turn);
      all.onabort = () => all.error && all.error.name == 'ConstraintError' && kept.stop();
      return all;
    },
    // For what the game can do without.
    change: (name, work) => {
      if (!kept.isRead || kept.isOver) return;
      try {
        work(kept.begin(name).objectStore(name));
      } catch (problem) {
        console.warn(`the browser does not keep ${name}: ${problem}`);
      }
    },
    owing: () => new Map([...kept.owed].map(([key, [value]]) => [key, value])),
    write: changes => {
      const number = ++kept.sent;
      changes.forEach((value, key) => kept.owed.set(key, [value, number]));
      const stamp = kept.owing().get('');
      if (!kept.isRead || kept.isOver) return;
      kept.values = kept.copies = new Map();
      try {  // this decoder only moves bytes above 127 to where no letters are
        const all = kept.pack(kept.owing());
        localStorage.setItem('hearthwall ' + kept.turn, new TextDecoder('x-user-defined').decode(all));
      } catch (problem) {
        // without room or leave there is only the transaction
      }
      try {
        const all = kept.begin('values'), values = all.objectStore('values');
        if (kept.anew) values.clear();
        kept.owed.forEach(([value], key) => value.length ? values.put(value, key) : values.delete(key));
        all.onabort = async () => await kept.makeRoom(all.error) ? kept.write(new Map()) : kept.fail(all.error);
        all.oncomplete = () => {
          kept.owed.forEach(([, last], key) => last <= number && kept.owed.delete(key));
          if (number >= kept.anew) kept.anew = 0;
          if (stamp) kept.arrived = Number(new DataView(stamp.buffer, stamp.byteOffset).getBigInt64(9, true));
          if (kept.state != kept.DAMAGED) kept.state = kept.DONE;
        };
        if (all.commit) all.commit();
      } catch (problem) {  // phones close it now and then while a tab sleeps
        kept.base = null;
        kept.fail(problem);
        kept.open().then(() => { kept.state = kept.DAMAGED; }, kept.fail);
      }
    },

    // ---- lists of values, as StorePlace.cpp describes them
    pack: map => {
      const parts = [];
      map.forEach((value, key) => {
        const name = new TextEncoder().encode(key);
        parts.push(new Uint8Array(new Uint32Array([name.length, value.length]).buffer), name, value);
      });
      const all = new Uint8Array(parts.reduce((size, part) => size + part.length, 0));
      parts.reduce((at, part) => (all.set(part, at), at + part.length), 0);
      return all;
    },
    unpack: bytes => {
      const map = new Map(), sizes = new DataView(bytes.buffer), text = new TextDecoder();
      for (let at = 0; at < bytes.length;) {
        const key = at + 8, value = key + sizes.getUint32(at, true);
        at = value + sizes.getUint32(at + 4, true);
        map.set(text.decode(bytes.subarray(key, value)), bytes.slice(value, at));
      }
      return map;
    },
  },

  StoreState__deps: ['$kept'],
  StoreState: function() { return kept.state; },
  StoreRead__deps: ['$kept'],
  StoreRead: function(what, to) {
    const all = kept.pack([kept.values, kept.owing(), kept.copies][what]);
    if (to) HEAPU8.set(all, to);
    return all.length;
  },
  StoreArrived__deps: ['$kept'],
  StoreArrived: function() { return kept.owed.size ? kept.arrived : Infinity; },
  StoreForgetOwed__deps: ['$kept'],
  StoreForgetOwed: function() { kept.owed.clear(); },
  StoreWrite__deps: ['$kept'],
  StoreWrite: function(changes, size) { kept.write(kept.unpack(HEAPU8.slice(changes, changes + size))); },
  StoreStartAnew__deps: ['$kept'],
  StoreStartAnew: function(copiesToo) {
    kept.change('copies', copies => copiesToo ? copies.clear() : kept.values.size && copies.put(kept.pack(kept.values), '!damaged'));
    kept.owed.clear();
    kept.anew = kept.sent + 1;
    if (kept.state == kept.DAMAGED) kept.state = kept.DONE;
    if (copiesToo) kept.write(new Map());
  },
  StoreCopy__deps: ['$kept'],
  StoreCopy: function(name, oldest, values, size) {
    kept.change('copies', copies => {
      copies.put(HEAPU8.slice(values, values + size), UTF8ToString(name));
      copies.delete(IDBKeyRange.bound('0', UTF8ToString(oldest), false, true));
    });
  },
  KeepFile__deps: ['$kept'],
  KeepFile: function(path) {
    const name = UTF8ToString(path);
    kept.change('files', files =>
      FS.analyzePath(name).exists ? files.put(FS.readFile(name), name) : files.delete(name));
  },
});
