/*
 * Plays whole fights in a small arena and checks what comes of them: who is hit, who gives up,
 * what becomes of the weapons. A test adds fighters, starts the factions and lets time pass with
 * fight(), whose callback can watch or steer the game as it runs. Chance has a part in the fights,
 * so many checks are bounds or shares, not exact values. The counters in STATS and ASTATS and the
 * switches in S outlive a test: the former are therefore compared with a value taken before, the
 * latter set back after each test.
 */
import { Vector3 } from 'three';
import { afterEach, expect, test, vi } from 'vitest';
import { FirstAid } from '../aid/first-aid';
import type { AnimalKind } from '../body/animal/animal';
import { addWild } from '../body/animal/mind/trial';
import { chestOf, groundBetween as distance } from '../body/creature/points';
import { WOUND } from '../body/creature/wounds';
import { isPerson } from '../body/human/person';
import { addMind } from '../body/mind/trial';
import type { TrialBox } from '../body/ragdoll/trial';
import { B } from '../body/skeleton/bones';
import { P } from '../body/skeleton/particles';
import { flat } from '../core/maths';
import { S } from '../core/settings';
import { explode } from '../weapons/blast/explosion';
import { ASTATS, type Loadout } from '../weapons/carried/record';
import { Viewmodel } from '../weapons/viewmodel';
import { STATS } from './boxing';
import { makeFighter } from './fighter';
import { fights, pickFoe } from './foes';
import { fightHeard } from './guard-post';
import { addFighter, addSides, arena, chooseLoadout, fight } from './trial';

// Runs after a failed test too, so that neither these switches nor a stubbed global such as
// document reaches the next one.
afterEach(() => {
  S.combat.buddyAid = S.combat.noQuarter = false;
  vi.unstubAllGlobals();
});

/** Blows so far, and those that met somebody. */
const tally = () => [
  STATS.punches + ASTATS.swings,
  STATS.hits + STATS.blocked + ASTATS.stabHits + ASTATS.batHits,
];

test('with fists: they spread over their foes, strike where the fist reaches, and one side is left', () => {
  const game = arena();
  const { factions, creatures } = game;
  addSides(game, 4, 3);
  factions.start();
  const before = STATS.hits;
  fight(game, 3);
  const standing = creatures.filter(fights);
  // For each one standing, how many others have chosen him as their foe.
  const attackers = standing.map((c) => standing.filter((o) => o.fx?.foe === c).length);
  // Three on one is wrong only while somebody whom nobody attacks still has an enemy standing;
  // towards the end of a fight crowding cannot be helped.
  const free = standing.some((c, i) => attackers[i] === 0 && standing.some((o) => o.team !== c.team));
  if (free) expect(Math.max(...attackers)).toBeLessThan(3);
  fight(game, 9);
  expect(STATS.hits - before).toBeGreaterThan(5);
  for (const { fx, team } of creatures) if (fx && team === 'blue') fx.morale = 0.15; // or it may take a minute
  // Goes on in steps of 3 s until a side has won, for 90 s at most.
  for (let t = 0; t < 90 && !factions.winner; t += 3) fight(game, 3);
  expect(factions.winner).not.toBeNull();
});

test('whom two comrades fight is left to them while another foe is nearly as near', () => {
  const game = arena();
  // The third stands at x = 1, so one foe is 3 m away and the other about 5 m.
  const [first, second, third] = [-1, 0, 1].map((x) => addFighter(game, 'red', x, 0).h);
  const near = addFighter(game, 'blue', 1, 3).h;
  const free = addFighter(game, 'blue', 1.5, 5).h;
  expect(pickFoe(third)).toBe(near);
  // Set by hand, for only the choice is tested here: no time passes, and the same call must now
  // give the farther foe.
  for (const { fx } of [first, second]) if (fx) fx.foe = near;
  expect(pickFoe(third)).toBe(free);
});

test('four who beat one stand beside each other, not in each other', () => {
  const game = arena();
  const foe = addFighter(game, 'blue', 0, 1).h;
  const four = [-1.5, -0.5, 0.5, 1.5].map((x) => addFighter(game, 'red', x, -1).h);
  game.factions.start();
  foe.fx = null; // it stands there
  // He must neither die, flee nor walk off, or the four would have no common target to crowd
  // round.
  foe.stayPut = foe.noFlee = foe.invuln = true;
  let crowded = 0; // frames of 600
  fight(game, 10, () => {
    // k > i takes each pair once and nobody with himself. A frame counts once, however many pairs
    // are too close in it.
    if (four.some((a, i) => four.some((b, k) => k > i && distance(a, b) < 0.3))) crowded++;
  });
  // Brief contact in the scuffle is allowed, up to a tenth of the time.
  expect(crowded).toBeLessThan(60);
});

