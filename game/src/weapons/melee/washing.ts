// washing.ts: water takes the blood off a blade.

import { type PerspectiveCamera, Vector3 } from 'three';
import { dryness } from './blade-look';
import type { Knife } from './knife';

const HAND = 0.25; // m below the eye
const FRESH = 0.7; // s in which fresh blood falls to 1 / e; dried blood takes three times as long

const ahead = new Vector3();

export function wash(knife: Knife, camera: PerspectiveCamera, dt: number): void {
  const { world, water } = knife.game;
  const { x, y, z } = camera.position;
  if (world.waterDepth(x, y - HAND, z) <= 0) return;
  const rate = (knife.busy ? 3 : 1) / (FRESH * (1 + 2 * dryness(knife.bloodAge)));
  const left = Math.max(0, knife.blood * Math.exp(-rate * dt) - 0.02 * dt);
  knife._washOut += knife.blood - left;
  knife.blood = left;
  if (knife._washOut > 0.08) {
    camera.getWorldDirection(ahead);
    water.blood(x + 0.4 * ahead.x, y - 0.3, z + 0.4 * ahead.z, 6 * knife._washOut);
    knife._washOut = 0;
  }
  if (knife.blood < 0.01) knife.blood = knife.bloodAge = 0;
}
