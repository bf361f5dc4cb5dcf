// photos.ts: the two pictures in the newspaper: the scene of the end, and a suspect's weapon as evidence.

import { PerspectiveCamera, Vector3 } from 'three';
import type { Human } from '../body/human/human';
import type { Game } from '../game';
import { halftone, snapshot } from '../ui/newspaper/photos';
import type { ScenarioUI } from '../ui/scenario/overlay';
import type { ArmKind } from '../weapons/carried/record';
import { layOutEvidence } from './evidence/lay-out';

type Place = 'traffic' | 'cqb';

interface Shot {
  readonly fov: number; // degrees
  readonly back: number; // m behind the player's eye
  readonly left: number; // m
  readonly ahead: number; // m before the eye, where it looks
  readonly at: number; // m over the floor
}

const SHOTS: Readonly<Record<Place, Shot>> = {
  cqb: { fov: 62, back: 2.4, left: 0, ahead: 2.2, at: 0.5 },
  traffic: { fov: 50, back: 3.2, left: 1.1, ahead: 6, at: 0.9 },
};
const OVERHEAD = 4.3; // m, over the walls of the house
const OVER_EYE = 1.3; // m, in the street
const NEWS = [420, 262] as const; // px
const WEAPON = [300, 214] as const;
const NOT_SHOWN: ReadonlySet<ArmKind> = new Set(['fists', 'thrown']);

/** The second follows a frame later. Both are printed while nothing else is to be done. */
export function takePhotos(game: Game, ui: ScenarioUI, place: Place, hostiles: readonly Human[]): void {
  const armed = hostiles.find(({ fx }) => fx?.arm && !NOT_SHOWN.has(fx.arm));
  const kind = armed?.fx?.arm;
  game.snapReq = {
    cam: newsCamera(game, place),
    fn(canvas) {
      if (armed && kind) game.snapReqNext = () => photographWeapon(game, ui, armed, kind);
      develop(ui, canvas, NEWS, (photo) => ui.setPhoto(photo));
    },
  };
}

function newsCamera({ player }: Game, place: Place): PerspectiveCamera {
  const { fov, back, left, ahead, at } = SHOTS[place];
  const { x, y, z } = player.eyePos;
  const fx = -Math.sin(player.yaw);
  const fz = -Math.cos(player.yaw);
  const cam = new PerspectiveCamera(fov, 1, 0.05, 200);
  const height = place === 'cqb' ? OVERHEAD : y + OVER_EYE;
  cam.position.set(x - back * fx + left * fz, height, z - back * fz - left * fx);
  cam.lookAt(x + ahead * fx, at, z + ahead * fz);
  return cam;
}

const side = new Vector3();

function photographWeapon(game: Game, ui: ScenarioUI, h: Human, kind: ArmKind): void {
  const found = layOutEvidence(game, h, kind);
  if (!found) return;
  const { centre, length, axis, ground, show, clear } = found;
  const high = 0.3 + 0.95 * length;
  side.set(-axis.z, 0, axis.x);
  const cam = new PerspectiveCamera(40, 1, 0.03, 30);
  cam.position.copy(centre).addScaledVector(side, 0.45 * high);
  cam.position.y = ground + high;
  cam.up.copy(side).negate(); // the weapon lies across the picture
  cam.lookAt(centre.x + 0.04 * axis.x, ground + 0.02, centre.z + 0.04 * axis.z);
  game.snapReq = {
    cam,
    show,
    fn(canvas) {
      develop(ui, canvas, WEAPON, (photo) => ui.setWeaponPhoto(photo, kind));
      clear();
    },
  };
}

/** The crop is taken at once, while the pixels are there. A photo that is ready after a restart belongs to no card. */
function develop(
  ui: ScenarioUI,
  canvas: HTMLCanvasElement,
  [w, h]: readonly [number, number],
  hand: (photo: string) => void,
): void {
  const { paper } = ui;
  attempt(() => {
    const shot = snapshot(canvas, w, h);
    whenIdle(() => {
      if (ui.paper === paper && paper) attempt(() => hand(halftone(shot).toDataURL()));
    });
  });
}

/** The card is complete without photos. */
function attempt(work: () => void): void {
  try {
    work();
  } catch (error) {
    console.warn('photo', error);
  }
}

/** A machine that is never idle prints them, too. */
function whenIdle(work: () => void): void {
  if (typeof requestIdleCallback === 'function') requestIdleCallback(work, { timeout: 2000 });
  else setTimeout(work, 30);
}
