// buttons.ts: what a driver or somebody in the cabin can reach: inner door handles, and the switches of a bus' doorways.

import { type PerspectiveCamera, Vector3 } from 'three';
import { t } from '../../core/text';
import type { Car } from '../car';
import type { CarButton } from './door-state';
import { handleUse, highlight } from './handles';
import { doorIsOpen } from './requests';

const REACH = 1.6; // m
/**
 * Some 0.14 m to the side at full reach.
 */
const AIM = 0.09; // rad beside the crosshair

export function addButtons(car: Car): void {
  if (car.spec.bus) addDoorwayButtons(car);
  else addInnerHandles(car);
}

function addDoorwayButtons(car: Car): void {
  const doorway = (k: 0 | 1, x: number, name: string) => {
    const local = new Vector3(x, 1.19, 5.375);
    const hl = highlight(car, 0.1, 0.06, 0.1, local);
    hl.rotation.x = -0.35;
    // One open leaf is enough for the label to offer closing.
    const isOpen = () => car.doorSt.some((door) => door.d.bus === k && doorIsOpen(door));
    const label = () => t(`int.bus.${isOpen() ? 'close' : 'open'}.${name}`);
    car.buttons.push({ local, hl, label, fn: () => car.toggleBusDoor(k) });
  };
  doorway(0, 0.21, 'front');
  doorway(1, 0.33, 'rear');
}

function addInnerHandles(car: Car): void {
  const { ev } = car.spec;
  for (const st of car.doorSt) {
    const { handle, sg, zc } = st.d;
    if (!handle) continue;
    const front = zc > 0;
    // Where the handle is before its leaf swings: `fpPick` puts the door's matrix on it.
    const local = ev
      ? new Vector3(sg * 0.85, 0.86, front ? 0.7 : -0.47)
      : new Vector3(sg * 0.81, 0.82, front ? 0.66 : -0.46);
    car.buttons.push({ local, hl: highlight(car, 0.03, 0.05, 0.12, local), st, ...handleUse(car, st) });
  }
}

const at = new Vector3();
const ahead = new Vector3();

/** The one under the crosshair of a driver who looks out of their own eyes, or of the player in the cabin. */
export function fpPick(car: Car, camera: PerspectiveCamera): CarButton | null {
  const { buttons, body } = car;
  if (buttons.length === 0) return null;
  let picked: CarButton | null = null;
  if (car.cabinP || (car.fp && car.driver)) {
    // Shrinks with each hit, so the smallest angle wins, not the nearest button: after one at 0.05
    // rad, another at 0.03 takes over, and a tie keeps the first.
    let least = AIM;
    camera.getWorldDirection(ahead);
    for (const button of buttons) {
      const { st, hl, local } = button;
      if (button.off?.() || st?.off) continue;
      at.copy(local);
      if (st) {
        // Changes `at` as well, so that the step into the world below starts from the swung
        // handle. Doorway switches have no leaf and skip this.
        hl.position.copy(at.applyMatrix4(st.M));
        hl.quaternion.setFromRotationMatrix(st.M);
      }
      at.applyMatrix4(body.matrixWorld).sub(camera.position);
      const far = at.length();
      if (far > REACH) continue;
      // Rounding can lift the cosine just above 1. `acos` would then give NaN, which passes the
      // test below and would be picked.
      const beside = Math.acos(Math.min(1, at.dot(ahead) / far));
      if (beside >= least) continue;
      least = beside;
      picked = button;
    }
  }
  // Runs outside the cabin view, too, where nothing is picked: this puts out a highlight left from
  // before.
  for (const button of buttons) button.hl.visible = button === picked;
  car._cabHl = picked !== null;
  return picked;
}
