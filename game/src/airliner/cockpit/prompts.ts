// prompts.ts: what the player can work with F.

import { Vector3 } from 'three';
import { t } from '../../core/text';
import type { InteractPoint } from '../../player/interact';
import { AB } from '../../world/maps/airliner/outline';
import type { Airbus } from '../airliner';
import { pres } from '../flight/atmosphere';
import type { Bin, DoorPanel, PushButton } from '../records';

const PARKED = new Vector3(0, -99, 0); // out of every reach
const BUTTON = 1.6; // m
/**
 * About 8 degrees off the middle of the view.
 */
const ON_BUTTON = 0.99; // least cosine between the view and a button
const SEALED = 2; // kPa: more than that holds a door shut

/**
 * Scratch vectors, overwritten by each call of aimedAt, so nothing may keep a reference to them.
 */
const way = new Vector3();
const view = new Vector3();

export function addPrompts(a: Airbus): void {
  const { interact } = a.game;
  for (const b of a.buttons) interact.add(button(a, b));
  for (const b of a.bins) interact.add(bin(a, b));
  for (const d of a.doorPanels) interact.add(door(a, d));
  // This point and the mask's are kept on the aircraft so that their positions can be changed
  // later. Each has its own clone of PARKED, or moving one would move the other too.
  a._cartI = interact.add(cartBrake(a));
  a._maskI = interact.add({
    pos: PARKED.clone(),
    range: 1.4,
    enabled: () => !a.pMask && a._nearMask !== null,
    label: () => t('int.ab.mask'),
    fn: () => a._wearMask(),
  });
}

function button(a: Airbus, b: PushButton): InteractPoint {
  return {
    pos: new Vector3(b.x, b.y, b.z),
    range: BUTTON,
    // The search gives one button at most, so neighbours within range are never offered together.
    enabled: () => aimedAt(a) === b,
    label: () => buttonLabel(a, b),
    fn: () => a.press(b, 'player'),
  };
}

/** The one closest to the crosshair: they are small and stand side by side. */
function aimedAt({ buttons, game: { camera } }: Airbus): PushButton | null {
  view.set(0, 0, -1).applyQuaternion(camera.quaternion);
  let best: PushButton | null = null;
  let closest = ON_BUTTON;
  for (const b of buttons) {
    const dist = way.set(b.x, b.y, b.z).sub(camera.position).length();
    // `way` keeps its length, so its dot product with the view is the cosine times dist. At 1.5 m
    // a cosine of 0.995 gives 1.4925, which beats 0.99 * 1.5 = 1.485, and 0.995 becomes the mark
    // for the next button. A dist of 0 is skipped here, before the division.
    if (dist > BUTTON || way.dot(view) <= closest * dist) continue;
    closest = way.dot(view) / dist;
    best = b;
  }
  return best;
}

function buttonLabel(a: Airbus, { kind, eng = 0, n = 0 }: PushButton): string {
  // Stays as it is for the master warning, the one kind not tested below.
  let key = 'int.ab.mw';
  if (kind === 'ap') key = a.ap ? 'int.ab.ap.off' : 'int.ab.ap.on';
  else if (kind === 'agent') key = 'int.ab.agent';
  else if (kind === 'fire') key = a.eng[eng].pushed ? 'int.ab.fire.on' : 'int.ab.fire';
  return t(key)
    .replace('{n}', String(eng + 1))
    .replace('{k}', String(n + 1));
}

function bin(a: Airbus, b: Bin): InteractPoint {
  return {
    pos: new Vector3(b.cx, b.cy, b.side * (b.face - 0.1)),
    range: 1.5,
    label: () => t(b.open > 0.5 ? 'int.ab.bin.close' : 'int.ab.bin.open'),
    fn: () => a._binToggle(b),
  };
}

function door(a: Airbus, d: DoorPanel): InteractPoint {
  const { kind, cx, cy, side } = d.o;
  // Worked out anew at each call, as cabin pressure and height change: 75 kPa inside against 25
  // outside leaves 50, and the door only rattles.
  const isSealed = () => a.cab.P - pres(a.alt) > SEALED;
  return {
    pos: new Vector3(cx, kind === 'door' ? 1.1 : cy, side * (AB.CZ - 0.1)),
    range: 1.5,
    enabled: () => !d.gone,
    label: () => t(isSealed() ? 'int.ab.door.press' : 'int.ab.door.open'),
    fn: () => {
      if (isSealed()) a.game.audio.door('rattle', d.home, 'steel', 0.4);
      else a._blowPanel(d.o, 3);
    },
  };
}

function cartBrake(a: Airbus): InteractPoint {
  return {
    pos: PARKED.clone(),
    range: 1.6,
    enabled: () => a.cart !== null && !a.cart.gone && !a.cart.out,
    label: () => t(a.cart?.brake ? 'int.ab.cart.off' : 'int.ab.cart.on'),
    fn: () => {
      // The cart can be null by type even though `enabled` has tested it.
      if (!a.cart) return;
      a.cart.brake = !a.cart.brake;
      a.loose.wake(a.cart);
      a.game.audio.click(0.4);
    },
  };
}
