// label.ts: what is printed on the cockpit's overhead panel. The pilots look up at it: towards the tail is above.

import { Mesh, MeshBasicMaterial, type Object3D, Vector2, Vector3 } from 'three';
import { drawnTexture, type Pen } from '../../core/drawn-texture';
import type { LabelText } from '../../world/maps/airliner/model/records';
import type { PushButton } from '../records';

const SIZE = 1024; // px
const TITLE = 0.016; // m, where the model gives no size
const INK = '#e9e9e4';
const RED = '#ff5a50';
const GREY = '#9fa4a8';

type Print = LabelText & { color?: string };

export function drawLabel(
  node: Object3D | null,
  titles: readonly LabelText[],
  buttons: readonly PushButton[],
): void {
  const meshes: Mesh[] = [];
  node?.traverse((part) => {
    if (part instanceof Mesh) meshes.push(part);
  });
  const sheet = meshes[0] && sheetOf(meshes[0]);
  if (!sheet) return;
  const texts = [...titles, ...buttons.flatMap(printsAt)];
  const map = drawnTexture(SIZE, SIZE, (pen) => print(pen, sheet, texts));
  if (!map) return;
  map.flipY = false; // as in the model's file
  const material = new MeshBasicMaterial({ map, toneMapped: false, alphaTest: 0.4 });
  for (const mesh of meshes) {
    mesh.material = material;
    mesh.castShadow = false;
  }
}

function printsAt({ kind, x, z, eng = 0, n = 0 }: PushButton): Print[] {
  if (kind === 'fire') {
    return [
      { t: `ENG ${eng + 1}`, x: x - 0.05, z, s: 0.013 },
      { t: 'FIRE', x: x + 0.045, z, s: 0.011, color: RED },
      { t: 'PUSH', x: x + 0.06, z, s: 0.009, color: RED },
    ];
  }
  if (kind !== 'agent') return [];
  return [
    { t: `AGENT ${n + 1}`, x: x - 0.03, z, s: 0.008 },
    { t: 'DISCH', x: x + 0.027, z, s: 0.007, color: GREY },
  ];
}

/** Finds pixels for places: the sheet may lie in the model as it likes. */
interface Sheet {
  y: number; // m, its height
  at(p: Vector3): Vector2; // px
  perMetre: number; // px
}

// In the plane of three corners a place is P0 + a e1 + b e2; the picture's coordinates follow from a and b
function sheetOf(mesh: Mesh): Sheet | null {
  const { position, uv } = mesh.geometry.attributes;
  if (!uv || position.count < 3) return null;
  mesh.updateWorldMatrix(true, false);
  const [P0, P1, P2] = [0, 1, 2].map((i) =>
    new Vector3().fromBufferAttribute(position, i).applyMatrix4(mesh.matrixWorld),
  );
  const [U0, U1, U2] = [0, 1, 2].map((i) => new Vector2(uv.getX(i), uv.getY(i)).multiplyScalar(SIZE));
  const [e1, e2] = [P1.clone().sub(P0), P2.clone().sub(P0)];
  const [d11, d12, d22] = [e1.dot(e1), e1.dot(e2), e2.dot(e2)];
  const den = d11 * d22 - d12 * d12 || 1;
  const at = (p: Vector3): Vector2 => {
    const d = p.clone().sub(P0);
    const [b1, b2] = [d.dot(e1), d.dot(e2)];
    const [a, b] = [(d22 * b1 - d12 * b2) / den, (d11 * b2 - d12 * b1) / den];
    return U0.clone().addScaledVector(U1.clone().sub(U0), a).addScaledVector(U2.clone().sub(U0), b);
  };
  return { y: P0.y, at, perMetre: at(P0.clone().add(e1.clone().normalize())).distanceTo(U0) };
}

function print(pen: Pen, { y, at, perMetre }: Sheet, texts: readonly Print[]): void {
  pen.textAlign = 'center';
  pen.textBaseline = 'middle';
  for (const { t, x, z, s, color = INK } of texts) {
    const spot = at(new Vector3(x, y, z));
    pen.font = `600 ${Math.max(8, Math.round((s || TITLE) * perMetre))}px monospace`;
    pen.fillStyle = color;
    pen.fillText(t, spot.x, spot.y);
  }
}
