// possessed.ts: one of the turned whom the player leads.

import { Vector3 } from 'three';
import { flat } from '../../core/maths';
import type { PossessInput } from '../../ports';
import { lungeAt } from '../biting/attack';
import type { Creature } from '../creature/creature';
import type { Human } from '../human/human';
import { canPounce, isPrey, ZATK } from './prey';
import type { Zombie } from './record';

const from = new Vector3();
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
  from.fromArray(h.rag.x, 3 * h.def.ROOT);
  const level = flat(aimDir.x, aimDir.z) || 1;
  let prey: Creature | null = null;
  let best = range;
  for (const c of h.game.creatures) {
    if (c === h || !isPrey(c)) continue;
    at.fromArray(c.rag.x, 3 * c.def.ROOT).sub(from);
    const d = flat(at.x, at.z);
    const ahead = (at.x * aimDir.x + at.z * aimDir.z) / (level * (d || 1));
    if (d >= best || (d > 0.35 && ahead < Math.cos(cone)) || !canPounce(h, c)) continue;
    best = d;
    prey = c;
  }
  if (prey) lungeAt(h, prey, Z, ZATK);
  return prey !== null;
}