test.each([
  [1.5, false],
  [5, false],
  [1.5, true],
])('who has lost heart %d m from a foe gives up or runs; never who is committed (%s)', (apart, committed) => {
  const game = arena();
  addSides(game, 1, apart);
  game.factions.start();
  const [{ fx }, foe] = game.creatures;
  // The foe does not fight back, so that only the lost morale can decide what the first one does.
  foe.fx = null;
  if (fx) Object.assign(fx, { morale: -1, committed });
  fight(game, 0.2);
  // At 5 m running is the one way out that is accepted; at 1.5 m chance may also make him
  // surrender. Who is committed must still have no outcome, even with morale below 0.
  const outcomes = committed ? [null] : apart > 3 ? ['flee'] : ['flee', 'surrender'];
  expect(outcomes).toContain(fx?.out);
});

test.each<[Loadout, number]>([
  ['knife', 3],
  ['bat', 3],
  ['glock', 9],
  ['shotgun', 7],
  ['ak', 12],
  ['thrown', 10],
])('with %s from %d m: somebody gets hurt', (load, apart) => {
  const game = arena();
  // Hooks the real explosion to the arena, without which the thrown load could hurt nobody by its
  // blast.
  game.explode = (p, o) => explode(game, p, o);
  chooseLoadout(game, load);
  addSides(game, 2, apart);
  // Nobody may give up or run before the weapon has had its chance.
  for (const { fx } of game.creatures) if (fx) fx.committed = true;
  game.factions.start();
  const hurt = () => game.creatures.some(({ phys }) => phys.injuries.length > 0 || phys.dead);
  // Ends with the first injury, so the 40 s are used up only when something fails.
  for (let t = 0; t < 40 && !hurt(); t += 2) fight(game, 2);
  expect(hurt()).toBe(true);
});

test.each<[Loadout, number]>([
  ['fists', 0.4],
  ['knife', 0.3],
  ['bat', 0.4],
])('"No quarter" with %s: of the blows at a man on the ground a good share lands', (load, share) => {
  S.combat.noQuarter = true;
  // Taken before all four fights, so that the share is worked out over their sum.
  const [blows, hits] = tally();
  // In a single fight chance decides: of the stabs between a quarter and nine in ten land.
  for (let n = 0; n < 4; n++) {
    const game = arena();
    chooseLoadout(game, load);
    const { h } = addFighter(game, 'blue', 0, 0);
    // One attacker at (-2, -1), the other at (2, 1): they come at him from opposite sides.
    for (const side of [-1, 1]) addFighter(game, 'red', 2 * side, side);
    game.factions.start();
    h.setState('fallen');
    fight(game, 8, () => {
      h.stateT = 0; // he stays down
    });
  }
  const [all, landed] = tally();
  // Enough blows for the share below to mean something; it also keeps the divisor from being 0.
  expect(all - blows).toBeGreaterThan(24);
  expect((landed - hits) / (all - blows)).toBeGreaterThan(share);
});

test.each<[AnimalKind, Loadout, least: number, most: number]>([
  ['animal_s', 'fists', 1, 4],
  ['animal_s', 'bat', 1, 4],
  ['animal_l', 'fists', 0, 2],
  ['animal_l', 'bat', 0, 2],
])(
  'two against an %s with %s: a third of their blows land, and of four fights they win %d to %d',
  (kind, load, least, most) => {
    const [blows, hits] = tally();
    let won = 0;
    for (let n = 0; n < 4; n++) {
      const game = arena();
      chooseLoadout(game, load);
      // The animal starts at z = 5 and is turned by half a circle, to face the two at z = -1.
      game.factions.assign(addWild(game, kind, { z: 5, heading: Math.PI }), 'blue');
      for (const x of [-1, 1]) addFighter(game, 'red', x, -1);
      game.factions.start();
      // A fight without a winner after 20 s does not count as won, so the lower bound also catches
      // fights that drag on.
      for (let t = 0; t < 20 && !game.factions.winner; t++) fight(game, 1);
      if (game.factions.winner === 'red') won++;
    }
    const [all, landed] = tally();
    expect((landed - hits) / (all - blows)).toBeGreaterThan(0.33);
    expect(won).toBeGreaterThanOrEqual(least);
    expect(won).toBeLessThanOrEqual(most);
  },
);

