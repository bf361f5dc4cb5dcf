// overturned.ts: somebody lies deep in a bus on its side or roof. One of the crew climbs in by the broken windscreen or
// rear window, walks over what is the floor now, and drags the body to where both can take hold of it.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { rootOf } from '../../body/creature/points';
import type { Human } from '../../body/human/human';
import { risesAlong } from '../../cars/escape/openings';
import { takeOver } from '../../cars/escape/take-over';
import { clamp } from '../../core/maths';
import type { EmsTeam, Medic } from '../crew/records';
import { drag, follow, grip } from './bus';
import { isOverturned } from './plan';
import { enter } from './progress';
import type { AislePoint, ExtractionPlan, ExtractionStep } from './records';

const DEEP = 1.8; // m behind the opening: nobody reaches that far in
const NEAR = 0.9; // from here two pull
const BESIDE = 0.6; // m, from the casualty
const UNDER_ROOF = 2.25; // m over the floor of a bus on its side: between the backs of its seats and its roof
const GRABS = 1; // s
const STEPS_OUT = 300; // substeps from here to the ground outside
const GIVES_UP = 30; // s, on the way out alone

const hips = new Vector3();

/** m from the opening to the hips, along the bus. */
function depth({ car, exit }: ExtractionPlan, c: Human): number {
  if (exit.k !== 'win') return 0;
  const { o, Z } = car.spec.windows[exit.i];
  rootOf(c, hips).applyMatrix4(car.inv);
  return Math.sign(Z.z) * (o.z - hips.z);
}

export const liesDeep = (ext: ExtractionPlan, c: Human): boolean =>
  ext.lies && !!ext.car.spec.bus && depth(ext, c) > DEEP;

export function climbIn(ext: ExtractionPlan, c: Human): void {
  const { car } = ext;
  const ahead = outward(ext);
  depth(ext, c);
  follow(ext, [along(ext, doorstep(ext)), along(ext, hips.z + ahead * BESIDE)]);
  enter(ext, 'enter');
  car.game.audio.thud(2, 0, car.pos);
}

/** Once a frame, from then until the casualty is at the opening. */
export function atWork(team: EmsTeam, ext: ExtractionPlan, c: Human): void {
  const [a] = team.medics;
  passThrough(ext, a);
  if (ext.step === 'enter') {
    if (a.job.at) enter(ext, 'grab');
    return;
  }
  grip(a, c);
  if (ext.step === 'grab') {
    if (ext.t < GRABS) return;
    takeOver(ext.car, c);
    follow(ext, [along(ext, doorstep(ext)), along(ext, doorstep(ext) + outward(ext) * BESIDE)]);
    enter(ext, 'drag');
    return;
  }
  drag(a, ext, c);
  if (depth(ext, c) > NEAR) return;
  ext.pull.release = false;
  enter(ext, 'pull');
}

/** Once a frame, when the casualty is out by another way. False: nobody of the crew is in there any more. */
export function walksOut({ medics: [a], patient }: EmsTeam, ext: ExtractionPlan): boolean {
  const { car } = ext;
  const isThere = isOverturned(car) && a.h.loco.root.distanceTo(car.pos) < car.spec.len; // nobody has put it elsewhere
  if (!ext.lies || !isThere || !WITHIN.has(ext.step)) return false;
  passThrough(ext, a);
  if (ext.step === 'leave') {
    if (!a.job.at && ext.t < GIVES_UP) return true;
    a.h.rag.noCarN = 0;
    return false;
  }
  a.job.act = null;
  a.job.at = false;
  follow(ext, roundTo(ext, patient));
  enter(ext, 'leave');
  return true;
}

const WITHIN: ReadonlySet<ExtractionStep> = new Set(['enter', 'grab', 'drag', 'leave']);
const CLEAR = 0.9; // m from the wreck

/** Out by the opening and round the wreck: the plain way to the casualty leads through its roof. */
function roundTo(ext: ExtractionPlan, c: Creature): AislePoint[] {
  const { car } = ext;
  const { len, wid, y1 } = car.spec;
  const { x, y, z } = rootOf(c, hips).applyMatrix4(car.inv);
  const end = len / 2 + CLEAR;
  const beside = (at: number): AislePoint =>
    onSide(car) ? [0, at, y > y1 / 2 ? y1 + CLEAR : -CLEAR] : [Math.sign(x) * (wid / 2 + CLEAR), at];
  return [
    along(ext, doorstep(ext)),
    along(ext, outward(ext) * end),
    beside(outward(ext) * end),
    beside(clamp(z, -end, end)),
  ];
}

/** Its colliders know no openings. */
function passThrough({ car }: ExtractionPlan, { h }: Medic): void {
  h.rag.noCar = car;
  h.rag.noCarN = STEPS_OUT;
}

const outward = ({ car, exit }: ExtractionPlan): number =>
  exit.k === 'win' ? Math.sign(car.spec.windows[exit.i].Z.z) : 1;

const doorstep = (ext: ExtractionPlan): number => outward(ext) * (ext.car.spec.len / 2 + 0.3);

/** On its roof, the aisle is free; on its side, what was overhead. */
const along = ({ car }: ExtractionPlan, z: number): AislePoint => [0, z, onSide(car) ? UNDER_ROOF : 0];

const onSide = (car: ExtractionPlan['car']): boolean => Math.abs(risesAlong(car, 1, 0, 0)) > 0.7;
