// Every row of the debug menu is used while the game goes on.

import { expect, test, vi } from 'vitest';
import { isPerson } from '../../body/human/person';
import { openGame } from '../scene';

/**
 * One game serves all tests here, so settings, the language and the open tab carry over from one
 * test to the next, and their order matters.
 */
const { game, play, lookAt, press, heard, screen } = await openGame();
/**
 * A static import would be evaluated before the body of this module, and so before openGame has
 * run.
 */
const { S } = await import('../../core/settings');
const { setLang } = await import('../../core/text');

const { creatures } = game;
const menu = game.debugMenu!;
/**
 * Asked anew at each call: querySelectorAll gives a fixed list, which would go on holding old
 * elements after the menu is built again.
 */
const rows = () => [...document.querySelectorAll<HTMLElement>('.qv-debug .row')];
const openTab = (id: string) => play(`menu debug ${id}; wait 0.05`);
/**
 * The first person in the list, not a certain one: after healing it gives the new body, so a test
 * that needs the old one keeps it beforehand.
 */
const someone = () => creatures.filter(isPerson)[0];

/** Uses what stands in a row, and puts it back. */
function use(row: HTMLElement): void {
  // A slider goes before a button. A row with neither, such as plain text or a choice of language,
  // is left alone.
  const [slider] = row.querySelectorAll('input');
  const [button] = row.querySelectorAll('button');
  if (slider) {
    const before = slider.value;
    // The highest value is tried first, then the old one is put back, each with a short stretch of
    // play in which a bad value would show.
    for (const value of [slider.max, before]) {
      slider.value = value;
      slider.dispatchEvent(new Event('input'));
      play('wait 0.02');
    }
  } else if (button) {
    button.click();
    play('wait 0.05');
    // Only switches read ON or OFF, and a second click puts them back. A button such as "Play"
    // does its work once.
    if (/^O(N|FF)$/.test(button.textContent)) button.click();
  }
}

test.each([
  { lang: 'en', target: 'person 0,-6' },
  { lang: 'zh', target: 'animal large 0,-6' },
])('the game goes on whatever is used, with "$target" under the crosshair ($lang)', async (t) => {
  const left: string[] = [];
  // Rows that change the map leave the page through location.replace. Here the query is only noted
  // down, and the game under test stays.
  Object.assign(location, { replace: (query: string) => left.push(query) });
  setLang(t.lang);
  for (const { id } of menu.spec) {
    openTab(id);
    // The number of rows is read again in each pass, since the row just used may have added or
    // removed some.
    for (let n = 0; n < rows().length; n++) {
      // A row may have killed the target or taken it away. A new one is then put 3 m before the
      // player, so that rows which need a target still find one.
      if (!game.focus?.alive) {
        game.clearScene();
        play(`player 0,-9,0,-10; ${t.target}; wait 0.02`);
      }
      menu.toggle(true); // the terminal closes it
      use(rows()[n]);
    }
  }
  // Exactly these two departures are expected, in this order. Any other row that left the page
  // would make the list longer and fail the test.
  const pages = [/npc=1&map=bedroom&play=1/, /npc=0&map=backrooms&play=1/];
  await vi.waitFor(() => expect(left).toEqual(pages.map((page) => expect.stringMatching(page))));
});

test('whoever is put up at the crosshair stands on the platform, not in it', () => {
  openTab('course');
  press('Go', 'Train platform');
  expect(game.player.position.distanceTo({ x: 0, y: 0.9, z: 40.8 })).toBeLessThan(0.01);
  play('player 0,40.8,90,-10; menu debug npc; wait 0.1');
  press('Spawn', 'Spawn at crosshair');
  openTab('animals');
  press('Spawn', 'Small animal at crosshair');
  const [person, animal] = creatures;
  expect(person.rag.x[0]).toBeCloseTo(7.9, 1);
  // The player stood at 0.9, so a pelvis above 1.6 has more than 0.7 m of leg below it. Someone
  // sunk into the platform would be lower.
  expect(person.rag.x[1]).toBeGreaterThan(1.6); // m, of the pelvis
  expect(animal.rag.x[1]).toBeGreaterThan(1.1);
});