test('three throwables, one after the other, also after a ceasefire in mid-throw; then fists', () => {
  const game = arena();
  // The blasts are left out: only the count and the change of weapon matter, and nobody should be
  // hurt meanwhile.
  game.explode = () => {};
  chooseLoadout(game, 'thrown');
  const { h } = addFighter(game, 'red', 0, -6);
  const foe = addFighter(game, 'blue', 0, 5).h;
  foe.invuln = true;
  const { factions } = game;
  const begin = () => {
    factions.start();
    // Repeated after each start, in case that has armed the foe or made him a fighter again.
    Object.assign(foe, { wpn: null, fx: null, stayPut: true }); // it stands there
  };
  begin();
  const { wpn } = h;
  // Short steps, to stop as soon as the first of the three is gone from the count; the ceasefire
  // then comes close to the throw.
  for (let t = 0; t < 3 && wpn?.left === 3; t += 0.1) fight(game, 0.1);
  factions.truce();
  fight(game, 0.2);
  begin();
  fight(game, 9);
  // The same weapon record must have gone down to 0 and turned into fists; a new one handed out at
  // the second start would leave this one unchanged.
  expect([wpn?.left, wpn?.kind]).toEqual([0, 'fists']);
});

test('who can no longer hold a weapon leaves it where it fell, and boxes', () => {
  const game = arena();
  chooseLoadout(game, 'glock');
  addSides(game, 1, 5);
  const [h, foe] = game.creatures;
  if (!isPerson(h)) throw new Error('Nobody is there.');
  // Replaces the fighter made by addSides, so that the loss of his gun cannot make him give up.
  h.fx = Object.assign(makeFighter(h, 'red', 'glock'), { committed: true });
  game.factions.start();
  Object.assign(foe, { wpn: null, fx: null, invuln: true, stayPut: true }); // he stands there
  // A getter that gives 0 and a setter that does nothing: whatever the game writes there as it
  // updates the body, this hand stays useless.
  Object.defineProperty(h.caps.hand, 1, { get: () => 0, set() {} }); // for good
  const before = STATS.punches;
  fight(game, 12);
  expect(h.wpn?.dropped).toBe(true);
  expect(STATS.punches - before).toBeGreaterThan(2);
});

test('who sits gets up for a fight, gun in hand', () => {
  // Two seats, 0.45 m high with their middle at 0.225 m, one under each fighter.
  const game = arena([
    [0, 0.225, 3, 0.5, 0.45, 0.46],
    [0, 0.225, -3, 0.5, 0.45, 0.46],
  ]);
  chooseLoadout(game, 'ak');
  addSides(game, 1, 6);
  const people = game.creatures.filter(isPerson);
  for (const h of people) {
    const z = h.pelvis.z;
    // The sign of z turns each towards the middle, and so towards the other.
    h.sitAt({ x: 0, y: 0.45, z, fx: 0, fz: -Math.sign(z), by: null }, 100);
  }
  fight(game, 0.2);
  game.factions.start();
  // Taken after the start, when the guns are in hand, to compare with later.
  const full = people.map(({ wpn }) => wpn?.ammo);
  fight(game, 1.8);
  expect(people.map(({ wpn, loco }) => [loco.mode, wpn?.dropped])).toEqual([
    ['stand', false],
    ['stand', false],
  ]);
  fight(game, 1.5);
  // It is enough that one of the two has fired by now.
  expect(people.map(({ wpn }) => wpn?.ammo)).not.toEqual(full);
});

test('who surrenders drops his gun; whoever leaves his side has his own shirt again', () => {
  const game = arena();
  chooseLoadout(game, 'glock');
  const { h } = addMind(game, { x: 0, z: -3 });
  // Spreads the colours into a new array; the mesh's own array would change along with the shirt
  // and always equal itself.
  const cloth = () => [...h.mesh.geometry.attributes.color.array];
  const own = cloth();
  game.factions.assign(h, 'red');
  expect(cloth()).not.toEqual(own);
  addFighter(game, 'blue', 0, -0.5);
  game.factions.start();
  // Set directly, since what is tested is what follows from giving up, not the decision.
  if (h.fx) h.fx.out = 'surrender';
  fight(game, 1);
  expect(h.wpn?.dropped).toBe(true);
  game.factions.unassign(h);
  expect(cloth()).toEqual(own);
});

