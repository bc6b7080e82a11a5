// What a page has saved: whole frames and all of them, whoever kills or closes it, opens it twice or leaves it no room.
import assert from 'node:assert';
import {readdirSync} from 'node:fs';
import {afterEach, beforeEach, test} from 'node:test';
import {Phone, Site, wait} from '../../tools/phone/Phone.mjs';

// A player who earns and pays without a pause.
const PLAY = `
  pass 8
  battle 9
  while value level > 0
    give 1 50
    learn
    wait 3
  end`;
const DAMAGE = /damaged|does not save|come from the copy/;

// Each test has its own: what one that fails leaves open would keep the next from playing.
let site, phone;
beforeEach(async () => { site = await Site.open(), phone = await Phone.start(); });
afterEach(async () => { site.close(), await phone.stop(); });

async function until(game, isSo) {
  for (const end = Date.now() + 120_000; !await isSo(); await wait(.05))
    assert(Date.now() < end, 'nothing came of it:\n' + game.log.slice(-9).join('\n'));
}

// Each commit has a number. This one says it in the log as soon as it has left the page.
// Unheard it has no locks, which tell others that it begins.
async function play({isUnheard = false} = {}) {
  const game = await phone.open(site, {
    arguments: ['--data', '/libsdl/player', '--seed', '7', '--script', '/play.txt'], files: {'/play.txt': PLAY}});
  if (isUnheard) {
    await game.call('Page.addScriptToEvaluateOnNewDocument',
      {source: "Object.defineProperty(navigator, 'locks', {value: undefined})"});
    await game.call('Page.reload');
    await wait(1);
  }
  await game.run(async () => {
    for (const end = Date.now() + 100_000; !window.kept || !kept.isRead; await new Promise(done => setTimeout(done, 5)))
      if (Date.now() > end) throw new Error('The saved game was not read. The page says: ' + document.body.innerText);
    const write = kept.write;
    kept.write = changes => {
      write(changes);
      const stamp = changes.get('');
      if (stamp) console.log('commit ' + new DataView(stamp.buffer, stamp.byteOffset + 9).getBigInt64(0, true));
    };
  });
  game.commits = () => game.log.filter(line => /^commit /.test(line)).map(line => +line.slice(7));
  game.until = isSo => until(game, isSo);
  return game;
}

test('A tab that is killed at any moment loses nothing', async () => {
  let newest = 0;
  for (let kill = 0; kill < 8; ++kill) {
    const game = await play();
    await game.until(() => game.commits().length > 1);
    assert(game.commits()[0] > newest, `commit ${newest} is lost: the next is ${game.commits()[0]}`);
    await wait(Math.random() * 4);
    await game.kill();
    newest = game.commits().pop();
    assert.deepEqual(game.log.filter(line => DAMAGE.test(line)), []);
  }
});

test('The game is open in one tab', async () => {
  const first = await play();
  await first.until(() => first.commits().length > 20);
  const second = await phone.open(site, {arguments: ['--data', '/libsdl/player']});
  const says = tab => tab.run(() => /another tab/.test(document.body?.innerText));
  await first.until(() => says(second));
  assert(!await says(first));
  // It takes over, and the first says so and writes nothing more.
  await second.run(() => [...document.querySelectorAll('button')].find(one => one.innerText.includes('Play here')).click());
  await first.until(() => says(first));
  const last = first.commits().pop();
  await first.until(() => second.run(() => kept.isRead && kept.sent > 0));
  assert.equal(first.commits().pop(), last);
  assert.deepEqual(second.log.filter(line => DAMAGE.test(line)), []);
});

test('A tab that slept while another one played changes nothing', async () => {
  const sleeper = await play();
  await sleeper.until(() => sleeper.commits().length > 5);
  const game = await play({isUnheard: true});
  await game.until(() => game.commits().length > 20);
  await sleeper.call('Page.bringToFront');
  await sleeper.until(() => sleeper.run(() => kept.isOver));
  const newest = game.commits().pop();
  await game.kill(), await sleeper.kill();
  const again = await play();
  await again.until(() => again.commits().length > 1);
  assert(again.commits()[0] > newest);
});

