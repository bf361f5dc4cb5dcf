// pumpkin.ts: a carved pumpkin with a candle in it, held before the belly. Shot out of the hands, it bounces and rolls.

import {
  type BufferGeometry,
  CylinderGeometry,
  Mesh,
  MeshStandardMaterial,
  Quaternion,
  type Scene,
  SphereGeometry,
  Vector3,
} from 'three';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';
import type { Human } from '../../body/human/human';
import { B } from '../../body/skeleton/bones';
import { P } from '../../body/skeleton/particles';
import { drawnTexture, type Pen } from '../../core/drawn-texture';
import { G } from '../../core/gravity';
import { uniform } from '../../core/random';
import type { SeasonalProp } from './seasons';

const PR = 0.135; // m, to the side
const PSQ = 0.82; // its height by its width
/**
 * About 0.111 m: how high the middle lies when the pumpkin rests on the floor.
 */
const HALF_HEIGHT = PR * PSQ;
const FASTEST_HAND = 3; // m/s
const HANDS = [P.WRI_L, P.WRI_R, P.HAND_L, P.HAND_R];

/**
 * The state of a pumpkin that was let go. Once it exists, `place` moves the mesh by it and no
 * longer looks at the hands.
 */
interface Fall {
  p: Vector3;
  q: Quaternion;
  v: Vector3;
  w: Vector3; // rad/s
}

interface Look {
  geometry: BufferGeometry;
  material: MeshStandardMaterial;
}

let shared: Look | null = null; // by all pumpkins, for the life of the page

/**
 * Scratch values, reused by all pumpkins, so nothing in them may be relied on after a call. `up`
 * and `one` are constants and must not be written to.
 */
const at = new Vector3();
const right = new Vector3();
const up = new Vector3(0, 1, 0);
const forward = new Vector3();
const axis = new Vector3();
const one = new Vector3(1, 1, 1);
const turn = new Quaternion();

export class Pumpkin implements SeasonalProp {
  readonly arm = 'cradle';
  private readonly mesh: Mesh;
  private readonly last = new Vector3();
  private readonly vel = new Vector3();
  private held = false; // it has been placed once
  private fall: Fall | null = null;

  constructor(layer: number, scene: Scene) {
    shared ??= buildPumpkin();
    this.mesh = new Mesh(shared.geometry, shared.material);
    // `place` writes the matrix itself; an automatic update would overwrite it from the unused
    // position and rotation.
    this.mesh.matrixAutoUpdate = false;
    this.mesh.frustumCulled = false;
    this.mesh.castShadow = true;
    this.mesh.visible = false;
    this.mesh.layers.set(layer);
    scene.add(this.mesh);
  }

  place({ rag, mesh: body, game }: Human, dt: number): void {
    if (this.fall) {
      roll(this.fall, dt);
      this.mesh.matrix.compose(this.fall.p, this.fall.q, one);
      return;
    }
    const x = rag.renderPose(game.physAlpha);
    at.set(0, 0, 0);
    // `x` has three numbers per particle. `right` is just a carrier here and gets its real value
    // below.
    for (const i of HANDS) at.add(right.fromArray(x, 3 * i));
    at.divideScalar(HANDS.length);
    // Elements 8 to 10 of the chest's 4x4 matrix are its third axis. Flattened to the floor plane,
    // it keeps the pumpkin upright when the chest leans.
    forward
      .fromArray(rag.frames, 16 * B.CHEST + 8)
      .setY(0)
      .normalize();
    right.crossVectors(up, forward).normalize();
    at.addScaledVector(forward, -0.01);
    at.y += 0.55 * HALF_HEIGHT;
    this.mesh.matrix.makeBasis(right, up, forward).setPosition(at);
    this.mesh.visible = body.visible;
    // On the first call `last` is still the origin and would give a huge speed. With dt = 0 the
    // speed of the frame before is kept.
    if (this.held && dt > 0) this.vel.subVectors(at, this.last).divideScalar(dt);
    this.last.copy(at);
    this.held = true;
  }

  /**
   * Needs an earlier `place`, whose matrix is where the fall begins. A second shot changes
   * nothing. The hands' speed is capped, since a jerk of 5 cm in 10 ms would already be 5 m/s.
   */
  drop(dir: Vector3): void {
    if (this.fall) return;
    const v = this.vel.clone().clampLength(0, FASTEST_HAND).addScaledVector(dir, 1.6);
    v.y += 0.8;
    const w = new Vector3(uniform(-3, 3), uniform(-1.5, 1.5), uniform(-3, 3));
    this.fall = { p: new Vector3(), q: new Quaternion(), v, w };
    // `at` merely takes the scale, which is 1.
    this.mesh.matrix.decompose(this.fall.p, this.fall.q, at);
  }

  dispose(): void {
    // Geometry and material stay, because other pumpkins use them.
    this.mesh.removeFromParent();
  }
}

