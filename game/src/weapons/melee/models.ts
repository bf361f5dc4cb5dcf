// models.ts: the knife and the bat, and the frame of a fist. Metres; whoever holds them places them.

import {
  BoxGeometry,
  BufferAttribute,
  BufferGeometry,
  Color,
  CylinderGeometry,
  Group,
  LatheGeometry,
  Mesh,
  MeshStandardMaterial,
  type Object3D,
  SRGBColorSpace,
  Vector2,
} from 'three';
import { once } from '../../core/once';
import { after, patched } from '../../core/shader-steps';
import { type BladeLook, bloodied, cleanBlade } from './blade-look';

// ---- the knife: its tip points along -Z, its edge looks down

const LONG = 0.165; // m
const CUTS = 18;

export class KnifeModel extends Group {
  constructor(readonly blood: BladeLook) {
    super();
  }
}

export function knifeModel(): KnifeModel {
  const look = cleanBlade();
  const metal = darkMetal();
  const knife = new KnifeModel(look);
  const guard = new Mesh(new BoxGeometry(0.009, 0.046, 0.008), metal);
  guard.position.set(0, -0.003, 0.004);
  const pommel = new Mesh(new CylinderGeometry(0.011, 0.013, 0.012, 14), metal);
  pommel.rotation.x = Math.PI / 2;
  pommel.scale.set(0.8, 1, 1.05);
  pommel.position.set(0, -0.003, 0.131);
  const handle = new Mesh(handleShape(), handlePaint());
  handle.position.set(0, -0.003, 0.008);
  knife.add(new Mesh(bladeShape(), bladePaint(look)), guard, handle, pommel);
  return knife;
}

const darkMetal = once(() => new MeshStandardMaterial({ color: 0x2b2c2e, metalness: 0.7, roughness: 0.45 }));

/** 0 at the guard .. 1 at the tip. Height of the spine, and of the edge below it. */
const spineAt = (t: number) => 0.015 - (t > 0.72 ? 0.0126 * ((t - 0.72) / 0.28) ** 1.6 : 0);
const edgeAt = (t: number) => -0.015 + 0.0276 * t ** 2.4 * (t > 0.6 ? 1 : 0.55 + 0.75 * t);

/** Five corners a cut: the spine's two, the lines from which it is ground, and the edge. */
const bladeShape = once(() => {
  const places: number[] = [];
  for (let i = 0; i <= CUTS; i++) {
    const t = i / CUTS;
    const tip = i === CUTS;
    const middle = (spineAt(t) + edgeAt(t)) / 2;
    const [spine, edge] = tip ? [middle, middle] : [spineAt(t), edgeAt(t)];
    const th = tip ? 0 : 0.0021 * (1 - 0.45 * t);
    const ground = edge + 0.55 * (spine - edge);
    const z = -LONG * t;
    places.push(th, spine, z, 0.92 * th, ground, z, 0, edge, z, -0.92 * th, ground, z, -th, spine, z);
  }
  const index: number[] = [];
  for (let i = 0; i < CUTS; i++) {
    for (let k = 0; k < 5; k++) {
      const [a, b] = [5 * i + k, 5 * i + ((k + 1) % 5)];
      index.push(a, b, b + 5, a, b + 5, a + 5);
    }
  }
  const shape = new BufferGeometry().setIndex(index);
  shape.setAttribute('position', new BufferAttribute(new Float32Array(places), 3));
  shape.computeVertexNormals();
  return shape;
});

/** Ground steel with a bright edge; blood starts at the tip. */
const bladePaint = (look: BladeLook) =>
  bloodied(
    new MeshStandardMaterial({ color: 0xb4b8bc, metalness: 0.92, roughness: 0.3 }),
    'knife-blade-v1',
    look,
    {
      cover:
        '1.25 * uBlood - 0.9 * (1.0 + vModel.z / 0.165) + 0.35 * (noise2(vec2(90.0 * vModel.z, 160.0 * vModel.y)) - 0.5)',
      steel: /* glsl */ `
diffuseColor.rgb *= 0.9 + 0.1 * noise2(vec2(2400.0 * vModel.y, 30.0 * vModel.z));
float bright = (1.0 - smoothstep(0.0002, 0.0012, abs(vModel.x))) * step(vModel.y, 0.0);
diffuseColor.rgb = mix(diffuseColor.rgb, vec3(0.85), 0.35 * bright);`,
    },
  );

