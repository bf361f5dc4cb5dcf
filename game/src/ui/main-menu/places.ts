// places.ts: where everything of the title screen stands in the lab, in metres. The camera looks along +Z, so the
// picture's right is -X.

import { Vector3 } from 'three';

/** Render layer of all that is drawn sharp before the blurred lab. */
export const LAYER = 2;

export const CAM: Readonly<Vector3> = new Vector3(0, 1.42, -9.6);
const FWD: Readonly<Vector3> = new Vector3(0, 0, 1);
const RIGHT: Readonly<Vector3> = new Vector3(-1, 0, 0);
/** Where the person of the menu stands. */
export const MARK: Readonly<Vector3> = onFloor(1.7, 0.6);
/** Between the eye and the guns: what that person keeps an eye on. */
export const GUNSIDE: Readonly<Vector3> = new Vector3(1.4, 1.42, -9.2);
/** Turned half to the guns, half to us. */
export const FACE = 0.55 * heading(MARK, GUNSIDE) + 0.45 * heading(MARK, CAM);

export const MENU_FOV = 34; // deg

export const ITEMS = ['start', 'setting', 'developer'] as const;
export const ROWS = [0.53, 0.705, 0.88] as const; // middle of each row, of the window's height
export const ROW_STEP = ROWS[1] - ROWS[0];
export const GUN_W = 0.47; // the muzzles, of the window's width

export function onFloor(ahead: number, aside: number): Vector3 {
  return CAM.clone().addScaledVector(FWD, ahead).addScaledVector(RIGHT, aside).setY(0);
}

function heading(from: Readonly<Vector3>, to: Readonly<Vector3>): number {
  return Math.atan2(to.x - from.x, to.z - from.z);
}