test('a woman who is healed stays herself, and nothing holds on to her old body', () => {
  play(
    'player 0,-9,0,-5; person 0,-6.5 woman; person 3,-5; wait 0.1; shoot arm; tool drag; click 3; wait 0.3',
  );
  // Kept before healing, which puts another object in this one's place.
  const old = someone();
  game.factions.assign(old, 'red');
  openTab('physio');
  expect(screen()).toMatch(/#\d+ .* MAP \d+ HR \d+ .*legSup/);
  press('Heal');
  const healed = someone();
  expect(healed).not.toBe(old);
  expect(healed).toMatchObject({ id: old.id, yoxiData: old.yoxiData, lookData: old.lookData, wounds: [] });
  expect(healed.yoxiHair?.parent).toBe(game.world.scene);
  // The old body must be out of the scene with its hair, and the drag tool must have let go of it;
  // hair that never was counts as gone.
  expect([old.mesh.parent, old.yoxiHair?.parent ?? null, game.drag.grab?.h === old]).toEqual([
    null,
    null,
    false,
  ]);
  // Replaced, not added: still the two who were put up.
  expect(creatures).toHaveLength(2);
  play('wait 0.5');
  expect(healed.state).not.toBe('fallen');
});

test('who is healed in a car keeps the seat', () => {
  play('player 0,-9; car sedan 0,-5,90; person 0,-7; board 1; wait 0.3');
  const old = someone();
  lookAt(old.rag.x[0], old.rag.x[1] + 0.3, old.rag.x[2]);
  openTab('physio');
  press('Heal');
  play('wait 0.5');
  const healed = someone();
  expect(healed).not.toBe(old);
  // The seat and the car's list of riders both name their occupant, so both must have passed to
  // the new body.
  expect(healed.ride?.sl.by).toBe(healed);
  expect(healed.ride?.car.riders.map(({ c }) => c)).toEqual([healed]);
});

test('an animal has fewer figures, and who is gone has none', () => {
  play('player 0,-9,0,-15; animal large 0,-6; menu debug physio; wait 0.4');
  expect(screen()).toContain('cord C1-4');
  expect(screen()).not.toContain('legSup');
  game.clearHumans();
  menu.rebuild();
  expect(screen()).toContain('Look at an NPC');
});

test('the flamethrower is heard for two seconds, though nobody holds it', () => {
  openTab('sound');
  press('Play', 'Flamethrower 2s');
  play('wait 1.8');
  // Forgets what was heard up to 1.8 s, so that the flame must sound between 1.8 and 1.9 s. The
  // second check listens from 2.2 to 2.3 s, after the two seconds are over.
  heard.clear();
  play('wait 0.1');
  expect(heard).toContain('flame');
  play('wait 0.3');
  heard.clear();
  play('wait 0.1');
  expect(heard).not.toContain('flame');
});

test('"Extinguish all fires" puts out the ground, a man and a car, also a battery about to burn', () => {
  const ev = game.cars.find(({ batt }) => batt)!;
  const [car] = game.cars;
  play('player 0,-9; person 0,-5; menu debug boom; wait 0.1');
  press('Ignite', 'Set target on fire');
  press('Ignite', 'Fire patch');
  game.startBurn?.(car, 0.5);
  ev.batt!.fuse = 3;
  play('wait 0.2');
  // Shows first that things do burn; otherwise the zeros after "Clear" would prove nothing.
  expect([someone().burning > 0, game.fire.patches.length > 0, car.burn !== null]).toEqual([
    true,
    true,
    true,
  ]);
  press('Clear');
  play('wait 0.1');
  expect([someone().burning, game.fire.patches.length, car.burn, ev.batt!.fuse]).toEqual([0, 0, null, -1]);
});

test('four sliders of the body go back to where they were', () => {
  // A copy, since the next line changes S.body itself. The whole of it is compared, so the button
  // may not disturb any other value either.
  const before = { ...S.body };
  Object.assign(S.body, { muscleDamp: 0, limpTone: 1, gravityK: 2, lightness: 4 });
  openTab('body');
  press('Reset', 'Reset these four');
  expect(S.body).toEqual(before);
});

test('typed in the pause menu, its keys open it in play', () => {
  play('menu pause; wait 0.1');
  for (const key of ['ArrowUp', '8', 'ArrowUp', '3', '6']) {
    window.dispatchEvent(new KeyboardEvent('keydown', { code: key, key }));
  }
  expect([menu.open, game.pauseMenu.open]).toEqual([true, false]);
});

test('the terminal opens in place of the menu; another language shows at once, in the same tab', () => {
  openTab('sim');
  press('Open');
  expect([menu.open, game.terminal?.open]).toEqual([false, true]);
  game.terminal?.toggle(false);
  openTab('lang');
  const [select] = document.querySelectorAll<HTMLSelectElement>('.qv-debug select');
  select.value = 'zh';
  select.dispatchEvent(new Event('change'));
  // The labels must come in the order of the tabs, and already in Chinese, without the menu being
  // opened again.
  expect(screen()).toMatch(/模擬 .*效能 .*語言 .*中文/);
  expect(menu.spec[menu.tab].id).toBe('lang');
  lookAt(0, 1, 0);
});
