// spec.ts: what one kind of vehicle is. All cars of a kind share the record, and none changes it.
//
// A car's frame: +Z forward, +X to its left, +Y up from the ground, with its origin on the ground below the middle.

import type { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import type { LoftKey, Point3, WindowFrame } from '../shell/frames';

export type CarKind = 'sedan' | 'ev' | 'bus';

type Span = readonly [from: number, to: number];

/** What a designer chooses. Lengths in m, masses in kg, angles in rad. */
export interface CarDesign {
  readonly len: number;
  readonly wid: number;
  readonly tr: number; // track, between the middles of the left and right wheels
  readonly zf: number; // front axle
  readonly zr: number; // rear axle
  readonly wr: number; // wheel radius
  readonly tw: number; // tyre width
  readonly mass: number;

  // Colliders
  readonly y0: number; // underside
  readonly y1: number; // roof
  readonly bump: readonly [bottom: number, height: number]; // a lying trunk, 0.3 high, passes below
  readonly hitY: number; // where walls and other cars dent it
  readonly hoodY?: number; // bonnet; a bus has none
  readonly shield?: readonly [ya: number, za: number, yb: number, zb: number]; // windscreen, from foot to top
  readonly cabin?: Span; // z of the box on the bonnet's height
  readonly bumperDim: readonly [width: number, height: number, depth: number];
  readonly bumperY: number; // its middle
  readonly bumperOut: number; // how far it stands out

  // Driving
  readonly accel: number; // m/s2, from standstill
  readonly vmax: number; // m/s
  readonly brake: number; // m/s2
  readonly rev: number; // m/s2
  readonly maxSteer: number; // of the front wheels, standing
  readonly latG: number; // g, sideways grip
  readonly hcg: number; // height of the centre of mass
  readonly tilt: number; // most pitch and roll on the springs
  readonly aero: number; // x air drag

  // Crashes
  readonly impactK: number; // x harm to people
  readonly stiff: number; // panels: dents are divided by it
  readonly maxCrush: number; // deepest dent
  readonly dentR: number;
  readonly engine: 1 | 0 | -1; // front, none, rear
  readonly blastK: number; // (m/s)/kPa

  // Views and ways in
  readonly camDist: number;
  readonly camH: number;
  readonly door: readonly [x: number, z: number]; // where one gets in
  readonly gripY: number; // edges that hands hold on to
  readonly eye: Point3; // the driver's
  readonly wheelS: Point3; // steering wheel
  readonly wheelTilt: number; // 0 upright
  readonly wheelR: number;
  readonly steerRatio: number; // x the front wheels' angle

  // The body's shape
  readonly keys: readonly LoftKey[]; // from the rear to the front
  readonly endR: number; // rounding of both ends
  readonly cr: number; // radius at the sill
  readonly sr: number; // and at the shoulder
  readonly crAt?: (z: number) => number;
  readonly srAt?: (z: number) => number;
  readonly rr?: number; // and at the roof's edge; 0.8 sr
  readonly dz: number; // between two sections
  readonly gwb: number; // half the width between the side windows at the waist `yb`
  readonly yb: number;
  readonly tumble: number; // m inwards for each m up
  readonly nose?: { readonly R: number; readonly p: number; readonly pv: number; readonly yc: number };
  readonly glassIn: number;
  readonly glassCell: number;
  readonly linerY: number; // the headliner begins there
  readonly int?: { readonly sx: number; readonly sz: number; readonly oz: number; readonly dy: number };
  readonly mirror: Point3; // outside; mirrored for the right
  readonly cab: Cabin | null;

  readonly fuel?: HiddenTank | OpenTank;
  readonly batt?: {
    readonly hx: number;
    readonly y0: number;
    readonly y1: number;
    readonly z0: number;
    readonly z1: number;
  };

  // x what a car needs or does; 1
  readonly boomK?: number; // heat until its tank bursts
  readonly igK?: number; // fire under it, or heat from others, until it burns
  readonly flameK?: number; // burning fuel on it until it burns
  readonly burnK?: number; // how fast its fire grows
  readonly charK?: number; // and blackens it
}

interface TankDesign {
  readonly L: number; // litres that it holds
  readonly diesel: boolean;
}

/** Under the floor: what strikes the filler cap holes it. */
export interface HiddenTank extends TankDesign {
  readonly cap: Point3;
  readonly core: Point3;
  readonly tank?: undefined;
}

/** In the open, as a motorbike's. */
export interface OpenTank extends TankDesign {
  readonly tank: {
    readonly x0: number;
    readonly x1: number;
    readonly y0: number;
    readonly y1: number;
    readonly z0: number;
    readonly z1: number;
  };
  readonly cap?: undefined;
  readonly core?: undefined;
}

/** What follows from the design. */
export interface CarSpec extends CarDesign {
  readonly kind: CarKind | 'moto';
  readonly car: boolean; // hinged doors, low seats, a small cabin
  readonly bus: boolean;
  readonly ev: boolean;
  readonly moto?: boolean;
  readonly wb: number; // wheelbase
  readonly W: readonly (readonly [x: number, z: number])[]; // wheels: front left, front right, rear left, rear right
  readonly kSp: number; // N/m, of each spring
  readonly cSp: number; // N s/m, of each damper
  readonly kRoll: number; // N m/rad
  readonly cRoll: number; // N m s/rad
  readonly iPitch: number; // kg m2
  readonly iRoll: number;
  readonly iYaw: number;
  readonly windows: readonly WindowFrame[]; // windscreen, rear window, then the sides; the index is the pane's number
  readonly cuts?: readonly WindowFrame[]; // openings of the body, where they differ from the windows
  readonly doors: readonly DoorDef[];
  readonly doorRegions: readonly WindowFrame[];
  readonly seats: readonly SeatSlot[];
  solids?: readonly SolidBox[]; // large parts of the cabin, written by whoever builds it
}

export type SolidBox = readonly [x0: number, y0: number, z0: number, x1: number, y1: number, z1: number];

/** Room for people on foot or on all fours. */
export interface Cabin {
  readonly hw: number; // half its width
  readonly z0: number;
  readonly z1: number;
  readonly floor: number;
  readonly eye: number; // highest eye above the floor
}

export interface SeatSlot {
  readonly x: number;
  readonly y: number; // seat top
  readonly z: number;
  readonly low?: 1 | 2 | 3; // 1 legs ahead, 2 feet under the front seat, 3 a motorbike's; otherwise a chair
  readonly driver?: boolean;
}

/** The seat of one car. */
export interface CarSeat extends SeatSlot {
  by: Creature | null;
}

export interface DoorDef {
  readonly id: number; // from 1: its matrix is slot id - 1
  readonly sg: 1 | -1; // left, right
  readonly dir: 1 | -1; // outwards, inwards
  readonly max: number; // rad
  readonly hinge: readonly [x: number, z: number]; // upright axis; of a gull wing x and y of the one on the roof
  readonly zc: number; // its middle
  readonly box: { readonly c: Point3; readonly h: Point3 }; // collider: centre and half sizes, shut
  readonly mass: number;
  readonly gap: Span; // z where one gets through
  readonly handle?: Point3;
  readonly win: readonly number[]; // panes that it carries
  readonly region?: WindowFrame; // the body is split along it
  /** Whether a small part round that point belongs to it. */
  zone(x: number, y: number, z: number, inner?: boolean): boolean;
  readonly gull?: boolean;
  readonly gw?: GullWing;
  readonly region2?: WindowFrame; // the piece of roof that rises with it
  zone2?(x: number, y: number, z: number): boolean;
  readonly id2?: number;
  readonly bus?: 0 | 1; // front doorway, middle doorway
}

export interface GullWing {
  readonly h1: Vector3; // hinge on the roof
  readonly h2: Vector3; // joint between roof piece and leaf
  readonly ax: Vector3; // axis of both
  readonly th1: number; // rad, fully open
  readonly th2: number;
}
