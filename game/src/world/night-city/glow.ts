// glow.ts: light that lies on the street at night: soft round patches, added to what is under them.

import {
  AdditiveBlending,
  CanvasTexture,
  InstancedMesh,
  MeshBasicMaterial,
  PlaneGeometry,
  SRGBColorSpace,
} from 'three';

let picture: CanvasTexture | null = null;

function glowTexture(): CanvasTexture | null {
  if (picture || typeof document === 'undefined') return picture;
  const canvas = document.createElement('canvas');
  canvas.width = canvas.height = 64;
  const c = canvas.getContext('2d');
  if (!c) return null;
  const spot = c.createRadialGradient(32, 32, 0, 32, 32, 32);
  spot.addColorStop(0, 'rgba(255,255,255,1)');
  spot.addColorStop(0.35, 'rgba(255,255,255,0.35)');
  spot.addColorStop(1, 'rgba(255,255,255,0)');
  c.fillStyle = spot;
  c.fillRect(0, 0, 64, 64);
  picture = new CanvasTexture(canvas);
  picture.colorSpace = SRGBColorSpace;
  return picture;
}

/** Flat patches of wide by long metres. */
export function glows(wide: number, long: number, color: number, count: number): InstancedMesh {
  const look = { map: glowTexture(), color, blending: AdditiveBlending, transparent: true };
  return new InstancedMesh(
    new PlaneGeometry(wide, long).rotateX(-Math.PI / 2),
    new MeshBasicMaterial({ ...look, depthWrite: false, fog: false }),
    count,
  );
}
