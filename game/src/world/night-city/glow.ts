// glow.ts: light that lies on the street at night: soft round patches, added to what is under them.

import { AdditiveBlending, type CanvasTexture, InstancedMesh, MeshBasicMaterial, PlaneGeometry } from 'three';
import { drawnTexture, type Pen } from '../../core/drawn-texture';

let picture: CanvasTexture | null = null;

function drawGlow(c: Pen): void {
  const spot = c.createRadialGradient(32, 32, 0, 32, 32, 32);
  spot.addColorStop(0, 'rgba(255,255,255,1)');
  spot.addColorStop(0.35, 'rgba(255,255,255,0.35)');
  spot.addColorStop(1, 'rgba(255,255,255,0)');
  c.fillStyle = spot;
  c.fillRect(0, 0, 64, 64);
}

/** Flat patches of wide by long metres. */
export function glows(wide: number, long: number, color: number, count: number): InstancedMesh {
  picture ??= drawnTexture(64, 64, drawGlow);
  const look = { map: picture, color, blending: AdditiveBlending, transparent: true };
  return new InstancedMesh(
    new PlaneGeometry(wide, long).rotateX(-Math.PI / 2),
    new MeshBasicMaterial({ ...look, depthWrite: false, fog: false }),
    count,
  );
}
