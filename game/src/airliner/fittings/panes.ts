// panes.ts: the windows' glass: a scratch pane inside, a fail-safe pane behind it, and the outer one that bears the load.

import {
  type BufferGeometry,
  InstancedMesh,
  Matrix4,
  Mesh,
  type Object3D,
  PlaneGeometry,
  Vector3,
} from 'three';
import { GLASS_TURN, glassMaterial } from '../../world/maps/airliner/model/still';
import { AB } from '../../world/maps/airliner/outline';
import type { Airbus } from '../airliner';
import type { Pane } from '../records';

const LAYERS = [AB.CZ + 0.012, AB.CZ + 0.08, AB.SKIN - 0.012]; // |z| of a cabin window's
const EDGE = 0.006; // m from a face of the cockpit's glass to its first layer
const BROKEN = new Vector3().setScalar(0.0001);

const place = new Vector3();
const pose = new Matrix4();

export function layerC({ kind, sgn, inner, outer }: Pane, L: number): number {
  if (kind === 'win') return sgn * LAYERS[L];
  return inner + sgn * (EDGE + (L * (Math.abs(outer - inner) - 2 * EDGE)) / 2);
}

/** How far out before the glass a point lies: 0 its middle, 1 its edge. */
export function offMiddle({ ax, cu, cy, w, h, shape }: Pane, p: Vector3): number {
  const ex = Math.abs((ax === 'x' ? p.z : p.x) - cu) / (w / 2);
  const ey = Math.abs(p.y - cy) / (h / 2);
  return shape === 'oval' ? Math.hypot(ex, ey) : Math.max(ex, ey);
}

export function buildWindows(a: Airbus): void {
  const material = Object.assign(glassMaterial(), { opacity: 0.1 }); // three of them lie behind each other
  const shape = shapeOf(a.windows[0]?.node) ?? new PlaneGeometry(0.23, 0.33);
  a.panes = new InstancedMesh(shape, material, LAYERS.length * a.windows.length);
  a.panes.renderOrder = GLASS_TURN;
  a.panes.frustumCulled = false;
  a.game.world.scene.add(a.panes);
}

/** All windows share it. */
function shapeOf(node: Object3D | undefined): BufferGeometry | null {
  let shape: BufferGeometry | null = null;
  node?.traverse((part) => {
    if (part instanceof Mesh) shape ??= part.geometry;
  });
  return shape;
}

export function paneSync({ panes, windows }: Airbus): void {
  if (!panes) return;
  windows.forEach(({ ox, oy, side, q, sc, broken }, i) => {
    LAYERS.forEach((z, L) => {
      pose.compose(place.set(ox, oy, side * z), q, broken ? BROKEN : sc);
      panes.setMatrixAt(LAYERS.length * i + L, pose);
    });
  });
  panes.instanceMatrix.needsUpdate = true;
}
