// Begins the game as soon as its first part is here, and hands it the others while it is played.
'use strict';
const $ = id => document.getElementById(id);
const version = JSON.parse($('version').textContent);
const [program, script, first, ...later] = version.files;

// ---- what the page says
const texts = (() => {
  const wanted = navigator.language || 'en';
  if (/^zh-(tw|hk|mo|hant)/i.test(wanted)) return version.texts.tc;
  return version.texts[wanted.slice(0, 2).toLowerCase()] || version.texts.en;
})();

// One sentence above everything, with a button or without, until that is tapped or another one comes. Names of
// content/texts/page.csv are said in the player's language. Without a sentence the last one goes.
function tell(sentence, button, action) {
  $('word').hidden = !sentence;
  $('sentence').textContent = texts[sentence] || sentence;
  $('button').hidden = !button;
  $('button').textContent = texts[button] || button;
  $('button').onclick = () => {
    tell();
    action();
  };
}

// ---- fetching
const address = new URL('./', location).href;
const store = (async () => caches.open('hearthwall'))().catch(() => null);  // pages in frames may not even ask
// What is kept, or nothing: a tab that dies while it keeps a file can leave a browser that never answers.
const soon = answer => Promise.race([answer, new Promise(done => setTimeout(done, 2000))]).catch(() => null);
const find = name => soon(store.then(kept => kept && kept.match(name)));
const bringer = new Worker(URL.createObjectURL(
    new Blob([`const page = ${JSON.stringify(address)}, soon = ${soon};`, $('bring').textContent])));

// The saved game comes first: where there is no room for it, the last part that is kept goes and is fetched again another
// time. What a start waits for stays. False if nothing is left that could go.
let room;
const makeRoom = () => room = room || (async () => {
  const kept = await store;
  for (const part of kept ? [...later].reverse() : []) if (await soon(kept.delete(part.name))) return true;
  return false;
})().finally(() => room = null);

class Gone extends Error {}  // the server has a newer version, and this one no longer

const bring = (file, onBytes = () => {}) => new Promise((done, fail) => {
  const {port1: port, port2: other} = new MessageChannel;
  port.onmessage = ({data: {more, isCut, content, problem, isGone}}) => {
    if (problem) fail(isGone ? new Gone(file.name) : new Error(problem));
    else if (content) done(content);
    else onBytes(more, isCut);
  };
  bringer.postMessage(file, [other]);
});

// Into the memory of the game that is played meanwhile: bit by bit, so that no frame waits for it.
async function pour(file, content) {
  const BIT = 1 << 18, start = _malloc(file.size);
  if (!start) throw new Error('there is no memory for ' + file.name);  // the game does without
  for (let at = 0; at < file.size; at += BIT)
    HEAPU8.set(new Uint8Array(await content.slice(at, at + BIT).arrayBuffer()), start + at);
  return {start, length: file.size};
}

// ---- the game
// A picture that is not drawn anew has to stay.
const getContext = HTMLCanvasElement.prototype.getContext;
HTMLCanvasElement.prototype.getContext = function(kind, wishes) {
  const context = getContext.call(this, kind, {...wishes, preserveDrawingBuffer: true, alpha: false});
  if (!context && kind == 'webgl2') tell('page_old');
  return context;
};

// After a script's kill the game says with which words it goes on.
let words;
try {
  words = sessionStorage.hearthwallWords;
  sessionStorage.removeItem('hearthwallWords');
} catch (problem) {
  // who lets no page keep anything can still play
}

// Of a script and what lies beside it. Pictures are written as addresses that hold them.
function writeFile([name, text]) {
  const bytes = text.split('data:;base64,')[1];
  FS.mkdirTree(name.slice(0, name.lastIndexOf('/')));
  FS.writeFile(name, bytes === undefined ? text : Uint8Array.from(atob(bytes), letter => letter.charCodeAt(0)));
}

// Browsers note for each line where it was said, which takes about a millisecond. So they hear several at once.
const lines = [];
function log(line) {
  if (lines.push(line) == 1) setTimeout(() => console.log(lines.splice(0).join('\n')), 100);
}

