// What a phone does around the game: its keyboard, and other things that the player looks at meanwhile.
import {readFileSync} from 'node:fs';
import {test} from 'node:test';
import assert from 'node:assert/strict';
import {HEIGHT, Phone, Site, wait} from '../../tools/phone/Phone.mjs';

async function open(phone, site, words) {
  const game = await phone.open(site, {arguments: words});
  await game.says('GameManager.SetProgress: 1', 60);
  await wait(2);
  return game;
}

// Whether anything does in the picture.
async function moves(game) {
  const pictures = [];
  for (const name of ['one', 'two']) {
    await wait(.5);
    await game.picture(`build/phone/shots/${name}.png`);
    pictures.push(readFileSync(`build/phone/shots/${name}.png`));
  }
  return !pictures[0].equals(pictures[1]);
}

test('He gives himself a name by touch', async () => {
  const site = await Site.open(), phone = await Phone.start();
  try {
    const game = await open(phone, site, ['--scene', 'UIChangeNamePop']);
    const FIELD = [195, 252], LEFT = [120, 252];
    const look = async () => {
      await wait(.5);
      return game.run(() => {
        const line = document.querySelector('input');
        return {text: line.value, caret: line.selectionEnd, isOpen: document.activeElement === line,
          isMoved: document.querySelector('canvas').style.transform !== ''};
      });
    };
    const write = text => game.call('Input.insertText', {text});
    const press = key => game.call('Input.dispatchKeyEvent', {type: 'keyDown', key, code: key, windowsVirtualKeyCode: {Backspace: 8, Enter: 13}[key]});

    await game.tap(...FIELD);
    let line = await look();
    const name = line.text;
    assert.deepEqual(line, {text: name, caret: name.length, isOpen: true, isMoved: false});
    for (let i = 0; i < name.length; ++i) await press('Backspace');
    await write('Zoëandallherfriends');
    line = await look();
    assert.equal(line.text, 'Zo*andallher', 'the rules of names hold for what phones write');
    await game.tap(...LEFT);
    await write('7');
    assert.equal((await look()).text, 'Zo*andallher', 'there is no room');
    await press('Backspace');

    // The keyboard comes up over what he writes.
    const cover = height => game.run(height => {
      Object.defineProperty(visualViewport, 'height', {value: height, configurable: true});
      visualViewport.dispatchEvent(new Event('resize'));
    }, height);
    await cover(240);
    assert((await look()).isMoved);
    await game.picture('build/phone/shots/writing.png');
    await press('Enter');
    line = await look();
    assert(!line.isOpen && !line.isMoved);
    await cover(HEIGHT);
    await game.tap(...FIELD);
    assert((await look()).isOpen);
    await game.run(() => document.activeElement.blur());  // he puts the keyboard away
    await game.touch(0, 'touchStart', ...FIELD);
    await game.touch(0, 'touchCancel');
    assert(!(await look()).isOpen, 'the system made a gesture of its own of it');
    await game.tap(...FIELD);
    assert((await look()).isOpen);
    assert.deepEqual(game.problems, []);
  } finally {
    await phone.stop();
    site.close();
  }
});

test('The picture has the pixels of the display, and is touched where it is seen', async () => {
  const site = await Site.open(), phone = await Phone.start();
  try {
    const game = await open(phone, site, ['--scene', 'UIChangeNamePop']);
    // What is wider than 1080 looks the same.
    for (const [width, height, density, wanted] of [
      [360, 640, 2, 720], [390, 844, 3, 1080], [800, 1200, 2, 1280], [844, 390, 3, 2532]]) {
      await game.turn(width, height, density);
      await wait(1);
      const canvas = await game.run(() => document.querySelector('canvas').width);
      assert(Math.abs(canvas - wanted) <= 1, `${width}x${height}: ${canvas}`);
      await game.picture(`build/phone/shots/${width}x${height}.png`);
      const unit = Math.min(width / 720, height / 1280);
      await game.tap(width / 2, height / 2 - 314 * unit);  // the field for his name
      await wait(.5);
      assert(await game.run(() => document.activeElement.matches('input')), `${width}x${height}`);
      await game.run(() => document.activeElement.blur());
    }
    assert.deepEqual(game.problems, []);
  } finally {
    await phone.stop();
    site.close();
  }
});

test('A page that is put aside stands still, and asks for the time when he is back', async () => {
  const site = await Site.open(), phone = await Phone.start();
  try {
    const game = await open(phone, site, ['--scene', 'UIChangeNamePop']);  // its torches always burn
    const putAside = isAway => game.run(isAway => {
      for (const [name, value] of [['hidden', isAway], ['visibilityState', isAway ? 'hidden' : 'visible']])
        Object.defineProperty(document, name, {value, configurable: true});
      document.dispatchEvent(new Event('visibilitychange'));
    }, isAway);
    const asked = () => site.asked.filter(([path, bytes]) => path === '/' && !bytes).length;

    assert(await moves(game));
    const before = asked();
    await putAside(true);
    assert(!await moves(game));
    await putAside(false);
    assert(await moves(game));
    assert.equal(asked(), before + 1);
    assert.deepEqual(game.problems, []);
  } finally {
    await phone.stop();
    site.close();
  }
});

test('A fight waits while somebody calls', async () => {
  const site = await Site.open(), phone = await Phone.start();
  try {
    const game = await phone.open(site, {arguments: ['--seed', '7', '--script', '/play.txt'],
      files: {'/play.txt': 'battle 3\ncrowd 20 10 1000000\nwhile value hits >= 0\nwait 10\nsay hits\nend'}});
    await game.says('hits 1', 100);
    const hits = () => Number(game.log.findLast(line => line.startsWith('hits ')).slice(5));
    for (const [event, isFighting] of [['blur', false], ['focus', true]]) {
      await game.run(event => { dispatchEvent(new Event(event)); }, event);
      await wait(.5);
      const before = hits();
      await wait(2);
      assert.equal(hits() > before, isFighting, event);
    }
  } finally {
    await phone.stop();
    site.close();
  }
});
