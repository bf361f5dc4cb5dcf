// replay.ts: what follows when a drone goes off: its picture dies and the world stands still, then a film in slow motion
// circles the place, and shows the blast.

import { type Scene, Vector3, type WebGLRenderer } from 'three';
import type { Input } from '../../core/input';
import { clamp } from '../../core/maths';
import { leaveMachine } from '../projectile-way';
import type { DroneTool } from './drone';
import type { Pad } from './gamepad';
import { blastR, type Charge, WARHEAD } from './kinds';

const NO_SIGNAL = 0.8; // s
const BLAST = 0.4; // s into the film
const SLOW = 0.08; // x world time
const FASTER = 4; // s into the film: from here on time returns, by 1 a second and a half
const END = 6.2; // s
const HALF_FIELD = (31 * Math.PI) / 180;
const ORBIT = 0.12; // rad/s
const RISE = 0.38; // m for each metre aside
const ANGLES = 16;
const CLOSER = 0.65; // x the distance where no angle is free
const TRIES = 4;
const OPEN = 0.1; // m from what was struck to the middle of the film
const SKY = 50; // m
const PROPS = 60; // rad/s in the world's time
const GAP = 0.3; // m between the camera and a wall
const NEAREST = 1; // m from the middle to the camera: it turns back before a wall pushes it closer

const way = new Vector3();
const normal = new Vector3();
const target = new Vector3();

/** It goes off at p, which nobody sees yet. */
export function impact(d: DroneTool, p: Vector3, charge: Charge = WARHEAD): void {
  d.middle.copy(d.pos);
  d.blast.copy(p);
  d.pos.copy(p);
  d.charge = charge;
  d.boomed = false;
  d.enter('nosignal');
  d.warp = 0;
  d.mesh.position.copy(p);
  d.mesh.quaternion.copy(d.quat);
  d.mesh.visible = true;
  d.rig.visible = false;
  d.display.noSignal();
}

export function burst(d: DroneTool): void {
  d.boomed = true;
  d.mesh.visible = false;
  leaveMachine(d.game, d.blast);
  d.game.explode(d.blast, { ...d.charge });
}

export function waitForFilm(d: DroneTool, dt: number): void {
  d.t += dt;
  if (d.t > NO_SIGNAL) startFilm(d);
}

// ---- the film

function startFilm(d: DroneTool): void {
  const { aspect } = d.game.camera;
  findMiddle(d);
  d.orbitD = (blastR(d.charge.tnt) / Math.tan(HALF_FIELD * Math.min(1, aspect))) * 1.05;
  d.orbitA = findAngle(d);
  d.orbitV = ORBIT;
  d.enter('replay');
  d.viewCam = d.replayCam;
  d.warp = SLOW;
  d.display.film();
  film(d);
}

/** A little above the blast, but never in the ceiling or lintel that was struck. */
function findMiddle(d: DroneTool): void {
  const { game, blast, middle } = d;
  way.subVectors(middle, blast); // to where the drone still was
  const back = way.length();
  middle.copy(blast);
  if (back > 0) middle.addScaledVector(way, Math.min(OPEN, back) / back);
  d.roof = game.world.rayInFlight(middle.x, middle.y, middle.z, 0, 1, 0, SKY, normal);
  const lift = clamp(blast.y + 0.2 - middle.y, 0, Math.max(0, d.roof - OPEN));
  middle.y += lift;
  d.roof -= lift;
}

/** The first from which the place is seen; closer and closer if there is none. */
function findAngle(d: DroneTool): number {
  const first = d.orbitD;
  for (let pass = 0; pass < TRIES; pass++) {
    for (let k = 0; k < ANGLES; k++) {
      const a = (k / ANGLES) * 2 * Math.PI + 0.3;
      const far = wayOut(d, a);
      if (free(d, far) >= far - GAP) return a;
    }
    d.orbitD *= CLOSER;
  }
  d.orbitD = first * CLOSER ** TRIES;
  return 0;
}

/** m from the middle to the camera's place on its circle, along `way`. Indoors it stays under the ceiling. */
function wayOut({ orbitD: aside, roof }: DroneTool, angle: number): number {
  const up = Math.min(0.1 + RISE * aside, roof - GAP);
  way.set(Math.cos(angle) * aside, up, Math.sin(angle) * aside);
  const far = way.length();
  way.divideScalar(far);
  return far;
}

/** m along `way`. A train that has just run over the middle doesn't hide it. */
function free({ game: { world }, middle: { x, y, z } }: DroneTool, far: number): number {
  const t = world.rayInFlight(x, y, z, way.x, way.y, way.z, far, normal);
  return t > 0 ? t : world.raycast(x, y, z, way.x, way.y, way.z, far, normal);
}

export function playFilm(d: DroneTool, dt: number, input: Input, pad: Readonly<Pad>): void {
  d.t += dt;
  turn(d, dt);
  d.mesh.spin(PROPS * d.warp * dt);
  film(d);
  if (d.t > BLAST && !d.boomed) burst(d);
  if (d.t > FASTER) d.warp = Math.min(1, SLOW + (d.t - FASTER) / 1.5);
  if (input.justPressed('Space') || pad.a || d.t > END) d.end(true);
}

function turn(d: DroneTool, dt: number): void {
  const next = distanceAt(d, d.orbitA + d.orbitV * dt);
  if (next < NEAREST && next < distanceAt(d, d.orbitA)) d.orbitV = -d.orbitV;
  d.orbitA += d.orbitV * dt;
}

/** m from the middle to the camera, along `way`: before any wall that comes between. */
function distanceAt(d: DroneTool, angle: number): number {
  const far = wayOut(d, angle);
  return Math.max(0, Math.min(far, free(d, far) - GAP));
}

function film(d: DroneTool): void {
  const { game, replayCam, blast, middle, roof } = d;
  const distance = distanceAt(d, d.orbitA);
  replayCam.position.copy(middle).addScaledVector(way, distance);
  replayCam.lookAt(target.copy(blast).setY(Math.min(blast.y + 0.4, middle.y + Math.max(0, roof))));
  replayCam.aspect = game.camera.aspect;
  replayCam.updateProjectionMatrix();
  replayCam.updateMatrixWorld();
}

// ---- the picture

/** Through the drone's own lens, or the film as it is. */
export function drawView(d: DroneTool, renderer: WebGLRenderer, scene: Scene): void {
  const { viewCam, fpv, game, post } = d;
  if (!viewCam) return;
  const censor = () => game.censor?.render(renderer, viewCam);
  if (viewCam === fpv) {
    const noise = Math.max(0, 1 - d.sig) + 1.2 * Math.min(1, d.glitch);
    const burstOfNoise = Math.random() < 0.03 ? 0.25 : 0;
    post.render(renderer, scene, fpv, d.t, noise + burstOfNoise, censor);
    return;
  }
  renderer.render(scene, viewCam);
  censor();
}
