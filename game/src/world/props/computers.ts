// computers.ts: an open laptop and a tablet that lies screen up. Both glow, stop bodies and take blood. In their own frame
// the user sits on the -X side and looks toward +X; +Z is the user's right, y 0 the surface they stand on.

import { Box3, Group, Matrix4, type Mesh, Quaternion, Vector3 } from 'three';
import { after } from '../../core/shader-steps';
import type { BloodSurface } from '../../fx/paint/blood-surface';
import { Kit } from '../kit';
import type { Mover } from '../movers';
import type { BodyProp, World } from '../world';
import { SCREEN_URL, screen } from './screens';

const KG = 3;

/** A collider that goes where its prop is carried: its place in the prop's frame. */
interface Carried {
  m: Mover;
  lp: Vector3;
  lq: Quaternion;
}

// ---- laptop: 14 inches, opened a little past upright

const BASE = { x: 0.215, y: 0.016, z: 0.31 };
const LID = { thick: 0.006, high: 0.205 };
const OPENED = 0.35; // rad past upright
const PANEL = { high: 0.185, wide: 0.285, up: 0.1085 };

export function laptop(W: World, x: number, y: number, z: number, yaw = 0, url = SCREEN_URL): Group {
  const group = standing(x, y, z, yaw);
  const base = laptopBase();
  const lid = new Group();
  lid.position.set(0.1035, BASE.y, 0);
  lid.rotation.z = -OPENED;
  const shell = laptopLid();
  const panel = screen(PANEL.wide, PANEL.high, 1024, url);
  panel.geometry.rotateY(-Math.PI / 2);
  panel.position.set(-0.0014, PANEL.up, 0);
  lid.add(shell, panel);
  group.add(base, lid);
  place(W, group);

  const half = (hx: number, hy: number, hz: number) => new Vector3(hx, hy, hz);
  const under = staticMover(W, group, group, half(BASE.x / 2, BASE.y / 2, BASE.z / 2), 0, BASE.y / 2);
  const behind = staticMover(W, lid, group, half(LID.thick / 2, LID.high / 2, BASE.z / 2), 0.003, 0.1045);
  const glass = staticMover(W, lid, group, half(0.0012, PANEL.high / 2, PANEL.wide / 2), -0.0014, PANEL.up);
  bodyProp(W, { mesh: base, box: null, mover: under, post: null });
  bodyProp(W, { mesh: shell, box: null, mover: behind, post: null });
  bodyProp(W, { mesh: panel, box: around(0.001, PANEL.high / 2, PANEL.wide / 2), mover: glass, post: dim });
  return group;
}

const KEY = { size: 0.0158, pitch: 0.0187, color: 0x2b2c2f };

function laptopBase(): Mesh {
  const k = new Kit();
  const top = BASE.y;
  k.rbox(BASE.x, BASE.y, BASE.z, 0.005, 0x6b7077, 0, BASE.y / 2, 0);
  k.box(0.113, 0.0012, 0.2728, 0x18191b, 0.0255, top, 0);
  const key = (row: number, z: number, wide = KEY.size): void => {
    const [x, deep] = row === 0 ? [0.07645, 0.008] : [0.07245 - row * KEY.pitch, KEY.size];
    k.box(deep, 0.0016, wide, KEY.color, x, top + 0.0013, z);
  };
  for (let row = 0; row < 5; row++) {
    const keys = row < 2 ? 14 : 13;
    for (let i = 0; i < keys; i++) key(row, (i - (keys - 1) / 2) * KEY.pitch);
  }
  key(5, 0, 0.095);
  for (const side of [-1, 1]) for (let i = 0; i < 4; i++) key(5, side * (0.058 + i * KEY.pitch));
  k.box(0.064, 0.0005, 0.118, 0x5f646b, -0.067, top, 0);
  k.box(0.004, 0.003, 0.05, 0x55595f, -BASE.x / 2 + 0.001, top - 0.0015, 0);
  return k.mesh({ roughness: 0.38, metalness: 0.55 });
}

function laptopLid(): Mesh {
  const k = new Kit();
  k.rbox(LID.thick, LID.high, BASE.z, 0.004, 0x6b7077, 0.003, 0.1045, 0);
  k.box(0.001, LID.high - 0.006, BASE.z - 0.006, 0x0b0b0c, -0.0004, 0.1045, 0);
  k.cyl(0.0055, 0.2542, 0x3e4247, 0.003, 0.001, 0, Math.PI / 2);
  k.box(0.0006, 0.003, 0.003, 0x1a1b1d, -0.001, 0.2035, 0);
  return k.mesh({ roughness: 0.38, metalness: 0.55 });
}

