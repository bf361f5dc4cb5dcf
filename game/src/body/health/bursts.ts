// bursts.ts: heads and bellies that burst under a weight or a blow.

import { Vector3 } from 'three';
import { uniform } from '../../core/random';
import type { Creature } from '../creature/creature';
import type { Particle } from '../shape/body-def';
import { injured } from './injured';
import {
  across,
  dirFromRest,
  fromRest,
  particleAt,
  particleAtRest,
  restLength,
  restNearestBone,
} from './rest-places';
import { traceSkin } from './skin-crossings';
import { addSquash } from './squash';

const UP = new Vector3(0, 1, 0);
const LEFT = new Vector3(1, 0, 0);

/** The skull splits open in four places, and the person dies. `axis`: the way it was pressed; v in m/s. */
export function burstSkull(c: Creature, axis: Vector3, v: number): void {
  if (injured(c, 'skullburst', 'a.skull')) return;
  const { HEAD, HEAD_BONE, RADIUS } = c.def;
  const centre = particleAt(c, HEAD);
  addSquash(c, HEAD_BONE, centre, axis, 0.5);

  const u = across(axis);
  const w = new Vector3().crossVectors(axis, u);
  const ring = [0, 1, 2].map((j) => {
    const a = (j / 3) * 2 * Math.PI + 0.8 * Math.random();
    return u.clone().multiplyScalar(Math.cos(a)).addScaledVector(w, Math.sin(a));
  });
  const { phys, game } = c;
  phys.brainDamage = 1;
  phys.brainHit = true;
  const [first] = [...ring, axis.clone().negate()].map((n) => {
    const p = centre.clone().addScaledVector(n, RADIUS[HEAD]);
    const slit = new Vector3().crossVectors(axis, n);
    const along = slit.lengthSq() < 1e-6 ? u : slit.normalize();
    const length = uniform(0.03, 0.05);
    const wound = c.gash(HEAD_BONE, p.x, p.y, p.z, n.x, n.y, n.z, along, length, 0.012);
    c.addCavity(wound, true, uniform(0.045, 0.075));
    return wound;
  });

  phys.addPlain('skullburst', 'a.skull', 3);
  phys.addBleed('artery', 'a.scalp', 10 + 0.4 * v, false, first, 0.5);
  if (!phys.dead) phys.kill('crush');
  const away = UP.clone().addScaledVector(axis, -0.5).normalize();
  game.blood.spray(centre, away, 48, 1.2, 5, 1.3, 0.003, 0.012, 0, 0, c.id + 1);
  game.audio.crack(centre, true, true);
  c.structVer++;
}

/** The wall of the belly gives way on the side of the pressure. v in m/s. */
export function burstBelly(c: Creature, part: Particle, axis: Vector3, v: number): void {
  if (injured(c, 'evisc', 'a.abdomen')) return;
  const place = weakestWall(c, part, axis);
  if (!place) return;
  const { bone, n } = place;
  const p = onSkin(c, place.p, n);
  const along = dirFromRest(c, bone, LEFT);
  const length = uniform(0.05, 0.08);
  const w = c.gash(bone, p.x, p.y, p.z, n.x, n.y, n.z, along, length, 0.02);
  c.addCavity(w, false, 0.04 + Math.min(0.045, 0.006 * (v - 14)));
  if (!w.gutted && c.eviscerate(w, 0.8)) w.gutted = true;
  c.phys.addPlain('evisc', 'a.abdomen', 1.6);
  c.game.blood.spray(p, n, 26, 1, 3.5, 0.9, 0.002, 0.008, 0, 0, c.id + 1);
}

const REACH = 0.3; // m, more than lies over any particle of the trunk

/** The particles of the trunk are smaller than it, so a point on one lies up to 5 cm under the skin. */
function onSkin(c: Creature, p: Vector3, n: Vector3): Vector3 {
  const from = p.clone().addScaledVector(n, REACH);
  const skin = traceSkin(c, from.x, from.y, from.z, -n.x, -n.y, -n.z, 2 * REACH);
  const over = skin.findLast((s) => s.entry && s.t < REACH);
  return over ? from.addScaledVector(n, -over.t) : p;
}

const STEPS = [-1, 0, 1];

/** The 26 directions from the middle of a cube to its corners, edges and sides. */
const ALL_ROUND = STEPS.flatMap((x) => STEPS.flatMap((y) => STEPS.map((z) => new Vector3(x, y, z))))
  .filter((way) => way.lengthSq() > 0)
  .map((way) => way.normalize());

/** Of the points all round a particle, the one on the belly's wall that faces the pressure best. */
function weakestWall(c: Creature, part: Particle, axis: Vector3) {
  const { def } = c;
  const centre = particleAtRest(def, part);
  const radius = restLength(def, def.RADIUS[part]);
  let best = null;
  let most = Number.NEGATIVE_INFINITY;
  for (const out of ALL_ROUND) {
    const rest = centre.clone().addScaledVector(out, radius);
    if (!def.gutAt?.(rest)) continue;
    const bone = restNearestBone(def, rest);
    const n = dirFromRest(c, bone, out);
    const score = -n.dot(axis) + 0.3 * Math.random();
    if (score <= most) continue;
    most = score;
    best = { bone, p: fromRest(c, bone, rest), n };
  }
  return best;
}
