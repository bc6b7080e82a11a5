mergeInto(LibraryManager.library, {
  $ownServer: {time: 0},

  // What was kept on the way is so many seconds older than its date.
  AskOwnServer__deps: ['$ownServer'],
  AskOwnServer: function() {
    ownServer.time = 0;
    fetch(location.href, {method: 'HEAD', cache: 'no-store'}).then(answer => {
      ownServer.time = (Date.parse(answer.headers.get('date')) / 1000 + Number(answer.headers.get('age'))) || -1;
    }).catch(() => { ownServer.time = -1; });
  },
  TimeOfOwnServer__deps: ['$ownServer'],
  TimeOfOwnServer: function() { return ownServer.time; },
});
