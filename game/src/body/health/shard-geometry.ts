// shard-geometry.ts: the splintered end of a long bone that sticks out of the skin, in the rest pose.

import { BufferAttribute, type BufferGeometry, Color, CylinderGeometry, Quaternion, Vector3 } from 'three';
import { mergeGeometries } from 'three/examples/jsm/utils/BufferGeometryUtils.js';
import { uniform } from '../../core/random';
import type { BodyDef } from '../shape/body-def';
import { across, particleAtRest, restLength } from './rest-places';

/** Where a shard lies, m in the rest pose. */
export interface Shard {
  base: Vector3; // inside the limb
  dir: Vector3; // from there outwards
  length: number;
  radius: number; // of the bone
  skin: number; // 0..1, how far along it comes through the skin
  exit: Vector3; // where that is
  lean: Vector3; // outwards, across the limb
  axis: Vector3; // of the limb, towards its far end
}

const ROOT = 0.012; // m of the shard behind the break

/** A random one, at the break `t` (0..1) of long bone li; `distal`: of its far half. */
export function randomShard(def: BodyDef, li: number, t: number, distal: boolean): Shard {
  const { prox, dist, r } = def.LONG_BONES[li];
  const thick = restLength(def, r);
  const from = particleAtRest(def, prox);
  const to = particleAtRest(def, dist);
  const axis = to.clone().sub(from).normalize();
  const past = distal ? axis.clone().negate() : axis; // the broken end points beyond the break

  const u = across(axis);
  const w = new Vector3().crossVectors(axis, u);
  const around = 2 * Math.PI * Math.random();
  const lean = u.multiplyScalar(Math.cos(around)).addScaledVector(w, Math.sin(around));
  const tilt = uniform(0.75, 1.1); // rad off the bone
  const dir = past.clone().multiplyScalar(Math.cos(tilt)).addScaledVector(lean, Math.sin(tilt)).normalize();

  const toSkin = (1.15 * thick + 0.004) / Math.sin(tilt);
  const length = toSkin + uniform(0.03, 0.065) / Math.sin(tilt) + ROOT;
  const base = from.lerp(to, t).addScaledVector(past, -ROOT);
  return {
    base,
    dir,
    length,
    radius: Math.max(0.008, 0.27 * thick),
    skin: (toSkin + ROOT) / length,
    exit: base.clone().addScaledVector(dir, toSkin),
    lean,
    axis,
  };
}

const BONE = new Color(0.86, 0.81, 0.7);
const BLOOD = new Color(0.3, 0.02, 0.02);
const MARROW = new Color(0.32, 0.05, 0.04);

export function shardGeometry({ base, dir, length, radius, skin }: Shard): BufferGeometry {
  const cortex = new CylinderGeometry(0.72 * radius, radius, length, SIDES, 4, true);
  splinter(cortex, length, radius);
  paint(cortex, (y) => {
    const f = y / length + 0.5;
    if (f < skin + 0.04) return BLOOD;
    const bloody = 0.85 * Math.max(0, 1 - (f - skin) / 0.4) + 0.25 * Math.random();
    return BONE.clone().lerp(BLOOD, Math.min(1, bloody));
  });
  const marrow = new CylinderGeometry(0.42 * radius, 0.5 * radius, 0.88 * length, 6, 1);
  marrow.translate(0, -0.1 * length, 0);
  paint(marrow, () => MARROW);

  const shard = mergeGeometries([cortex, marrow]);
  cortex.dispose();
  marrow.dispose();
  shard.translate(0, length / 2, 0);
  shard.applyQuaternion(new Quaternion().setFromUnitVectors(new Vector3(0, 1, 0), dir));
  return shard.translate(base.x, base.y, base.z);
}

const SIDES = 8;

/** Breaks the tip, whose ring comes first, aslant and with jags. */
function splinter(tube: BufferGeometry, length: number, radius: number): void {
  const { position } = tube.attributes;
  const slant = 2 * Math.PI * Math.random();
  for (let i = 0; i < SIDES; i++) {
    const low = 0.5 * Math.cos((2 * Math.PI * i) / SIDES - slant) + 0.5;
    const drop = 1.8 * radius * low + 0.12 * length * Math.random();
    const wide = uniform(0.8, 1.15);
    const x = position.getX(i) * wide;
    const y = position.getY(i) - drop;
    const z = position.getZ(i) * wide;
    position.setXYZ(i, x, y, z);
    if (i === 0) position.setXYZ(SIDES, x, y, z); // the seam stays closed
  }
  tube.computeVertexNormals();
}

function paint(part: BufferGeometry, color: (y: number) => Color): void {
  part.deleteAttribute('uv');
  const { position } = part.attributes;
  const colors = new Float32Array(3 * position.count);
  for (let v = 0; v < position.count; v++) color(position.getY(v)).toArray(colors, 3 * v);
  part.setAttribute('color', new BufferAttribute(colors, 3));
}
