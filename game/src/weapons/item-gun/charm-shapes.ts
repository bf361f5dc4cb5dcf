// charm-shapes.ts: the man and the tag on the item launcher's cord. Each hangs down from its origin.

import {
  BoxGeometry,
  type BufferGeometry,
  type CanvasTexture,
  CapsuleGeometry,
  DoubleSide,
  Group,
  Mesh,
  MeshStandardMaterial,
  PlaneGeometry,
  SphereGeometry,
  TorusGeometry,
} from 'three';
import { blankCanvas, type Pen, textureOf } from '../../core/drawn-texture';
import { Kit } from '../../world/kit';

/**
 * The charm's swing holds his two ends this far apart and the mesh is scaled to the same figure,
 * so a change here moves both together.
 */
export const FIGURE = 0.06; // m, from the ring on his head to his feet
export const TAG = { width: 0.056, height: 0.026 }; // m

/**
 * He is modelled downward from y = 0 to -1.75 and shrunk by 0.06 / 1.75, about 0.034, so a head of
 * radius 0.3 ends up about 1 cm in radius.
 */
const TALL = 1.75; // m, as he is built
const SKIN = 0xd9a583;
const HAIR = 0x2a1c14;
const SHIRT = 0xf1efea;
const TROUSERS = 0x23262c;
const SHOES = 0x111112;
const FLESH = 0x8e1219;
const BLOOD = 0x6d0a10;
const CAVITY = 0x260305;
const GUT = 0xc97a72;

const ball = (r: number, x = 1, y = 1, z = 1): BufferGeometry => new SphereGeometry(r, 14, 10).scale(x, y, z);
/**
 * The length is that of the straight middle; the round ends add 2 r, so the arm of 0.24 with r
 * 0.075 measures 0.39.
 */
const limb = (r: number, length: number): BufferGeometry => new CapsuleGeometry(r, length, 4, 10);

/** A third of him is his head. */
export function charmMan(): Mesh {
  const kit = new Kit()
    .torus(0.05, 0.016, 0xb9bcbf, 0, -0.04)
    .add(ball(0.3, 1, 0.98, 0.94), SKIN, 0, -0.38)
    .add(ball(0.315, 1, 0.9, 0.95), HAIR, 0, -0.345, -0.045)
    .add(ball(0.1, 1.5, 0.4, 0.6), HAIR, 0, -0.48, 0.25); // a moustache
  // Mirroring x and the arm's tilt by the sign gives both halves of him. The soles reach -1.685 -
  // 0.11 * 0.6 = -1.751, which agrees with TALL.
  for (const side of [-1, 1]) {
    kit
      .add(ball(0.035), 0x0b0b0c, 0.11 * side, -0.375, 0.265)
      .add(limb(0.075, 0.24), SHIRT, 0.29 * side, -0.88, 0, 0, 0, 0.34 * side)
      .add(ball(0.08), SKIN, 0.36 * side, -1.08, 0.01)
      .add(limb(0.1, 0.26), TROUSERS, 0.115 * side, -1.42)
      .add(ball(0.11, 0.95, 0.6, 1.5), SHOES, 0.12 * side, -1.685, 0.05);
  }
  kit
    .add(limb(0.235, 0.24).scale(1, 1, 0.8), SHIRT, 0, -0.94)
    .add(new BoxGeometry(0.43, 0.12, 0.33), TROUSERS, 0, -1.22)
    .add(ball(0.045), 0x18181a, 0.12, -TALL + 0.02, 0); // where the cord is tied to his foot
  return figure(kit);
}

/**
 * The scale goes into the vertices, not onto the mesh. Man and wound pass through here alike, so
 * the wound fits his chest as a child with no offset or scale of its own.
 */
function figure(kit: Kit): Mesh {
  const shape = kit.geometry();
  shape.scale(FIGURE / TALL, FIGURE / TALL, FIGURE / TALL);
  return new Mesh(shape, new MeshStandardMaterial({ vertexColors: true, roughness: 0.7, metalness: 0.02 }));
}

