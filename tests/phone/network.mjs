// What a page reaches of the network: the ranking of tools/ranking/server, an update from beside the page, and the time.
import {execFileSync, spawn} from 'node:child_process';
import {mkdtempSync, readdirSync, readFileSync, rmSync, symlinkSync} from 'node:fs';
import {tmpdir} from 'node:os';
import {join, resolve} from 'node:path';
import {createInterface} from 'node:readline';
import {test} from 'node:test';
import assert from 'node:assert/strict';
import {Phone, Site, wait} from '../../tools/phone/Phone.mjs';

const LOOK = `
  pass 12
  show UIMainWindow
  tap UILevelWindow/root/level/right/btn_ranking`;

test('The player sees how others stand, and they see him', async () => {
  const server = spawn('tools/ranking/server', ['--say', 'players 20'], {stdio: ['pipe', 'pipe', 'ignore']});
  const lines = createInterface(server.stdout)[Symbol.asyncIterator]();
  const [url, , stranger] = (await lines.next()).value.split(' ');
  const site = await Site.open();
  let phone;
  const received = async () => {
    server.stdin.write('received\n');
    return JSON.parse((await lines.next()).value);
  };
  try {
    // Each time another player, who has no list yet.
    const play = async (address, believes) => {
      await phone?.stop();
      phone = await Phone.start();
      const game = await phone.open(site, {files: {'/play.txt': LOOK + '\nwait 60s'},
        arguments: ['--ranking', address, '--seed', '7', '--script', '/play.txt']});
      await game.call('Security.setIgnoreCertificateErrors', {ignore: believes});
      return game;
    };
    const game = await play(url, true);
    await game.says('Ranking data loaded for Normal: 21 players', 120);
    await wait(3);
    await game.picture('build/phone/shots/ranking.png');
    const heard = await received();
    assert(heard.some(request => request.score?.length === 3) && heard.some(request => request.end === 100));
    assert.deepEqual(heard.filter(request => request.refused), []);

    for (const [what, address, believes] of [
      ['somebody for whom nobody vouches', stranger, false], ['an open line', url.replace('https', 'http'), true]]) {
      const game = await play(address, believes);
      await game.says('Fetch ranking data failed', 120);
      assert.deepEqual(await received(), [], what);
    }
  } finally {
    await phone?.stop();
    site.close();
    server.stdin.end();
  }
});

test('Updates come from beside the page, once, and its server tells the time', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'hearthwall-site-')), own = 'build/phone/site';
  for (const file of readdirSync(own)) symlinkSync(resolve(own, file), join(folder, file));
  execFileSync('build/release/pack', ['--update', 'build/release/hearthwall.pack', join(folder, 'updates')]);
  const [{name, size}] = JSON.parse(readFileSync(join(folder, 'updates/catalogue.json'))).files;
  const site = await Site.open(folder), phone = await Phone.start();
  const fetched = () => site.asked.filter(([path]) => path === `/updates/${name}`);
  try {
    for (const what of ['the first time', 'the second time']) {
      const game = await phone.open(site, {arguments: ['--updates', 'updates/catalogue.json']});
      await game.says('GameManager.SetProgress: 1', 60);
      assert.deepEqual(fetched(), [[`/updates/${name}`, size]], what);
      assert(game.log.some(line => line.startsWith('UT_GET_UTC_TIME')), 'the time is known before all begins');
      await wait(3);  // until it is kept
      await game.kill();
    }
  } finally {
    await phone.stop();
    site.close();
    rmSync(folder, {recursive: true});
  }
});
