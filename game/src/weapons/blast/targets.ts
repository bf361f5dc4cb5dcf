// targets.ts: the bodies round an explosion, as what it throws finds them.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { rootOf } from '../../body/creature/points';
import { uniform } from '../../core/random';
import type { Game } from '../../game';

/** A body, as the fragments of one explosion find it. */
export interface Target {
  readonly c: Creature;
  readonly root: Vector3;
  readonly R: number; // m round the root, without limbs that lie elsewhere
  left: number; // hits that are still worked out
  by: number; // the last fragment that has passed it
}

/** The nearest first: they shelter the others. `self` wears what has gone off: it is torn already. */
export function findTargets(
  { creatures }: Pick<Game, 'creatures'>,
  centre: Readonly<Vector3>,
  cap: number,
  self: Creature | undefined,
): Target[] {
  const targets = creatures.map((c) => {
    const root = rootOf(c, new Vector3());
    return { c, root, R: 0.2 + extent(c, root), left: c === self ? 0 : cap, by: 0 };
  });
  return targets.sort((a, b) => a.root.distanceToSquared(centre) - b.root.distanceToSquared(centre));
}

const p = new Vector3();

function extent({ rag, def }: Creature, root: Vector3): number {
  let far = 0;
  for (let i = 0; i < def.NP; i++) {
    if (!rag.detached[i]) far = Math.max(far, p.fromArray(rag.x, 3 * i).distanceToSquared(root));
  }
  return Math.sqrt(far);
}

/** Any direction is as likely as any other. */
export function anyWay(out: Vector3): Vector3 {
  const y = uniform(-1, 1);
  const a = uniform(0, 2 * Math.PI);
  const s = Math.sqrt(1 - y * y);
  return out.set(s * Math.cos(a), y, s * Math.sin(a));
}
