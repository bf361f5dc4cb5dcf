// bus.ts: how a crew gets somebody out of a bus: one of them goes in, walks the aisle and drags the body to the door.

import { Vector3 } from 'three';
import type { Human } from '../../body/human/human';
import { isOpen } from '../../cars/aboard/gaps';
import { takeOver } from '../../cars/escape/take-over';
import type { EmsTeam, Medic } from '../crew/records';
import type { FirstAid } from '../first-aid';
import { enter, handle, tell } from './progress';
import type { AislePoint, DoorPlan, ExtractionPlan } from './records';

const SWITCH = 0.6; // s until it is pressed,
const AGAIN = 6; // and pressed again
const STEPS_IN = 4; // s in which it may stand in the doorway
const BESIDE = 0.55; // m along the aisle, from the casualty
const LOST = 25; // s in the aisle
const GRABS = 1; // s

const chest = new Vector3();

/** Once a frame, unless it burns. */
export function atBus(aid: FirstAid, team: EmsTeam, ext: DoorPlan, c: Human): void {
  const [a] = team.medics;
  const { car, st, t } = ext;
  switch (ext.step) {
    case 'goto':
      if (a.job.at) enter(ext, 'door');
      break;
    case 'door':
      tell(aid, team, ext, 'fa.ems.extract');
      if (isOpen(car, st)) {
        goIn(ext, a, c);
        break;
      }
      if (t > SWITCH && !ext.opened && st.d.bus !== undefined) {
        ext.opened = true;
        car.toggleBusDoor(st.d.bus);
      }
      if (t <= AGAIN) break;
      ext.opened = false;
      enter(ext, 'door');
      break;
    case 'enter':
      if (t > LOST) car.forceOut(c, st);
      else if (a.job.at) enter(ext, 'grab');
      break;
    case 'grab':
      grip(a, c);
      if (t < GRABS) break;
      takeOver(car, c);
      follow(ext, wayOut(ext));
      enter(ext, 'drag');
      break;
    case 'drag':
      grip(a, c);
      drag(a, ext, c);
      break;
  }
}

function goIn(ext: DoorPlan, { h }: Medic, c: Human): void {
  const { car } = ext;
  car._board(h, false);
  h._boardT = car.game.simTime + STEPS_IN;
  follow(ext, wayIn(ext, c));
  enter(ext, 'enter');
}

export function follow(ext: ExtractionPlan, path: AislePoint[]): void {
  ext.path = path;
  ext.wp = 0;
}

const middleOf = ({ st: { d } }: DoorPlan): number => (d.gap[0] + d.gap[1]) / 2;

function wayIn(ext: DoorPlan, c: Human): AislePoint[] {
  const { car, st } = ext;
  const lies = c.pelvis.applyMatrix4(car.inv).z;
  const hw = car.spec.cab?.hw ?? 0;
  const z = middleOf(ext);
  const { sg } = st.d;
  return [
    [sg * (hw + 0.2), z],
    [sg * (hw - 0.35), z],
    [0, z],
    [0, lies + (lies < z ? BESIDE : -BESIDE)],
  ];
}

function wayOut(ext: DoorPlan): AislePoint[] {
  const { spec } = ext.car;
  const hw = spec.cab?.hw ?? 0;
  const z = middleOf(ext);
  const { sg } = ext.st.d;
  return [
    [0, z],
    [sg * (hw - 0.3), z],
    [sg * (spec.wid / 2 + 2.4), z],
  ];
}

export function grip(a: Medic, { rag, def }: Human): void {
  handle(a, 'pull', chest.fromArray(rag.x, 3 * (def.CHEST < 0 ? def.ROOT : def.CHEST)));
}

const BEFORE = 0.6; // m from the one who drags
const HANGS = 0.32; // m over the floor
const LEANS = 0.25; // m, from the hips to the shoulders
const PULL = 900; // N

/** By the shoulders, heels on the floor. Who drags walks backwards. */
export function drag({ h: { loco } }: Medic, { pull }: ExtractionPlan, c: Human): void {
  const { root, heading } = loco;
  const s = Math.sin(heading);
  const k = Math.cos(heading);
  pull.x = root.x + BEFORE * s;
  pull.y = root.y + HANGS;
  pull.z = root.z + BEFORE * k;
  pull.f = PULL;
  pull.cx = -LEANS * s;
  pull.cz = -LEANS * k;
  pull.release = true;
  c.extractPull = pull;
}
