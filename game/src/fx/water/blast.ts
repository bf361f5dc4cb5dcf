// blast.ts: an explosion in the water or close above it: a dome that swells, a column that shoots up and falls back, spray,
// mist, foam and big waves. Only looks: what it does to bodies is the explosion's own business.

import { Mesh, MeshStandardMaterial, PlaneGeometry, type ShaderMaterial, SphereGeometry } from 'three';
import { G } from '../../core/gravity';
import { uniform } from '../../core/random';
import { Sprites } from '../sprites';
import { createColumn, createFoamMaterial } from './blast-look';
import type { Water } from './water';

const { cbrt, cos, exp, max, min, PI, random, round, sin, sqrt } = Math;
/**
 * Any negative time counts as idle, since the move methods test for less than zero.
 */
const IDLE = -1;
const MIST = 260;

interface Later {
  left: number; // s
  run(): void;
}

/**
 * A blast throws its drops, first mist and first waves at once, then starts the clocks of dome,
 * column and foam and queues what follows later. Nothing of that goes on unless update is called
 * each frame.
 */
export class WaterBlasts {
  readonly mist: Sprites;
  private readonly later: Later[] = [];

  // One of each: a new blast takes them over. The times are s since it began, or IDLE.
  domeT = IDLE;
  private domeR = 0.1; // m
  private domeX = 0.1;
  private domeZ = 0.1;
  colT = IDLE;
  colH = 0.1; // m
  private colR = 0.1;
  private colX = 0.1;
  private colZ = 0.1;
  private colRise = 0.1; // s
  foamT = IDLE;
  private foamR = 0.1; // m
  private foamX = 0.1;
  private foamZ = 0.1;

  /**
   * The upper half of a unit sphere, so its scale gives radius and height in metres.
   */
  readonly dome = new Mesh(
    new SphereGeometry(1, 20, 10, 0, 2 * PI, 0, PI / 2),
    new MeshStandardMaterial({ color: 0xeef6f7, roughness: 0.25, transparent: true, depthWrite: false }),
  );
  readonly column = createColumn();
  readonly foam = new Mesh<PlaneGeometry, ShaderMaterial>(
    new PlaneGeometry(2, 2).rotateX(-PI / 2),
    createFoamMaterial(),
  );

  constructor(private readonly water: Water) {
    const { scene, pool } = water.world;
    this.mist = new Sprites(scene, MIST, 'mist', { floor: pool.water });
    // Mist has order 5, so it is drawn before dome and foam, and the column comes last.
    this.dome.renderOrder = this.foam.renderOrder = 6;
    this.column.renderOrder = 7;
    // The shader bulges and flares the column beyond the bounds of its geometry, so culling could
    // drop it while part of it is in view.
    this.column.frustumCulled = false;
  }

  /** `tnt`: kg. */
  blast(x: number, y: number, z: number, tnt: number): void {
    // Lengths grow with the cube root of the charge: 1 kg gives 1, 8 kg give 2. The lower limit
    // keeps size above zero, as it is a divisor further on.
    const size = cbrt(max(0.02, tnt));
    const deep = this.water.y - y;
    if (deep > 0) this.under(x, y, z, size, deep);
    else this.over(x, z, size, -deep);
  }

  update(dt: number): void {
    // Mist goes first, so puffs spawned further down in this call begin to move, and to show, with
    // the next one.
    this.mist.update(dt);
    this.moveDome(dt);
    // Backwards, so that taking one out does not make the loop skip another.
    for (let i = this.later.length - 1; i >= 0; i--) {
      const event = this.later[i];
      event.left -= dt;
      if (event.left > 0) continue;
      this.later.splice(i, 1);
      event.run();
    }
    this.moveColumn(dt);
    this.moveFoam(dt);
  }

  /**
   * The queue has to go too, or a second pulse or a surge would still break out after clearing.
   * Drops and waves already handed to the water are not touched.
   */
  clear(): void {
    this.later.length = 0;
    this.mist.clear();
    this.domeT = this.colT = this.foamT = IDLE;
    this.dome.visible = this.column.visible = this.foam.visible = false;
  }

  // ---- under water

