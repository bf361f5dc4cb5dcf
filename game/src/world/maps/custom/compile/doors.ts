// doors.ts: doors from the leaves that the author has drawn, with the hinges and the glass that belong to them.

import { Vector3 } from 'three';
import { DOOR_KINDS, type DoorKind } from '../format';
import { baseName, keyOf } from '../names';
import { eachCorner, uprightBox, yawOf } from '../triangles';
import { choice, listOf } from '../values';
import type { Leaf } from './leaves';
import { colourOf, materialOf } from './look';
import type { Unit } from './units';

const FRAME = 0.05; // m between the edge of a leaf and its glass
const GAP = { w: 0.02, h: 0.01 }; // m between a leaf and its doorway

export function doors(leaves: readonly Leaf[], units: readonly Unit[], report: string[]): object[] {
  return leaves.map((leaf) => {
    const { unit, box, w, h } = leaf;
    const { name, reg, meshes } = unit;
    const hinge = hingePoint(leaf, units);
    const out = new Vector3().subVectors(box.c, hinge).setY(0).normalize();
    const panes = units.filter((pane) => isGlassOf(pane, leaf) && isNearest(leaf, leaves, pane));
    const kind = kindOf(reg.kind, panes.length > 0);
    if (panes.length && kind !== 'glass' && kind !== 'class')
      report.push(`door ${name}: glass only shows on kind glass / class`);
    return {
      kind,
      x: hinge.x,
      y: hinge.y,
      z: hinge.z,
      a0: yawOf(out),
      w: w - GAP.w,
      h: h - GAP.h,
      color: reg.color ?? colourOf(Array.isArray(meshes[0].material) ? null : materialOf(meshes)),
      locked: !!reg.locked,
      open: reg.open ?? [-90, 90],
      glass: panes.length ? glassIn(leaf, hinge, out, panes) : null,
    };
  });
}

function kindOf(listed: unknown, hasGlass: boolean): DoorKind {
  return choice(listed, DOOR_KINDS, hasGlass ? 'glass' : 'wood');
}

/** The foot of the edge on which the leaf turns. */
function hingePoint({ unit, box, along, w, h }: Leaf, units: readonly Unit[]): Vector3 {
  const hinge = hingeOf(unit, box.c, units);
  const side = hinge && placeOf(hinge).sub(box.c).dot(along) >= 0 ? 1 : -1;
  const foot = box.c.clone().addScaledVector(along, (side * w) / 2);
  return foot.setY(box.c.y - h / 2);
}

/** Copies of a door have copies of its hinge, under the same name: each takes the nearest. */
function hingeOf({ name, reg }: Unit, at: Vector3, units: readonly Unit[]): Unit | null {
  const key = keyOf(name);
  const listed = typeof reg.hinge === 'string' ? baseName(reg.hinge) : null;
  const found = [
    units.filter((unit) => unit.name === listed),
    units.filter((unit) => unit.name === `HINGE_${key}`),
    units.filter((unit) => unit.role === 'hinge' && keyOf(unit.name) === key),
  ].find(({ length }) => length > 0);
  const apart = (unit: Unit) => placeOf(unit).distanceToSquared(at);
  return found?.reduce((best, unit) => (apart(unit) < apart(best) ? unit : best)) ?? null;
}

const placeOf = ({ object, meshes }: Unit): Vector3 => uprightBox(object, meshes).c;

// ---- glass

function isGlassOf(pane: Unit, { unit }: Leaf): boolean {
  if (!pane.meshes.length) return false;
  const listed = listOf(unit.reg.glass).some(
    (name) => typeof name === 'string' && baseName(name) === pane.name,
  );
  return listed || (pane.role === 'doorglass' && keyOf(pane.name) === keyOf(unit.name));
}

/** Of all doors that could have it. */
function isNearest(leaf: Leaf, leaves: readonly Leaf[], pane: Unit): boolean {
  const at = placeOf(pane);
  const apart = at.distanceToSquared(leaf.box.c);
  return leaves.every((other) => !isGlassOf(pane, other) || at.distanceToSquared(other.box.c) >= apart);
}

/** Left, bottom, right and top, from the foot of the hinge. */
function glassIn({ w, h }: Leaf, hinge: Vector3, out: Vector3, panes: readonly Unit[]): number[] {
  const [u, v]: number[][] = [[], []];
  for (const { meshes } of panes) {
    for (const mesh of meshes) {
      eachCorner(mesh, (corner) => {
        u.push((corner.x - hinge.x) * out.x + (corner.z - hinge.z) * out.z);
        v.push(corner.y - hinge.y);
      });
    }
  }
  const [u0, u1] = range(u);
  const [v0, v1] = range(v);
  return [Math.max(FRAME, u0), Math.max(FRAME, v0), Math.min(w - FRAME, u1), Math.min(h - FRAME, v1)];
}

const range = (values: readonly number[]): [number, number] =>
  values.reduce(([lo, hi], v) => [Math.min(lo, v), Math.max(hi, v)], [Infinity, -Infinity]);