test.each(['truce', 'calm'] as const)('by "%s" an animal lets go at once of whom it mauls', (how) => {
  const game = arena();
  const bear = addWild(game, 'animal_l', { z: 4, heading: Math.PI });
  game.factions.assign(bear, 'blue');
  const { h } = addFighter(game, 'red', 0, 0);
  game.factions.start();
  // Waits up to 20 s for the animal to seize him; the check after the loop fails if it never does.
  for (let t = 0; t < 20 && bear.state !== 'maul'; t += 0.1) fight(game, 0.1);
  expect(h.grabbedBy).toBe(bear);
  game.factions[how]();
  // A single tenth of a second: the hold must end at once, not when the mauling would have run
  // out.
  fight(game, 0.1);
  expect([h.grabbedBy, bear.state === 'maul']).toEqual([null, false]);
});

test('a ceasefire parts them and keeps everybody armed; then all is as before', () => {
  const game = arena();
  const { factions, creatures } = game;
  chooseLoadout(game, 'glock');
  addSides(game, 1, 2);
  const [a, b] = creatures;
  for (let n = 0; n < 2; n++) factions.cycle();
  // The list is worked out from left to right: the mode is read before the click, and fighting
  // after it.
  expect([factions.mode, factions.click(null), factions.fighting]).toEqual(['fight', 'team.fight', true]);
  expect(factions.click(null)).toBe('team.truce');
  const weapon = a.wpn;
  fight(game, 4);
  // They began 2 m apart, so they must have drawn back, and the unchanged ammunition below shows
  // that nobody fired.
  expect(distance(a, b)).toBeGreaterThan(2.6);
  expect(a.wpn?.ammo).toBe(weapon?.ammo);
  factions.click(null);
  expect(a.wpn).toBe(weapon); // nothing new for the same choice
  // One step past 'fight' the click takes team, weapon, fighter and armband away again.
  factions.cycle();
  factions.click(null);
  expect([a.team, a.wpn, a.fx, a.band, factions.fighting]).toEqual([null, null, null, null, false]);
});

// Both walls stand between the gunman at z = -6 and his foe at z = 5. One is 1.1 m high, so he can
// fire over it; the other is 2.2 m, which leaves only its corner.
test.each<[string, TrialBox, string]>([
  ['low', [0, 0.55, -5, 2.4, 1.1, 0.5], 'up'],
  ['high', [0, 1.1, -5, 2.4, 2.2, 0.5], 'peek'],
])('behind a %s wall a gunman hides, comes out to fire, and hides again', (_, wall, comesOut) => {
  const game = arena([wall]);
  chooseLoadout(game, 'glock');
  const { h } = addFighter(game, 'red', 0.5, -6);
  const foe = addFighter(game, 'blue', 0, 5).h;
  foe.stayPut = foe.invuln = true;
  game.factions.start();
  foe.fx = foe.wpn = null; // it stands there
  // lookForCover goes ahead on the first look with a chance of 0.6 + 0.4 * 0.99 = 0.996, so the
  // test hardly depends on luck.
  if (h.fx) Object.assign(h.fx, { skill: 0.99, committed: true }); // looks for cover at once
  const before = ASTATS.shots;
  const seen: string[] = [];
  let astray = 0; // rad between the gun and its target as it goes off
  // Used as a signal that a shot goes off at this moment. Blind fire is left out, as it is not
  // properly aimed.
  vi.spyOn(game.audio, 'gunshot').mockImplementation(() => {
    if (!h.wpn?.mesh || h.wpn.cs === 'blind') return;
    // The barrel points along the mesh's negative z axis.
    const barrel = new Vector3(0, 0, -1).applyQuaternion(h.wpn.mesh.quaternion);
    astray = Math.max(astray, barrel.angleTo(chestOf(foe, new Vector3()).sub(h.wpn.mesh.position)));
  });
  fight(game, 25, () => {
    const now = h.wpn?.cov ? h.wpn.cs : 'open';
    // Notes changes only, so hiding twice in the list means that he came out, or left the cover,
    // in between.
    if (seen.at(-1) !== now) seen.push(now);
  });
  expect(seen.filter((cs) => cs === 'hide').length).toBeGreaterThan(1);
  expect(seen).toContain(comesOut);
  expect(astray).toBeLessThan(0.4);
  expect(ASTATS.shots).toBeGreaterThan(before);
});

