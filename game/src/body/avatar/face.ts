// face.ts: an avatar's face shows what its wearer feels.

import { uniform } from '../../core/random';
import type { VRMSkin } from './vrm-skin';

const NAMES = ['blink', 'aa', 'sad', 'angry', 'surprised'] as const;
const EASE = 10; // 1/s
const SHUT = 30; // 1/s, for eyes that close
const BLINK = 0.15; // s
const TINY = 0.001; // of an expression that nobody would miss

const aim: VRMSkin['fx'] = { blink: 0, aa: 0, sad: 0, angry: 0, surprised: 0 };

/** A face that stays as it is costs nothing. */
export function face(skin: VRMSkin, dt: number): void {
  const { em, fx } = skin;
  if (!em) return;
  feel(skin, dt);
  let moves = false;
  for (const name of NAMES) {
    const way = aim[name] - fx[name];
    if (way === 0) continue;
    const speed = name === 'blink' && way > 0 ? SHUT : EASE;
    fx[name] = Math.abs(way) < TINY ? aim[name] : fx[name] + way * Math.min(1, speed * dt);
    em.setValue(name, fx[name]);
    moves = true;
  }
  if (moves) em.update();
}

/** Writes `aim`. */
function feel(skin: VRMSkin, dt: number): void {
  const { dead, conscious, pain: acute, painBase, fear: felt } = skin.c.phys;
  aim.sad = aim.angry = aim.surprised = 0;
  if (dead) {
    aim.blink = 0.55;
    aim.aa = 0.3;
    return;
  }
  if (conscious < 0.3) {
    aim.blink = 1;
    aim.aa = 0.15;
    return;
  }
  const pain = Math.min(1, (acute + painBase) / 1.5);
  const fear = Math.min(1, felt);
  aim.sad = 0.75 * pain;
  aim.angry = 0.35 * pain;
  aim.surprised = 0.8 * fear * (1 - pain);
  aim.aa = Math.max(0.45 * pain, 0.3 * fear);
  aim.blink = blinks(skin, dt) ? 1 : 1 - conscious; // the lids grow heavy
}

function blinks(skin: VRMSkin, dt: number): boolean {
  skin.blinkT -= dt;
  if (skin.blinkT < 0) {
    skin.blinkK = BLINK;
    skin.blinkT = uniform(3, 6);
  }
  const shut = skin.blinkK > 0;
  if (shut) skin.blinkK -= dt;
  return shut;
}
