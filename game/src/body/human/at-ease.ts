// at-ease.ts: how often a person lives. Whom nothing disturbs does so in every second frame, by as much as in two, and who
// is in no picture in every fourth. Who crawls away or hides from a fight lives in every second as well, and so does who
// fights, but has his gun down just now, where he is small in the picture. Where something has just happened, or somebody runs,
// fights or lies, only the mind and what goes on within wait for every second frame, far off for every fourth, and in corpses
// at rest for a tenth of a second. All of that ends in the frame in which somebody or something has to do with them.

import { hasRoom } from '../../core/frame-time';
import { FRACTION, flat } from '../../core/maths';
import { S } from '../../core/settings';
import type { ArmMode, Locomotion, MotionMode } from '../motion/locomotion';
import { wasHandled } from '../ragdoll/pace';
import { NP } from '../skeleton/particles';
import type { Human } from './human';
import type { HumanState } from './states';

const AFTER = { peace: 60, fight: 15 }; // frames in which nothing has happened
const LONGEST = 0.07; // s that a body may move on at once
const RUNS = 2.5; // m/s

const pose = new Float32Array(3 * NP);
const speed = new Float32Array(3 * NP);

/** Brings the person forward by dt seconds; `live` does so now. */
export function liveAtEase(h: Human, dt: number, live: (h: Human, dt: number) => void): void {
  const { loco, prevT, rag, _ahead: ahead } = h;
  h._frame++;
  h._ahead = FRACTION;
  h._ease = isUndisturbed(h) ? h._ease + 1 : 0;
  if (ahead > dt / 2 && h._ease > 0 && isNear(prevT, rag.T)) {
    goOn(h, ahead, dt);
    h._ahead = ahead - dt;
    loco.stepEvent = loco.braceEvent = loco.handPlant = -1; // have been heard, and left their prints
    return;
  }
  const frames = framesAtOnce(h);
  // A crowd is spread over the frames.
  if (frames === 1 || frames * dt > LONGEST || (h._frame + h.id) % frames > 0) {
    live(h, dt);
    return;
  }
  pose.set(prevT);
  speed.set(rag.TV);
  live(h, frames * dt);
  if (!MOVES.has(loco.mode) || !isNear(pose, prevT)) return;
  rag.T.set(pose);
  rag.TV.set(speed);
  goOn(h, frames * dt, dt);
  h._ahead = (frames - 1) * dt;
}

function framesAtOnce({ _ease, loco: { vel }, state, team, unseen }: Human): number {
  if (_ease < (team ? AFTER.fight : AFTER.peace)) return 1;
  if (flat(vel.x, vel.z) > RUNS) return unseen ? 2 : 1;
  return unseen && !(team && FIGHTS.has(state)) ? 4 : 2;
}

/**
 * Moves the muscles' targets on, to reach within `left` seconds the pose that the body has thought out. They gather speed
 * evenly: at a steady one, hands and feet would jerk half as much again, and walkers' soles slide further.
 */
function goOn({ prevT, rag }: Human, left: number, dt: number): void {
  const { T, TV } = rag;
  const rate = 1 / Math.max(left, dt);
  const share = (2 * dt) / (Math.max(left, dt) + dt);
  for (let o = 0; o < T.length; o++) {
    TV[o] += share * ((prevT[o] - T[o]) * rate - TV[o]);
    T[o] += TV[o] * dt;
  }
}

/** Whether nobody has put the person elsewhere between two poses. */
const isNear = (a: Float32Array, b: Float32Array): boolean =>
  Math.abs(a[0] - b[0]) + Math.abs(a[1] - b[1]) + Math.abs(a[2] - b[2]) < MOVED;

const MOVED = 0.5; // m, of the pelvis

// ---- what disturbs

const CALM = 0.15; // of fear
const STEADY: ReadonlySet<HumanState> = new Set([
  ...(['calm', 'alert', 'tochair', 'sitchair', 'hide', 'cower', 'recover', 'flee'] as const),
]);
const GOES_ON: ReadonlySet<HumanState> = new Set([...STEADY, 'crawl', 'sitwall']);
const FIGHTS: ReadonlySet<HumanState> = new Set(['calm', 'alert']); // who has a side
const MOVES: ReadonlySet<MotionMode> = new Set(['stand', 'sit', 'crawl', 'scoot']);

function isUndisturbed(h: Human): boolean {
  if (!MOVES.has(h.loco.mode)) return false;
  const { fear, startleT } = h.brain;
  const frightened = startleT > 0 || (fear > CALM && fear > h._fear);
  h._fear = fear;
  // Among sides there is always a shot: who has had enough of it hears it a frame later, the others miss none.
  if (h.team ? isFighting(h) : frightened) return false;
  return GOES_ON.has(h.state) && isLeftAlone(h) && isSureFooted(h);
}

