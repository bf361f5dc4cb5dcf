// openings.ts: windows, the cockpit's glass, doors and emergency exits. A hidden box closes each, for as long as it holds.

import { Mesh, Quaternion, Vector3 } from 'three';
import type { BoxSpec } from '../../../course';
import type { World } from '../../../world';
import type { Outline } from '../outline';
import { boxOf, type Part, pivotize } from './nodes';
import { placeOf, rowOf, sideOf } from './places';
import type { CockpitDoorRecord, DoorRecord, Side, WindowRecord, WindshieldRecord } from './records';
import { GLASS_TURN, type glassMaterial } from './still';

const GLASS = 0.08; // m, as thick as it collides
const PER_LAYER = 2; // hits

/** In the side wall. */
function inWall(W: World, { CZ, SKIN }: Outline, { id, node }: Part, side: Side) {
  const { min, max } = boxOf(node);
  const [w, h] = [max.x - min.x, max.y - min.y];
  const [cx, cy] = [(min.x + max.x) / 2, (min.y + max.y) / 2];
  // Fills the wall from CZ to SKIN, however deep the model's part is. If these were 1.8 and 2.0,
  // the box on side -1 would be centred at z -1.9 and 0.2 thick.
  const boxRef = hidden(W, cx, cy, (side * (CZ + SKIN)) / 2, w, h, SKIN - CZ);
  const frame = { ax: 'z' as const, sgn: side, inner: side * CZ, outer: side * SKIN, cu: cx };
  return { ...frame, id, side, x0: min.x, x1: max.x, y0: min.y, y1: max.y, cx, cy, w, h, boxRef };
}

/**
 * The spec is returned so that a record can keep it and find its own box again.
 */
export function hidden(W: World, ...box: [number, number, number, number, number, number]): BoxSpec {
  return W._box(...box, 0xffffff, { hidden: true });
}

export function cabinWindow(W: World, AB: Outline, part: Part): WindowRecord {
  const { id, node } = part;
  const named: Record<string, Side> = { R: 1, L: -1 };
  // The id's first letter decides, and the position only where that is neither R nor L.
  const side = named[id[0]] ?? sideOf(boxOf(node).min.z + boxOf(node).max.z);
  const { x: ox, y: oy } = placeOf(node);
  const q = node.getWorldQuaternion(new Quaternion());
  const sc = node.getWorldScale(new Vector3());
  // The origin, turn and size are kept in world terms because the node is taken out of the model
  // later. `ox` and `oy` are its origin, which needn't be the middle that `cx` and `cy` give.
  return { ...inWall(W, AB, part, side), kind: 'win', row: rowOf(id), shape: 'oval', node, ox, oy, q, sc };
}

export function cabinDoor(W: World, AB: Outline, part: Part, kind: 'door' | 'exit'): DoorRecord {
  const { min, max } = boxOf(part.node);
  part.node.traverse((mesh) => {
    mesh.castShadow = mesh.receiveShadow = true; // no sun comes in through a shut door
  });
  // The hole is measured from the shut door, before the pivot takes over its place and turn.
  const hole = inWall(W, AB, part, sideOf(min.z + max.z));
  return { ...hole, kind, pivot: pivotize(W.scene, part) };
}

export function windshield(W: World, part: Part, glass: ReturnType<typeof glassMaterial>): WindshieldRecord {
  const { id, node } = part;
  const { min, max } = boxOf(node);
  const size = max.clone().sub(min);
  const centre = min.clone().add(max).divideScalar(2);
  // The thinner way is the one to look through: 0.1 along x and 0.9 along z makes `ax` 'x' and
  // `along` 'z'. Equal sizes count as x.
  const [ax, along] = size.x <= size.z ? (['x', 'z'] as const) : (['z', 'x'] as const);
  const sgn = sideOf(centre[ax]);
  const solid = size.clone();
  // A slanted pane has deep bounds; colliding with all of them would take room from the cockpit,
  // so only GLASS of it is solid, around the middle.
  solid[ax] = GLASS;
  // Unlike a cabin window, the pane stays in the scene under its new group, so it is drawn from
  // there.
  pivotize(W.scene, part);
  node.traverse((mesh) => {
    if (!(mesh instanceof Mesh)) return;
    mesh.material = glass;
    // three.js sorts by this before distance, which fixes when the glass is drawn among other
    // see-through things.
    mesh.renderOrder = GLASS_TURN;
    mesh.castShadow = false;
  });
  return {
    kind: 'ws',
    id,
    ax,
    sgn,
    inner: centre[ax] - (sgn * GLASS) / 2,
    outer: centre[ax] + (sgn * GLASS) / 2,
    cu: centre[along],
    w: size[along],
    h: size.y,
    ...{ x0: min.x, x1: max.x, y0: min.y, y1: max.y, z0: min.z, z1: max.z },
    ...{ cx: centre.x, cy: centre.y, cz: centre.z },
    side: ax === 'z' ? sgn : 0,
    shape: 'rect',
    node,
    perLayer: PER_LAYER,
    boxRef: hidden(W, centre.x, centre.y, centre.z, solid.x, solid.y, solid.z),
  };
}

export function cockpitDoor({ node }: Part): CockpitDoorRecord {
  const { min, max } = boxOf(node);
  node.removeFromParent();
  // `x` is the middle of the door's thickness but `z` is its lower edge, from which the leaf's
  // width is counted. From z -0.4 to 0.4 gives z -0.4 and w 0.8. The node itself isn't drawn: the
  // leaf is made anew from this record.
  return { x: (min.x + max.x) / 2, z: min.z, w: max.z - min.z, h: max.y - min.y };
}
