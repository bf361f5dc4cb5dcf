// cracks.ts: where glass was hit: stars of cracks, four pictures in turn, all drawn at once.

import {
  InstancedBufferAttribute,
  InstancedMesh,
  Matrix4,
  PlaneGeometry,
  Quaternion,
  ShaderMaterial,
  Vector3,
} from 'three';
import { drawnTexture, type Pen } from '../../core/drawn-texture';
import { randomizer, uniform } from '../../core/random';
import type { Airbus } from '../airliner';
import type { Opening, Pane } from '../records';
import { offMiddle } from './panes';
import { type Ray, traceStar } from './star';

/**
 * Keeps one mesh of flat squares in the scene, each showing a quarter of a texture drawn at build
 * time. A hit writes a pose and a picture into the next slot and notes the slot's number on the
 * pane; clearing the pane shrinks the squares with those numbers to nothing. A running count hands
 * out the slots and wraps round, so a slot's old owner must forget it first. Until buildCracks has
 * made the mesh, a hit does nothing.
 */
const MOST = 160; // the next one takes the place of the oldest
const TILE = 128; // px
const AFTER_PANES = 5; // in the order of drawing
const LIFT = 0.001; // m from the glass to the cabin's side

const FACE = new Vector3(0, 0, 1);
/**
 * A scale of zero folds a square into a point: the slot vanishes while the others keep their
 * numbers.
 */
const GONE = new Matrix4().makeScale(0, 0, 0);
const inwards = new Vector3();
const place = new Vector3();
const scale = new Vector3();
const turn = new Quaternion();
const spin = new Quaternion();
const pose = new Matrix4();

export function buildCracks(a: Airbus): void {
  const square = new PlaneGeometry(1, 1);
  square.setAttribute('aTile', new InstancedBufferAttribute(new Float32Array(2 * MOST), 2));
  const material = new ShaderMaterial({
    uniforms: { map: { value: drawnTexture(2 * TILE, 2 * TILE, drawStars) } },
    vertexShader: VERTEX,
    fragmentShader: FRAGMENT,
    transparent: true,
    depthWrite: false,
  });
  a.cracks = new InstancedMesh(square, material, MOST);
  a.cracks.count = 0;
  a.cracks.renderOrder = AFTER_PANES;
  // Squares get their poses long after the build, and a bound taken earlier could hide cracks that
  // are in view.
  a.cracks.frustumCulled = false;
  a.game.world.scene.add(a.cracks);
}

export function crack(a: Airbus, o: Pane, L: number, p: Vector3, size: number): void {
  const { cracks } = a;
  if (!cracks) return;
  const i = a._ncrack % MOST;
  // With 160 slots the 161st crack gets slot 0 again. Its former pane must let go of it before the
  // push below, or clearing that pane would wipe out this crack.
  if (a._ncrack++ >= MOST) forget(a, i);
  // A hit beyond the edge is drawn back towards the middle: at 1.25 the factor is 0.8, which lands
  // it on the edge. Within the pane it stays 1.
  const onGlass = 1 / Math.max(1, offMiddle(o, p));
  place.copy(p).sub(o.pc).multiplyScalar(onGlass).add(o.pc);
  place[o.ax] = a._layerC(o, L) - o.sgn * LIFT;
  inwards.copy(o.n).negate();
  // Faces the cabin first, then turns at random about that same axis, so the square stays flat on
  // the glass.
  turn.setFromUnitVectors(FACE, inwards).premultiply(spin.setFromAxisAngle(inwards, uniform(0, 2 * Math.PI)));
  cracks.setMatrixAt(i, pose.compose(place, turn, scale.set(size, size, 1)));
  cracks.instanceMatrix.needsUpdate = true;
  const { aTile } = cracks.geometry.attributes;
  aTile.setXY(i, Math.round(Math.random()), Math.round(Math.random()));
  aTile.needsUpdate = true;
  cracks.count = Math.max(cracks.count, i + 1);
  o.crackIdx.push(i);
}

/** It is no longer that of the glass it was on, which may break later. */
function forget({ panesList }: Airbus, i: number): void {
  for (const o of panesList) if (o.crackIdx.includes(i)) o.crackIdx = o.crackIdx.filter((each) => each !== i);
}

export function clearCracks({ cracks }: Airbus, o: Opening): void {
  for (const i of o.crackIdx) cracks?.setMatrixAt(i, GONE);
  o.crackIdx.length = 0;
  if (cracks) cracks.instanceMatrix.needsUpdate = true;
}

// ---- the pictures. Each looks the same on every load

function drawStars(pen: Pen): void {
  for (let k = 0; k < 4; k++) {
    star(pen, TILE * ((k % 2) + 0.5), TILE * (Math.floor(k / 2) + 0.5), randomizer(11 + 97 * k));
  }
}

function star(pen: Pen, x: number, y: number, random: () => number): void {
  pen.strokeStyle = 'rgba(240, 246, 248, 0.95)';
  pen.lineWidth = 1.2;
  const n = 9 + Math.floor(5 * random());
  // The jitter is less than half a gap, so the rays start in order round the middle and the rings
  // join neighbours.
  const rays = Array.from({ length: n }, (_, i) =>
    ray(x, y, ((i + 0.5 * random()) / n) * 2 * Math.PI, random),
  );
  pen.beginPath();
  traceStar(pen, rays);
  pen.stroke();
  pen.fillStyle = 'rgba(20, 22, 24, 0.9)';
  pen.beginPath();
  pen.arc(x, y, 3, 0, 2 * Math.PI);
  pen.fill();
  pen.strokeStyle = 'rgba(240, 246, 248, 0.9)';
  pen.beginPath();
  pen.arc(x, y, 7, 0, 2 * Math.PI);
  pen.stroke();
}

function ray(x: number, y: number, start: number, random: () => number): Ray {
  const path: Ray = [[x, y]];
  let angle = start;
  // Six steps make seven points, enough for traceStar, which reads points 2 and 4.
  for (let step = 0; step < 6; step++) {
    const [fromX, fromY] = path[step];
    angle += 0.6 * (random() - 0.5);
    const nextX = fromX + Math.cos(angle) * (6 + 6 * random());
    path.push([nextX, fromY + Math.sin(angle) * (6 + 6 * random())]);
  }
  return path;
}

/**
 * A tile of (1, 0) maps u to 0.5..1 and v to 0..0.5, one quarter of the sheet.
 */
const VERTEX = /* glsl */ `
attribute vec2 aTile;
varying vec2 vUv;

void main() {
  vUv = 0.5 * (uv + aTile);
  gl_Position = projectionMatrix * modelViewMatrix * instanceMatrix * vec4(position, 1.0);
}`;

const FRAGMENT = /* glsl */ `
uniform sampler2D map;
varying vec2 vUv;

void main() {
  gl_FragColor = texture2D(map, vUv);
  if (gl_FragColor.a < 0.02) discard;
  #include <colorspace_fragment>
}`;
