// bus-jobs.ts: what passengers do at a shut exit of a bus: pull the emergency valve and push the leaves open, or take the
// hammer to a window and climb out.

import { Vector3 } from 'three';
import type { Human } from '../../body/human/human';
import { cryInFlames } from '../../body/mind/voice';
import { P } from '../../body/skeleton/particles';
import { chance, uniform } from '../../core/random';
import type { Car } from '../car';
import { anyDoorOpen, doorwayZ } from './bus-choice';
import { startCrawl } from './crawl';
import { enrol } from './enrol';
import { outwards, passable, windowPoint } from './openings';
import type { BusExitRecord } from './records';

/**
 * Below this sum of both arms nobody takes on a door: with 0.3 and 0.2 left, openDoor returns
 * before any job begins.
 */
const ARMS = 0.6; // ability of both together
const AJAR = 0.12; // share of the full opening
const PUSHED = 2; // s, for a whole doorway
const VALVE = 2.3; // m, its height; the hands push lower down
/**
 * Height in m of the hands while they push, in the bus's own frame like VALVE.
 */
const LEAVES = 1.3;

/**
 * Scratch vectors shared by the jobs and the hook. Each use fills them anew, so nothing may be
 * kept in them between calls.
 */
const at = new Vector3();
const out = new Vector3();

// ---- doors

export function openDoor(
  car: Car,
  c: Human,
  b: BusExitRecord,
  doorway: 0 | 1,
  level: number,
  h: number,
): void {
  // Called each substep while the passenger stands at the shut doorway. Waiting gives way to the
  // valve, and the valve to pushing; who finds the doorway released already starts with pushing.
  if (!b.job) {
    const patient = b.wait < (level > 0 ? 0.8 : b.patience);
    if (patient || c.caps.arm[0] + c.caps.arm[1] < ARMS || doorwayTaken(car, c, doorway)) return;
    begin(c, b, car.busRel.has(doorway) ? 'push' : 'rel');
    b.T = uniform(1, 1.8);
  }
  b.t += h;
  if (b.job === 'push') pushLeaves(car, c, b, doorway, h);
  else if (b.t >= b.T) pullValve(car, b, doorway);
}

/**
 * One pair of hands per doorway, at the valve or the leaves. The others' wait goes on counting
 * meanwhile, so a patient one can take over as soon as the job falls free.
 */
function doorwayTaken({ aboard }: Car, c: Human, doorway: number): boolean {
  for (const { _bus: b } of aboard) {
    if (b && b !== c._bus && b.job && b.ex?.k === 'door' && b.ex.dk === doorway) return true;
  }
  return false;
}

function pullValve(car: Car, b: BusExitRecord, doorway: 0 | 1): void {
  // Outlives the job of whoever pulled: a successor at this doorway skips the valve.
  car.busRel.add(doorway);
  for (const st of car.doorSt) {
    if (st.d.bus !== doorway || st.off) continue;
    st.latched = false;
    // The larger value wins, so leaves that already stand wider are not drawn back to 12 %.
    st.target = Math.max(st.target ?? 0, AJAR * st.d.max);
  }
  at.set(-car.spec.wid / 2, VALVE, doorwayZ(car, doorway)).applyMatrix4(car.mat);
  car.game.audio.med('o2', at);
  b.job = 'push';
  b.t = 0;
}

function pushLeaves(car: Car, c: Human, b: BusExitRecord, doorway: 0 | 1, h: number): void {
  const { brain } = c;
  for (const st of car.doorSt) {
    const { max, bus } = st.d;
    if (bus !== doorway || st.off) continue;
    st.latched = false;
    // At full stamina the factor is 1.2, so a leaf gains its whole opening in 2 / 1.2 = 1.7 s; at
    // none it is 0.6, which takes 3.3 s. Without a target the count starts from where the leaf
    // stands.
    st.target = Math.min(max, (st.target ?? st.a) + max * (h / PUSHED) * (0.6 + 0.6 * brain.stamina));
  }
  brain.stamina = Math.max(0, brain.stamina - 0.05 * h);
  b.hitT -= h;
  if (b.hitT > 0) return;
  b.hitT = uniform(0.5, 0.9);
  car.game.audio.clank(0.12, car.pos);
}

// ---- windows

