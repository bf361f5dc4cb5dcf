/*
 * Puts armour on a person in a small test game and checks how it meets bullets, blades, blasts,
 * fire, jerks and cuts. `dressed` makes game and wearer and plays a moment; `shoot` then traces a
 * ray to a particle of the posed body and hands the hit to `armorCheck`. Its verdict has three
 * cases: null where no armour is in the way, otherwise stopped or passed. Effects that need time,
 * such as fuses, burning and falling hats, come about through `play`, so the order of hits and
 * played seconds matters.
 */
import { PerspectiveCamera, Vector3 } from 'three';
import { afterEach, expect, test, vi } from 'vitest';
import { deleteCustom, setCustom } from '../../core/custom';
import { randomizer } from '../../core/random';
import { S } from '../../core/settings';
import type { Game } from '../../game';
import { femaleNpc } from '../design/person';
import { yoxiHairOn } from '../design/wear-hair';
import { traceShot } from '../health/ballistics';
import type { Human } from '../human/human';
import { addPerson, play, testHub } from '../human/test-hub';
import { P } from '../skeleton/particles';
import { armorBlast } from './bomb';
import { LooseHats } from './loose-hats';
import { armorBlade, armorCheck, headImpactK } from './protection';
import { equipArmor, removeArmor } from './wear';

// `setCustom` takes no game, so without this the vest would outlive the test that designed it.
afterEach(() => deleteCustom('vest'));

/**
 * Every call starts the random sequence again from seed 3, so counts of stopped shots repeat from
 * run to run. `explode` and `onHumanHit` are mocks that just record their calls.
 */
function dressed(head: string, body: string, at = {}): { game: Game; h: Human } {
  vi.spyOn(Math, 'random').mockImplementation(randomizer(3));
  const game = testHub();
  game.hats = new LooseHats(game);
  game.camera = new PerspectiveCamera();
  game.explode = vi.fn();
  game.onHumanHit = vi.fn();
  const h = addPerson(game, at);
  equipArmor(h, head, body);
  play(game, 0.1);
  return { game, h };
}

/** From `from`, at particle i. J of a pistol bullet when absent. */
function shoot(h: Human, from: Vector3, i: number, E = 560, apK = 1, frag = false, up = 0) {
  const target = new Vector3().fromArray(h.rag.x, 3 * i);
  target.y += up;
  // The muzzle is lifted to the height of the target, so the shot flies level; the clone keeps the
  // shared FRONT, SIDE and BACK unchanged.
  const o = from.clone().setY(target.y);
  const d = target.sub(o).normalize();
  const res = traceShot(h, o.x, o.y, o.z, d.x, d.y, d.z, 10, 100, 1);
  const mass = 0.008;
  // Speed follows from the energy: 560 J at 8 g gives sqrt(1120 / 0.008), about 374 m/s, and 2000
  // J about 707 m/s.
  return armorCheck(h, res, o, d, Math.sqrt((2 * E) / mass), mass, frag, apK);
}

const FRONT = new Vector3(0, 0, 4);
const SIDE = new Vector3(4, 0, 0.02);
const BACK = new Vector3(0.02, 0, -4);

// Bounds are counts out of 100, since stopping is partly chance. A row without `apK` passes
// undefined, which lets the default of 1 in `shoot` apply.
test.each([
  { head: 'none', body: 'police', from: FRONT, part: P.CHEST, E: 560, least: 88, most: 100 },
  { head: 'none', body: 'police', from: BACK, part: P.CHEST, E: 2000, least: 0, most: 5 },
  { head: 'none', body: 'military', from: FRONT, part: P.CHEST, E: 2000, least: 85, most: 100 },
  { head: 'none', body: 'military', from: FRONT, part: P.CHEST, E: 2000, apK: 3, least: 0, most: 5 },
  { head: 'none', body: 'chainmail', from: FRONT, part: P.CHEST, E: 18000, apK: 3, least: 100, most: 100 },
  { head: 'steel', body: 'none', from: BACK, part: P.HEAD, E: 560, least: 60, most: 90 },
  { head: 'diamond', body: 'none', from: BACK, part: P.HEAD, E: 18000, least: 100, most: 100 },
])(
  'of 100 shots of $E J at $head, $body, $least to $most stop',
  ({ head, body, from, part, E, apK, least, most }) => {
    const { h } = dressed(head, body);
    let stopped = 0;
    // The aim is 4 cm above the particle for the head and 4 cm below it for the chest. A shot that
    // meets no armour gives null and counts as not stopped.
    for (let n = 0; n < 100; n++)
      if (shoot(h, from, part, E, apK, false, part === P.HEAD ? 0.04 : -0.04)?.stopped) stopped++;
    expect(stopped).toBeGreaterThanOrEqual(least);
    expect(stopped).toBeLessThanOrEqual(most);
    expect(h.wounds).toHaveLength(0);
    // A stopped bullet must still hurt, so pain is asked for where the row expects most shots to
    // be held.
    if (least > 50) expect(h.phys.pain).toBeGreaterThan(0.3);
  },
);

