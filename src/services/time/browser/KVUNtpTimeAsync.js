mergeInto(LibraryManager.library, {
  $ownServer: {answer: null},

  // What was kept on the way is so many seconds older than its date. An answer that comes too late, perhaps after the
  // phone has slept, is none to the next question.
  AskOwnServer__deps: ['$ownServer'],
  AskOwnServer: function() {
    const mine = ownServer.answer = {time: 0};
    fetch(location.href, {method: 'HEAD', cache: 'no-store'}).then(answer => {
      mine.time = (Date.parse(answer.headers.get('date')) / 1000 + Number(answer.headers.get('age'))) || -1;
    }).catch(() => { mine.time = -1; });
  },
  TimeOfOwnServer__deps: ['$ownServer'],
  TimeOfOwnServer: function() { return ownServer.answer.time; },
});
