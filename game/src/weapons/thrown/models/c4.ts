// c4.ts: a block of plastic explosive with its radio receiver taped to it. Its sticky face is down.

import { Mesh, MeshBasicMaterial, MeshStandardMaterial, type Object3D } from 'three';
import { once } from '../../../core/once';
import { Kit } from '../../../world/kit';

/**
 * Builds the model of the charge: one mesh coloured by vertex, and a small light as a mesh of its
 * own, so that the flight code can blink it by `visible` alone. Shapes and paints are made through
 * `once` and shared, so changing one at run time would show on other charges too. Sizes are in
 * metres from the middle of the block.
 */
const OLIVE = 0x59603a;
const SEAL = 0x6a7146;
const PRINT = 0x2a2e1a;
const TAPE = 0x111112;
const BLACK = 0x101010;

export function c4Model(): { body: Object3D; led: Object3D } {
  const led = new Mesh(ledShape(), ledPaint());
  // Its underside meets the receiver's top: 0.0335 - 0.0015 = 0.0235 + 0.0085 = 0.032.
  led.position.set(-0.018, 0.0335, 0.01);
  return { body: new Mesh(shape(), paint()), led };
}

const paint = once(() => new MeshStandardMaterial({ vertexColors: true, roughness: 0.7, metalness: 0.1 }));
const ledPaint = once(() => new MeshBasicMaterial({ color: 0xff2a1a, toneMapped: false }));
const ledShape = once(() => new Kit().box(0.0045, 0.003, 0.0045, 0xffffff).geometry());

/**
 * The printed lines share a left margin: x - wide / 2 is -0.065 in each row.
 */
const LINES: readonly (readonly [wide: number, x: number, z: number])[] = [
  [0.09, -0.02, -0.013],
  [0.06, -0.035, -0.004],
  [0.11, -0.01, 0.006],
  [0.04, -0.045, 0.014],
];

const shape = once(() => {
  const kit = new Kit().rbox(0.2, 0.03, 0.05, 0.004, OLIVE);
  // Stands 0.3 mm proud above and below, since faces in one plane with the block's would flicker.
  for (const x of [-0.097, 0.097]) kit.box(0.007, 0.0306, 0.0506, SEAL, x);
  for (const [wide, x, z] of LINES) kit.box(wide, 0.0006, 0.0028, PRINT, x, 0.0152, z);
  kit
    .cyl(0.0035, 0.045, 0xb9bdc1, 0.105, 0.004, 0.012, 0, 0, Math.PI / 2)
    .box(0.05, 0.0016, 0.0016, 0xb11b1b, 0.085, 0.017, 0.011, 0, 0, 0.32)
    .box(0.05, 0.0016, 0.0016, 0xd8d8d0, 0.085, 0.017, 0.014, 0, 0, 0.28)
    .rbox(0.052, 0.017, 0.036, 0.003, 0x1a1b1c, -0.03, 0.0235)
    .box(0.016, 0.0022, 0.012, 0x2c2d2f, -0.04, 0.0323, 0.004)
    .cyl(0.0013, 0.085, BLACK, -0.008, 0.072, -0.012, 0, 0, -0.18)
    .sphere(0.0024, BLACK, -0.0004, 0.114, -0.012, 10);
  // Three boxes to a band: round the block, round the receiver, and flat across the block's top.
  for (const x of [-0.044, -0.016]) {
    kit
      .box(0.012, 0.0318, 0.0518, TAPE, x)
      .box(0.012, 0.0182, 0.0378, TAPE, x, 0.0235)
      .box(0.012, 0.001, 0.0518, TAPE, x, 0.0159);
  }
  return kit.box(0.012, 0.0318, 0.0518, TAPE, 0.055).geometry();
});
