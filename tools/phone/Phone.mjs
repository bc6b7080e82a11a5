// A phone for tests and measures: Debian's Chromium with the size and the fingers of one, and a web server for the game.
//
//   const site = await Site.open();                      // build/phone/site on a port of its own
//   const phone = await Phone.start();
//   const game = await phone.open(site, {arguments: ['--seed', '7'], files: {'/play.txt': 'wait 2s'}});
//   await game.tap(195, 400);                            // in units of the page, which is 390 wide and 844 high
//   await game.drag([75, 700], [233, 385]);
//   await game.picture('build/phone/shots/tower.png');
//   await game.kill();                                   // as the system would, without a word to the page
//   await phone.cutNetwork(true);
//   await phone.stop(), site.close();
import {spawn} from 'node:child_process';
import {createReadStream, mkdirSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync} from 'node:fs';
import {createServer} from 'node:http';
import {tmpdir} from 'node:os';
import {dirname, extname, join, normalize} from 'node:path';

export const WIDTH = 390, HEIGHT = 844;
const PATIENCE = 120;  // seconds that a command may take: a page that waits for something, too
export const wait = seconds => new Promise(done => setTimeout(done, seconds * 1000));

const KINDS = {'.html': 'text/html', '.js': 'text/javascript', '.wasm': 'application/wasm', '.json': 'application/json',
  '.png': 'image/png', '.webmanifest': 'application/manifest+json'};

export class Site {
  asked = [];  // [path, bytes] of all that was fetched; 0 if only the head was, which tells the time
  isDown = false;
  mishaps = [];  // [part of a path, 'cut' or 'damaged']: happens to the next such file, once

  static async open(folder = 'build/phone/site') {
    const site = new Site;
    site.folder = folder;
    site.server = createServer((request, answer) => {
      if (site.isDown) return request.destroy();
      const path = normalize(decodeURIComponent(new URL(request.url, 'http://phone').pathname));
      const file = join(site.folder, path.endsWith('/') ? path + 'index.html' : path);
      const size = statSync(file, {throwIfNoEntry: false})?.size;
      if (size === undefined) return answer.writeHead(404).end();
      site.asked.push([path, request.method === 'HEAD' ? 0 : size]);
      answer.writeHead(200, {'content-type': KINDS[extname(file)] || 'application/octet-stream', 'content-length': size,
        'cache-control': 'no-cache'});
      const mishap = site.mishaps.findIndex(([part]) => path.includes(part));
      if (mishap < 0) return createReadStream(file).pipe(answer);
      const bytes = readFileSync(file), [[, what]] = site.mishaps.splice(mishap, 1);
      if (what === 'cut') return answer.write(bytes.subarray(0, size / 2), () => answer.destroy());
      bytes[size >> 1] ^= 1;
      answer.end(bytes);
    });
    await new Promise(done => site.server.listen(0, '127.0.0.1', done));
    site.address = `http://localhost:${site.server.address().port}/`;
    return site;
  }
  close() {
    this.server.close();
    this.server.closeAllConnections();
  }
}

export class Phone {
  #calls = new Map;
  #number = 0;
  #listeners = new Map;  // by tab

  // A folder that is there already holds what an earlier phone kept.
  static async start({profile} = {}) {
    const phone = new Phone;
    phone.ownProfile = !profile;
    phone.profile = profile || mkdtempSync(join(tmpdir(), 'hearthwall-phone-'));
    phone.process = spawn('chromium', [
      '--headless=new', '--remote-debugging-pipe', `--user-data-dir=${phone.profile}`, '--no-first-run', '--disable-quic',
      '--disable-background-networking', '--disable-component-update', '--disable-sync', '--use-gl=angle',
      '--use-angle=swiftshader', '--enable-unsafe-swiftshader', '--ignore-gpu-blocklist',
      ...(process.getuid() === 0 ? ['--no-sandbox'] : []),
    ], {stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'], detached: true});  // a group of its own
    phone.ended = new Promise(done => phone.process.once('exit', done));
    phone.process.once('error', error => { throw error; });
    let rest = '';
    phone.process.stdio[3].on('error', () => {});
    phone.process.stdio[4].setEncoding('utf8').on('data', text => {
      const messages = (rest + text).split('\0');
      rest = messages.pop();
      for (const message of messages) phone.#hear(JSON.parse(message));
    });
    await phone.call('Target.setDiscoverTargets', {discover: true});
    return phone;
  }

  // What the browser's tools understand: https://chromedevtools.github.io/devtools-protocol
  call(method, params = {}, sessionId) {
    const id = ++this.#number;
    this.process.stdio[3].write(JSON.stringify({id, method, params, sessionId}) + '\0');
    return new Promise((done, failed) => {
      const patience = setTimeout(() => failed(new Error(`${method}: the browser does not answer`)), PATIENCE * 1000);
      patience.unref();
      this.#calls.set(id, {method, done, failed, patience});
    });
  }
  #hear({id, result, error, method, params, sessionId}) {
    if (id) {
      const call = this.#calls.get(id);
      this.#calls.delete(id);
      clearTimeout(call.patience);
      return error ? call.failed(new Error(`${call.method}: ${error.message}`)) : call.done(result);
    }
    this.#listeners.get(sessionId)?.(method, params);
  }

  // A tab with the game. `arguments` go to the program, `files` lie beside it. A script that plays there has true fingers
  // with `touches`. `display` is [width, height, pixels for each of these units].
  async open(site, {arguments: words = [], files = {}, touches = false, display = [WIDTH, HEIGHT, 1.5]} = {}) {
    const {targetId} = await this.call('Target.createTarget', {url: 'about:blank'});
    const {sessionId} = await this.call('Target.attachToTarget', {targetId, flatten: true});
    const tab = new Tab((method, params) => this.call(method, params, sessionId), targetId, this);
    this.#listeners.set(sessionId, (method, params) => tab.hear(method, params));
    for (const domain of ['Page', 'Runtime', 'Network']) await tab.call(`${domain}.enable`);
    await tab.turn(...display);
    await tab.call('Emulation.setTouchEmulationEnabled', {enabled: true, maxTouchPoints: 5});
    await tab.call('Page.addScriptToEvaluateOnNewDocument', {source:
      `window.HEARTHWALL_ARGUMENTS = ${JSON.stringify(words)}; window.HEARTHWALL_FILES = ${JSON.stringify(files)};`});
    await tab.call('Runtime.addBinding', {name: 'HEARTHWALL_SHOT'});
    if (touches) await tab.call('Runtime.addBinding', {name: 'HEARTHWALL_TOUCH'});
    await tab.call('Page.navigate', {url: site.address});
    return tab;
  }

  async stop() {
    process.kill(-this.process.pid, 'SIGKILL');
    await this.ended;
    if (this.ownProfile) rmSync(this.profile, {recursive: true, force: true, maxRetries: 10, retryDelay: 200});
  }
}

class Tab {
  log = [];  // what the page said
  problems = [];  // exceptions that nobody caught
  shots = new Map;  // pictures that a script took: name.png -> base64
  fingers = new Map;
  touched = Promise.resolve();