  private under(x: number, y: number, z: number, size: number, deep: number): void {
    const { water } = this;
    // At size 1 and a depth of 1 m this is 18 * exp(-0.67) = 9.2 m; at 3 m it is 2.4 m. Close to
    // the surface the limit of 12 m takes over.
    const H = min(12, 18 * size * exp(-deep / (1.5 * size))); // m, how high the column rises
    // The speed with which something thrown straight up reaches H without drag. Even a blast too
    // deep for a column throws drops for 0.3 m.
    const U = sqrt(2 * G * max(0.3, H)); // m/s
    const R = 0.25 + 0.35 * size + 0.25 * deep; // m
    for (let n = round(380 * size * min(1, H / 2 + 0.3)); n > 0; n--) {
      const a = uniform(0, 2 * PI);
      // The root spreads the drops evenly over the disc; without it they would crowd in the
      // middle.
      const r = R * sqrt(random());
      const out = (0.4 + (1.2 * r) / R) * uniform(0.6, 1.2);
      const up = U * uniform(0.35, 1.05);
      this.drop(x, z, r, a, out, up, 0.012 + 0.04 * random() * min(1.5, size));
    }
    // A second, finer spray that starts from the rim and flies outwards at 29 to 60 degrees.
    for (let n = round(260 * size); n > 0; n--) {
      const e = uniform(0.5, 1.05);
      const s = U * uniform(0.3, 0.8);
      this.drop(x, z, R, uniform(0, 2 * PI), s * cos(e), s * sin(e), uniform(0.005, 0.017));
    }
    for (let n = round(40 * size + 3 * H); n > 0; n--) {
      const a = uniform(0, 2 * PI);
      // A function, so that x and z get different random speeds and the puffs do not all fly
      // straight outwards.
      const out = () => 1.2 * uniform(0.5, 1.5);
      this.mist.spawn(
        x + 0.8 * R * cos(a),
        water.y + 0.1,
        z + 0.8 * R * sin(a),
        cos(a) * out(),
        U * uniform(0.2, 0.95),
        sin(a) * out(),
        0.4 + 0.5 * size,
        0.9 + 0.6 * size,
        uniform(1.6, 3.4),
        uniform(0.8, 1.2),
        -3.5,
      );
    }

    const swell = 0.6 + 1.1 * size + 0.2 * deep;
    this.domeT = 0;
    this.domeR = min(3, swell);
    this.domeX = x;
    this.domeZ = z;
    const strength = 2.6 + 2.4 * size * exp(-deep / (3 * size));
    water.wave(x, z, strength);
    water.wave(x, z, 0.7 * strength, 0.35);
    water.wave(x, z, 0.5 * strength, 0.8);
    water.bubbles(x, min(water.y - 0.05, y + 0.3), z, round(60 + 80 * size), 0.02 + 0.03 * size);
    // A column this low is not worth showing. One left from an earlier blast then falls back
    // undisturbed.
    if (H > 0.6) {
      this.colT = 0;
      this.colH = H;
      this.colR = 1.15 * R;
      this.colX = x;
      this.colZ = z;
      this.colRise = min(1.1, (0.75 * U) / G);
    }
    this.foamT = 0;
    this.foamR = 2 * R + 0.8 * size;
    this.foamX = x;
    this.foamZ = z;

    // The gas shrinks and swells once more.
    this.after(min(0.5, 0.18 + 0.12 * size + 0.04 * deep), () => {
      this.domeT = 0;
      this.domeR = min(2.4, 0.6 * swell);
      water.bubbles(x, min(water.y - 0.05, y + 0.2), z, round(40 + 60 * size), 0.03 + 0.03 * size);
      water.splash(x, z, round(60 * size), 2.5 + 2 * size, R);
      water.wave(x, z, 0.55 * strength);
    });
    // A free flight up and down takes 2 * U / G, so the surge starts while the column is still
    // coming down. Without a column it follows after 0.4 s.
    this.after(H > 0.6 ? min(2.2, (1.4 * U) / G) : 0.4, () => {
      this.surge(x, z, R, size, round(18 + 16 * size + 2 * H));
      water.wave(x, z, 0.6 * strength);
    });
  }

  /** Mist rolls outward where the column falls back. */
  private surge(x: number, z: number, R: number, size: number, n: number): void {
    for (let k = 0; k < n; k++) {
      // Even steps around the circle with a little disorder, so no gap opens in the ring.
      const a = (2 * PI * k) / n + 0.3 * random();
      const s = 1.6 + 1.6 * size + random();
      this.mist.spawn(
        x + R * cos(a),
        this.water.y + 0.15,
        z + R * sin(a),
        s * cos(a),
        uniform(0.25, 0.65),
        s * sin(a),
        0.35 + 0.3 * size,
        1.1 + 0.8 * size,
        uniform(2.2, 3.7),
        0.7,
        -0.4,
      );
    }
  }

  // ---- above it. `high`: m