function roll({ p, q, v, w }: Fall, dt: number): void {
  v.y -= G * dt;
  p.addScaledVector(v, dt);
  if (p.y < HALF_HEIGHT) {
    p.y = HALF_HEIGHT;
    // Landing at 2 m/s sends it up again at 0.5; at 0.6 or slower it stays down, which ends the
    // bouncing.
    v.y = v.y < -0.6 ? -0.25 * v.y : 0; // a dull bounce
    const slow = Math.exp(-1.8 * dt);
    v.x *= slow;
    v.z *= slow;
    // The spin follows from the speed: 1 m/s along +X gives about -7.4 rad/s around Z.
    w.set(v.z, 0, -v.x).divideScalar(PR); // without slipping
  } else w.multiplyScalar(Math.exp(-0.5 * dt));
  const speed = w.length();
  // Premultiplied because `w` is in world axes. The limit avoids dividing by a speed of zero.
  if (speed > 1e-4) q.premultiply(turn.setFromAxisAngle(axis.copy(w).divideScalar(speed), speed * dt));
}

function buildPumpkin(): Look {
  const body = carvedSphere();
  // Its foot is at about 0.0895 m, some 5 mm below the bottom of the dimple at 0.0945, so no gap
  // shows.
  const stem = new CylinderGeometry(0.012, 0.017, 0.05, 7).rotateZ(0.22).translate(0.004, 0.1145, 0);
  const uv = stem.getAttribute('uv');
  for (let i = 0; i < uv.count; i++) uv.setXY(i, 0.5, 0.995); // the brown band of the picture
  // Merging wants its parts either all indexed or all not.
  const geometry = mergeGeometries([body.toNonIndexed(), stem.toNonIndexed()]);
  const material = new MeshStandardMaterial({
    map: drawnTexture(512, 256, drawSkin),
    emissiveMap: drawnTexture(512, 256, drawGlow),
    emissive: 0xffffff,
    emissiveIntensity: 1.4,
    roughness: 0.62,
    metalness: 0,
  });
  return { geometry, material };
}

/** Eight lobes with grooves between them, flattened, and dimpled at both ends. */
function carvedSphere(): BufferGeometry {
  const sphere = new SphereGeometry(PR, 40, 24);
  const position = sphere.getAttribute('position');
  for (let i = 0; i < position.count; i++) {
    const [x, y, z] = [position.getX(i), position.getY(i), position.getZ(i)];
    // The same angle the sphere's u runs along, so shape and picture agree: u = 0.25 is +Z, the
    // front.
    const around = Math.atan2(z, -x);
    const s = Math.hypot(x, z) / PR;
    const n = y / PR;
    // 1 at the middle of the front and 0.93 in a groove 22.5 degrees to the side.
    const lobe = 1 - 0.07 * (1 - Math.abs(Math.cos(4 * (around - Math.PI / 2))));
    const height = n * HALF_HEIGHT - Math.sign(n) * PR * 0.12 * (1 - s) ** 2;
    position.setXYZ(i, x * lobe, height, z * lobe);
  }
  // Before the index is dropped: neighbouring faces still share vertices, which makes the shading
  // smooth.
  sphere.computeVertexNormals();
  return sphere;
}

function drawSkin(pen: Pen): void {
  pen.fillStyle = '#d9631a';
  pen.fillRect(0, 0, 512, 256);
  // At x = 32, 96 and so on, where `carvedSphere` has its grooves.
  for (let k = 0; k < 8; k++) drawGroove(pen, 32 + 64 * k);
  pen.fillStyle = '#4a4a1c';
  pen.fillRect(0, 0, 512, 6);
  drawFace(pen, '#5a3208');
}

function drawGlow(pen: Pen): void {
  // With the pen's initial black, so that nothing but the face glows.
  pen.fillRect(0, 0, 512, 256);
  drawFace(pen, '#ffb02e');
}

function drawGroove(pen: Pen, x: number): void {
  const shade = pen.createLinearGradient(x - 14, 0, x + 14, 0);
  shade.addColorStop(0, 'rgba(120,40,8,0)');
  shade.addColorStop(0.5, 'rgba(120,40,8,0.55)');
  shade.addColorStop(1, 'rgba(120,40,8,0)');
  pen.fillStyle = shade;
  pen.fillRect(x - 14, 0, 28, 256);
}

/** Around the middle of the front. */
function drawFace(pen: Pen, colour: string): void {
  const outline = (...points: readonly [number, number][]) => {
    for (const [x, y] of points) pen.lineTo(x, y);
    pen.closePath();
  };
  pen.save();
  // x = 128 of 512 is u = 0.25, the front. Skin and glow share this drawing, so the light sits
  // exactly in the holes.
  pen.translate(128, 128);
  pen.fillStyle = colour;
  pen.beginPath();
  for (const s of [-1, 1]) {
    pen.moveTo(12 * s, -30);
    outline([44 * s, -18], [24 * s, -52]);
  }
  pen.moveTo(0, -14);
  outline([-8, 0], [8, 0]);
  pen.moveTo(-58, 8);
  pen.quadraticCurveTo(0, 22, 58, 8);
  // The lower edge, drawn back from right to left; the points at y = 24 leave two teeth.
  outline([44, 30], [26, 34], [20, 24], [12, 36], [-12, 36], [-20, 24], [-26, 34], [-44, 30]);
  pen.fill();
  pen.restore();
}
