// tunnel.ts: what goes by outside the metro car. Its walls are the same everywhere, so only ribs and lamps move, and
// come round again every 60 m.

import { BoxGeometry, InstancedMesh, Matrix4, MeshStandardMaterial } from 'three';
import { Kit } from '../../kit';
import { longBox } from '../../long-box';
import type { World } from '../../world';
import { fixed } from '../blocks';

const SPEED = 19; // m/s
const LONG = 60; // m
const RIBS = { count: 24, apart: 2.5, y: 1.5, z: 2.85 };
const LAMPS = { count: 10, apart: 6, y: 1.9, z: 2.9 };

const place = new Matrix4();

interface Tunnel {
  move: (dt: number) => void; // on by dt seconds
  lamps: MeshStandardMaterial;
}

export function tunnel(W: World): Tunnel {
  const k = new Kit();
  for (const s of [-1, 1]) {
    k.add(longBox(LONG, 4.5, 0.3), 0x2c2f32, 0, 1.5, s * 3.1);
    k.add(longBox(LONG, 0.08, 0.08), 0x45494c, 0, 2.3, s * 2.9);
    k.add(longBox(LONG, 0.06, 0.06), 0x45494c, 0, 2.15, s * 2.9);
  }
  k.add(longBox(LONG, 0.3, 6.5), 0x232527, 0, 3.8, 0);
  const walls = fixed(k.mesh({ roughness: 0.95, metalness: 0, shadow: false }));

  const ribs = passing(
    RIBS.count,
    new BoxGeometry(0.25, 4.5, 0.2),
    new MeshStandardMaterial({ color: 0x3a3d40, roughness: 0.9 }),
  );
  const glow = new MeshStandardMaterial({ color: 0x4a3c22, emissive: 0xffd080, emissiveIntensity: 0.9 }); // brighter, it turns white
  const lamps = passing(LAMPS.count, new BoxGeometry(0.6, 0.12, 0.1), glow);
  W.deco.add(walls, ribs, lamps);

  let off = 0; // m
  const move = (dt: number): void => {
    off = (off + SPEED * dt) % LONG;
    put(ribs, RIBS, off);
    put(lamps, LAMPS, off);
  };
  move(0);
  return { move, lamps: glow };
}

/** One row on each side. */
function passing(count: number, shape: BoxGeometry, look: MeshStandardMaterial): InstancedMesh {
  return fixed(new InstancedMesh(shape, look, 2 * count));
}

function put(mesh: InstancedMesh, { count, apart, y, z }: typeof RIBS, off: number): void {
  for (let i = 0; i < count; i++) {
    const x = ((apart * i - off + LONG) % LONG) - LONG / 2;
    mesh.setMatrixAt(2 * i, place.makeTranslation(x, y, z));
    mesh.setMatrixAt(2 * i + 1, place.makeTranslation(x, y, -z));
  }
  mesh.instanceMatrix.needsUpdate = true;
}