test('A phone without memory ends the game, which says so and saves no half of a purchase', async () => {
  const game = await play();
  await game.until(() => game.commits().length > 5);
  await game.run(() => { WebAssembly.Memory.prototype.grow = () => { throw new RangeError('there is no more'); }; });
  await game.until(() => game.run(() => {  // it gives back what it has done with, and would play on with that
    for (let size = 1 << 24; size >= 8; size >>= 1) while (_malloc(size)) {}
    return /has stopped/.test(document.body.innerText);
  }));
  const newest = game.commits().pop();
  await game.run(() => document.dispatchEvent(new Event('visibilitychange')));
  assert.equal(game.commits().pop(), newest);
  await game.kill();
  const again = await play();
  await again.until(() => again.commits().length > 1);
  assert(again.commits()[0] > newest);
  assert.deepEqual(again.log.filter(line => DAMAGE.test(line)), []);
});

test('Who erases everything begins a new game at once', async () => {
  const game = await phone.open(site, {arguments: ['--scene', 'UILevelSettingPop']});
  const begins = async () => {
    await game.says('GameManager.SetProgress: 1', 100);
    game.log.length = 0;
    await wait(2);
  };
  const isSilent = () => game.run(() =>
    kept.answer(kept.base.transaction('values').objectStore('values').count('Setting_Music')));
  const MUSIC = [103, 299], TITLE = [195, 211], ERASE = [195, 662];
  await begins();
  await game.tap(...MUSIC);
  await until(game, isSilent);
  for (let i = 0; i < 21; ++i) await game.tap(...TITLE), await wait(.1);
  await wait(.5);
  await game.slowDown(6);  // what he erased is on its way for a while
  await game.run(() => { window.HEARTHWALL_SHOT = undefined; });  // nobody plays by a script
  await game.tap(...ERASE);
  await begins();
  assert.equal(await isSilent(), 0);
});

// How much the browser lets pages keep while this tab is open; without a number as much as there is.
const limit = (tab, quotaSize) =>
  tab.call('Storage.overrideQuotaForOrigin', {origin: site.address.slice(0, -1), quotaSize});
const isSaved = game => game.run(() => kept.state == kept.DONE && kept.owed.size == 0);

test('A browser without room loses nothing, and saves all once there is some', async () => {
  const other = await phone.open({address: 'about:blank'});
  let newest = 0;
  for (const room of ['some', 'none', 'none', 'none, then some', 'some']) {
    await limit(other, room === 'some' ? undefined : 1);
    const game = await play();
    await game.until(() => game.commits().length > 5);
    assert(game.commits()[0] > newest, `commit ${newest} is lost: the next is ${game.commits()[0]}`);
    assert.deepEqual(game.log.filter(line => /damaged|come from the copy/.test(line)), []);
    if (room !== 'some') await game.until(() => game.log.some(line => /saving failed/.test(line)));  // it asks now and then
    if (room !== 'none') await limit(other);
    if (room !== 'none') await game.until(() => isSaved(game));
    await game.kill();
    newest = game.commits().pop();
  }
});

test('The last parts of the pack make room for the saved game', async () => {
  const inOrder = names => names.map(name => parseInt(name)).filter(part => part).sort((a, b) => a - b);
  const all = inOrder(readdirSync(site.folder));
  const keptOf = async game => inOrder(await game.run(async () =>
    (await (await caches.open('hearthwall')).keys()).map(({url}) => url.split('/').pop())));
  let game = await play();
  await game.until(() => game.run(async () => Boolean(await (await caches.open('hearthwall')).match('./'))));
  await game.until(async () => (await keptOf(game)).length === all.length);
  await limit(game, await game.run(async () => (await navigator.storage.estimate()).usageDetails.caches));
  await game.until(async () => (await keptOf(game)).length < all.length);
  await game.until(() => isSaved(game));
  const left = await keptOf(game);
  assert.deepEqual(left, all.slice(0, left.length));
  assert.deepEqual(game.log.filter(line => /saving failed/.test(line)), []);
  const newest = game.commits().pop();
  await game.kill();

  site.isDown = true;
  game = await play();
  await game.until(() => game.commits().length > 1);
  assert(game.commits()[0] > newest);
  site.isDown = false;
  await game.until(async () => (await keptOf(game)).length === all.length);
});
