// Scripts of tests/play in the page, as the desktop plays them off-screen. `node tests/phone/scripts.mjs dragon` plays one
// of them; pictures come to build/phone/play/NAME.
import assert from 'node:assert';
import {existsSync, mkdirSync, readFileSync, readdirSync, rmSync, writeFileSync} from 'node:fs';
import {test} from 'node:test';
import {Phone, Site, wait} from '../../tools/phone/Phone.mjs';

const PATIENCE = 900;  // seconds
const names = process.argv.slice(2);

for (const name of names.length ? names : ['first_level', 'second_level', 'first_evening', 'dragon', 'gallery'])
  test(`The page plays ${name}`, async () => {
    const script = readFileSync(`tests/play/${name}.txt`, 'utf8'), files = {'/play.txt': script}, kept = `tests/play/${name}`;
    for (const picture of existsSync(kept) ? readdirSync(kept) : [])  // for `match`
      files[`/play/${picture}`] = 'data:;base64,' + readFileSync(`${kept}/${picture}`, 'base64');
    const site = await Site.open(), phone = await Phone.start();
    try {
      const words = ['--size', '720x1280', '--offscreen', '--seed', '7', '--script', '/play.txt'];
      const game = await phone.open(site, {arguments: words, files});
      let code;
      for (const end = Date.now() + PATIENCE * 1000; code === undefined && Date.now() < end && !game.problems.length;) {
        await wait(.2);
        code = await game.run(() => window.HEARTHWALL_ENDED).catch(() => {});  // between two pages nobody answers
      }
      const folder = `build/phone/play/${name}`;
      rmSync(folder, {recursive: true, force: true});
      mkdirSync(folder, {recursive: true});
      for (const [picture, bytes] of game.shots) writeFileSync(`${folder}/${picture}`, Buffer.from(bytes, 'base64'));
      assert.equal(code, 0, [...game.problems, ...game.log.slice(-5)].join('\n'));
      for (const [, shot] of script.matchAll(/^(?:shot|match) (\S+)/gm))
        assert(game.shots.has(`${shot}.png`), `there is no picture ${shot}`);
    } finally {
      await phone.stop();
      site.close();
    }
  });
