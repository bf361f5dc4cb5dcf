/*
 * Checks what a shot does to a body once its path is known: wounds, push, torn flesh, severed
 * limbs, broken bones and hurt organs. Most tests write the path by hand with `trace` and give it
 * to applyShot through `shoot`, so they depend on no geometry; a few trace a real path through the
 * posed body. Limbs don't come off within the shot: the cut waits in the game's `later` queue,
 * which a test has to work off before it looks.
 */
import { Vector3 } from 'three';
import { afterEach, describe, expect, test, vi } from 'vitest';
import { STRUCTS } from '../anatomy/human-structures';
import { newBallisticsFrame, type ShotTrace, type SkinHit, traceShot } from '../health/ballistics';
import { B, CUT_NECK, CUT_TORSO } from '../skeleton/bones';
import { restToWorld } from './bone-space';
import type { ShotGroup, ShotOptions } from './shots';
import { play, TrialCreature, trialGame } from './trial';
import { WOUND, type Wound } from './wounds';

// Several tests fix Math.random or replace `sever`; left in place, that would decide the outcome
// of the next ones.
afterEach(() => vi.restoreAllMocks());

const person = () => new TrialCreature(trialGame());

const FORWARD = new Vector3(0, 0, -1); // into the chest of somebody who faces +Z
const AK = { mass: 0.0079, speed: 715 }; // 2019 J

/**
 * `t` is in m from the muzzle. `shoot` starts 1 m before its target, so a path enters the skin at
 * t = 1.
 */
type Crossing = [t: number, entry: boolean, bone: number];

/**
 * Needs at least one crossing, in the order of the path. The structures follow the first entry at
 * steps of 1 cm, in the order of `hits`, and `over` has the last word on every field.
 */
function trace(crossings: Crossing[], hits: string[] = [], over: Partial<ShotTrace> = {}): ShotTrace {
  const skin = crossings.map(
    ([t, entry, bone]): SkinHit => ({ t, entry, bone, nx: 0, ny: 0, nz: entry ? 1 : -1 }),
  );
  const t1 = skin.at(-1)!.t;
  // One id may stand for several structures, such as both halves of a thigh bone; the path then
  // meets all of them.
  const structs = hits.flatMap((id) => STRUCTS.filter((s) => s.id === id));
  return {
    skin,
    hits: structs.map((s, i) => ({ s, t: skin[0].t + 0.01 * (i + 1), close: 1, u: 0.5, chord: 0.05 })),
    stopT: t1,
    exited: true,
    budgetLeft: 31,
    t0: skin[0].t,
    t1,
    ...over,
  };
}

const STAYS: Partial<ShotTrace> = { exited: false, budgetLeft: 0 };

/** Shoots at a point of the rest pose from 1 m before it. */
function shoot(
  c: TrialCreature,
  bone: number,
  rest: [number, number, number],
  res: ShotTrace,
  { speed = 375, ...opts }: ShotOptions & { speed?: number } = {},
) {
  // The point is given in the rest pose but the body has its own, so it is first carried to where
  // the bone is now. Then it goes back 1 m against the flight along -Z.
  const o = new Vector3().fromArray(restToWorld(c, bone, ...rest, new Float32Array(3)));
  o.z += 1;
  return c.applyShot(res, o, FORWARD, speed, opts);
}

const THIGH: [number, number, number] = [0.1, 0.75, 0.08];
const CHEST: [number, number, number] = [0, 1.3, 0.12];

test('a pistol bullet that stays in the thigh: one small hole, and all of its momentum pushes the leg', () => {
  const c = person();
  const push = vi.spyOn(c.rag, 'impulse');
  const { fx, vOut } = shoot(
    c,
    B.THIGH1_L,
    THIGH,
    trace(
      [
        [1, true, B.THIGH1_L],
        [1.15, false, B.THIGH1_L],
      ],
      [],
      STAYS,
    ),
  );
  expect(vOut).toBe(0);
  expect(fx.exit).toBeNull();
  expect(c.wounds).toHaveLength(1);
  expect(c.wounds[0].hole).toBeGreaterThanOrEqual(0.0033);
  expect(c.wounds[0].hole).toBeLessThanOrEqual(0.0041);
  // A pistol bullet leaves no entry among the hits that add up until a limb comes off.
  expect(c._limbDmg).toHaveLength(0);
  // The push may be shared out over several particles, so only the sum of their z parts tells the
  // whole. It is negative because the bullet flies towards -Z.
  expect(push.mock.calls.reduce((sum, [, , , jz]) => sum + jz, 0)).toBeCloseTo(-9); // N s
  expect(c.flinchRegion).toBe('legL');
});

