/*
 * Plays the house-clearing scenario from outside, as a player would: typed commands strike the
 * player, press keys and let time run, and the checks read the run's fields, the text on the
 * screen and the sounds heard. The game is opened once, and the tests share it together with its
 * one run object. Restarts go through Enter or resetScene, so people and evidence have to be read
 * from the run again afterwards. Some tests reach into the scene directly, to kill, move or remove
 * people and spare a long fight.
 */
import { Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import type { Human } from '../body/human/human';
import { openGame } from '../main/scene';
import type { Point } from '../world/course';

const { game, play, until, heard, screen, lookAt } = await openGame('?test=scenes&npc=0&map=cqb');
/**
 * Loaded after the game has opened. A static import would be evaluated before the call of
 * openGame, whatever its place in the text; the ones above that name game modules besides openGame
 * are types, which leave nothing to load.
 */
const { CQBRun } = await import('./close-quarters/run');
const { displace } = await import('../body/creature/carried');
const { isLiveZombie } = await import('../body/human/states');
const { infect } = await import('../body/zombie/infection');
const { setScenOpt } = await import('../core/scenario-options');
const { scenario: run } = game;
const { cqb: house, catwalk } = game.world.course;
if (!(run instanceof CQBRun && house && catwalk)) throw new Error('There is no run on this map.');

/**
 * A function and not a constant, so that each call reads the list the run has at that moment, also
 * after a restart.
 */
const items = () => run.evidence.items;
/** Who stands where with what, and what lies where. */
const scene = () => [
  run.hostiles.map(({ id, loco, fx }) => [id, loco.root.x, loco.root.z, fx?.arm]),
  items().map(({ kind, mesh }) => [kind, ...mesh.position.toArray()]),
];
/** Looking at a thing. */
function stand(x: number, z: number, at: Point): void {
  // Time runs once after the move and once after the turn, so the look is aimed from the new place
  // and the prompt on the screen has had time to follow it.
  game.player.placeAt({ x, y: 0, z });
  play('wait 0.1');
  lookAt(at.x, at.y, at.z);
  play('wait 0.1');
}

test('a rifle hurts more than a pistol; the sixth hit brings the player down, and Enter brings all back', () => {
  const before = scene();
  // One bullet of 1399 costs 14.4 of the 200 points. The three of 1400 below cost 135 together,
  // about 45 each, so the two numbers lie on either side of the step from pistol to rifle.
  play('strike bullet 1399');
  expect(run.hp).toBeCloseTo(185.6, 1);
  play('strike bullet 1400; strike bullet 1400; strike bullet 1400; wait 0.1; key Enter; wait 0.1');
  expect(run.hp).toBeCloseTo(50.6, 1); // Enter is for the end
  // hit() plays this sound when the vest took the blow; a bullet in the body sounds of flesh
  // instead.
  expect(heard).toContain('impact metal');
  // The second bullet here is the sixth hit and ends the run. The stab after it must change
  // nothing, as hit() returns once the run has ended: hits stay at 6, and fall() has set the
  // points to exactly 0.
  play('strike bullet 1400; strike bullet 1400; strike stab; wait 0.1');
  expect([run.hp, run.hits, game.playerDown]).toEqual([0, 6, true]);
  expect(screen()).toContain('OFFICER SHOT IN THE LINE OF DUTY');
  // Enter in an open menu belongs to the menu: asks() refuses the key while the pause menu is
  // open, so the run must still be over afterwards.
  game.pauseMenu.open = true;
  play('key Enter; wait 0.2');
  expect(run.ended).toBe(true);
  game.pauseMenu.open = false;
  play('key Enter; wait 0.2');
  expect([run.hp, run.hits, run.ended, game.playerDown]).toEqual([200, 0, false, false]);
  expect(scene()).toEqual(before);
  expect(screen()).not.toContain('OFFICER');
  play('type /hpset 900');
  game.terminal?.toggle(false);
  expect(run.hp).toBe(900);
});

test('who sees the player in a doorway fires; nobody does at somebody on the catwalk', () => {
  const [h] = run.hostiles;
  const { root, heading } = h.loco;
  // A heading of 0 looks along +z, hence the sine for x and the cosine for z. The spot is 2.5 m in
  // front of his face.
  const ahead = { x: root.x + 2.5 * Math.sin(heading), y: 0, z: root.z + 2.5 * Math.cos(heading) };
  const up = { x: ahead.x, y: catwalk.y, z: (catwalk.z0 + catwalk.z1) / 2 };
  game.player.placeAt(up);
  play('wait 3');
  expect(screen()).toContain('Instructor catwalk.');
  expect([run.hits, game.safeZone, heard.has('gunshot')]).toEqual([0, true, false]);
  game.player.placeAt(ahead);
  expect(until(() => run.hits > 0, 6)).toBe(true);
  expect(h.fx?.alerted).toBe(true);
  game.player.placeAt(up);
  play('wait 0.5'); // what is in the air
  // Taken half a second after the player has left, so that a late bullet counts as an old hit. The
  // sounds are cleared for the same reason: the shots at the doorway are among them.
  const { hits } = run;
  heard.clear();
  play('wait 3');
  expect([run.hits, heard.has('gunshot')]).toEqual([hits, false]);
});

test('F bags a piece of evidence in three seconds of world time, and the table takes it', () => {
  const [thrown, ...removed] = run.hostiles; // over the hall's walls, and by a menu: they no longer count
  thrown.phys.kill('brain');
  displace(thrown, new Vector3(60, 0, 0));
  for (const h of removed) game.remove(h);
  const [item, ...others] = items();
  const { at, mesh } = item;
  stand(at.x, at.z - 0.7, at);
  expect(screen()).toMatch(/Hold to collect evidence/);
  // Two seconds are too short, so the piece must still lie there.
  play('key KeyF 2; wait 2.5');
  expect([item.state, mesh.visible]).toEqual(['placed', true]);
  // The key is held for 4 s while the world stands still, which must add nothing. The 3.2 s after
  // the pause are enough by themselves.
  play('set sim.paused true; key KeyF 4; wait 4.2; set sim.paused false; key KeyF 3.2; wait 3.3');
  expect([item.state, mesh.visible]).toEqual(['carried', false]);
  expect(screen()).toContain(`Evidence bagged. ${others.length} left.`);
  // The rest is marked as carried by hand, to test the table without a walk to every piece.
  for (const other of others) other.state = 'carried';
  const { table } = house.briefing;
  stand(table.x, table.z - 1, table);
  play('key KeyF; wait 0.3');
  expect(items().every(({ state }) => state === 'in')).toBe(true);
  expect(run.ended).toBe(true);
});

test.each<[string, (h: Human) => void]>([
  ['has died', ({ phys }) => phys.kill('brain')],
  ['has turned', (h) => infect(h, true)],
])(
  'the dead must be restrained, too; a hostage who %s is a failure, and the card needs no weapons',
  (_, lose) => {
    const hostage = game.spawn(0, 0);
    run.hostages = [hostage];
    // Dead but not restrained, which is why the run must still be open further down, although
    // nobody is left to fight.
    for (const { phys } of run.hostiles) phys.kill('brain');
    lose(hostage);
    // Dying and turning both take time, so this waits up to 8 s for whichever comes.
    until(() => hostage.phys.dead || isLiveZombie(hostage), 8);
    play('wait 0.3');
    expect(run.ended).toBe(false);
    game.factions.calm();
    // Without fx there is no weapon to read; the newspaper's summary must then put an empty string
    // for the arm and not fail.
    for (const h of run.hostiles) h.fx = null;
    play('secure; wait 0.3');
    expect(screen()).toContain('HOUSE CLEARED, BUT HOSTAGES LOST');
    // Replaced by a stub, so that the key N asks for a page without one being opened.
    const opened = vi.spyOn(game, 'openPage').mockReturnValue();
    play('key KeyN; wait 0.2');
    expect(opened).toHaveBeenCalledExactlyOnceWith(expect.stringContaining('map=cqb')); // another house
  },
);

test('"Many hostiles" fills the next run, and no replay', () => {
  const few = run.hostiles.length;
  setScenOpt('hostiles', 'many');
  // Enter plays the same house again, so the new option must not change the number of hostiles
  // yet. The bare resetScene below makes the next run, where it does.
  play('secure; wait 0.2; key Enter; wait 0.2');
  expect(run.hostiles).toHaveLength(few);
  game.resetScene();
  // Put back before the check, so that a failure can't leave "many" to the tests below. The people
  // of this run have been placed already.
  setScenOpt('hostiles', 'few');
  expect(run.hostiles.length).toBeGreaterThan(4);
});

test('the narrator waits for the first frame of play; the board names the task; hostages stay where they are', () => {
  const { cv } = house.briefing;
  if (!cv) throw new Error('There is no board.');
  const written: unknown[] = [];
  // From here on the board's text is collected and no longer drawn.
  cv.fillText = (text) => written.push(text);
  // Not every house has hostages, so new ones are made until one does.
  do game.resetScene();
  while (run.hostages.length === 0);
  expect(written).toContain(`HOSTILES: ${run.hostiles.length}`);
  expect(screen()).not.toContain('Read the board.');
  play('wait 0.1');
  expect(screen()).toContain('Read the board.');
  expect(run.hostages.every(({ stayPut }) => stayPut)).toBe(true);
});

test('a photo that is ready after Enter belongs to no newspaper', async () => {
  const shown = vi.spyOn(run.ui, 'setPhoto');
  const weapon = vi.spyOn(run.ui, 'setWeaponPhoto');
  // Enter comes while the first photo may still be in the making, and a second run ends right
  // after it. Two endings, then, but setPhoto may be called for the second alone.
  play('secure; wait 0.2');
  play('key Enter; wait 0.2; secure; wait 0.2');
  for (let n = 0; n < 2; n++) play('wait 0.1'); // a picture each: the weapon lies there in the second
  // Real time, as the pictures are finished outside the game's clock, which play() moves.
  await new Promise((done) => setTimeout(done, 200));
  expect(shown).toHaveBeenCalledOnce();
  expect(weapon).toHaveBeenCalled();
});
