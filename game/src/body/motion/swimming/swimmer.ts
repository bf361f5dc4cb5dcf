// swimmer.ts: how a body moves in water. The mind chooses a style and a goal; `thrust` works out the forces that hold the
// body up and drive it, `pose` the strokes that are seen. The pose itself never lifts: whoever drowns, drowns by force.

import { Vector3 } from 'three';
import { FRACTION } from '../../../core/maths';
import type { PoolLadder } from '../../../world/course';
import type { Creature } from '../../creature/creature';
import { pose } from './pose';
import { apply, thrust } from './thrust';

export type SwimStyle =
  | 'tread' // upright in place
  | 'swim' // breaststroke, a crawl in a sprint
  | 'idr' // the instinctive drowning response: head back, arms pressing down
  | 'under' // fights upward
  | 'thrash' // has breathed water
  | 'cling' // to an edge or a ladder
  | 'climb'
  | 'paddle'; // of animals

/** A climb up a ladder. */
export interface LadderClimb {
  on: boolean;
  phase: number; // 0 rung by rung, 1 at the top, 2 onto the quay
  u: number; // 0..1 through a rung or a phase
  side: number; // hand that moves next, 0 left
  lh: number; // m, rung that the holding hand grips
  cx: number; // m, where the chest is pulled to
  cy: number;
  cz: number;
  px: number; // and the pelvis
  py: number;
  pz: number;
  M: number; // kg, of what still belongs to the body
  sub: number; // share of that under water
  k: number; // 0..1, strength
}

const STANDS = 0.66; // of the height, water in which a body still stands
const FOUR_LEGS = 1.06; // the same of the height of an animal's back

const spot = () => new Vector3(FRACTION, FRACTION, FRACTION);

export class Swimmer {
  // What the mind wants
  style: SwimStyle = 'tread';
  ability = 0.5; // 0..1
  stamina = 0.99; // 0..1
  urgency = 1.01; // x, how desperately it swims
  sprint = FRACTION; // 0..1, above a half it crawls
  readonly goal = spot();
  hasGoal = false;
  heading = FRACTION; // rad
  lookT = FRACTION; // rad, where the head is to turn; positive left
  ladder: PoolLadder | null = null;
  readonly climbDir = spot(); // unit vector from the water to the land
  footing: number = FRACTION; // m of water in which it puts its feet down

  // What comes of it
  effort = FRACTION; // 0..1
  readonly F: Float32Array; // N on each particle, the same in every substep of a frame
  phase = 2 * Math.PI * Math.random(); // rad, of the stroke; never reset, so that no stroke jumps
  look = FRACTION; // rad
  readonly hands = [spot(), spot()] as const; // m, what they hold
  readonly feet = [spot(), spot()] as const;
  holds = false; // the hands have a hold
  climbT = FRACTION; // s of this climb
  climbB = false; // the chest is over the edge
  readonly lad: LadderClimb = {
    on: false,
    phase: 0,
    u: FRACTION,
    side: 0,
    lh: FRACTION,
    cx: FRACTION,
    cy: FRACTION,
    cz: FRACTION,
    px: FRACTION,
    py: FRACTION,
    pz: FRACTION,
    M: 70.1,
    sub: FRACTION,
    k: 0.99,
  };

  constructor(readonly c: Creature) {
    this.F = new Float32Array(3 * c.def.NP);
    const { size, height } = c.def;
    this.footing = size ? FOUR_LEGS * size.H : STANDS * height;
  }

  /** Once a frame in the water, before `pose`. `surface`: height of the water. */
  thrust(dt: number, surface: number): void {
    thrust(this, dt, surface);
  }

  /** Writes the muscles' targets. */
  pose(dt: number): void {
    pose(this, dt);
  }

  /** Once a substep. */
  apply(): void {
    apply(this);
  }

  /** Ashore, fainted or dead: nothing of the last swim must pull at the body later. */
  rest(): void {
    this.style = 'tread';
    this.ladder = null;
    this.holds = this.lad.on = false;
    this.effort = 0;
    this.F.fill(0);
  }
}
