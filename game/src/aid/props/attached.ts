// attached.ts: what paramedics leave on a patient: an oxygen mask, and a drip beside the arm.

import {
  CatmullRomCurve3,
  CylinderGeometry,
  DoubleSide,
  ExtrudeGeometry,
  Group,
  LatheGeometry,
  Mesh,
  MeshStandardMaterial,
  Shape,
  TubeGeometry,
  Vector2,
  Vector3,
} from 'three';
import type { Creature } from '../../body/creature/creature';
import { chestOf, rootOf } from '../../body/creature/points';
import { Kit } from '../../world/kit';
import { elbowNear, followSkin, skinPoint } from '../body-points';
import type { Follower } from '../followers';
import { copies } from './copies';

/**
 * Depth is not written, so that what lies behind the plastic is still drawn through it, and both
 * sides are painted so that the far wall shows through the near one.
 */
const clear = (color: number, opacity: number): MeshStandardMaterial =>
  new MeshStandardMaterial({
    color,
    opacity,
    roughness: 0.15,
    transparent: true,
    depthWrite: false,
    side: DoubleSide,
  });

/** Open toward -Z, the face. */
export const maskModel = copies((): Group => {
  // Pairs of radius and height in m, from the open rim (42 mm) to the narrow outlet 50 mm above
  // it. The lathe turns them round Y.
  const profile = [
    [0.042, 0],
    [0.041, 0.012],
    [0.034, 0.03],
    [0.02, 0.044],
    [0.0075, 0.05],
  ].map(([r, up]) => new Vector2(r, up));
  const cup = new Mesh(new LatheGeometry(profile, 32), clear(0xd9ecf2, 0.55));
  // Brings the lathe's +Y to +Z, so that the rim at height 0 opens toward -Z. The scale below acts
  // before this turn: its x narrows the rim to about 34 mm either side, where the strap ends sit,
  // and its z makes it 44 mm up and down.
  cup.rotation.x = Math.PI / 2;
  cup.scale.set(0.82, 1, 1.05);
  const k = new Kit();
  k.rbox(0.03, 0.006, 0.0015, 0.0006, 0xb8bcc0, 0, 0.036, 0.012, -0.5);
  k.cyl(0.0075, 0.02, 0x9fd3e0, 0, -0.006, 0.054, 0.9, 0, 0, 18);
  const tube = [
    [0, -0.014, 0.06],
    [0.004, -0.05, 0.062],
    [0.014, -0.09, 0.04],
    [0.03, -0.125, 0.01],
  ].map(([x, y, z]) => new Vector3(x, y, z));
  k.add(new TubeGeometry(new CatmullRomCurve3(tube), 24, 0.0042, 10), 0x9fd3e0);
  for (const side of [-1, 1]) k.rbox(0.006, 0.012, 0.003, 0.001, 0xf2f2f2, 0.034 * side, 0.004, 0.004);
  return new Group().add(k.mesh({ roughness: 0.35, metalness: 0 }), cup);
});

/**
 * In the bag's own space. It is the lower end of the last cylinder in `ivModel`: -0.132 less half
 * of 0.02 gives -0.142. Move one and the other must follow, or the line hangs loose.
 */
const PORT = new Vector3(0.015, -0.142, 0); // where the tube leaves the bag

/** 500 ml of saline, its front toward +Z. */
export const ivModel = copies((): Group => {
  const [w, h, t, r] = [0.1, 0.15, 0.022, 0.012];
  const slab = new Shape()
    .moveTo(-w / 2 + r, -h / 2)
    .lineTo(w / 2 - r, -h / 2)
    .quadraticCurveTo(w / 2, -h / 2, w / 2, -h / 2 + r)
    .lineTo(w / 2, h / 2 - r)
    .quadraticCurveTo(w / 2, h / 2, w / 2 - r, h / 2)
    .lineTo(-w / 2 + r, h / 2)
    .quadraticCurveTo(-w / 2, h / 2, -w / 2, h / 2 - r)
    .lineTo(-w / 2, -h / 2 + r)
    .quadraticCurveTo(-w / 2, -h / 2, -w / 2 + r, -h / 2);
  const bulge = { bevelThickness: t / 4, bevelSize: 0.004, bevelSegments: 2, curveSegments: 4 };
  // The bevels add t / 4 at each end of a depth of t / 2, so the slab reaches from -5.5 to 16.5
  // mm. The shift centres it at -11 to 11 mm, and the labels lie just over that front.
  const shape = new ExtrudeGeometry(slab, { depth: t / 2, ...bulge }).translate(0, 0, -t / 4);
  const k = new Kit();
  k.box(0.07, 0.06, 0.0006, 0xf4f4f2, 0, 0.01, t / 2 + 0.0006);
  k.box(0.07, 0.012, 0.0006, 0x3f7fbf, 0, 0.03, t / 2 + 0.0012);
  k.rbox(0.03, 0.014, 0.003, 0.001, 0xe6f0f2, 0, 0.08, 0);
  for (const x of [-0.015, 0.015]) k.cyl(0.004, 0.02, 0xdfe8ea, x, -0.083, 0, 0, 0, 0, 14);
  k.cyl(0.007, 0.03, 0xeaf2f4, 0.015, -0.108, 0, 0, 0, 0, 18);
  k.cyl(0.0022, 0.02, 0xdfe8ea, 0.015, -0.132, 0, 0, 0, 0, 10);
  return new Group().add(k.mesh({ roughness: 0.3, metalness: 0 }), new Mesh(shape, clear(0xe6f0f2, 0.7)));
});

