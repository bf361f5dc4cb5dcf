// possessed.ts: one of the turned whom the player leads.

import { Vector3 } from 'three';
import { flat } from '../../core/maths';
import type { PossessInput } from '../../player/chip/host-keys';
import { lungeAt } from '../biting/attack';
import { frontOf } from '../biting/front';
import type { Human } from '../human/human';
import { canPounce, isPrey, ZATK } from './prey';
import type { Zombie } from './record';

const at = new Vector3();

/** Crawls where the keys point. */
export function leadCrawl(h: Human, Z: Zombie, input: PossessInput): void {
  h.want.set(input.mx, 0, input.mz);
  look(h, input);
  if (input.fireJust && Z.cd <= 0) pounce(h, Z, input, 0.9, 1);
}

export function leadWalk(h: Human, Z: Zombie, input: PossessInput, limp: number): void {
  const { loco, want } = h;
  const runs = input.sprint && input.mag > 0.1;
  want.set(input.mx, 0, input.mz).multiplyScalar((runs ? 5.2 : 1.9) * Z.speed * limp);
  h.face = input.face;
  h.faceLock = !runs;
  loco.armMode[0] = loco.armMode[1] = runs ? 'zclaw' : input.aim ? 'reach' : 'zhang';
  loco.stagger = runs ? 0.1 : 0.3;
  loco.leanF = runs ? 0.26 : 0.12;
  loco.crouch = runs ? 0.1 : 0.05;
  loco.panic = runs ? 0.6 : 0;
  look(h, input);
  if (!input.fireJust || Z.cd > 0) return;
  const reach = Z.shamble ? 1.55 : 1.45 + Math.min(1.1, 0.25 * flat(loco.vel.x, loco.vel.z));
  if (pounce(h, Z, input, reach, 0.8)) return;
  Z.cd = 0.7;
  h.game.audio.vocal('snarl', at.copy(loco.root).setY(loco.root.y + 1.6), 'm');
}

function look({ loco }: Human, { aimPt }: PossessInput): void {
  loco.look.copy(aimPt);
  loco.lookActive = true;
}

/** At the prey nearest to where the player looks, within `cone` rad. */
function pounce(h: Human, Z: Zombie, { aimDir }: PossessInput, range: number, cone: number): boolean {
  const prey = frontOf(h, aimDir, range, cone, (c) => isPrey(c) && canPounce(h, c));
  if (prey) lungeAt(h, prey, Z, ZATK);
  return prey !== null;
}
