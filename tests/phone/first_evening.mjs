// A new player's first evening on a phone, with true fingers. In the second level the system ends the browser's tab, and
// then there is no network.
import {readFileSync} from 'node:fs';
import {test} from 'node:test';
import {Phone, Site, wait} from '../../tools/phone/Phone.mjs';

const BACK = `
  wait still UIMessageBox/Content for 90s
  tap UIMessageBox/Content/buttons/btn_ok
  wait value wave is 2
  expect value level is 2
  say he is back`;

test('Who is interrupted in his first evening goes on where he was', async () => {
  const site = await Site.open(), phone = await Phone.start();
  const play = script => phone.open(site, {
    touches: true,
    arguments: ['--data', '/libsdl/player', '--seed', '7', '--script', '/play.txt'],
    files: {'/play.txt': script},
  });
  try {
    const evening = readFileSync('tests/play/first_evening.txt', 'utf8');
    let game = await play(evening.replace(/^(wait text GuideWindow.*)$/gm, '$1\nwait 1s'));  // things slide into their places
    await game.says('level 2 wave 2', 900);
    await wait(3);  // in the middle of the fight
    await game.picture('build/phone/shots/before_the_kill.png');
    await game.kill();
    site.isDown = true;
    game = await play(BACK);
    await game.says('he is back', 150);
    await game.picture('build/phone/shots/back.png');
  } finally {
    await phone.stop();
    site.close();
  }
});
