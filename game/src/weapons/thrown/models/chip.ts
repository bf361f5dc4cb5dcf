// chip.ts: the circuit board through which the player takes control of what it sticks to. Its sticky face is down.

import { Mesh, MeshBasicMaterial, MeshStandardMaterial, type Object3D, PlaneGeometry } from 'three';
import { drawnTexture, type Pen } from '../../../core/drawn-texture';
import { once } from '../../../core/once';
import { Kit } from '../../../world/kit';

/**
 * Builds the model of the chip: board, packages and contacts in one mesh coloured by vertex, a
 * separate light, and a marking laid on the large package. The light starts hidden, and the flight
 * code shows it in short flashes while `link` is set. Shapes and paints come through `once` and
 * are shared, so what differs from chip to chip belongs on the meshes, as `visible` does.
 */
const BLACK = 0x161718;
const GOLD = 0xc9a43a;

/** Its light is out until a link runs through it. */
export function chipModel(): { body: Object3D[]; led: Object3D } {
  const led = new Mesh(ledShape(), ledPaint());
  // Stands on the board, whose top is at 0.0008 = 0.0015 - 0.0007.
  led.position.set(0.01, 0.0015, 0.005);
  led.visible = false;
  const body: Object3D[] = [new Mesh(shape(), paint())];
  // Without a document, as outside a browser, there is no canvas to draw the marking on, so it is
  // left out.
  if ('document' in globalThis) body.push(marking());
  return { body, led };
}

const paint = once(() => new MeshStandardMaterial({ vertexColors: true, roughness: 0.5, metalness: 0.2 }));
const ledPaint = once(() => new MeshBasicMaterial({ color: 0x2aff5a, toneMapped: false }));
const ledShape = once(() => new Kit().box(0.0022, 0.0014, 0.0022, 0xffffff).geometry());

const shape = once(() => {
  const kit = new Kit()
    .box(0.034, 0.0016, 0.022, 0x1f5a2c)
    .box(0.034, 0.0006, 0.022, 0x111111, 0, -0.0011)
    .box(0.012, 0.0022, 0.012, BLACK, -0.004, 0.0019)
    .box(0.005, 0.0016, 0.004, BLACK, 0.009, 0.0016, -0.005)
    .box(0.012, 0.0005, 0.0012, 0xb9bdc1, 0.016, 0.0009, 0.006, 0, 0.4);
  for (const z of [-0.0095, 0.0095]) {
    // Six a side, from x = -0.012 to 0.004, so centred on the package at -0.004.
    for (let i = 0; i < 6; i++) kit.box(0.0016, 0.0003, 0.0022, GOLD, -0.012 + 0.0032 * i, 0.0009, z);
  }
  return kit.geometry();
});

function marking(): Object3D {
  const mark = new Mesh(markShape(), chipMarkMat());
  // Lies 0.02 mm above the package, whose top is at 0.0019 + 0.0011 = 0.003; the material's
  // polygon offset helps to keep the two from flickering.
  mark.position.set(-0.004, 0.00302, 0);
  return mark;
}

const markShape = once(() => new PlaneGeometry(0.011, 0.011).rotateX(-Math.PI / 2));

/** Burnt into the black package by a laser: hardly brighter than it. */
const chipMarkMat = once(() => {
  return new MeshStandardMaterial({
    map: drawnTexture(128, 128, print),
    transparent: true,
    roughness: 0.75,
    metalness: 0.1,
    depthWrite: false,
    polygonOffset: true,
    polygonOffsetFactor: -1,
  });
});

/**
 * Fills no background, so that only the letters and the dot cover the package.
 */
function print(pen: Pen): void {
  pen.fillStyle = '#3a3c3f';
  pen.textAlign = 'center';
  pen.textBaseline = 'middle';
  pen.font = 'bold 30px monospace';
  pen.fillText('QVLN', 64, 54);
  pen.font = '600 13px monospace';
  pen.fillText('HS  0517', 64, 82);
  pen.beginPath();
  pen.arc(18, 18, 5, 0, 2 * Math.PI);
  pen.fill();
}
