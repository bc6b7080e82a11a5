// What becomes of the page on a bad line, without any, and when there is a newer version.
import assert from 'node:assert/strict';
import {cpSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync} from 'node:fs';
import {tmpdir} from 'node:os';
import {join} from 'node:path';
import {test} from 'node:test';
import {Phone, Site, wait} from '../../tools/phone/Phone.mjs';

const PLAYS = 'GameManager.OnLoadComplete';
const partsOf = site => readdirSync(site.folder).filter(name => name.endsWith('.pack'));

// Until all of the version on the server is kept, which the next start will play.
async function isKept(game, site) {
  const page = readFileSync(join(site.folder, 'index.html'), 'utf8');
  for (let i = 0; i < 600; ++i, await wait(.2)) {
    const kept = await game.run(async () => (await (await (await caches.open('hearthwall')).match('./'))?.text()) || '');
    if (kept === page) return;
  }
  assert.fail('The game was not kept. ' + game.log.slice(-5).join('\n') + game.problems);
}

test('A page is played on a bad line, without one, and in its newest version', async () => {
  const site = await Site.open(), phone = await Phone.start();
  const newer = mkdtempSync(join(tmpdir(), 'hearthwall-site-'));
  try {
    site.mishaps = [['hearthwall-', 'cut'], ['/1-', 'cut'], ['/1-', 'damaged'], ['/4-', 'damaged']];
    let game = await phone.open(site);
    await game.says(PLAYS, 90);
    await isKept(game, site);
    assert.deepEqual(site.mishaps, []);
    await game.close();

    // Somebody is putting a page onto the server: half of it is not kept. Another one beside it is no game.
    cpSync(site.folder, newer, {recursive: true});
    const whole = readFileSync(join(newer, 'index.html'), 'utf8');
    writeFileSync(join(newer, 'index.html'), whole.slice(0, whole.lastIndexOf('async function start()')));
    writeFileSync(join(newer, 'about.html'), 'Who made it');
    [site.folder, site.asked] = [newer, []];
    game = await phone.open(site);
    await game.says(PLAYS, 90);
    for (let i = 0; !site.asked.some(([path, bytes]) => path === '/' && bytes); ++i, await wait(.1)) assert(i < 600);
    await wait(1);
    await game.call('Page.navigate', {url: site.address + 'about.html'});
    await wait(1);
    assert.equal(await game.run(() => document.body.innerText), 'Who made it');
    await game.close();

    site.isDown = true;
    game = await phone.open(site);
    await game.says(PLAYS, 90);
    await game.close();
    site.isDown = false;

    // Another one in which a part has changed; the old one is no longer there.
    const old = partsOf(site).find(name => name.startsWith('7-')), changed = '7-0123456789ab.pack';
    renameSync(join(newer, old), join(newer, changed));
    writeFileSync(join(newer, 'index.html'), whole.replace(old, changed));
    site.asked = [];
    game = await phone.open(site);
    await game.says(PLAYS, 90);
    assert.ok(await game.run(old => document.documentElement.outerHTML.includes(old), old), 'it changes while it is played');
    await isKept(game, site);
    assert.deepEqual(site.asked.map(([path]) => path).filter(path => path.endsWith('.pack')), ['/' + changed]);
    await game.close();

    site.isDown = true;
    game = await phone.open(site);
    await game.says(PLAYS, 90);
    assert.ok(await game.run(changed => document.documentElement.outerHTML.includes(changed), changed));
  } finally {
    await phone.stop();
    site.close();
    rmSync(newer, {recursive: true});
  }
});

test('A phone with room for a few parts only starts without network, too, and gets each new version', async () => {
  const site = await Site.open(), phone = await Phone.start();
  const newer = mkdtempSync(join(tmpdir(), 'hearthwall-site-'));
  try {
    const other = await phone.open({address: 'about:blank'});  // the limit holds while it is open
    await other.call('Storage.overrideQuotaForOrigin', {origin: site.address.slice(0, -1), quotaSize: 37e6});
    let game = await phone.open(site);
    await isKept(game, site);
    const kept = await game.run(async () => (await (await caches.open('hearthwall')).keys()).map(({url}) => url));
    assert(kept.filter(url => url.endsWith('.pack')).length < partsOf(site).length);
    await game.close();
    site.isDown = true;
    game = await phone.open(site);
    await game.says(PLAYS, 90);
    await game.close();
    site.isDown = false;

    // All of its files have changed. The server has the old ones as well.
    cpSync(site.folder, newer, {recursive: true});
    const sum = /-[0-9a-f]{12}\./g, changed = text => text.replace(sum, '-0123456789ab.');
    for (const name of readdirSync(newer)) if (changed(name) !== name) cpSync(join(newer, name), join(newer, changed(name)));
    writeFileSync(join(newer, 'index.html'), changed(readFileSync(join(newer, 'index.html'), 'utf8')));
    site.folder = newer;
    game = await phone.open(site);
    await isKept(game, site);
  } finally {
    await phone.stop();
    site.close();
    rmSync(newer, {recursive: true});
  }
});

test('Who forbids pages to keep anything plays, too, and whose browser tells no language, size or sound', async () => {
  const profile = mkdtempSync(join(tmpdir(), 'hearthwall-phone-'));
  mkdirSync(join(profile, 'Default'));
  writeFileSync(join(profile, 'Default/Preferences'), '{"profile": {"default_content_setting_values": {"cookies": 2}}}');
  const site = await Site.open(), phone = await Phone.start({profile});
  try {
    const LOOK = `
      wait text UIMessageBox/Content/text has "Nothing can be saved here"
      say he knows
      wait 60s`;
    const game = await phone.open(site,
      {arguments: ['--data', '/libsdl/player', '--script', '/play.txt'], files: {'/play.txt': LOOK}});
    await game.says('he knows', 90);
    await game.call('Page.addScriptToEvaluateOnNewDocument', {source: `
      Object.defineProperty(navigator, 'language', {value: ''});
      for (const side of ['innerWidth', 'innerHeight']) Object.defineProperty(window, side, {value: 0});
      window.AudioContext = function() { throw new Error('there is none'); }`});
    await game.call('Page.navigate', {url: 'about:blank'});
    game.log.length = 0;
    await game.call('Page.navigate', {url: site.address});
    await game.says(PLAYS, 90);
  } finally {
    await phone.stop();
    site.close();
    rmSync(profile, {recursive: true});
  }
});

test('A game that crashes as it starts says so', async () => {
  const site = await Site.open(), phone = await Phone.start();
  try {
    const game = await phone.open({address: 'about:blank'});
    await game.call('Page.addScriptToEvaluateOnNewDocument', {source: `
      const begin = WebAssembly.instantiate;
      WebAssembly.instantiate = (program, imports) => {
        imports.env.glCreateProgram = () => { throw new WebAssembly.RuntimeError('unreachable'); };
        return begin(program, imports);
      };`});
    await game.call('Page.navigate', {url: site.address});
    const isTold = () => game.run(() => /has stopped/.test(document.body?.innerText));  // there may be no body yet
    for (let i = 0; !await isTold(); ++i, await wait(.2)) assert(i < 300);
  } finally {
    await phone.stop();
    site.close();
  }
});