test('a bullet through arm and chest makes a wound wherever it crosses the skin', () => {
  const c = person();
  const path: Crossing[] = [
    [1, true, B.UPARM1_L],
    [1.1, false, B.UPARM1_L],
    [1.2, true, B.CHEST],
    [1.5, false, B.CHEST],
  ];
  // Takes the wounds out of the list as it reads them, so the second shot is counted alone.
  const kinds = () => c.wounds.splice(0).map((w) => w.kind);
  // The bullet stops at 1.3 m, before the last crossing at 1.5 m, so the back of the chest gets no
  // hole.
  shoot(c, B.UPARM1_L, CHEST, trace(path, [], { ...STAYS, stopT: 1.3 }));
  expect(kinds()).toEqual([WOUND.ENTRY, WOUND.EXIT, WOUND.ENTRY]);
  const { vOut, fx } = shoot(c, B.UPARM1_L, CHEST, trace(path), { budget0: 62 });
  // Sorted, because only the number of each kind matters here and not the order in which they are
  // made.
  expect(kinds().sort()).toEqual([WOUND.ENTRY, WOUND.ENTRY, WOUND.EXIT, WOUND.EXIT]);
  // 31 of 62 are left, half the energy, and speed goes with its root: 375 * 0.707 = 265 m/s.
  expect(vOut).toBeCloseTo(375 * Math.SQRT1_2);
  expect(fx.exit).not.toBeNull();
});

/** Where the skin at that place of the rest pose is now, by the three vertices around it on the same bone. */
function drawnAt(c: TrialCreature, { bone, rp }: Wound): Vector3 {
  const { idx, triBone, pos, si, sw } = c.def.BODY;
  // Measured in the rest pose, where both the vertices and the wound's place are at home.
  const far = (v: number) => Math.hypot(...[0, 1, 2].map((k) => pos[3 * v + k] - rp[k]));
  // `idx` has three entries for each triangle, so k / 3 finds the triangle and with it the bone.
  // Neighbouring triangles share vertices; the set keeps each once, or one vertex could fill all
  // three places.
  const near = [...new Set(idx.filter((_, k) => triBone[Math.floor(k / 3)] === bone))]
    .map((v) => ({ v, d: far(v) }))
    .toSorted((a, b) => a.d - b.d)
    .slice(0, 3);
  // Nearer vertices count for more. The 1e-4 keeps the share finite when the wound lies right on a
  // vertex.
  const all = near.reduce((sum, { d }) => sum + 1 / (d + 1e-4), 0);
  const at = new Vector3();
  for (const { v, d } of near) {
    for (let slot = 4 * v; slot < 4 * v + 4; slot++) {
      if (sw[slot] === 0) continue;
      const p = restToWorld(c, si[slot], rp[0], rp[1], rp[2], new Float32Array(3));
      // Each bone carries the wound's own place along, and the results are mixed by skin weight
      // and nearness. Dividing by `all` makes the shares of the three vertices add up to 1.
      at.addScaledVector(new Vector3().fromArray(p), sw[slot] / (d + 1e-4) / all);
    }
  }
  return at;
}

test.each([
  { who: 'lies', lay: (c: TrialCreature) => c.phys.kill('debug') },
  { who: 'stands', lay: () => {} },
])('on somebody who $who each hole is drawn where the bullet went in', ({ lay }) => {
  const c = person();
  lay(c);
  // Time to fall and come to rest, or to take up a stance, so that the pose is no longer the rest
  // pose.
  play(c.game, 3);
  const at = new Vector3();
  const way = new Vector3();
  const off: number[] = []; // m
  for (let n = 0; n < 160; n++) {
    // Steps of 2.4 rad spread the shots all round, each at 45 degrees downwards, while the target
    // goes through the particles of the body in turn.
    const a = 2.4 * n;
    at.fromArray(c.rag.x, 3 * (n % c.def.NP));
    way.set(Math.sin(a), -1, Math.cos(a)).normalize();
    const o = at.clone().addScaledVector(way, -2);
    newBallisticsFrame();
    const res = traceShot(c, o.x, o.y, o.z, way.x, way.y, way.z, 3, 62);
    // Some paths miss. The count after the loop makes sure that more than 120 of the 160 hit, or
    // the test could pass with next to nothing measured.
    if (!res) continue;
    // Empties the list, so that wounds[0] is the hole where this bullet went in.
    c.wounds.length = 0;
    c.applyShot(res, o, way, 375);
    off.push(drawnAt(c, c.wounds[0]).distanceTo(o.addScaledVector(way, res.skin[0].t)));
  }
  expect(off.length).toBeGreaterThan(120);
  // Nothing may be off by more than 1 cm. Compared as a list, so a failure shows the distances
  // themselves.
  expect(off.filter((d) => d > 0.01)).toEqual([]);
});