test('the flanks of a vest hold little, arms and legs nothing; what passes is slower', () => {
  const { h } = dressed('none', 'police');
  expect(shoot(h, FRONT, P.KNEE_L)).toBeNull();
  const mass = 0.008;
  const verdict = shoot(h, BACK, P.CHEST, 2000);
  expect(verdict).toMatchObject({ stopped: false });
  const speed = verdict && !verdict.stopped ? verdict.speed : 0;
  // Energy goes with the square of speed: keeping 0.62 of 2000 J means about 557 of 707 m/s. One
  // digit of precision allows 0.05 either way.
  expect((0.5 * mass * speed ** 2) / 2000).toBeCloseTo(0.62, 1);
  removeArmor(h);
  expect(shoot(h, SIDE, P.SPINE)).toBeNull();
});

test('whoever is shot in the vest fears who fired, not the player', () => {
  const { game, h } = dressed('none', 'chainmail');
  const gunman = addPerson(game, { z: 4 });
  const onHit = vi.spyOn(h.brain, 'onHit');
  const o = new Vector3().fromArray(h.rag.x, 3 * P.CHEST).setZ(4);
  const res = traceShot(h, o.x, o.y, o.z, 0, 0, -1, 10, 100, 1);
  expect(armorCheck(h, res, o, new Vector3(0, 0, -1), 370, 0.008, false, 1, gunman)?.stopped).toBe(true);
  const [from, , by] = onHit.mock.calls[0];
  // The shot starts at the height of the victim's chest, not at the gunman's pelvis, hence a metre
  // of tolerance.
  expect([by === gunman, from.distanceTo(gunman.pelvis) < 1]).toEqual([true, true]);
});

test('soft pieces stop a slash and no stab, hard ones both; nothing passes the invulnerable', () => {
  // The blade starts 1 m in front of the particle and may reach 2 m, so it gets to the body from
  // the front.
  const trace = (h: Human, i: number) => {
    const o = new Vector3().fromArray(h.rag.x, 3 * i).add(new Vector3(0, 0, 1));
    const d = new Vector3(0, 0, -1);
    return { o, d, res: traceShot(h, o.x, o.y, o.z, d.x, d.y, d.z, 2, 100, 1) };
  };
  const blade = (h: Human, i: number, stab: boolean) => {
    const { o, d, res } = trace(h, i);
    return armorBlade(h, res, o, d, stab);
  };
  const soft = dressed('none', 'police').h;
  expect([blade(soft, P.CHEST, false), blade(soft, P.CHEST, true)]).toEqual([true, false]);
  const hard = dressed('medieval', 'military').h;
  expect([blade(hard, P.CHEST, true), blade(hard, P.HEAD, false)]).toEqual([true, true]);
  const bare = dressed('none', 'none').h;
  expect(blade(bare, P.CHEST, false)).toBe(false);
  bare.invuln = true;
  // True here means that the blade is held, not that a piece was hit: this person wears nothing.
  expect(blade(bare, P.CHEST, true)).toBe(true);
});

test('a vest of the player’s own slows its wearer, and its ceramic cracks where it is hit', () => {
  setCustom('vest', { layers: ['ceramic', 'kevlar', 'foam'] });
  const { h } = dressed('none', 'custom');
  const { vest } = h.armor!;
  const before = vest!.T;
  expect(h.armor!.speedK).toBeLessThan(1);
  // Four hits land on the front, the last one as a fragment, yet three cracks are expected.
  for (let n = 0; n < 3; n++) shoot(h, FRONT, P.CHEST, 560);
  shoot(h, FRONT, P.CHEST, 560, 1, true);
  expect(vest!.cracks).toEqual({ front: 3, back: 0 });
  setCustom('vest', { layers: ['foam', 'foam', 'foam'] });
  expect(vest!.T).toBe(before); // who already wears it keeps the old one
  // Has to be read before the vest comes off, because the comparison is with the speed while
  // wearing it.
  const slowed = h.brain.speedMul!;
  removeArmor(h);
  expect(h.brain.speedMul).toBeGreaterThan(1.02 * slowed);
});

