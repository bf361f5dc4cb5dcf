/*
 * Plays whole visits of an ambulance crew in a simulated world and checks the order of their
 * phases, the state of the patient and the places where the medics walk and work. A test first
 * builds a scene with one fallen person, adds wounds, walls or a death, then starts a team and
 * steps the first aid along with the world, frame by frame. Callbacks in those frames watch or
 * alter the visit while it lasts, because a finished team disappears from the list. The last test
 * stands apart and only wraps the text of phone notices.
 */
import { Scene, Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import { WOUND } from '../../body/creature/wounds';
import type { Human } from '../../body/human/human';
import { addMind, live, mindHub, standPlayer } from '../../body/mind/trial';
import type { TrialBox } from '../../body/ragdoll/trial';
import { B } from '../../body/skeleton/bones';
import { LONG, P } from '../../body/skeleton/particles';
import { randomizer } from '../../core/random';
import type { Game } from '../../game';
import { platform } from '../../world/maps/platform/platform';
import { World } from '../../world/world';
import { FirstAid } from '../first-aid';
import { wrapText } from '../props/phone';
import type { Medic, Phase } from './records';
import { startTeam } from './team';

/** `push`: N s in the back, or against the chest. */
function casualty(
  seed = 4,
  push = -40,
  place: readonly TrialBox[] | World = [],
  at = { x: 0, y: 0, z: 0 },
): { game: Game; aid: FirstAid; h: Human } {
  // The seed makes each fall and each treatment repeatable. Limits such as 40 s or 7.5 cm hold for
  // these seeds, and another seed can give another pose on the ground.
  vi.spyOn(Math, 'random').mockImplementation(randomizer(seed));
  const game = mindHub(place);
  Object.assign(game, { vm: { scene: new Scene() } });
  game.remove = (c) => {
    game.creatures.splice(game.creatures.indexOf(c), 1);
  };
  const aid = new FirstAid(game);
  game.firstAid = aid;
  standPlayer(game, 0, 14, { x: 0, z: 0 });
  const { h } = addMind(game, at);
  h.setState('fallen');
  // The long wait keeps the patient down for as long as a test needs; the test about getting up
  // clears it again.
  h.getupWait = 99;
  // The sign of the push decides the pose: -40 lays the patient on the back, 80 on the face, and 0
  // leaves only the small sideways shove. The 2.5 s after it let the body come to rest before a
  // crew is sent.
  h.rag.impulse(P.CHEST, 10, 0, push, 1 / 120);
  live(game, 2.5);
  return { game, aid, h };
}

/**
 * The wound sits at the bone's own origin, which is the last column of its matrix, 12 numbers in.
 * What comes back is the bleeding and not the wound, so that a test can later ask whether it was
 * dressed or ligated.
 */
function wound(h: Human, bone: number, type: 'artery' | 'organ', key: string, ml: number, inside = false) {
  const at = new Vector3().fromArray(h.rag.frames, 16 * bone + 12);
  const w = h.addWound(bone, at.x, at.y, at.z, 0, 1, 0, WOUND.ENTRY, 0.005);
  return h.phys.addBleed(type, key, ml, inside, w, 0.6);
}

/** Runs until the crew is gone, and returns its phases in order. `also` comes in every frame. */
function treated({ game, aid }: ReturnType<typeof casualty>, also?: (phase: Phase) => void): Phase[] {
  const phases: Phase[] = [];
  // Goes on in pieces of half a second and gives up after 300 s, so a crew that gets stuck yields
  // an incomplete list instead of an endless test. Within a piece the team may vanish, hence the
  // check for a phase in every frame.
  for (let t = 0; t < 300 && aid.teams.length > 0; t += 0.5) {
    live(game, 0.5, () => {
      aid.step(1 / 60);
      const phase = aid.teams[0]?.phase;
      if (!phase) return;
      if (phases.at(-1) !== phase) phases.push(phase);
      also?.(phase);
    });
  }
  return phases;
}

/** m from the middle of the farthest palm that works to where it belongs. */
function offPoint({ h, job: { act } }: Medic): number {
  if (!act?.point) return 0;
  let most = 0;
  // Work with one hand counts the second hand of the pair only. A palm is taken as the middle
  // between wrist and hand particle.
  for (let s = act.oneHand ? 1 : 0; s < 2; s++) {
    const wrist = new Vector3().fromArray(h.rag.x, 3 * (P.WRI_L + s));
    const palm = wrist.lerp(new Vector3().fromArray(h.rag.x, 3 * (P.HAND_L + s)), 0.5);
    most = Math.max(most, palm.distanceTo(act.point));
  }
  return most;
}

test('a torn thigh gets its tourniquet first, and the crew leaves somebody stable', () => {
  const scene = casualty();
  const { h, aid, game } = scene;
  const artery = wound(h, B.THIGH2_L, 'artery', 'a.femoral', 5);
  startTeam(aid, h);
  let low = 1; // of whoever walks off
  const phases = treated(scene, (phase) => {
    if (phase === 'leave') low = Math.min(low, aid.teams[0].medics[0].job.low);
  });
  expect(phases).toEqual(['approach', 'assess', 'treat', 'leave']);
  expect(low).toBe(0);
  expect([artery.dress, h.phys.dead, h.phys.bleedRate < 0.25]).toEqual([1, false, true]);
  expect(game.creatures).toEqual([h]);
});

test('who could stand lies still as long as the crew is at work, and gets up when it leaves', () => {
  const scene = casualty();
  const { h, aid } = scene;
  // Undoes the long wait set by the scene, so that only the crew's work can keep this patient on
  // the ground.
  h.getupWait = undefined;
  const asked = vi.spyOn(h, 'setState');
  startTeam(aid, h);
  treated(scene, (phase) => {
    if (phase !== 'leave') expect(asked).not.toHaveBeenCalledWith('getup');
  });
  expect(asked).toHaveBeenCalledWith('getup');
});

test('a severed leg is packed, broken shin and all, and its owner handed over within 40 s', () => {
  const scene = casualty();
  const { h, aid } = scene;
  h.rag.fracture(LONG.TIBIA_L, 0.5);
  h.sever(LONG.FEMUR_L, null);
  startTeam(aid, h);
  let frames = 0;
  let farthest = 0; // m from the patient
  const phases = treated(scene, (phase) => {
    // Frames of walking off don't count toward the 40 s. The distance is taken during treatment
    // alone, since the medics come from farther away than 3 m.
    if (phase === 'leave') return;
    frames++;
    if (phase !== 'treat') return;
    const away = aid.teams[0].medics.map((medic) => medic.h.pelvis.distanceTo(h.pelvis));
    farthest = Math.max(farthest, ...away);
  });
  expect(phases).toEqual(['approach', 'assess', 'treat', 'leave']);
  expect(frames / 60).toBeLessThan(40);
  expect(farthest).toBeLessThan(3);
});

test('a severed arm behind walls is left there, and the crew gets on with the rest', () => {
  // Four overlapping walls close a room about 4 m wide around x = 6, z = 0: s = -1 gives those at
  // x = 4 and z = -2, s = 1 those at x = 8 and z = 2. It has no door.
  const walls: TrialBox[] = [-1, 1].flatMap((s) => [
    [6 + 2 * s, 1.5, 0, 0.2, 3, 4.2],
    [6, 1.5, 2 * s, 4.2, 3, 0.2],
  ]);
  const scene = casualty(4, -40, walls);
  const { h, aid } = scene;
  h.sever(LONG.HUMERUS_L, null);
  const { x, px, detached } = h.rag;
  const [dx, dz] = [6 - x[3 * P.HAND_L], -x[3 * P.HAND_L + 2]];
  for (let i = 0; i < h.def.NP; i++) {
    if (!detached[i]) continue;
    // Old and new position become equal, so the arm arrives without speed. Shifting the current
    // position alone would look like a huge velocity, as speed is the difference of the two.
    px[3 * i] = x[3 * i] += dx;
    px[3 * i + 2] = x[3 * i + 2] += dz;
  }
  startTeam(aid, h);
  let frames = 0;
  treated(scene, (phase) => phase !== 'leave' && frames++);
  expect([h.sharkEaten?.[P.HAND_L] ?? 0, h.phys.bleedRate < 0.25]).toEqual([0, true]);
  expect(frames / 60).toBeLessThan(60);
});

test.each([1, 2, 8])(
  'who lies on the face is turned over in place, and hands lie where they work (%i)',
  (seed) => {
    const scene = casualty(seed, 80);
    const { h, aid } = scene;
    const { frames, x } = h.rag;
    // Height of the chest's forward axis, the same one that the compressions look at: near 1 on
    // the back, near -1 on the face.
    const breast = () => frames[16 * h.def.CHEST_BONE + 9]; // how far up it looks
    h.phys.cardiacArrest = true;
    h.setState('unconscious');
    // A shock that never succeeds keeps the heart still, so the crew has to go on working on the
    // chest for the whole 30 s.
    vi.spyOn(h.phys, 'shock').mockReturnValue(false);
    const at = new Vector3().fromArray(x);
    let highest = 0;
    const off: number[] = [];
    let reels = 0; // times that one of them lost the balance over him
    startTeam(aid, h);
    for (let t = 0; t < 30; t += 0.1) {
      live(scene.game, 0.1, () => aid.step(1 / 60));
      highest = Math.max(highest, x[3 * h.def.CHEST + 1]);
      for (const medic of aid.teams[0].medics) {
        // The first 8 s are left out, as the crew is still arriving and turning the patient then.
        if (medic.job.at && t > 8) off.push(offPoint(medic));
        if (medic.h.brain.stagT > 0) reels++;
      }
    }
    expect(breast()).toBeGreaterThan(0.6);
    expect(highest).toBeLessThan(0.36); // m: half his width, and an arm below it
    expect(reels).toBe(0);
    expect(at.distanceTo(new Vector3().fromArray(x))).toBeLessThan(0.8);
    off.sort((a, b) => a - b);
    // The limit holds for 70 of 100 samples, because hands are also on their way between two
    // actions: of 200 sorted distances, the one at index 140 is compared.
    expect(off[Math.floor(0.7 * off.length)]).toBeLessThan(0.075); // a palm is 5 cm thick
  },
);

test.each([
  { who: 'is dead', phases: ['approach', 'assess', 'photo', 'bag', 'carry'] },
  {
    who: 'has no pulse after four minutes',
    phases: ['approach', 'assess', 'treat', 'photo', 'bag', 'carry'],
  },
])('who $who is photographed, bagged and carried away', ({ who, phases }) => {
  const scene = casualty();
  const { h, aid, game } = scene;
  const { phys } = h;
  if (who === 'is dead') phys.kill('brain');
  phys.cardiacArrest = true;
  vi.spyOn(phys, 'shock').mockReturnValue(false);
  startTeam(aid, h);
  let treatT = 0;
  const keep = (phase: Phase) => {
    if (phase !== 'treat') return;
    // Held at zero in every frame of treatment, so that neither value can end it early and the
    // time limit decides. Treatment then lasts 240 s, the four minutes of the title; for the one
    // who is dead from the start it never begins, and the check of the time is skipped.
    phys.brainDamage = phys._cprAcc = 0;
    treatT = aid.teams[0].treatT;
  };
  expect(treated(scene, keep)).toEqual(phases);
  expect(game.creatures).toHaveLength(0);
  if (treatT > 0) expect(treatT).toBeCloseTo(240, 0);
});

test.each([
  { what: 'pulse', next: 'treat' },
  { what: 'absence', next: 'leave' },
])("a dead man's $what while he is photographed sends the crew to $next", ({ what, next }) => {
  const scene = casualty();
  const { h, aid, game } = scene;
  h.phys.kill('arrest');
  h.phys.brainDamage = 1;
  startTeam(aid, h);
  const phases = treated(scene, (phase) => {
    if (phase !== 'photo') return;
    if (what === 'absence') game.remove(h);
    else if (h.phys.cardiacArrest) {
      // The damage of 1 set above has to go before the heart starts again. The condition keeps
      // this from being repeated once there is a pulse.
      h.phys.brainDamage = 0;
      h.phys.rosc();
    }
  });
  // Only the first four phases are compared, since a treatment that starts here goes on to further
  // ones.
  expect(phases.slice(0, 4)).toEqual(['approach', 'assess', 'photo', next]);
  expect(game.creatures).toEqual(what === 'absence' ? [] : [h]);
});

test('a body is carried out of a room, though the way leads away from the exit at first', () => {
  // Walls stand at z = -3, x = -3 and x = 3, so the room is open toward +Z only, while the exit is
  // set at z = -20, straight behind the closed side.
  const walls: TrialBox[] = [
    [0, 1.5, -3, 6.2, 3, 0.2],
    [-3, 1.5, 0, 0.2, 3, 6.2],
    [3, 1.5, 0, 0.2, 3, 6.2],
  ];
  const scene = casualty(4, -40, walls);
  const { h, aid } = scene;
  h.phys.kill('brain');
  startTeam(aid, h);
  const [team] = aid.teams;
  team.exit.set(0, 0, -20);
  treated(scene);
  // The team was picked up before the run, because the list is empty afterwards. More than 6 m
  // from the middle is outside the room, whose corners are about 4.2 m away.
  for (const { h: medic } of team.medics) expect(medic.pelvis.length()).toBeGreaterThan(6);
});

test('bleeding inside is operated on after TXA, and then no organ bleeds', () => {
  const scene = casualty();
  const { h, aid } = scene;
  const liver = wound(h, B.SPINE, 'organ', 'a.liver', 1.6, true);
  startTeam(aid, h);
  treated(scene);
  expect([liver.ligated, h.phys.txa > 0, h.phys.dead]).toEqual([true, true, false]);
});

test.each([
  { where: "at the platform's edge", z: 2.7, phases: ['approach', 'assess', 'treat', 'leave'] },
  { where: 'on the track', z: 0, phases: ['approach', 'leave'] },
])('to who lies $where a crew comes along the platform, and stays on it', ({ z, phases }) => {
  // The platform's floor is 1 m above the track, so the patient starts at the height that belongs
  // to z. Without a push along Z the fall doesn't carry anybody over the edge.
  const scene = casualty(4, 0, new World(null, null, platform), { x: 0, y: z > 1 ? 1 : 0, z });
  const { h, aid } = scene;
  startTeam(aid, h);
  const medics = aid.teams[0].medics.map((medic) => medic.h);
  // Starts at the platform's height and can only sink, so a result of exactly 1 means that no
  // medic was ever lower, not even for one frame.
  let lowest = 1; // m
  const came = treated(scene, () => {
    lowest = Math.min(lowest, ...medics.map(({ loco }) => loco.root.y));
  });
  expect([came, lowest]).toEqual([phases, 1]);
});

test('an attacked crew gives up, and its people are ordinary people', () => {
  const { game, aid, h } = casualty();
  startTeam(aid, h);
  const [{ h: medic }] = aid.teams[0].medics;
  live(game, 1, () => aid.step(1 / 60));
  // A hit at the present moment is all that marks an attack, and a single step must then dissolve
  // the team. Both medics move to the released ones, and with `medic` empty the phone no longer
  // passes over them.
  medic.lastHitT = medic.time;
  aid.step(1 / 60);
  expect([aid.teams.length, medic.medic, aid.released.length]).toEqual([0, null, 2]);
});

test('notices wrap between words, and between Chinese characters but not before a full stop', () => {
  // Every character is 10 wide, so 120 holds twelve: "Coming home" takes 110, and " for" would
  // make it 150. In 70 fit seven Chinese characters; the full stop is the eighth and still stays
  // on the first line.
  const g = { measureText: (text: string) => ({ width: 10 * text.length }) as TextMetrics };
  expect(wrapText(g, 'Coming home for dinner', 120)).toEqual(['Coming home', 'for dinner']);
  expect(wrapText(g, '今天會回家吃飯。好', 70)).toEqual(['今天會回家吃飯。', '好']);
});