test('a shot into a severed arm makes a hole there, and nobody feels it', () => {
  const c = person();
  const felt = vi.spyOn(c, 'onShot');
  c.sever(0, null);
  play(c.game, 1);
  // Taken after the cut, which hurts in its own right; from here on nothing may change, though the
  // path goes through a bone.
  const before = [c.phys.pain, c.phys.injuries.length, c.lastHitT, c.flinch];
  const res = trace([[1, true, B.FORE1_L]], ['radius_l'], STAYS);
  const { fx } = shoot(c, B.FORE1_L, [0.25, 1.05, 0.03], res);
  expect([c.phys.pain, c.phys.injuries.length, c.lastHitT, c.flinch]).toEqual(before);
  expect([fx.piece, c.wounds.at(-1)?.detached, felt.mock.calls.length]).toEqual([true, true, 0]);
});

test('a path that only enters has no exit wound, even when the bullet flew on', () => {
  const c = person();
  // The path says that the bullet left the body but has no crossing outwards. An exit wound needs
  // that crossing, as it gives the place and the bone.
  const { fx } = shoot(c, B.CHEST, CHEST, trace([[1, true, B.CHEST]]), AK);
  expect(c.wounds.map((w) => w.kind)).toEqual([WOUND.ENTRY]);
  expect(fx.exit).toBeNull();
});

describe('torn flesh', () => {
  const through = (bone: number, hits: string[] = []) =>
    trace(
      [
        [1, true, bone],
        [1.25, false, bone],
      ],
      hits,
      { budgetLeft: 0 },
    );

  test.each([
    { what: 'a rifle tears its exit open', bone: B.CHEST, hits: [], hole: 0.0342 },
    { what: 'wider behind a bone, up to a limit', bone: B.CHEST, hits: ['sternum'], hole: 0.0582 },
    { what: 'at least 35 mm on the head', bone: B.HEAD, hits: ['brain'], hole: 0.035 },
  ])('$what', ({ bone, hits, hole }) => {
    const c = person();
    shoot(c, bone, CHEST, through(bone, hits), AK);
    // The entry is made first, so the second wound is the exit. Holes are in m.
    expect(c.wounds[1].exit).toBe(true);
    expect(c.wounds[1].hole).toBeCloseTo(hole, 3);
  });

  test('a skull whose brain is whole stays shut', () => {
    const c = person();
    // The same rifle shot as in the table above but without the brain on its path: the exit is an
    // ordinary one, not a tear.
    shoot(c, B.HEAD, CHEST, through(B.HEAD), AK);
    expect(c.alive).toBe(true);
    expect(c.wounds[1].kind).toBe(WOUND.EXIT);
  });

  test.each([
    { what: 'a pistol', opts: {} },
    { what: 'a fragment', opts: { ...AK, frag: true } },
  ])('$what tears none', ({ opts }) => {
    const c = person();
    shoot(c, B.CHEST, CHEST, through(B.CHEST), opts);
    // Relies on the order of the kinds: those of torn flesh come from DEFECT on. The fragment has
    // the energy of a rifle bullet and still tears nothing.
    expect(c.wounds.every((w) => w.kind < WOUND.DEFECT)).toBe(true);
    expect(c._torsoDmg).toHaveLength(0);
  });

  test('four pellets together tear one hole, a fifth widens it, a cluster further off makes its own', () => {
    const c = person();
    // Shared by all the pellets of one blast. applyShot keeps in it what they have done so far, so
    // that the fourth can know of the three before.
    const group: ShotGroup = {};
    const pellet = (x: number) =>
      shoot(c, B.CHEST, [x, 1.3, 0.12], trace([[1, true, B.CHEST]], [], STAYS), { group, mass: 0.0035 });
    const holes = () => c.wounds.filter((w) => w.kind === WOUND.DEFECT);
    for (const x of [0, 0.02, 0.04]) pellet(x);
    expect(holes()).toHaveLength(0);
    pellet(0.03);
    expect(holes()).toHaveLength(1);
    const first = holes()[0].hole;
    pellet(0.05);
    expect(holes()).toHaveLength(1);
    expect(holes()[0].hole).toBeGreaterThan(first);
    // About 20 cm from the first cluster, too far to widen its hole; as four again, these pellets
    // tear one of their own.
    for (const x of [-0.2, -0.21, -0.22, -0.23]) pellet(x);
    expect(holes()).toHaveLength(2);
  });
});

