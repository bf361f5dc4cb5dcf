// fire-bottle.ts: a bottle of fuel with a rag in its neck. The fuel keeps level however the bottle is held, and sloshes.

import {
  DoubleSide,
  LatheGeometry,
  Mesh,
  MeshStandardMaterial,
  type Object3D,
  Vector2,
  Vector3,
} from 'three';
import { once } from '../../../core/once';
import { after, patched, type Shader } from '../../../core/shader-steps';
import { BOTTLE, MIDDLE } from './bottle-profile';
import { ragShape } from './rag';

const FUEL_POINTS = 13; // of the bottle's: up into the neck
const WALL = 2.5; // mm

/** The surface of the fuel, in the frame of the scene in which the bottle is drawn. */
export interface FuelSurface {
  uLN: { value: Vector3 }; // unit normal
  uSloshA: { value: number }; // size of its waves
  uFillY: { value: number }; // m, its height on the bottle's axis, in the model
  uSloshT: { value: number }; // s, clock of its waves
}

/** Of the bottle in the player's hand, which moves with it. */
export const MOLO_U: FuelSurface = {
  uLN: { value: new Vector3(0, 1, 0) },
  uSloshA: { value: 0 },
  uFillY: { value: -0.04 },
  uSloshT: { value: 0 },
};

/** Of all bottles in the world. */
const MOLO_W: FuelSurface = { ...MOLO_U, uLN: { value: new Vector3(0, 1, 0) }, uSloshA: { value: 0 } };

/** `hand`: held by the player. Fuel, label, glass, rag. */
export function molotovParts(hand: boolean): Object3D[] {
  const fuel = new Mesh(fuelShape(), hand ? handFuel() : worldFuel());
  fuel.renderOrder = 1;
  const glass = new Mesh(glassShape(), glassPaint());
  glass.renderOrder = 2; // the fuel is seen through it
  return [fuel, new Mesh(labelShape(), labelPaint()), glass, new Mesh(ragShape(), ragPaint())];
}

const point = (r: number, y: number) => new Vector2(r / 1000, (y - MIDDLE) / 1000);

const glassShape = once(
  () =>
    new LatheGeometry(
      BOTTLE.map(([r, y]) => point(r, y)),
      32,
    ),
);

const fuelShape = once(() => {
  const inside = BOTTLE.slice(0, FUEL_POINTS).map(([r, y]): [number, number] => [
    Math.max(0, r - WALL),
    Math.max(3.5, y),
  ]);
  const top = inside[inside.length - 1][1];
  return new LatheGeometry(
    [...inside, [0, top]].map(([r, y]) => point(r, y)),
    28,
  );
});

const LABEL = { r: 0.0364, high: 0.052, up: 62, from: 0.5, round: 1.45 * Math.PI };

/** Its rims are torn. */
const labelShape = once(() => {
  const { r, high, up, from, round } = LABEL;
  const rows = [0, 1, 2, 3].map((i) => new Vector2(r, (i / 3 - 0.5) * high));
  const shape = new LatheGeometry(rows, 24, from, round);
  const { position } = shape.attributes;
  for (let i = 0; i < position.count; i++) {
    const y = position.getY(i);
    const torn = Math.abs(y) > 0.025 ? (0.002 + 0.004 * Math.abs(Math.sin(7.3 * i))) * Math.sign(y) : 0;
    position.setY(i, y - torn + (up - MIDDLE) / 1000);
  }
  return shape;
});

const glassPaint = once(
  () =>
    new MeshStandardMaterial({
      color: 0xa9c9a0,
      roughness: 0.04,
      metalness: 0.25,
      transparent: true,
      opacity: 0.38,
      depthWrite: false,
    }),
);
const labelPaint = once(
  () => new MeshStandardMaterial({ color: 0xcdbf9c, roughness: 0.95, metalness: 0, side: DoubleSide }),
);
const ragPaint = once(
  () => new MeshStandardMaterial({ vertexColors: true, roughness: 1, metalness: 0, side: DoubleSide }),
);

// ---- the fuel

const handFuel = once(() => fuelMaterial(MOLO_U));
const worldFuel = once(() => fuelMaterial(MOLO_W));

/** Fills the whole bottle, and is cut at its surface. What is seen through the cut is the surface itself. */
function fuelMaterial(surface: FuelSurface): MeshStandardMaterial {
  const fuel = new MeshStandardMaterial({
    color: 0xc27a1c,
    roughness: 0.15,
    metalness: 0,
    transparent: true,
    opacity: 0.82,
    depthWrite: false,
    side: DoubleSide,
  });
  return patched(fuel, 'molotov-fuel-v2', (shader) => addSurface(shader, surface));
}

function addSurface(shader: Shader, surface: FuelSurface): void {
  Object.assign(shader.uniforms, surface);
  shader.vertexShader = after(
    `uniform float uFillY;\nvarying vec3 vFromLevel; // m, from where the surface crosses the axis\n${shader.vertexShader}`,
    'begin_vertex',
    'vFromLevel = (modelMatrix * vec4(position.x, position.y - uFillY, position.z, 0.0)).xyz;',
  );
  shader.fragmentShader = after(
    after(`${SURFACE}\n${shader.fragmentShader}`, 'clipping_planes_fragment', CUT),
    'normal_fragment_maps',
    'if (!gl_FrontFacing) normal = normalize((viewMatrix * vec4(uLN, 0.0)).xyz);',
  );
  shader.fragmentShader = after(
    shader.fragmentShader,
    'color_fragment',
    'if (!gl_FrontFacing) diffuseColor.rgb *= 1.25;',
  );
}

const SURFACE = /* glsl */ `
uniform vec3 uLN;
uniform float uSloshA;
uniform float uSloshT;
varying vec3 vFromLevel;`;

const CUT = /* glsl */ `
{
  float high = 0.3 + 3.0 * uSloshA;
  float wave = 0.0009 * high * sin(260.0 * vFromLevel.x + 9.0 * uSloshT)
    + 0.0007 * high * sin(210.0 * vFromLevel.z - 7.0 * uSloshT);
  if (dot(vFromLevel, normalize(uLN)) > wave) discard;
}`;
