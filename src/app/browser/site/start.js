// Fetches the game, begins it as soon as its first part is here, and brings the others while it is played. What has come
// is kept, so that the next start needs no network.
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

// ---- what the phone keeps. Nothing over plain http or where there is no room: then all comes from the network.
const TYPES = {wasm: 'application/wasm', js: 'text/javascript', pack: 'application/octet-stream'};
const opened = window.caches ? caches.open('hearthwall').catch(() => null) : Promise.resolve(null);
let keeping = Promise.resolve();  // until all is written

const find = name => opened.then(store => store && store.match(name)).catch(() => null);
const answerWith = (name, bytes) => new Response(bytes, {headers: {'content-type': TYPES[name.split('.').pop()]}});
function keep(name, bytes) {
  keeping = keeping.then(() => opened).then(store => store && store.put(name, answerWith(name, bytes))).catch(() => {});
}

// ---- fetching
class Gone extends Error {}  // the server has a newer version, and this one no longer

async function download(file, onBytes, isAgain) {
  const answer = await fetch(file.name, {cache: isAgain ? 'reload' : 'default'});
  if (answer.status == 404 || answer.status == 410) throw new Gone(file.name);
  if (!answer.ok) throw new Error(file.name + ': ' + answer.status);
  const count = new TransformStream({
    transform(bytes, next) {
      onBytes(bytes.length);
      next.enqueue(bytes);
    }
  });
  // The sum that each file holds is checked here.
  const content = answer.body.pipeThrough(count).pipeThrough(new DecompressionStream('gzip'));
  const bytes = await new Response(content).blob();  // lies outside of the page, which would copy it in the midst of a fight
  if (bytes.size != file.size) throw new Error(file.name + ' is not whole');
  return bytes;
}

// The content of a file, however often the line breaks.
async function take(file, onBytes = () => {}) {
  const own = await find(file.name);
  if (own) {
    onBytes(file.packed);
    return own;
  }
  for (let tries = 0;; ++tries) {
    let come = 0;
    try {
      const bytes = await download(file, more => {
        come += more;
        onBytes(more);
      }, tries > 0);
      keep(file.name, bytes);
      return answerWith(file.name, bytes);
    } catch (problem) {
      if (problem instanceof Gone) throw problem;
      onBytes(-come, tries > 0);
      await new Promise(done => {
        setTimeout(done, Math.min(2 ** tries, 20) * 1000);
        addEventListener('online', done, {once: true});
      });
    }
  }
}
const bytesOf = async answer => new Uint8Array(await (await answer).arrayBuffer());

// Into the memory of the game that is played meanwhile: bit by bit, so that no frame waits for it.
async function pour(file) {
  const source = (await take(file)).body.getReader(), start = _malloc(file.size);
  let length = 0;
  for (let bit; !(bit = await source.read()).done; length += bit.value.length) HEAPU8.set(bit.value, start + length);
  return {start, length};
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
const words = sessionStorage.hearthwallWords;
sessionStorage.removeItem('hearthwallWords');

// Of a script and what lies beside it. Pictures are written as addresses that hold them.
function writeFile([name, text]) {
  const bytes = text.split('data:;base64,')[1];
  FS.mkdirTree(name.slice(0, name.lastIndexOf('/')));
  FS.writeFile(name, bytes === undefined ? text : Uint8Array.from(atob(bytes), letter => letter.charCodeAt(0)));
}

var Module = {
  canvas: $('canvas'),
  arguments: words ? words.split('\n')
    : ['--pack', first.as, '--size', innerWidth + 'x' + innerHeight, ...(window.HEARTHWALL_ARGUMENTS || [])],
  files: {},  // of the pack, on their way into the game's memory
  preRun: [() => Object.entries(window.HEARTHWALL_FILES || {}).forEach(writeFile)],
  tell,
  uncover() {
    $('cover').style.opacity = 0;
    setTimeout(() => $('cover').remove(), 300);
  },
};

function showProgress(come, isCut) {
  const all = program.packed + script.packed + first.packed;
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
  const source = take(script, onBytes);
  const compiled = WebAssembly.compileStreaming(take(program, onBytes));
  if (!isHere) await compiled;  // one after the other, so that it is compiled while the pack comes
  Module.files[first.as] = await bytesOf(take(first, onBytes));
  const module = await compiled;
  Module.instantiateWasm = (imports, done) => {
    WebAssembly.instantiate(module, imports).then(instance => done(instance, module));
    return {};
  };
  const begun = new Promise(done => Module.postRun = [done]);
  const element = document.createElement('script');
  element.src = URL.createObjectURL(await (await source).blob());
  document.body.append(element);
  await begun;
  for (const part of later) {
    Module.files[part.as] = await pour(part);
    Module._PartIsHere();
  }
}

// ---- versions
// The one on the server comes while this one is played, whole or not at all, and is there at the next start.
async function renew() {
  const store = await opened;
  if (!store) return;
  const page = await (await fetch('./', {cache: 'no-cache'})).text();
  const newer = JSON.parse(new DOMParser().parseFromString(page, 'text/html').getElementById('version').textContent);
  for (const file of newer.files) {
    await take(file);
    await keeping;
    if (!await find(file.name)) return;  // there is no room
  }
  for (const name of newer.beside) await store.put(name, await fetch(name, {cache: 'no-cache'}));
  await store.put('./', new Response(page, {headers: {'content-type': 'text/html'}}));
  const known = new Set([...newer.files, ...version.files].map(file => new URL(file.name, location).href));
  for (const {url} of await store.keys())
    if (/-\w+\.\w+$/.test(url) && !known.has(url)) await store.delete(url);
}

// Without what is kept of it the server is asked, which has a newer one.
async function beginAnew() {
  const store = await opened;
  if (store) await store.delete('./');
  location.reload();
}

if (navigator.serviceWorker) navigator.serviceWorker.register('worker.js').catch(() => {});
for (const kind of ['gesturestart', 'contextmenu', 'dblclick'])
  addEventListener(kind, event => event.preventDefault());

// Where a phone allows it, the game has the whole screen from the first touch on, as it has from the home screen.
if (matchMedia('(pointer: coarse) and (display-mode: browser)').matches && document.fullscreenEnabled)
  addEventListener('pointerup', () => document.body.requestFullscreen({navigationUI: 'hide'}).catch(() => {}), {once: true});

start().then(renew).catch(problem => {
  console.error(problem);
  if (problem instanceof Gone) tell('page_newer', 'page_anew', beginAnew);
});