const UP = new Vector3(0, 1, 0);
const FRONT = new Vector3(0, 0, 1);
/**
 * Scratch vectors shared by both followers: each `place()` has to fill them anew, and nothing may
 * be kept in them between calls.
 */
const at = new Vector3();
const out = new Vector3();

/** Over mouth and nose. */
export function oxygenMask(c: Creature): Follower {
  const mask = maskModel();
  c.world.scene.add(mask);
  const { def } = c;
  // A bone's frame is 16 numbers, column by column, so offset 8 is where its Z axis begins.
  const face = new Vector3().fromArray(c.rag.frames, 16 * def.HEAD_BONE + 8).normalize();
  const mouth = at
    .fromArray(c.rag.x, 3 * def.MOUTH)
    .clone()
    .addScaledVector(face, -0.04);
  const spot = skinPoint(c, mouth, def.kind === 'human' ? face : UP);
  return {
    h: c,
    things: [mask],
    place() {
      if (!spot) return;
      followSkin(c, spot, at, out);
      // The skin's own normal there is the nose's: the cup sits square to the face.
      out.fromArray(c.rag.frames, 16 * def.HEAD_BONE + 8).normalize();
      // Set 12 mm back toward the head, so that the rim closes on the face instead of standing off
      // it.
      mask.position.copy(at).addScaledVector(out, -0.012);
      mask.quaternion.setFromUnitVectors(FRONT, out);
    },
  };
}

const to = new Vector3();
const BESIDE = 0.25; // m

/**
 * One metre long, so that `scale.y` is the length in m.
 */
const tube = copies(() => new Mesh(new CylinderGeometry(0.0022, 0.0022, 1, 8), clear(0xdfe8ea, 0.85)));

/** The bag lies on the ground; its tube leads to the arm next to `hand`. */
export function ivLine(c: Creature, hand: Vector3): Follower {
  const bag = ivModel();
  const line = tube();
  c.world.scene.add(bag, line);
  // Chosen once, when the line is laid: the bag does not change sides if the patient is turned
  // later.
  const elbow = c.def.kind === 'human' ? elbowNear(c, hand) : c.def.CHEST;
  return {
    h: c,
    things: [bag, line],
    place() {
      // Beside the arm, away from the trunk
      at.fromArray(c.rag.x, 3 * elbow);
      chestOf(c, to).lerp(rootOf(c, out), 0.5);
      // The level direction from the middle of the trunk to the elbow, cut to 0.25 m and added to
      // the elbow. With the elbow 0.3 m out along X, the bag lies 0.55 m out.
      to.subVectors(at, to).setY(0).setLength(BESIDE).add(at);
      const ground = c.world.groundAt(to.x, to.z, at.y + 0.3);
      bag.position.copy(to).setY(ground + 0.012);
      bag.rotation.x = -Math.PI / 2;
      // The port is worked out from the world matrix, which would otherwise still hold the bag's
      // last place.
      bag.updateMatrixWorld();
      to.copy(PORT).applyMatrix4(bag.matrixWorld);
      line.position.lerpVectors(to, at, 0.5);
      const length = to.distanceTo(at);
      if (length < 0.0001) return;
      // This overwrites `at`, so the middle and the length have to be taken first. The check above
      // keeps a zero length out of the division.
      line.quaternion.setFromUnitVectors(UP, at.sub(to).divideScalar(length));
      line.scale.y = length;
    },
  };
}
