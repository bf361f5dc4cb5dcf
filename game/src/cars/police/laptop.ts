// laptop.ts: the rugged laptop beside the driver of a patrol car.

import { Group, Mesh, MeshBasicMaterial, PlaneGeometry } from 'three';
import { blankCanvas, textureOf } from '../../core/drawn-texture';
import { Kit } from '../../world/kit';
import type { Car } from '../car';

export interface Laptop {
  readonly group: Group;
  readonly canvas: HTMLCanvasElement | null; // none without a page
  /** Draws its screen by `fn`, unless `key` is the one it was last drawn for. */
  draw(key: string, fn: (ctx: CanvasRenderingContext2D, w: number, h: number) => void): void;
}

const SCREEN = { w: 512, h: 320 }; // px
const SHELL = 0x2b2d30;
const EDGE = 0x17181a;
const GUARD = 0x101112;
const LOOK = { roughness: 0.6, metalness: 0.15 };

/**
 * The lid and the picture hang on a hinge inside the laptop's group, so they follow its place and
 * angle. The post joins the body directly, since its coordinates are the car's, not the laptop's.
 */
export function buildMDT({ body }: Car): Laptop {
  const group = new Group();
  group.position.set(-0.03, 0.86, 0.46); // over the armrest, a little to the passenger
  // With this order the tilt is about the laptop's own x axis, after its turn about the upright
  // one.
  group.rotation.set(0.12, 2.45, 0, 'YXZ'); // towards the driver
  group.add(base().mesh(LOOK));
  const hinge = new Group();
  // At the back edge of the base. The lid's lower edge is at y = 0, so it turns about that edge,
  // and the negative angle leans it back from the keys.
  hinge.position.set(0, 0.03, -0.1);
  hinge.rotation.x = -0.32;
  const { mesh, canvas, draw } = screen();
  hinge.add(lid().mesh(LOOK), mesh);
  group.add(hinge);
  body.add(group, post().mesh({ roughness: 0.6 }));
  return { group, canvas, draw };
}

function base(): Kit {
  const kit = new Kit();
  kit.rbox(0.3, 0.016, 0.22, 0.008, EDGE, 0, -0.012, 0);
  kit.cyl(0.012, 0.05, EDGE, 0, -0.045, -0.04, 0, 0, 0, 8);
  kit.rbox(0.29, 0.03, 0.21, 0.012, SHELL, 0, 0.012, 0);
  kit.box(0.25, 0.003, 0.11, 0x1a1b1d, 0, 0.0285, -0.012);
  kit.box(0.07, 0.002, 0.045, 0x232528, 0, 0.0285, 0.068);
  for (const x of [0.137, -0.137]) {
    for (const z of [0.097, -0.097]) kit.rbox(0.035, 0.036, 0.035, 0.01, GUARD, x, 0.012, z);
  }
  return kit.rbox(0.12, 0.012, 0.025, 0.006, EDGE, 0, 0.004, 0.118);
}

function lid(): Kit {
  const kit = new Kit().rbox(0.29, 0.2, 0.022, 0.012, SHELL, 0, 0.1, 0);
  for (const x of [0.137, -0.137]) kit.rbox(0.035, 0.035, 0.03, 0.01, GUARD, x, 0.185, 0);
  return kit;
}

function post(): Kit {
  return new Kit()
    .cyl(0.015, 0.21, EDGE, -0.05, 0.72, 0.5)
    .rbox(0.08, 0.02, 0.08, 0.008, EDGE, -0.05, 0.62, 0.5);
}

function screen(): Pick<Laptop, 'canvas' | 'draw'> & { mesh: Mesh } {
  const ctx = blankCanvas(SCREEN.w, SCREEN.h);
  const map = ctx && textureOf(ctx);
  const mesh = new Mesh(new PlaneGeometry(0.25, 0.156), new MeshBasicMaterial({ map, toneMapped: false }));
  // Half a millimetre before the lid's face, which is at 0.022 / 2 = 0.011; level with it, the two
  // would flicker.
  mesh.position.set(0, 0.103, 0.0115);
  let shown = '';
  return {
    mesh,
    canvas: ctx?.canvas ?? null,
    draw(key, fn) {
      // The key must change with whatever `fn` would draw differently, or the old picture stays.
      if (key === shown || !ctx || !map) return;
      shown = key;
      fn(ctx, SCREEN.w, SCREEN.h);
      // Without this the new pixels would stay on the canvas and never reach the graphics card.
      map.needsUpdate = true;
    },
  };
}