/** Far off only who has his gun up, which would turn by jerks, or his hands full. */
const isFighting = (h: Human): boolean =>
  FIGHTS.has(h.state) && !!h.fx?.foe && (!isAfar(h) || hasGunUp(h) || !armsArePosed(h.loco));

const hasGunUp = ({ loco: { armMode, carrying, tight }, wpn }: Human): boolean =>
  !!wpn && armMode[1] === 'aim' && !carrying && !tight;

const isAfar = ({ distant, unseen }: Human): boolean => distant || unseen;

/** Not who runs or hides with the gun in hand. */
const aims = ({ loco: { blind, tight }, state, wpn }: Human): boolean =>
  !!wpn && FIGHTS.has(state) && (blind !== 0 || (wpn.aimT > 0 && !tight));

/** In the middle of a burst, which keeps its beat, or blindly from behind cover. */
const fires = (h: Human): boolean => !!h.wpn && (h.wpn.burst > 0 || h.loco.blind !== 0) && aims(h);

/** Others may trip whenever a foot comes down, and the mind has to hear of each. */
function isSureFooted({ brain, loco: { hop, limp, mode, stagger } }: Human): boolean {
  if (mode !== 'stand') return true;
  return hop < 0 && limp[0] < LAME && limp[1] < LAME && stagger < DIZZY && !brain.blind;
}

const LAME = 0.55;
const DIZZY = 0.1;

const REELS = 1; // s after a shove

/** Nobody and nothing but its own mind has to do with it. */
function isLeftAlone(h: Human): boolean {
  if (h.flinch > 0 || h.burning > 0 || h.inWater || h.air > 0 || h._dropV > 0 || h._sunk > 0) return false;
  if (h.grabbed || h.pinned || h.ride || h.grip || h.tz || h.zombie || h.possessed || h.puppet) return false;
  if (h.script || h.medic || h.cop || h.couple || h.cuffed || h.cuffing || h.occupant) return false;
  if (wasHandled(h.rag) || h.time - h._shoveT < REELS) return false;
  const { shockT, stagT, fallAcc } = h.brain;
  return SENSELESS.has(h.state) || (shockT <= 0 && stagT <= 0 && fallAcc === 0);
}

const SENSELESS: ReadonlySet<HumanState> = new Set(['unconscious', 'dead']); // their minds stand still, whatever shook them

// ---- whose mind can wait

const REST = 0.1; // s
const SETTLED = 0.3; // s in a state
const POSED: ReadonlySet<ArmMode> = new Set(['swing', 'balance', 'aim', 'tuck', 'flinch', 'surrender']);
const GOES = 0.25; // m/s
const LIES: ReadonlySet<HumanState> = new Set(['fallen', 'unconscious', 'sitwall']);
const LANDS = 1.5; // s that a fall may take

/** Hands that hold something or strike are led by the mind from frame to frame. */
const armsArePosed = ({ armMode }: Locomotion): boolean => POSED.has(armMode[0]) && POSED.has(armMode[1]);

/** Hands on a wound, too, unless it goes somewhere. */
const armsStay = ({ armMode }: Locomotion): boolean =>
  (POSED.has(armMode[0]) || armMode[0] === 'clutch') && (POSED.has(armMode[1]) || armMode[1] === 'clutch');

/** Nothing moves a corpse at rest, nor who has fainted: they only bleed on. */
export const liesStill = ({ state, rag, burning, inWater, phys }: Human): boolean =>
  SENSELESS.has(state) && rag.sleeping && burning === 0 && !inWater && phys.convulse <= 0;

/** Whether the mind keeps to what it wanted in the last frame, and the body within to how it was. */
export function waits(h: Human, dt: number): boolean {
  if (h.state === 'dead' && liesStill(h)) return h._since < REST;
  const turns = isAfar(h) && !aims(h) ? 4 : 2;
  const due = (h._frame + h.id) % turns === 0 && hasRoom(); // where a limb has just come off, his next turn will do
  if (due || h.stateT < SETTLED || h._since + dt > LONGEST) return false;
  if (h.state === 'crawl' || (LIES.has(h.state) && h.stateT > LANDS)) return isLeftAlone(h);
  const { loco } = h;
  const { mode, stepEvent, vel } = loco;
  // A footfall may make it stumble.
  if (!STEADY.has(h.state) || mode !== 'stand' || stepEvent >= 0) return false;
  const goes = flat(vel.x, vel.z) > GOES;
  if (!(goes ? armsArePosed(loco) : armsStay(loco))) return false;
  // Turns on the spot, a little in each frame; who hides knows at once where to.
  if (h.face !== null && !h.faceLock && !goes && h.state !== 'hide') return false;
  return !firesNow(h) && !S.debug.eDance && isLeftAlone(h);
}

/** The next shot is due. */
const firesNow = (h: Human): boolean => !!h.wpn && h.wpn.cd <= h._since && fires(h);