/** Turned, with two grooves for the fingers and a flare at its end, and squeezed to an oval. */
const handleShape = once(() => {
  const profile = Array.from({ length: 25 }, (_, i) => {
    const u = i / 24;
    const groove =
      u > 0.08 && u < 0.62 ? 0.0016 * Math.max(0, Math.sin((3 * Math.PI * (u - 0.08)) / 0.54)) : 0;
    const flare = 0.02 * Math.max(0, u - 0.9);
    return new Vector2(0.0135 + 0.0015 * Math.sin(Math.PI * u) - groove + flare, 0.118 * u);
  });
  profile.push(new Vector2(0, 0.118)); // closed around the pommel, which is thinner
  return new LatheGeometry(profile, 18).rotateX(Math.PI / 2).scale(0.78, 1.08, 1);
});

const handlePaint = once(() =>
  patched(
    new MeshStandardMaterial({ color: 0x1d1f1c, metalness: 0.05, roughness: 0.85 }),
    'knife-grip-v1',
    (shader) => {
      shader.vertexShader = after(
        `varying vec3 vModel;\n${shader.vertexShader}`,
        'begin_vertex',
        'vModel = position;',
      );
      shader.fragmentShader = after(
        `varying vec3 vModel;\n${shader.fragmentShader}`,
        'color_fragment',
        /* glsl */ `
vec2 cell = vec2(atan(vModel.y, vModel.x) * 38.0 / 6.28319, vModel.z / 0.0022); // 38 all round: no seam
vec2 hatch = abs(fract(vec2(cell.x + cell.y, cell.x - cell.y)) - 0.5);
diffuseColor.rgb *= mix(0.8, 1.05, smoothstep(0.02, 0.14, min(hatch.x, hatch.y)));`,
      );
    },
  ),
);

// ---- the bat: from its knob at the origin up to the end of the barrel

const BAT: readonly (readonly [r: number, y: number])[] = [
  [0, 0],
  [0.021, 0],
  [0.022, 0.006],
  [0.017, 0.014],
  [0.0125, 0.02],
  [0.0125, 0.24],
  [0.014, 0.32],
  [0.018, 0.4],
  [0.025, 0.5],
  [0.031, 0.6],
  [0.033, 0.7],
  [0.033, 0.8],
  [0.03, 0.83],
  [0.02, 0.842],
  [0, 0.845],
];

export function batModel(): Group {
  return new Group().add(new Mesh(batShape(), batPaint()));
}

const batPaint = once(() => new MeshStandardMaterial({ vertexColors: true, roughness: 0.5 }));

/** Colours need a ring of corners at each of their borders, and more than the shape has for the grain. */
const batShape = once(() => {
  const borders = [0.018, 0.0181, 0.2499, 0.25, 0.5499, 0.55, 0.5799, 0.58];
  const heights = [...BAT.slice(1, -1).map(([, y]) => y), ...borders, ...grain()].sort((a, b) => a - b);
  const profile = [
    new Vector2(0, 0),
    ...heights.map((y) => new Vector2(radiusAt(y), y)),
    new Vector2(0, 0.845),
  ];
  const shape = new LatheGeometry(profile, 24);
  const { position } = shape.attributes;
  const colors = new Float32Array(3 * position.count);
  for (let i = 0; i < position.count; i++) {
    const y = position.getY(i);
    const angle = Math.atan2(position.getX(i), position.getZ(i));
    tint.setRGB(...batColour(y, angle), SRGBColorSpace).toArray(colors, 3 * i);
  }
  shape.setAttribute('color', new BufferAttribute(colors, 3));
  return shape;
});

const tint = new Color();

const grain = () => Array.from({ length: 56 }, (_, i) => 0.26 + 0.01 * i);

function radiusAt(y: number): number {
  const i = BAT.findIndex(([, up], k) => k > 1 && up >= y);
  const [[r0, y0], [r1, y1]] = [BAT[i - 1], BAT[i]];
  return y1 > y0 ? r0 + ((r1 - r0) * (y - y0)) / (y1 - y0) : r1;
}

function batColour(y: number, angle: number): [number, number, number] {
  if (y > 0.018 && y < 0.25) return [0.07, 0.07, 0.075]; // tape
  if (y > 0.55 && y < 0.58) return [0.2, 0.12, 0.07];
  const k = 0.94 + 0.06 * Math.sin(3 * angle + 40 * y) + 0.03 * Math.sin(230 * y);
  return [0.79 * k, 0.62 * k, 0.4 * k];
}

// ---- the fist

/** Knuckles toward -Z, the forearm along +Z. Nobody draws it: it carries the pose for the player's own body. */
export const fistModel = (): Object3D => new Group();
