// handles.ts: the outer door handles.

import { BoxGeometry, type Material, Mesh, MeshBasicMaterial, type Vector3 } from 'three';
import { t } from '../../core/text';
import type { InteractPoint } from '../../player/interact';
import type { Car } from '../car';
import type { DoorState } from './door-state';
import { doorIsOpen, doorJammed, PUSH_PLAYER } from './requests';

const RANGE = 1.7; // m

/**
 * A door without an outer handle gets neither a mark nor an entry.
 */
export function addHandle(car: Car, door: DoorState): void {
  const { d, hp } = door;
  if (!d.handle) return;
  const { game } = car;
  door.hl = highlight(car, 0.06, 0.07, 0.2);
  door.entry = game.interact.add<InteractPoint>({
    pos: hp,
    range: RANGE,
    // Asked anew each time, so a door that is torn off or locked later drops out by itself.
    enabled: () => !game.player.vehicle && !door.off && !car.lockDoors,
    ...handleUse(car, door),
  });
}

/** What F does at a handle of that door, outside or inside. */
export const handleUse = (car: Car, door: DoorState) => ({
  // A function, since the words change with the door's state.
  label: () => t(`int.door.${stateOf(car, door)}`),
  fn: () => {
    car.toggleDoor(door);
  },
});

/**
 * The order matters: a jam outranks all else, and water counts only for a door that isn't open. A
 * need of just `PUSH_PLAYER` can still be met.
 */
function stateOf(car: Car, door: DoorState): string {
  if (doorJammed(door)) return 'jammed';
  if (doorIsOpen(door)) return 'close';
  return car.doorPushNeed(door) > PUSH_PLAYER ? 'water' : 'open';
}

/**
 * One material for all marks, made at first use; changing it changes every mark.
 */
let glow: Material | null = null;

/** A translucent box that shows what is used next. */
export function highlight(car: Car, w: number, h: number, l: number, at?: Vector3): Mesh {
  glow ??= new MeshBasicMaterial({ color: 0xd2343e, transparent: true, opacity: 0.35, depthWrite: false });
  const box = new Mesh(new BoxGeometry(w, h, l), glow);
  // Drawn after what has a lower order.
  box.renderOrder = 5;
  box.visible = false;
  if (at) box.position.copy(at);
  car.body.add(box);
  return box;
}
