// light-bar.ts: the bar on a patrol car's roof, and how it flashes.

import { BoxGeometry, Mesh, MeshBasicMaterial, PointLight, Vector3 } from 'three';
import { Kit } from '../../world/kit';
import type { Car } from '../car';
import { ALUMINIUM, DARK, ROOF, RUBBER } from './colours';
import type { Police } from './dress';

const AT = -0.18; // m
const LAMP = 0xd8dadc;
const LENS = new BoxGeometry(0.18, 0.085, 0.27);
const LENSES = [0.09, 0.275, 0.46]; // m to each side

const RED = { off: 0x3a0608, on: 0xff2a2a, light: 0xff2020 };
const BLUE = { off: 0x07123a, on: 0x3a6bff, light: 0x2850ff };

const TURNS = 2.2; // 1/s: first red, then blue
const BRIGHT = 2.4;

/** Its lamp hangs in the scene, not on the car: a hidden car must not change how many there are, or every shader is made anew. */
export function addLightBar({ body, spec, mat, game }: Car, light = new PointLight()): Omit<Police, 'mdt'> {
  const bar = housing().mesh({ roughness: 0.45, metalness: 0.3 });
  const lbR = lenses(bar, 1, RED.off);
  const lbB = lenses(bar, -1, BLUE.off);
  // Ahead of the nose and low: it lights the road and the car there, and hardly the cabin
  const before = new Vector3(0, 1, spec.len / 2 + 1.2);
  light.intensity = 0;
  light.distance = 13;
  body.add(bar);
  game.world.scene.add(light);

  return {
    bar,
    light,
    lbR,
    lbB,
    flash(t, on) {
      const phase = (t * TURNS) % 1;
      const red = phase < 0.5;
      const q = phase % 0.5;
      const lit = on && (q < 0.12 || (q > 0.2 && q < 0.32)); // two short flashes
      lbR.color.setHex(red && lit ? RED.on : RED.off);
      lbB.color.setHex(!red && lit ? BLUE.on : BLUE.off);
      light.color.setHex(red ? RED.light : BLUE.light);
      light.intensity = lit ? BRIGHT : 0;
      light.position.copy(before).applyMatrix4(mat);
    },
  };
}

function housing(): Kit {
  const kit = new Kit();
  kit.rbox(1.24, 0.03, 0.3, 0.012, ALUMINIUM, 0, ROOF + 0.04, AT);
  for (const side of [1, -1]) {
    kit.rbox(0.07, 0.035, 0.24, 0.01, RUBBER, side * 0.5, ROOF + 0.012, AT);
    kit.rbox(0.035, 0.1, 0.3, 0.012, DARK, side * 0.625, ROOF + 0.095, AT);
  }
  kit.box(1.2, 0.012, 0.26, DARK, 0, ROOF + 0.152, AT);
  return kit.box(0.06, 0.09, 0.26, LAMP, 0, ROOF + 0.1, AT);
}

/** All of one side share a material: a flash is one change of colour. */
function lenses(bar: Mesh, side: 1 | -1, color: number): MeshBasicMaterial {
  const material = new MeshBasicMaterial({ color });
  for (const x of LENSES) {
    const lens = new Mesh(LENS, material);
    lens.position.set(side * x, ROOF + 0.1, AT);
    bar.add(lens);
  }
  return material;
}