  constructor(call, id, phone) {
    Object.assign(this, {call, id, phone});
  }
  hear(method, params) {
    if (method === 'Runtime.consoleAPICalled')
      this.log.push(...params.args.map(part => part.value ?? part.description).join(' ').split('\n'));
    if (method === 'Runtime.exceptionThrown')
      this.problems.push(params.exceptionDetails.exception?.description ?? params.exceptionDetails.text);
    if (method === 'Runtime.bindingCalled' && params.name === 'HEARTHWALL_SHOT')
      this.shots.set(...params.payload.split(' '));
    else if (method === 'Runtime.bindingCalled')
      this.touched = this.touched.then(() => this.touch(...JSON.parse(params.payload)))
        .then(() => this.run(() => { window.HEARTHWALL_TOUCHED = true; })).catch(() => {});  // it may be gone by now
  }

  // Waits until the page says something like it. A script that fails says where, and nobody waits any longer.
  async says(text, patience = 30) {
    for (const end = Date.now() + patience * 1000;; await wait(.1)) {
      if (this.log.some(line => line.includes(text))) return;
      const problem = this.problems[0] ?? this.log.find(line => /^\S+\.txt:\d+: /.test(line));
      if (problem || Date.now() > end)
        throw new Error(`The page did not say "${text}". ${problem ?? 'Its last words:\n' + this.log.slice(-20).join('\n')}`);
    }
  }

  // What a function answers in the page.
  async run(work, ...values) {
    const {result, exceptionDetails} = await this.call('Runtime.evaluate',
      {expression: `(${work})(...${JSON.stringify(values)})`, awaitPromise: true, returnByValue: true});
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
    return result.value;
  }

  // how: touchStart, touchMove, touchEnd or touchCancel, with which the system takes all fingers
  touch(id, how, x, y) {
    if (how === 'touchCancel') this.fingers.clear();
    else if (how === 'touchEnd') this.fingers.delete(id);
    else this.fingers.set(id, {id, x, y});
    const type = how === 'touchEnd' && this.fingers.size ? 'touchMove' : how;  // of those that are still there
    return this.call('Input.dispatchTouchEvent', {type, touchPoints: [...this.fingers.values()]});
  }
  async tap(x, y, seconds = .05) {
    await this.touch(0, 'touchStart', x, y);
    await wait(seconds);
    await this.touch(0, 'touchEnd');
  }
  async drag(from, to, seconds = .5) {
    const STEPS = 20;
    await this.touch(0, 'touchStart', ...from);
    for (let i = 1; i <= STEPS; ++i) {
      await wait(seconds / STEPS);
      await this.touch(0, 'touchMove', ...from.map((start, side) => start + (to[side] - start) * i / STEPS));
    }
    await this.touch(0, 'touchEnd');
  }

  // Turned, folded or another phone.
  turn(width, height, deviceScaleFactor) {
    return this.call('Emulation.setDeviceMetricsOverride', {width, height, deviceScaleFactor, mobile: true});
  }
  async picture(file) {
    const {data} = await this.call('Page.captureScreenshot');
    mkdirSync(dirname(file), {recursive: true});
    writeFileSync(file, Buffer.from(data, 'base64'));
  }
  // As if the phone had a slower processor, or no network.
  slowDown(times) {
    return this.call('Emulation.setCPUThrottlingRate', {rate: times});
  }
  cutNetwork(isCut) {
    return this.call('Network.emulateNetworkConditions',
      {offline: isCut, latency: 0, downloadThroughput: -1, uploadThroughput: -1});
  }
  async kill() {
    this.call('Page.crash').catch(() => {});
    await wait(.2);
    await this.close();
    await wait(1);  // or Chromium may wait for ever for the service worker that died with it
  }
  close() {
    return this.phone.call('Target.closeTarget', {targetId: this.id});
  }
}