  private over(x: number, z: number, size: number, high: number): void {
    const { water } = this;
    // 1 at the surface, 0 at a height of 1.6 * size: with size 1, a blast 0.8 m up has half the
    // effect. Higher ones leave the water alone.
    const near = 1 - high / (1.6 * size);
    if (near < 0) return;
    const R = 0.4 + 0.6 * size;
    for (let n = round(320 * size * near); n > 0; n--) {
      // Flatter than the spray from below, 14 to 49 degrees, as the water is pushed aside rather
      // than lifted.
      const e = uniform(0.25, 0.85);
      const s = (3 + 9 * size * near) * uniform(0.4, 1);
      this.drop(x, z, R * random(), uniform(0, 2 * PI), s * cos(e), s * sin(e), uniform(0.006, 0.031));
    }
    for (let n = round(24 * size * near); n > 0; n--) {
      const a = uniform(0, 2 * PI);
      const out = () => 3 * uniform(0.5, 1.5);
      this.mist.spawn(
        x + R * cos(a),
        water.y + 0.15,
        z + R * sin(a),
        cos(a) * out(),
        uniform(0.75, 2.25),
        sin(a) * out(),
        0.4,
        1,
        uniform(1.2, 2.2),
        0.7,
        -2,
      );
    }
    const strength = 1.8 + 2.6 * size * near;
    water.wave(x, z, strength);
    water.wave(x, z, 0.6 * strength, 0.4);
  }

  // ---- its parts

  /** From the surface, r m from the centre in the direction a. */
  private drop(x: number, z: number, r: number, a: number, out: number, up: number, size: number): void {
    const c = cos(a);
    const s = sin(a);
    this.water.drops.add(x + r * c, this.water.y + 0.02, z + r * s, out * c, up, out * s, size);
  }

  private after(left: number, run: () => void): void {
    this.later.push({ left, run });
  }

  /**
   * The mesh joins the scene when it is first seen and then stays there, switched by visible
   * alone.
   */
  private put(mesh: Mesh, x: number, y: number, z: number, r: number, high: number, seen: boolean): void {
    mesh.visible = seen;
    mesh.position.set(x, y, z);
    mesh.scale.set(r, high, r);
    if (seen && !mesh.parent) this.water.world.scene.add(mesh);
  }

  /**
   * Swells for 0.15 s, then sinks for 0.6 s while it widens by up to 40 %. The height reaches zero
   * before the clock runs out, so the dome is hidden from about 0.61 s on.
   */
  private moveDome(dt: number): void {
    if (this.domeT < 0) return;
    this.domeT += dt;
    const t = this.domeT;
    const grow = min(1, t / 0.15);
    const fall = max(0, (t - 0.15) / 0.6);
    const r = this.domeR * (0.3 + 0.7 * grow) * (1 + 0.4 * fall);
    const high = 0.9 * this.domeR * grow * max(0, 1 - 1.3 * fall);
    const { dome, water, domeX, domeZ } = this;
    dome.material.opacity = 0.85 * (1 - fall);
    this.put(dome, domeX, water.y - 0.02, domeZ, r, max(0.01, high), fall < 1 && high > 0.01);
    if (fall >= 1) this.domeT = IDLE;
  }

  private moveColumn(dt: number): void {
    if (this.colT < 0) return;
    const { column, water, colX, colZ, colRise } = this;
    this.colT += dt;
    const t = this.colT;
    const up = min(1, t / colRise);
    // With a colRise of 1 s the column is up at 1 s, begins to fall at 1.1 s and is gone at 2.7 s.
    // The square below lets it sink slowly at first, then ever faster.
    const fall = max(0, (t - 1.1 * colRise) / (1.6 * colRise));
    const high = this.colH * (1 - (1 - up) ** 2.2) * (1 - fall * fall);
    const r = this.colR * (1 + 0.15 * up + 0.8 * fall);
    column.uniforms.uAge.value = t;
    column.uniforms.uFade.value = max(0, 1 - fall) * min(1, 12 * t);
    this.put(column, colX, water.y - 0.05, colZ, r, max(0.05, high), high > 0.05 && fall < 1);
    // About 30 puffs a second whatever the frame rate, as long as a frame is shorter than 1/30 s;
    // at 60 frames a second the chance is one half. Longer frames give one puff at most.
    if (fall > 0 && fall < 0.8 && random() < 30 * dt) {
      const a = uniform(0, 2 * PI);
      const x = cos(a);
      const z = sin(a);
      const y = water.y + high * random();
      this.mist.spawn(
        colX + 0.6 * r * x,
        y,
        colZ + 0.6 * r * z,
        1.5 * x,
        -1,
        1.5 * z,
        0.4,
        0.9,
        1.4,
        0.6,
        -3,
      );
    }
    if (fall >= 1) this.colT = IDLE;
  }

  /**
   * Spreads quickly for 2 s to 1.08 of foamR, then creeps on to 1.48 at 12 s, when it has faded
   * out.
   */
  private moveFoam(dt: number): void {
    if (this.foamT < 0) return;
    const { foam, water, foamX, foamZ } = this;
    this.foamT += dt;
    const t = this.foamT;
    const r = this.foamR * (0.4 + 0.6 * min(1, t / 2) + 0.04 * t);
    foam.material.uniforms.uAge.value = t;
    foam.material.uniforms.uFade.value = 0.85 * min(1, 3 * t) * max(0, 1 - t / 12);
    this.put(foam, foamX, water.y + 0.006, foamZ, r, 1, t < 12);
    if (t >= 12) this.foamT = IDLE;
  }
}