// A page that is opened behind others, or in one of them, has no size yet.
const size = [innerWidth, innerHeight].map(side => Math.max(side, 64)).join('x');

var Module = {
  canvas: $('canvas'),
  arguments: words ? words.split('\n')
    : ['--pack', first.as, '--size', size, ...(window.HEARTHWALL_ARGUMENTS || [])],
  files: {},  // of the pack, on their way into the game's memory
  preRun: [() => Object.entries(window.HEARTHWALL_FILES || {}).forEach(writeFile)],
  print: log,
  printErr: log,
  tell,
  makeRoom,
};

function showProgress(come, isCut) {
  const all = [program, script, first].reduce((sum, file) => sum + file.packed, 0);
  $('bar').hidden = false;
  $('fill').style.width = 100 * come / all + '%';
  const left = ((all - come) / 1e6).toLocaleString(undefined, {minimumFractionDigits: 1, maximumFractionDigits: 1});
  $('left').textContent = isCut ? texts.page_cut : come < all ? texts.page_left.replace('{0}', left) : '';
}

async function start() {
  if (!window.WebAssembly || !window.WebGL2RenderingContext || !window.DecompressionStream) return tell('page_old');
  let come = 0;
  const isHere = await find(first.name);
  const onBytes = isHere ? () => {} : (more, isCut) => showProgress(come += more, isCut);
  const source = bring(script, onBytes), compiled = bring(program, onBytes);
  const content = bring({...first, inBytes: true}, onBytes);
  Module.instantiateWasm = (imports, done) => {
    Promise.all([compiled, content]).then(async ([module, bytes]) => {
      Module.files[first.as] = new Uint8Array(bytes);
      done(await WebAssembly.instantiate(module, imports), module);
    });
    return {};
  };
  const seen = new Promise(done => Module.uncover = done).then(() => {
    $('cover').style.opacity = 0;
    setTimeout(() => $('cover').remove(), 300);
  });
  const element = document.createElement('script');
  element.src = URL.createObjectURL(await source);
  document.body.append(element);
  await Promise.all([compiled, content]);
  const patience = new Promise(done => setTimeout(done, 20_000));  // a newer version may mend one that shows nothing
  await Promise.race([seen, patience]);
  for (let left = later.length; left > 0; --left) {
    const wanted = UTF8ToString(Module._NextPart()), part = later.find(({as}) => as == wanted);
    Module.files[part.as] = await pour(part, await bring(part));
    Module._PartIsHere();
  }
}

// Without what is kept of it the server is asked, which has a newer one.
async function beginAnew() {
  const kept = await store;
  if (kept) await soon(kept.delete('./'));
  location.reload();
}

(async () => navigator.serviceWorker.register('worker.js'))().catch(() => {});
for (const kind of ['gesturestart', 'contextmenu', 'dblclick'])
  addEventListener(kind, event => event.preventDefault());

// Where a phone allows it, the game has the whole screen from the first touch on, as it has from the home screen.
if (matchMedia('(pointer: coarse) and (display-mode: browser)').matches && document.fullscreenEnabled)
  addEventListener('pointerup', () => document.body.requestFullscreen({navigationUI: 'hide'}).catch(() => {}), {once: true});

// Where a desktop's program would have crashed: whatever it was in the middle of must not be saved.
function look(problem) {
  const {RuntimeError, Exception = RuntimeError} = WebAssembly;
  if (!(problem instanceof RuntimeError || problem instanceof Exception)) return;
  kept.end();
  tell('page_failed', 'page_anew', () => location.reload());
}
addEventListener('error', ({error}) => look(error));
addEventListener('unhandledrejection', ({reason}) => look(reason));  // as the game starts, or hears an answer

start().catch(problem => {
  console.error(problem);
  look(problem);
  if (problem instanceof Gone) tell('page_newer', 'page_anew', beginAnew);
  if (/CompileError/.test(problem)) tell('page_old');  // it lacks instructions that the program uses
}).then(() => bringer.postMessage(version));
