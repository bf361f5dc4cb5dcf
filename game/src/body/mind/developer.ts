// developer.ts: the one who is locked in the storage room: nothing hurts him, and now and then he dances.

import { DoubleSide, MeshStandardMaterial, SRGBColorSpace, TextureLoader, Vector3 } from 'three';
import { flat } from '../../core/maths';
import { uniform } from '../../core/random';
import type { Game } from '../../game';
import type { PlanEntry } from '../../world/course';
import { rootOf } from '../creature/points';
import { yoxiOutfit } from '../design/person';
import { DEV_YOXI } from '../design/tables';
import { yoxiHairOn } from '../design/wear-hair';
import type { Human } from '../human/human';
import type { Brain } from './brain';
import { atEase, dance } from './dance';

export interface Dev {
  readonly home: Vector3;
  readonly heading: number; // rad, while nobody is near
  dance: boolean;
  t: number; // s until that changes
  ph: number; // beats
}

export const HEARTBEAT = 640; // 1/min: nobody has that
const SEES = 8; // m
const PUSHED = 0.6; // m from home
const BACK = 0.3; // m

let photo: MeshStandardMaterial | null = null;

export function photoMat(): MeshStandardMaterial {
  if (photo) return photo;
  photo = new MeshStandardMaterial({ roughness: 0.92, metalness: 0, side: DoubleSide });
  if (typeof document === 'undefined') return photo;
  photo.map = new TextureLoader().load('assets/ui/developer.jpg');
  photo.map.colorSpace = SRGBColorSpace;
  return photo;
}

/** There is only one of him. */
export function spawnDev(game: Game, { x, y = 0, z, heading }: PlanEntry): void {
  if (game.creatures.some((c) => 'dev' in c && c.dev)) return;
  const h = game.spawn(x, z, heading, y, { yoxi: yoxiOutfit({ ...DEV_YOXI }) });
  h.yoxiMaskMat = photoMat();
  yoxiHairOn(h);
  h.invuln = h.noCensor = h.stayPut = true;
  const { phys } = h;
  phys.bleedK = phys.painK = 0;
  phys.charmed = true;
  h.dev = { home: new Vector3(x, y, z), heading, dance: false, t: uniform(3, 7), ph: 0 };
  h.script = devScript;
}

const at = new Vector3();

function devScript(b: Brain, dt: number): boolean {
  const { h } = b;
  const { dev, phys, loco, want, game } = h;
  if (!dev) return false;
  atEase(b);
  b.shockT = phys.adrenaline = phys.pain = phys.painBase = 0;
  phys.hr = HEARTBEAT;
  dev.t -= dt;
  if (dev.t <= 0) {
    dev.dance = !dev.dance;
    dev.t = dev.dance ? uniform(5, 9) : uniform(4, 12);
    dev.ph = 0;
  }
  loco.lookActive = true;
  h.faceLock = false;
  if (goesHome(b, h, dev)) return true;
  h.stayPut = true;
  loco.look.copy(game.camera.position);
  at.subVectors(game.camera.position, loco.root);
  const face = flat(at.x, at.z) < SEES ? Math.atan2(at.x, at.z) : dev.heading;
  if (dev.dance) dance(h, dev, face, dt);
  else {
    want.set(0, 0, 0);
    h.face = face;
  }
  return true;
}

function goesHome(b: Brain, h: Human, { home }: Dev): boolean {
  rootOf(h, at);
  // On its way since it was pushed, it goes all the way
  if (flat(at.x - home.x, at.z - home.z) <= (h.stayPut ? PUSHED : BACK)) return false;
  h.stayPut = false;
  h.face = null;
  b._steer(home, 1.1, BACK / 2);
  h.loco.look.set(home.x, 1.5, home.z);
  return true;
}