describe('hits at one place add up', () => {
  const energy = (mass: number, speed: number) => 0.5 * mass * speed ** 2;
  const workOff = ({ game: { later } }: TrialCreature) => {
    // Runs until the queue is empty and not just once through, because a job may add another.
    while (later.length > 0) later.shift()?.();
  };

  test('until the limb comes off; hits 10 cm apart never do', () => {
    const c = person();
    const sever = vi.spyOn(c, 'sever').mockReturnValue(true);
    const [x, y, z] = THIGH;
    const hit = (dy: number) =>
      shoot(c, B.THIGH1_L, [x, y + dy, z], trace([[1, true, B.THIGH1_L]], [], STAYS), AK);
    expect(energy(AK.mass, AK.speed)).toBeCloseTo(2019, 0);
    hit(0);
    hit(0.1);
    hit(0.2);
    expect(sever).not.toHaveBeenCalled();
    // The second hit at the first place: about 4 kJ together, which is enough. The hits 10 and 20
    // cm further up added nothing to it, or the limb would have gone before.
    hit(0);
    workOff(c);
    expect(sever).toHaveBeenCalledWith(4, FORWARD, 2.5, expect.anything());
    // The sums are spent with the cut, so the same hits can't sever anything again.
    expect(c._limbDmg.every((hit) => hit.e === 0)).toBe(true);
  });

  test('whoever has just lost a leg is struck where they fall, not where they were a frame before', () => {
    const c = person();
    const { later } = c.game;
    for (let n = 0; n < 3; n++) shoot(c, B.THIGH1_L, THIGH, trace([[1, true, B.THIGH1_L]], [], STAYS), AK);
    // Only the first job, the cut itself. It has queued more work, which is done in the next frame
    // below, as in play.
    later.shift()?.();
    expect([c.cutMask > 0, later.length > 0]).toEqual([true, true]);
    newBallisticsFrame();
    workOff(c);
    const { x, px } = c.rag;
    // o starts at 2, so only z gets a speed: 0.05 m in a step of 1/120 s. The body moves on during
    // the frame, and its new place differs from the old.
    for (let o = 2; o < x.length; o += 3) px[o] = x[o] - 0.05; // 6 m/s
    play(c.game, 1 / 60);
    const o = new Vector3().fromArray(x, 3 * c.def.CHEST).setZ(2);
    const hit = () => traceShot(c, o.x, o.y, o.z, 0, 0, -1, 4, 62)?.t0;
    const first = hit();
    newBallisticsFrame();
    // Within a frame ballistics may use again what it has worked out. Had the first trace used the
    // place of the frame before, a fresh one would give another distance.
    expect(first).toBe(hit());
  });

  test.each([
    { what: 'comes off where the wound is by then', gone: false },
    { what: 'stays on who has left the scene', gone: true },
  ])('a limb shot off $what', ({ gone }) => {
    const c = person();
    const sever = vi.spyOn(c, 'sever');
    for (let n = 0; n < 3; n++) shoot(c, B.THIGH1_L, THIGH, trace([[1, true, B.THIGH1_L]], [], STAYS), AK);
    // Three hits are more than enough, but the limb is still on: the cut is only queued.
    expect(c.cutMask).toBe(0);
    const { frames } = c.rag;
    // Moves all bones 5 m east between shot and cut. The cut must happen at x = 5, where the wound
    // is now, and not where the bullet struck.
    for (let o = 12; o < frames.length; o += 16) frames[o] += 5;
    if (gone) c.game.creatures.length = 0;
    workOff(c);
    expect(sever.mock.calls.map(([, , , at]) => Math.round(at?.x ?? 0))).toEqual(gone ? [] : [5]);
  });

  test('the head counts for the neck', () => {
    const c = person();
    const sever = vi.spyOn(c, 'sever').mockReturnValue(true);
    // Hits on the head are booked on the neck, the nearest place where something can come off.
    for (let i = 0; i < 3; i++) shoot(c, B.HEAD, [0, 1.62, 0.1], trace([[1, true, B.HEAD]], [], STAYS), AK);
    workOff(c);
    expect(sever.mock.calls[0][0]).toBe(CUT_NECK);
  });

  test('the trunk parts when shot all round, and only by far more from one side', () => {
    const shotsToPart = (angles: number[]) => {
      const c = person();
      const sever = vi.spyOn(c, 'sever').mockReturnValue(true);
      for (let n = 1; n < 100; n++) {
        const a = angles[n % angles.length];
        // Points on an oval round the chest, 16 cm to the sides and 11 cm to front and back. The
        // hit is then given directly with 2000 J, so that the sum is exact.
        const w = c.addWound(B.CHEST, 0.16 * Math.sin(a), 1.3, 0.11 * Math.cos(a) - 0.01, 0, 0, 1, 0, 0.004);
        c._limbHit(w, 2000, FORWARD, false);
        workOff(c);
        if (sever.mock.calls.length) {
          expect(sever.mock.calls[0][0]).toBe(CUT_TORSO);
          return n;
        }
      }
      // 99 hits, 198 kJ, were not enough.
      return Number.POSITIVE_INFINITY;
    };
    expect(shotsToPart([0.4, 1.6, 2.8, 4, 5.2])).toBe(9); // 18 kJ
    // These angles cover only the front, so it takes 20 hits, 40 kJ, against 9 hits all round.
    // From a single spot the trunk never parts within the 99.
    expect(shotsToPart([0.4, 1.2, -0.4])).toBe(20); // 2.2 times as much
    expect(shotsToPart([0.4])).toBe(Number.POSITIVE_INFINITY);
  });
});

