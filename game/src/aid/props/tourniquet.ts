// tourniquet.ts: a strap with a windlass, as it is held and as it sits on a limb.

import { LatheGeometry, type Mesh, Vector2, Vector3 } from 'three';
import { restToWorld } from '../../body/creature/bone-space';
import type { Creature } from '../../body/creature/creature';
import type { Wound } from '../../body/creature/wounds';
import { traceSkin } from '../../body/health/skin-crossings';
import { Kit } from '../../world/kit';
import type { Follower } from '../followers';
import { copies } from './copies';

const BLACK = 0x151515;
const VELCRO = 0x242424;
const RED = 0xc8141e;

/** A short hollow cylinder around Y: inner radius r, thickness t, width h. */
export function bandGeo(r: number, t: number, h: number, seg = 28): LatheGeometry {
  const corners = [
    [r, -h / 2],
    [r + t, -h / 2],
    [r + t, h / 2],
    [r, h / 2],
    [r, -h / 2],
  ];
  return new LatheGeometry(
    corners.map(([x, y]) => new Vector2(x, y)),
    seg,
  );
}

/** The ring's axis is Y. */
function strap(r: number): Kit {
  const k = new Kit();
  k.add(bandGeo(r, 0.004, 0.038), BLACK);
  k.add(bandGeo(r + 0.004, 0.0012, 0.03), VELCRO);
  k.rbox(0.006, 0.02, 0.022, 0.002, 0x262626, r + 0.007, 0, 0);
  k.cyl(0.0045, 0.1, 0x262626, r + 0.0105, 0, 0, Math.PI / 2, 0, 0, 12);
  k.rbox(0.01, 0.022, 0.03, 0.003, RED, r + 0.0105, 0, 0.055);
  return k;
}

export const tourniquetModel = copies((): Mesh => {
  const k = strap(0.042);
  k.box(0.0012, 0.036, 0.07, VELCRO, -0.046, 0, 0.03, 0, 0.2);
  k.box(0.0016, 0.03, 0.014, RED, -0.052, 0, 0.068, 0, 0.2);
  return k.mesh({ roughness: 0.8, metalness: 0 });
});

const ABOVE = 0.06; // m from the wound toward the trunk

/** Ties one above a wound, to the limb's size. */
export function strapOn(c: Creature, w: Wound): Follower {
  const { REST_FRAMES } = c.def;
  const o = 16 * w.bone;
  const joint = new Vector3().fromArray(REST_FRAMES, o + 12);
  const axis = new Vector3().fromArray(REST_FRAMES, o + 4).normalize();
  const along = new Vector3().fromArray(w.rp).sub(joint).dot(axis);
  const rest = joint.addScaledVector(axis, along - ABOVE * (Math.sign(along) || 1));
  const at = new Vector3();
  const toward = new Vector3();
  const point = new Float32Array(3);
  const look = (): void => {
    at.fromArray(restToWorld(c, w.bone, rest.x, rest.y, rest.z, point));
    toward.fromArray(restToWorld(c, w.bone, rest.x + axis.x, rest.y + axis.y, rest.z + axis.z, point));
    toward.sub(at).normalize();
  };
  look();
  const mesh = strapFor(limbRadius(c, at, toward));
  c.world.scene.add(mesh);
  return {
    h: c,
    things: [mesh],
    place() {
      look();
      mesh.position.copy(at);
      mesh.quaternion.setFromUnitVectors(UP, toward);
    },
  };
}

const SIZES = 0.003; // m
const straps = new Map<number, () => Mesh>();

/** One for each size of limbs. */
function strapFor(r: number): Mesh {
  const size = Math.ceil(r / SIZES);
  const known = straps.get(size) ?? copies(() => strap(SIZES * size).mesh({ roughness: 0.8, metalness: 0 }));
  straps.set(size, known);
  return known();
}

const UP = new Vector3(0, 1, 0);
const LOOKS = 8; // directions round the limb
const FAR = 0.16; // m

/** Mean distance of the skin from the limb's axis. */
function limbRadius(c: Creature, at: Vector3, axis: Vector3): number {
  const across = new Vector3(1, 0, 0).cross(axis);
  if (across.lengthSq() < 0.01) across.set(0, 0, 1).cross(axis);
  across.normalize();
  let sum = 0;
  let met = 0;
  for (let i = 0; i < LOOKS; i++) {
    const d = across.clone().applyAxisAngle(axis, (2 * Math.PI * i) / LOOKS);
    const hits = traceSkin(c, at.x, at.y, at.z, d.x, d.y, d.z, FAR);
    if (hits.length === 0) continue;
    sum += hits[0].t;
    met++;
  }
  return Math.max(0.03, met > 0 ? sum / met : 0.05);
}