export function openWindow(car: Car, c: Human, b: BusExitRecord, i: number, level: number, h: number): void {
  const open = passable(car, i);
  // A door has come open elsewhere: the passenger gives up the pane and, with pickT at 0, chooses
  // anew in the next substep. At level 2 they keep to the window.
  if (!open && level < 2 && anyDoorOpen(car)) {
    if (car.busWin.get(i) === c) car.busWin.delete(i);
    release(c);
    b.ex = null;
    b.pickT = 0;
    return;
  }
  // The claim is needed for the climb as well as for the hammer, so a broken pane lets people
  // through in turn.
  if (!claims(car, c, i)) return;
  if (open) {
    release(c); // its hook must not become the escape's
    const e = enrol(car, c, 0.3, 0);
    // -1, because a passenger here stands among those aboard and has no rider's entry to drop.
    startCrawl(car, c, e, { k: 'win', i }, -1);
    return;
  }
  if (!b.job) {
    begin(c, b, 'smash');
    b.hitT = uniform(0.9, 1.4); // to take the hammer from the wall
  }
  b.t += h;
  b.hitT -= h;
  if (b.hitT > 0) return;
  b.hitT = uniform(0.55, 0.85);
  hammer(car, c, i, h);
}

/** One at a time. */
function claims(car: Car, c: Human, i: number): boolean {
  const first = car.busWin.get(i);
  // Claims are not cleared when somebody leaves through the window, so the holder is checked each
  // time and a stale claim is overwritten.
  if (first && first !== c && waitsThere(car, first, i)) return false;
  car.busWin.set(i, c);
  return true;
}

function waitsThere(car: Car, c: Human, i: number): boolean {
  if (!car.aboard.includes(c) || !c.alive || c.phys.conscious < 0.45) return false;
  // Somebody already climbing keeps the window until they are no longer aboard.
  return !!c._ex || (c._bus?.ex?.k === 'win' && c._bus.ex.i === i);
}

/** On a lower corner, where tempered glass gives. */
function hammer(car: Car, c: Human, i: number, h: number): void {
  const { doors, audio } = car.game;
  windowPoint(car.spec, i, chance(0.5) ? 0.12 : 0.88, 0.2, at).applyMatrix4(car.mat);
  out.copy(outwards(car, i));
  audio.thud(2.5, 0, at);
  at.addScaledVector(out, -0.25);
  doors?.crackCarGlass(car, at, out, 0.7, 150);
  // At 0.45 a blow, the pane takes about 2.2 blows on average.
  if (chance(0.45)) car.smashWindow(i, out);
  c.brain.stamina = Math.max(0, c.brain.stamina - 0.02);
  c.rag.impulse(P.HAND_R, 1.5 * out.x, 1.5 * out.y, 1.5 * out.z, h);
}

// ---- who has a job

function begin(c: Human, b: BusExitRecord, job: 'rel' | 'push' | 'smash'): void {
  b.job = job;
  b.t = 0;
  // Must run without a job in hand: a second call would store busHook as its own predecessor, and
  // release could not restore the person's script.
  b.prev = c.script;
  c.script = busHook;
}

export function release(c: Human): void {
  const b = c._bus;
  if (!b?.job) return;
  // A script that something else has installed since then stays in place.
  if (c.script === busHook) c.script = b.prev;
  b.job = null;
}

const busHook: NonNullable<Human['script']> = (brain) => {
  const { h } = brain;
  const { _bus: b, onBus: bus, loco } = h;
  if (!b?.job || !b.ex || !bus) return false;
  if (b.ex.k === 'door') at.set(-bus.spec.wid / 2, b.job === 'rel' ? VALVE : LEAVES, doorwayZ(bus, b.ex.dk));
  else windowPoint(bus.spec, b.ex.i, 0.5, 0, at).setY(at.y + 0.2);
  at.applyMatrix4(bus.mat);
  h.want.set(0, 0, 0);
  h.face = Math.atan2(at.x - loco.root.x, at.z - loco.root.z);
  loco.armMode[0] = loco.armMode[1] = 'reach';
  loco.lookActive = true;
  loco.look.copy(at);
  brain.fear = Math.max(brain.fear, 0.4);
  cryInFlames(brain);
  return true;
};