test('a guard sees who comes from the front, not who is behind its back, and hears a shot', () => {
  const game = arena();
  const post = { x: 0, z: 0, face: 0 };
  const guard = addMind(game, {}).h;
  // The post object is kept at hand, for the test turns the guard later by changing its face.
  const F = makeFighter(guard, 'sus', null, { post });
  const { h } = addFighter(game, 'red', 0, -8);
  h.stayPut = true;
  h.fx = null; // it stands there
  // Set without start(), so that the guard remains at its post, unaware.
  game.factions.fighting = true;
  fight(game, 2);
  expect(F.alerted).toBe(false);
  // The same shot with 25 must leave the guard unaware, with 8 it must rouse it. Each gets 1.2 s,
  // because the alarm comes with a delay.
  fightHeard(guard, h.pelvis, 25, 1);
  fight(game, 1.2);
  expect(F.alerted).toBe(false);
  fightHeard(guard, h.pelvis, 8, 1);
  fight(game, 1.2);
  expect(F.alerted).toBe(true);
  // Clears the pending alarm as well, so that only sight can alert the guard in the last part.
  Object.assign(F, { alerted: false, alertAt: Number.POSITIVE_INFINITY });
  // Heading 0 looks along positive z, away from the man at z = -8; half a turn brings him into
  // view.
  post.face = Math.PI;
  fight(game, 0.5);
  expect(F.alerted).toBe(true);
});

test('nobody fires through a comrade', () => {
  const game = arena();
  chooseLoadout(game, 'glock');
  const { h } = addFighter(game, 'red', 0, -8);
  // Almost on the line from the gunman at z = -8 to the foe at z = 2, so firing straight on would
  // pass 0.1 m from him.
  const friend = addFighter(game, 'red', 0.1, -5).h;
  const foe = addFighter(game, 'blue', 0, 2).h;
  friend.stayPut = foe.stayPut = true;
  friend.team = null; // a bystander: he stays where he is
  friend.invuln = foe.invuln = true;
  game.factions.start();
  foe.wpn = null;
  let shots = 0;
  let nearest = 9;
  // Bound to its owner, since the wrapper below calls it as a plain function.
  const add = game.bullets.add.bind(game.bullets);
  game.bullets.add = (w, st, muzzle) => {
    const { x, z } = friend.loco.root;
    // Where along the shot, seen from above, it comes closest to the comrade. From (0, -8) along
    // positive z, with him at (0.1, -5), t is 3 and the miss 0.1 m. Below 0 he is behind the
    // muzzle.
    const t = ((x - st.o.x) * st.dir.x + (z - st.o.z) * st.dir.z) / (st.dir.x ** 2 + st.dir.z ** 2);
    const { root } = foe.loco; // the comrade may also stand behind him
    if (t > 0 && t < flat(root.x - st.o.x, root.z - st.o.z))
      nearest = Math.min(nearest, flat(st.o.x + t * st.dir.x - x, st.o.z + t * st.dir.z - z));
    shots++;
    return add(w, st, muzzle);
  };
  fight(game, 20);
  expect(h.team).toBe('red');
  // Without a shot the distance would stay at its starting 9 and the next check would prove
  // nothing.
  expect(shots).toBeGreaterThan(0);
  expect(nearest).toBeGreaterThan(0.4); // the cone's width off the 0.6 m that it keeps
});

test('a comrade straps the torn artery of a man on the ground, who then gets up', () => {
  S.combat.buddyAid = true;
  const game = arena();
  const pen = { createRadialGradient: () => ({ addColorStop() {} }), fillRect() {} };
  vi.stubGlobal('document', { createElement: () => ({ getContext: () => pen }) });
  game.vm = new Viewmodel();
  game.firstAid = new FirstAid(game);
  const { h: helper } = addFighter(game, 'red', 0, -6);
  const { h } = addFighter(game, 'red', 2, -6);
  // An enemy is needed for a fight, but at 60 m he should not disturb the helper.
  addFighter(game, 'blue', 0, 60);
  const { fx } = helper;
  if (fx) fx.morale = 3; // no hesitation
  // Particles lie in one flat array, three numbers each, hence 3 * P.KNEE_L; the wound is set a
  // little above the left knee, on the thigh.
  const at = new Vector3().fromArray(h.rag.x, 3 * P.KNEE_L).add(new Vector3(0, 0.15, 0.06));
  const wound = h.addWound(B.THIGH1_L, at.x, at.y, at.z, 0, 0, 1, WOUND.ENTRY, 0.005);
  h.phys.addBleed('artery', 'a.femoral', 4, false, wound, 0.6);
  h.setState('fallen');
  h.getupWait = 60; // or he may be up before anybody is there
  game.factions.start();
  let strapped = -1;
  let up = -1;
  fight(game, 60, (t) => {
    if (wound.tq && strapped < 0) {
      strapped = t;
      // Only now may he rise in his own time, so getting up follows from the help.
      h.getupWait = undefined;
    }
    // Counts only after the strap is on; an earlier rise leaves up at -1 for the moment.
    if (strapped >= 0 && up < 0 && h.state === 'alert') up = t;
  });
  expect(strapped).toBeGreaterThan(0);
  expect(up).toBeGreaterThan(strapped);
});