test('charges go off once: soon after a shot, a near blast or six seconds of fire', () => {
  const causes: ((h: Human, game: Game) => void)[] = [
    (h) => shoot(h, FRONT, P.SPINE, 560, 1, false, 0.06),
    (h) => armorBlast(h, 351),
    (h, game) => {
      // The charges need more than 6 s of burning and then a fuse of at most 0.8 s, so 7 s are
      // enough. Fuel is topped up because the burn time of a piece grows only while a part under
      // it has fuel.
      play(game, 7, () => {
        h.fuel[P.CHEST] = 1;
        h.phys.pain = 0;
      });
    },
  ];
  for (const cause of causes) {
    const { game, h } = dressed('none', 'bomb');
    // Exactly 350 kPa is not enough, as the threshold must be exceeded; the 351 above is.
    armorBlast(h, 350);
    play(game, 0.5);
    expect(game.explode).not.toHaveBeenCalled();
    cause(h, game);
    play(game, 0.4);
    // By now the charges are spent, so even a much stronger blast must not cause a second
    // explosion.
    armorBlast(h, 900);
    play(game, 0.5);
    expect(game.explode).toHaveBeenCalledTimes(1);
    expect(h.armor).toMatchObject({ body: 'police', c4: false });
  }
});

test('a hard jerk throws a loose helmet off, which falls and comes to rest; walking never does', () => {
  for (const slowMo of [1, 4]) {
    const { game, h } = dressed('hardhat', 'none');
    play(game, 4 / slowMo, (t) => h.want.set(0, 0, t % 2 > 1 ? 3.5 : 0.8));
    // Below 1 the helmet still softens blows, so it has stayed on during the walk; a bare head
    // gives 1 further down.
    expect(headImpactK(h)).toBeLessThan(1);
    // Jerks repeat until the hat is loose, 12 at most, because one may not be enough.
    for (let n = 0; n < 12 && game.hats.hats.length === 0; n++) {
      h.rag.impulse(P.HEAD, 0, 2, 30, 1 / S.sim.physicsHz);
      play(game, 0.1);
    }
    expect([game.hats.hats.length, h.armor?.head, headImpactK(h)]).toEqual([1, 'none', 1]);
    const [hat] = game.hats.hats;
    // Ten seconds for the hats alone: the people stand still in time meanwhile.
    for (let n = 0; n < 600; n++) game.hats.step(1 / 60);
    expect(hat.group.position.y).toBeCloseTo(0.11, 1);
    expect(hat.rest).toBeGreaterThan(0.6);
  }
});

test('the hair that a helmet has pressed flat is back once it has flown off', () => {
  const { game, h } = dressed('none', 'none', { outfit: femaleNpc(5) });
  // The length of the index tells how many triangles of hair are left; no hair counts as 0.
  const hair = () => h.yoxiHair?.geometry.index?.count ?? 0;
  yoxiHairOn(h);
  const whole = hair();
  equipArmor(h, 'steel');
  expect(hair()).toBeLessThan(whole);
  expect(game.hats.knock(h, new Vector3(0, 0, 1), 3)).toBe(true);
  expect(hair()).toBe(whole);
});

test.each([
  { part: P.HEAD, burns: 'moto' },
  { part: P.CHEST, burns: 'police' },
])('fire takes only what lies over it: $burns', ({ part, burns }) => {
  const { game, h } = dressed('moto', 'police');
  // Fuel is cleared and set again during play, so the fire can't spread to parts under the other
  // piece.
  play(game, 2, () => {
    h.fuel.fill(0);
    h.fuel[part] = 1;
  });
  expect(new Set(h.armor!.pieces.filter(({ burn }) => burn).map(({ id }) => id))).toEqual(new Set([burns]));
});

test('a cut splits no piece: every triangle stays as large as it was', () => {
  const { game, h } = dressed('combat', 'chainmail');
  const TRUNK = h.def.CUT_TORSO ?? 0;
  // For each piece, the longest edge found in its triangles as posed by the bones, in m. Two edges
  // per triangle will do, since the third can't be longer than both together.
  const area = () =>
    h.armor!.pieces.map(({ mesh }) => {
      const { index } = mesh.geometry;
      const [a, b, c] = [new Vector3(), new Vector3(), new Vector3()];
      let longest = 0;
      mesh.skeleton.update();
      for (let i = 0; i < (index?.count ?? 0); i += 3) {
        for (const [k, p] of [a, b, c].entries()) mesh.getVertexPosition(index?.getX(i + k) ?? 0, p);
        longest = Math.max(longest, a.distanceTo(b), b.distanceTo(c));
      }
      return longest;
    });
  h.sever(TRUNK, new Vector3(0, 0, 1), 4);
  play(game, 2);
  // A triangle with corners on both halves would be stretched between them as they fall apart, far
  // beyond 15 cm.
  for (const longest of area()) expect(longest).toBeLessThan(0.15);
});
