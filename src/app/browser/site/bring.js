// Brings the files of the game and keeps them, beside the page: to unpack one there would stop the game for longer than a
// frame. `page` is its address; `soon` stands in start.js. The page sends a file and hears through a port how many bytes
// have come, and then the content: a Blob, the program compiled, or bytes if it wants them.
'use strict';
const TYPES = {wasm: 'application/wasm', js: 'text/javascript', pack: 'application/octet-stream'};
// Nothing is kept over plain http or where there is no room: then all comes from the network.
const opened = (async () => caches.open('hearthwall'))().catch(() => null);
let keeping = Promise.resolve();  // until all is written
let line = Promise.resolve();  // each file has it for itself, so that the program is compiled while the pack comes

class Gone extends Error {}  // the server has a newer version, and this one no longer

async function download(file, onBytes, isAgain) {
  const answer = await fetch(page + file.name, {cache: isAgain ? 'reload' : 'default'});
  if (answer.status == 404 || answer.status == 410) throw new Gone(file.name);
  if (!answer.ok) throw new Error(file.name + ': ' + answer.status);
  const count = new TransformStream({
    transform(bytes, next) {
      onBytes(bytes.length);
      next.enqueue(bytes);
    }
  });
  // The sum that each file holds is checked here.
  const body = answer.body.pipeThrough(count).pipeThrough(new DecompressionStream('gzip'));
  const content = await new Response(body, {headers: {'content-type': TYPES[file.name.split('.').pop()]}}).blob();
  if (content.size != file.size) throw new Error(file.name + ' is not whole');
  return content;
}

// The content of a file, however often the line breaks.
async function bring(file, onBytes = () => {}) {
  const store = await opened;
  for (let tries = 0;; ++tries) {
    const own = store && await soon(store.match(page + file.name));
    if (own) {
      onBytes(file.packed);
      return own.blob();
    }
    let come = 0;
    try {
      const next = () => download(file, more => {
        come += more;
        onBytes(more);
      }, tries > 0);
      const content = await (line = line.then(next, next));
      if (store) keeping = keeping.then(() => store.put(page + file.name, new Response(content))).catch(() => {});
      return content;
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

// The version on the server comes while this one is played, and is there at the next start: whole, or with as many of its
// later parts as there is room for. Those of this one give way.
async function renew(version) {
  const store = await opened;
  if (!store) return;
  const text = await (await fetch(page, {cache: 'no-cache'})).text();
  if (!/<\/html>/.test(text)) return;  // it is just being put onto the server, and would be kept for ever
  const newer = JSON.parse(text.match(/ id="version">(.*?)<\/script>/s)[1]);
  const keepOnly = async files => {
    const known = new Set(files.map(file => page + file.name));
    for (const {url} of await store.keys())
      if (url.startsWith(page) && /-[0-9a-f]{12}\.\w+$/.test(url) && !known.has(url)) await store.delete(url);
  };
  const keep = async file => {
    await bring(file);
    await keeping;
    return store.match(page + file.name);
  };
  const keepPage = async () => {
    for (const name of newer.beside) await store.put(page + name, await fetch(page + name, {cache: 'no-cache'}));
    await store.put(page, new Response(text, {headers: {'content-type': 'text/html'}}));
  };
  const WAITED_FOR = 3;  // files, by every start
  await keepOnly([...newer.files, ...version.files]);
  for (const [i, file] of newer.files.entries()) {
    if (await keep(file)) continue;
    if (i >= WAITED_FOR) break;
    await keepOnly([...newer.files, ...version.files.slice(0, WAITED_FOR)]);
    if (!await keep(file)) return;
  }
  for (const later of newer.files.slice(WAITED_FOR).reverse())
    try {
      return await keepPage();
    } catch (problem) {
      if (problem.name != 'QuotaExceededError') throw problem;
      await store.delete(page + later.name);  // the parts have left no room
    }
  await keepPage();
}

onmessage = async ({data: wanted, ports: [to]}) => {
  if (wanted.files) return renew(wanted).catch(() => {});
  try {
    const file = await bring(wanted, (more, isCut) => to.postMessage({more, isCut}));
    const content = file.type == 'application/wasm' ? await WebAssembly.compileStreaming(new Response(file))
      : wanted.inBytes ? await file.arrayBuffer() : file;
    to.postMessage({content}, wanted.inBytes ? [content] : []);
  } catch (problem) {
    to.postMessage({problem: String(problem), isGone: problem instanceof Gone});
  }
};
