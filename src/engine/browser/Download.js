mergeInto(LibraryManager.library, {
  $fetches: {
    last: 0,
    all: {},  // by number

    // Secure lines, and open ones only for who says so. Instead of files of this machine there are those beside the page,
    // if that came over a line that nobody else reads.
    mayReach: (url, protocols) => protocols.includes(url.protocol.slice(0, -1)) ||
        protocols.includes('file') && url.origin === location.origin && isSecureContext,

    begin: (address, protocols, largest, patience, wishes) => {
      const own = {pieces: [], size: 0, status: 0, state: 0, cancel: new AbortController()};
      const wait = () => {
        clearTimeout(own.timer);
        own.timer = setTimeout(() => fetches.fail(own, 'nothing came for too long'), patience * 1000);
      };
      wait();
      fetches.run(own, address, protocols, largest, wishes, wishes.body ? () => {} : wait)
          .catch(error => fetches.fail(own, String(error)));
      fetches.all[++fetches.last] = own;
      return fetches.last;
    },

    run: async (own, address, protocols, largest, wishes, hasCome) => {
      const url = new URL(address, document.baseURI);
      if (!fetches.mayReach(url, protocols)) throw `${url.protocol} is not secure enough`;
      const answer = await fetch(url, Object.assign({
        cache: 'no-store', credentials: 'omit', referrerPolicy: 'no-referrer', signal: own.cancel.signal,
      }, wishes));
      // Of what leads elsewhere a page learns no more than that.
      own.status = answer.type === 'opaqueredirect' ? 302 : answer.status;
      if (!wishes.body && !answer.ok) throw `status ${own.status}`;
      for (const reader = answer.body && answer.body.getReader(); reader;) {
        const piece = await reader.read();
        if (piece.done || own.state) break;
        if (own.size + piece.value.length > largest) throw 'it is larger than it may be';
        own.pieces.push(piece.value);
        own.size += piece.value.length;
        hasCome();
      }
      fetches.end(own, 1);
    },

    end: (own, state) => {
      clearTimeout(own.timer);
      own.state = own.state || state;
    },
    fail: (own, why) => {
      if (own.state) return;
      own.pieces = [new TextEncoder().encode(why)];
      own.size = own.pieces[0].length;
      fetches.end(own, -1);
      own.cancel.abort();
    },
  },

  BeginFetch__deps: ['$fetches'],
  BeginFetch: function(address, protocols, largest) {
    const patience = 5;  // seconds for each piece
    // A page that came over a secure line is led to no other one. Others only developers have.
    const redirect = location.protocol === 'https:' ? 'follow' : 'error';
    return fetches.begin(UTF8ToString(address), UTF8ToString(protocols).split(','), largest, patience, {redirect});
  },

  BeginMessage__deps: ['$fetches'],
  BeginMessage: function(address, largest, headers, bytes, size, patience) {
    const words = UTF8ToString(headers).split('\n'), pairs = [];
    for (let i = 0; i + 1 < words.length; i += 2) pairs.push([words[i], words[i + 1]]);
    return fetches.begin(UTF8ToString(address), ['https'], largest, patience,
                         {method: 'POST', redirect: 'manual', headers: pairs, body: HEAPU8.slice(bytes, bytes + size)});
  },

  ContinueFetch__deps: ['$fetches'],
  ContinueFetch: function(number, size, status) {
    const own = fetches.all[number];
    HEAPU32[size >> 2] = own.size;
    HEAP32[status >> 2] = own.status;
    return own.state;
  },

  TakeFetched__deps: ['$fetches'],
  TakeFetched: function(number, to) {
    for (const piece of fetches.all[number].pieces) {
      HEAPU8.set(piece, to);
      to += piece.length;
    }
  },

  EndFetch__deps: ['$fetches'],
  EndFetch: function(number) {
    if (fetches.all[number]) fetches.fail(fetches.all[number], 'nobody waits for it');
    delete fetches.all[number];
  },
});