describe('on its path', () => {
  test('both halves of a thigh bone break once, the skull at either wall hurts once', () => {
    vi.spyOn(Math, 'random').mockReturnValue(0.5);
    const c = person();
    shoot(c, B.THIGH1_L, THIGH, trace([[1, true, B.THIGH1_L]], ['femur_l'], STAYS));
    const fractures = () => c.phys.injuries.filter((i) => i.type === 'comminuted' || i.type === 'fracture');
    // The id stands for two structures, so the path breaks the bone twice; the injury must still
    // be listed once, whichever of the two types it has.
    expect(fractures().map((i) => i.key)).toEqual(['a.femur_l']);
    expect(c.rag.fractured[4]).toBe(1);
    shoot(c, B.HEAD, [0, 1.62, 0.1], trace([[1, true, B.HEAD]], ['skull', 'skull'], STAYS));
    expect(fractures().filter((i) => i.key === 'a.skull')).toHaveLength(1);
  });

  // Only the brainstem kills within the shot. The others lose more than half of their function,
  // and what follows from that takes time.
  test.each([
    { organ: 'brainstem', dead: true },
    { organ: 'heart', dead: false },
    { organ: 'lung_l', dead: false },
    { organ: 'liver', dead: false },
  ])('the $organ is hurt (dead at once: $dead)', ({ organ, dead }) => {
    const c = person();
    shoot(c, B.CHEST, CHEST, trace([[1, true, B.CHEST]], [organ], STAYS));
    expect(c.phys.organ[organ]).toBeLessThan(0.5);
    expect(c.phys.injuries.some((i) => i.key === `a.${organ}`)).toBe(true);
    expect(c.alive).toBe(!dead);
  });

  test('the end of a broken rib goes into the lung on its side', () => {
    // A low roll, so that what happens only by chance does happen here: the rib's end goes into
    // the lung.
    vi.spyOn(Math, 'random').mockReturnValue(0.1);
    const c = person();
    const rib = STRUCTS.find((s) => s.rib && s.side === 1)?.id ?? '';
    shoot(c, B.CHEST, CHEST, trace([[1, true, B.CHEST]], [rib], { ...STAYS }), { frag: true });
    expect([c.phys.lungL < 1, c.phys.lungR]).toEqual([true, 1]);
    expect(c.wounds[0].kind).toBe(WOUND.FRAGMENT);
  });

  test('a cut artery in the leg spurts through the hole that is nearer', () => {
    const c = person();
    const res = trace(
      [
        [1, true, B.THIGH1_L],
        [1.15, false, B.THIGH1_L],
      ],
      ['femoral_l'],
    );
    // One hit is enough, moved to 1.12 m: 12 cm behind the entry but only 3 cm before the exit, so
    // the blood spurts from the exit.
    res.hits = res.hits.slice(0, 1).map((h) => ({ ...h, t: 1.12 }));
    expect(res.hits).toHaveLength(1);
    shoot(c, B.THIGH1_L, THIGH, res);
    expect(c.wounds.map((w) => w.arterial)).toEqual([false, true]);
  });
});

test('the x-ray keeps the last 41 paths', () => {
  const c = person();
  for (let i = 0; i < 42; i++) {
    shoot(c, B.CHEST, CHEST, trace([[1, true, B.CHEST]], ['heart', 'heart'], STAYS), { src: `gun ${i}` });
  }
  expect(c.channels).toHaveLength(41);
  // The 42nd path pushed out the oldest, gun 0. A structure that is met twice on a path is listed
  // once.
  expect(c.channels[0].info.src).toBe('gun 1');
  expect(c.channels[0].info.hits.map((h) => h.id)).toEqual(['heart']);
});
