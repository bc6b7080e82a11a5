// Answers with what start.js has kept, and never chooses what that is. So it can stay as it is for all versions.
'use strict';
addEventListener('install', () => skipWaiting());
addEventListener('activate', event => event.waitUntil(clients.claim()));
addEventListener('fetch', event => {
  const {method, mode, cache, url} = event.request, isPage = mode == 'navigate', {scope} = registration;
  if (method != 'GET' || !isPage && (cache == 'no-cache' || cache == 'reload')) return;  // asks the server itself
  if (isPage && ![scope, scope + 'index.html'].includes(url.replace(/[?#].*/, ''))) return;  // others have pages, too
  const name = isPage ? scope : event.request;
  event.respondWith(caches.open('hearthwall').then(store => store.match(name)).catch(() => null)
      .then(kept => kept || fetch(event.request)));
});
