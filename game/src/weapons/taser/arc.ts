// arc.ts: the spark across the gun's front when the current finds no other way.

import {
  AdditiveBlending,
  BufferAttribute,
  BufferGeometry,
  Color,
  Group,
  LineBasicMaterial,
  LineSegments,
  Mesh,
  MeshBasicMaterial,
  type PerspectiveCamera,
  PlaneGeometry,
  PointLight,
  type Scene,
  Vector3,
} from 'three';
import { uniform } from '../../core/random';
import { glowPicture } from './glow';
import type { Taser } from './taser';

const LINES = 3;
const PIECES = 9;
const ORDER = 3;

/**
 * Ends of the spark in the gun's frame: `draw` sets `a` and `b`, and `strike` reads them, so the
 * order of the two matters.
 */
const a = new Vector3();
const b = new Vector3();
const last = new Vector3();
const next = new Vector3();

/** In the gun's frame, but for its light, which must be there from the start: another one would change every shader. */
export class Arc {
  readonly group = new Group();
  electrodes: readonly [Vector3, Vector3] = [new Vector3(), new Vector3()];
  private readonly light = new PointLight(0xa9c9ff, 0, 0.6, 2);
  /**
   * Two points of three numbers for each piece: 3 * 9 * 6 = 162. The geometry wraps this same
   * array, so `strike` writes straight into it.
   */
  private readonly ends = new Float32Array(LINES * PIECES * 6);
  private readonly lines: LineSegments<BufferGeometry, LineBasicMaterial>;
  private readonly glow: Mesh;
  private readonly sparks: readonly Mesh[];

  constructor(scene: Scene) {
    const shines = {
      blending: AdditiveBlending,
      transparent: true,
      depthWrite: false,
      toneMapped: false,
    } as const;
    this.lines = new LineSegments(
      new BufferGeometry().setAttribute('position', new BufferAttribute(this.ends, 3)),
      new LineBasicMaterial({ color: 0xcfe6ff, ...shines }),
    );
    const halo = new Color(0x9fc8ff).multiplyScalar(2);
    // One material and one square serve the glow and all four sparks: a change to either shows on
    // all five.
    const light = new MeshBasicMaterial({ color: halo, map: glowPicture(), ...shines });
    const square = new PlaneGeometry(1, 1);
    this.glow = new Mesh(square, light);
    this.sparks = [0, 1, 2, 3].map(() => new Mesh(square, light));
    for (const part of [this.lines, this.glow, ...this.sparks]) part.renderOrder = ORDER;
    this.group.add(this.lines, this.glow, ...this.sparks);
    this.group.visible = false;
    scene.add(this.light);
  }

  hide(): void {
    this.group.visible = false;
    // Dimmed, not made invisible: three leaves invisible lights out of its count, and a new count
    // means other shaders.
    this.light.intensity = 0;
  }

  /** `spent`: between the ports of the cartridge that is still on. */
  draw(taser: Taser, eye: PerspectiveCamera, spent: boolean): void {
    const { view, game, anchor } = taser;
    this.group.visible = true;
    const from = spent ? view.ports : this.electrodes;
    a.copy(from[0]);
    b.copy(from[1]);
    // The ports are given in the cartridge's frame; its position brings them into the gun's. The
    // electrodes are there already.
    if (spent && view.cartMesh) {
      a.add(view.cartMesh.position);
      b.add(view.cartMesh.position);
    }
    this.strike();
    this.lines.material.opacity = uniform(0.6, 1);
    // Halfway between the ends in X and Y, but the assignment at the end replaces the middle's Z
    // with one 4 mm before `a`.
    this.glow.position.addVectors(a, b).multiplyScalar(0.5).z = a.z - 0.004;
    this.face(this.glow, eye, uniform(0.09, 0.13)); // wider than the gun, which hides its middle from who holds it
    for (const spark of this.sparks) {
      const t = Math.random();
      spark.position.lerpVectors(a, b, t);
      spark.position.x += uniform(-0.002, 0.002);
      spark.position.y += uniform(-0.002, 0.002);
      // Follows the bow of the lines: 3 mm before the gun at either end, 7 mm at `t` = 0.5.
      spark.position.z = a.z - 0.003 - 0.004 * Math.sin(Math.PI * t);
      this.face(spark, eye, uniform(0.008, 0.02));
    }
    // The light hangs in the scene and not on the gun, so it needs the glow's place in the world.
    this.glow.getWorldPosition(this.light.position);
    this.light.intensity = uniform(0.4, 1.3);
    game.effects.arc(anchor[0]);
  }

  /** Jagged, and bowed out before the gun. */
  private strike(): void {
    let o = 0;
    for (let line = 0; line < LINES; line++) {
      last.copy(a).z -= 0.002;
      for (let k = 1; k <= PIECES; k++) {
        const t = k / PIECES;
        // The last point gets no jitter, so that every line ends at `b` in X and Y, just as it
        // starts at `a`.
        const off = k < PIECES ? 0.00175 : 0;
        next.lerpVectors(a, b, t);
        next.x += uniform(-off, off);
        next.y += uniform(-off, off);
        next.z = a.z - 0.002 - Math.sin(Math.PI * t) * uniform(0.003, 0.006);
        // LineSegments draws separate pairs of points, so each inner joint is written twice: as
        // the end of one piece and the start of the next.
        last.toArray(this.ends, o);
        next.toArray(this.ends, o + 3);
        last.copy(next);
        o += 6;
      }
    }
    this.lines.geometry.getAttribute('position').needsUpdate = true;
  }

  private face(mesh: Mesh, eye: PerspectiveCamera, size: number): void {
    // Undoes the group's turn in the world and then applies the eye's, so that the square ends up
    // parallel to the picture however the gun is held. The mesh's own quaternion serves as
    // scratch. `eye.quaternion` has to be the camera's turn in the world, as it is when no parent
    // turns it.
    this.group.getWorldQuaternion(mesh.quaternion).invert().multiply(eye.quaternion);
    mesh.scale.setScalar(size);
  }
}