// ---- tablet

const THICK = 0.006; // m
const SIDES = [0.179, 0.248] as const; // m
const RIM = 0.024; // m, both sides together

export function tablet(
  W: World,
  x: number,
  y: number,
  z: number,
  yaw = 0,
  url = SCREEN_URL,
  portrait = false,
): Group {
  const [lx, lz] = portrait ? [SIDES[1], SIDES[0]] : SIDES;
  const group = standing(x, y, z, yaw);
  const k = new Kit();
  k.rbox(lx, THICK, lz, 0.003, 0x8d9096, 0, THICK / 2, 0);
  k.box(lx - 0.008, 0.0004, lz - 0.008, 0x0b0b0c, 0, THICK, 0);
  const body = k.mesh({ roughness: 0.35, metalness: 0.5 });
  const panel = screen(lz - RIM, lx - RIM, portrait ? 512 : 768, url);
  panel.geometry.applyMatrix4(FLAT);
  panel.position.y = THICK + 0.0006;
  group.add(body, panel);
  place(W, group);

  const mover = staticMover(W, group, group, new Vector3(lx / 2, THICK / 2, lz / 2), 0, THICK / 2);
  bodyProp(W, { mesh: body, box: null, mover: null, post: null });
  const box = around((lx - RIM) / 2, 0.001, (lz - RIM) / 2);
  bodyProp(W, { mesh: panel, box, mover, post: dim });
  return group;
}

/** Lays an upright picture down: its right goes to the user's right, its top away from the user. */
const FLAT = new Matrix4().makeBasis(new Vector3(0, 0, 1), new Vector3(1, 0, 0), new Vector3(0, 1, 0));

// ---- in the World

function standing(x: number, y: number, z: number, yaw: number): Group {
  const group = new Group();
  group.position.set(x, y, z);
  group.rotation.y = yaw;
  return group;
}

function place(W: World, group: Group): void {
  W.deco.add(group);
  group.updateMatrixWorld(true);
  group.traverse((part) => {
    part.matrixAutoUpdate = false;
  });
}

/** A collider around a point of `part`, turned as that is. */
function staticMover(W: World, part: Group, group: Group, half: Vector3, x: number, y: number): Mover {
  const mover = W.movers.add({ half: [half.x, half.y, half.z], mass: KG, noPlayer: true });
  mover.still = true;
  part.localToWorld(mover.pos.set(x, y, 0));
  part.getWorldQuaternion(mover.quat);
  mover.inv.copy(mover.quat).conjugate();
  const turned = group.getWorldQuaternion(new Quaternion()).conjugate();
  const carried: Carried = {
    m: mover,
    lp: group.worldToLocal(mover.pos.clone()),
    lq: turned.multiply(mover.quat),
  };
  group.userData.mv = [...(group.userData.mv ?? []), carried];
  return mover;
}

const around = (x: number, y: number, z: number): Box3 =>
  new Box3(new Vector3(-x, -y, -z), new Vector3(x, y, z));

function bodyProp(W: World, prop: BodyProp): void {
  W.bodyProps ??= [];
  W.bodyProps.push(prop);
}

/** Blood swallows the glow and leaves a faint dark red. */
const dim: NonNullable<BodyProp['post']> = (shader) => {
  shader.fragmentShader = after(
    shader.fragmentShader,
    'emissivemap_fragment',
    'totalEmissiveRadiance *= mix(vec3(1.0), vec3(0.16, 0.012, 0.01), clamp(bCov * 1.6, 0.0, 1.0));',
  );
};

/** Maps are built before there is blood: gives every prop its layer of it. Once, when the rest stands. */
export function attachBodyProps({ bodyProps = [] }: World, surf: BloodSurface): void {
  for (const { mesh, box, mover, post } of bodyProps) {
    const body = surf.addBody(mesh, box);
    if (mover) mover.blood = body;
    if (!body || !post || Array.isArray(mesh.material)) continue;
    const { material } = mesh;
    const paint = material.onBeforeCompile;
    material.onBeforeCompile = (shader, renderer) => {
      paint.call(material, shader, renderer);
      post(shader);
    };
    material.needsUpdate = true;
  }
}
