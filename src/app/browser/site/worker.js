// Answers with what start.js has kept, and never chooses what that is. So it can stay as it is for all versions.
'use strict';
addEventListener('install', () => skipWaiting());
addEventListener('activate', event => event.waitUntil(clients.claim()));
addEventListener('fetch', event => {
  const {method, mode, cache, url} = event.request, isPage = mode == 'navigate', {scope} = registration;
  if (method != 'GET' || !isPage && (cache == 'no-cache' || cache == 'reload')) return;  // asks the server itself
  if (isPage && ![scope, scope + 'index.html'].includes(url.replace(/[?#].*/, ''))) return;  // others have pages, too
  const kept = caches.open('hearthwall').then(store => store.match(isPage ? scope : event.request)).catch(() => null);
  // A tab that dies while it keeps a file can leave a browser that never answers this.
  const late = new Promise(done => setTimeout(done, 2000));
  const orNone = () => kept.then(found => found || Promise.reject());
  event.respondWith(Promise.race([kept, late]).then(found => found || Promise.any([fetch(event.request), orNone()])));
});