/** On the man: a bullet has left his chest open. */
export function charmWound(): Mesh {
  const kit = new Kit();
  // The shirt's front lies at 0.235 * 0.8 = 0.188. The cavity reaches 0.165 + 0.135 * 0.32 =
  // 0.208, so it shows through instead of being buried in the chest.
  const [y, z] = [-0.93, 0.165];
  kit.add(ball(0.135, 1, 1.15, 0.32), CAVITY, 0, y, z);
  for (let i = 0; i < 11; i++) {
    const a = (2 * Math.PI * i) / 11;
    // The radius runs through 0.135, 0.153 and 0.171. Turning each lump by its own angle a points
    // its long axis outward from the hole.
    const r = 0.135 + 0.018 * (i % 3); // torn
    kit.add(ball(0.042, 1.3, 0.8, 0.8), FLESH, r * Math.cos(a), y + 1.12 * r * Math.sin(a), z, 0, 0, a);
  }
  kit
    .add(ball(0.055, 0.9, 1.15, 0.8), 0xb01822, 0.035, y + 0.05, z + 0.05) // the heart
    .add(ball(0.06, 0.7, 1.3, 0.6), 0xd98f8c, -0.065, y + 0.04, z + 0.035); // a lung
  for (const [x, down, turn] of [
    [-0.045, -0.1, 0.3],
    [0.035, -0.135, -0.4],
    [-0.005, -0.19, 0.1],
  ]) {
    kit.add(new TorusGeometry(0.042, 0.02, 7, 14), GUT, x, y + down, z + 0.06, 0.35, turn, 0);
  }
  kit
    .add(new BoxGeometry(0.03, 0.24, 0.012), BLOOD, 0.075, y - 0.28, z + 0.025, 0.06)
    .add(ball(0.026, 1, 1.35, 0.7), BLOOD, 0.075, y - 0.41, z + 0.03);
  return figure(kit);
}

// ---- the tag

const GLASS = { thick: 0.0022, wider: 0.003, higher: 0.005 }; // m

/** The game's name, cast in clear plastic. */
export function charmTag(): Group {
  // Print and slab share the centre y = -0.0145: the print runs from -0.0015 to -0.0275, the slab
  // from 0.001 to -0.03, which leaves 2.5 mm of plastic above and below.
  const { width, height } = TAG;
  const print = new Mesh(
    new PlaneGeometry(width, height).translate(0, -height / 2 - 0.0015, 0),
    new MeshStandardMaterial({ map: namePrint(), roughness: 0.35, alphaTest: 0.02, side: DoubleSide }),
  );
  const slab = new Mesh(
    new BoxGeometry(width + GLASS.wider, height + GLASS.higher, GLASS.thick).translate(0, -0.0145, 0),
    new MeshStandardMaterial({
      ...{ color: 0xcfdde6, roughness: 0.05, metalness: 0.1 },
      ...{ transparent: true, opacity: 0.28, depthWrite: false },
    }),
  );
  // Drawn after the print, the slab tints it; since it writes no depth, it cannot hide what is
  // drawn later.
  slab.renderOrder = 1;
  return new Group().add(print, slab);
}

const W = 512; // px
/**
 * Keeps the pixels square on the plane: 512 * 0.026 / 0.056 gives 238.
 */
const PX_H = Math.round((W * TAG.height) / TAG.width);
const HOLE = { y: 22, r: 11 };

/** White until the picture of the name has arrived. */
function namePrint(): CanvasTexture | null {
  const pen = blankCanvas(W, PX_H);
  if (!pen) return null;
  const print = textureOf(pen);
  drawPrint(pen, null);
  const name = new Image();
  name.onload = () => {
    drawPrint(pen, name);
    // Without this the graphics card would keep the white picture uploaded earlier. If the image
    // fails to load, the tag stays white.
    print.needsUpdate = true;
  };
  name.src = 'assets/ui/logo.png';
  return print;
}

function drawPrint(pen: Pen, name: HTMLImageElement | null): void {
  pen.clearRect(0, 0, W, PX_H);
  pen.fillStyle = '#ffffff';
  pen.beginPath();
  pen.roundRect(0, 0, W, PX_H, 26);
  pen.fill();
  if (name) {
    // The smaller ratio keeps the name's proportions within 432 by 138 px. At full height it spans
    // y 62 to 200, clear of the hole, which ends at 33.
    const k = Math.min((W - 80) / name.width, (PX_H - 100) / name.height);
    const [w, h] = [k * name.width, k * name.height];
    pen.drawImage(name, (W - w) / 2, PX_H / 2 + 12 - h / 2, w, h);
  }
  // This mode erases to transparent, and the material's alphaTest then drops those pixels. The
  // mode must be set back, because the same pen draws again when the name arrives.
  pen.globalCompositeOperation = 'destination-out';
  pen.beginPath();
  pen.arc(W / 2, HOLE.y, HOLE.r, 0, 2 * Math.PI);
  pen.fill();
  pen.globalCompositeOperation = 'source-over';
}
