// oil-pool.ts: the fuel on one pool, in cells of about 12 cm. It spreads, drifts, ages and fades; fire runs from cell to
// cell and burns it away.

import { DataTexture, LinearFilter, Mesh, PlaneGeometry, type ShaderMaterial } from 'three';
import type { Creature } from '../../body/creature/creature';
import { clamp, clamp01, FRACTION } from '../../core/maths';
import { chance, uniform } from '../../core/random';
import type { Game } from '../../game';
import type { Pool } from '../../world/course';
import { Blobs } from './blobs';
import { createFilmMaterial } from './film-look';

/**
 * Simulates a film of fuel on a grid, where a cell holds litres, litres times age, and the
 * strength of its fire. In a frame the blobs surface first and pour into the grid; then the film
 * ages, drifts, spreads, burns, trades fire with its surroundings and is written to the texture.
 * Drift writes the copies `ta` and `tm`, and spread rebuilds `a` and `m` from them, so these two
 * steps belong together and in this order. Pouring borrows `ta` for its weights and so must not
 * come between them. While the film is hidden and nothing has been poured, the grid is left alone.
 */
const TH = 0.0015; // l, the least that is seen and burns
const NOTHING = 1e-6; // l
const AGE_FADE = 25; // s
const AGE_GONE = 10; // s in which it then fades
const MOST_FLAMES = 70; // 1/s

export interface LightPoint {
  x: number;
  y: number;
  z: number;
  score: number; // how bright, as a fire's radius in m
}

/**
 * A side of 5 m gets 42 cells of 11.9 cm. The limits of 8 and 96 change the cell size instead: 20
 * m gives 96 cells of 20.8 cm. The drift relies on there being at least two cells a side.
 */
const cells = (size: number): number => Math.min(96, Math.max(8, Math.ceil(size / 0.12)));

export class OilPool {
  readonly nx: number;
  readonly nz: number;
  readonly hx: number; // m, of a cell
  readonly hz: number;
  readonly a: Float32Array; // l of fuel
  readonly m: Float32Array; // l s, fuel times its age: so the age travels and mixes with it
  readonly b: Float32Array; // 0..1, how it burns
  private readonly ta: Float32Array; // a and m after the drift
  private readonly tm: Float32Array;
  /**
   * Kept as floats beside the bytes of the texture, since a short frame adds less than 1 and a
   * byte would drop it.
   */
  private readonly char: Float32Array; // 0..255
  private readonly caught: Int32Array; // cells that pass their fire on in this frame
  t = FRACTION; // s
  total = FRACTION; // l
  burnTotal = FRACTION;
  lit = false; // `light` holds
  private poured = false; // since the film was last measured
  readonly light: LightPoint = { x: FRACTION, y: FRACTION, z: FRACTION, score: FRACTION };
  readonly blobs = new Blobs();
  readonly texture: DataTexture;
  readonly film: Mesh<PlaneGeometry, ShaderMaterial>;
  private readonly texels: Uint8Array;
  /**
   * Made once, so that update need not create a function in every frame.
   */
  private readonly surface = (x: number, z: number, fuel: number, r: number) => this.add(x, z, fuel, r);

  constructor(
    private readonly game: Game,
    readonly P: Pool,
  ) {
    const { x0, x1, z0, z1, water } = P;
    this.nx = cells(x1 - x0);
    this.nz = cells(z1 - z0);
    this.hx = (x1 - x0) / this.nx;
    this.hz = (z1 - z0) / this.nz;
    const n = this.nx * this.nz;
    const numbers = () => new Float32Array(n);
    this.a = numbers();
    this.m = numbers();
    this.b = numbers();
    this.ta = numbers();
    this.tm = numbers();
    this.char = numbers();
    this.caught = new Int32Array(n);
    const texels = new Uint8Array(4 * n);
    this.texels = texels;
    this.texture = new DataTexture(texels, this.nx, this.nz);
    this.texture.magFilter = this.texture.minFilter = LinearFilter;
    this.texture.needsUpdate = true;
    const plane = new PlaneGeometry(x1 - x0, z1 - z0).rotateX(-Math.PI / 2);
    this.film = new Mesh(plane, createFilmMaterial(P, this.texture));
    // 6 mm above the water, so that the two surfaces do not coincide.
    this.film.position.set((x0 + x1) / 2, water + 0.006, (z0 + z1) / 2);
    this.film.renderOrder = 6;
    this.film.visible = false;
  }

  /** The cell under a point, -1 off the pool. */
  cellAt(x: number, z: number): number {
    const i = Math.floor((x - this.P.x0) / this.hx);
    const k = Math.floor((z - this.P.z0) / this.hz);
    return i < 0 || k < 0 || i >= this.nx || k >= this.nz ? -1 : k * this.nx + i;
  }

  // ---- pouring and lighting

  /** Pours `amount` l, unevenly, within r m. */
  add(x: number, z: number, amount: number, r: number): void {
    // Lets the next update measure the film even if it is still hidden. `m` is left as it is, so
    // fresh fuel has the age 0 and makes the mixture younger: 0.01 l aged 20 s with 0.01 l new is
    // 10 s old.
    this.poured = true;
    const { a, ta, nx } = this;
    const { i0, i1, k0, k1 } = this.near(x, z, r);
    let sum = 0;
    for (let k = k0; k <= k1; k++) {
      for (let i = i0; i <= i1; i++) {
        const dx = this.P.x0 + (i + 0.5) * this.hx - x;
        const dz = this.P.z0 + (k + 0.5) * this.hz - z;
        const q = (dx * dx + dz * dz) / (r * r);
        const weight = q > 1 ? 0 : (1 - q) * uniform(0.4, 1.4);
        ta[k * nx + i] = weight;
        sum += weight;
      }
    }
    // A small circle may miss the centre of every cell. Then all goes into the cell under the
    // point, or nowhere if that is off the pool.
    if (sum === 0) {
      const c = this.cellAt(x, z);
      if (c >= 0) a[c] += amount;
      return;
    }
    for (let k = k0; k <= k1; k++) {
      // Dividing by the sum pours the exact amount: 0.02 l over the weights 0.5 and 1.5 is 0.005
      // and 0.015 l. Near a wall, what would fall outside goes to the cells inside.
      for (let c = k * nx + i0; c <= k * nx + i1; c++) a[c] += (amount * ta[c]) / sum;
    }
  }

  /** True when some fuel within r m caught fire. */
  ignite(x: number, z: number, r: number): boolean {
    const { x0, x1, z0, z1 } = this.P;
    if (x < x0 - r || x > x1 + r || z < z0 - r || z > z1 + r) return false;
    const { i0, i1, k0, k1 } = this.near(x, z, r);
    let lit = false;
    for (let k = k0; k <= k1; k++) {
      // Goes over the whole square around the circle, corners included. Fuel that burns already
      // counts as lit, and a stronger fire is not lowered.
      for (let c = k * this.nx + i0; c <= k * this.nx + i1; c++) {
        if (this.a[c] <= TH) continue;
        this.b[c] = Math.max(this.b[c], 0.5);
        lit = true;
      }
    }
    return lit;
  }

  /**
   * Returns one shared object that the next call overwrites, so take its numbers out at once. Off
   * the pool a first index exceeds its last, and loops over the range do nothing.
   */
  private near(x: number, z: number, r: number): typeof range {
    const { P, hx, hz, nx, nz } = this;
    range.i0 = Math.max(0, Math.floor((x - r - P.x0) / hx));
    range.i1 = Math.min(nx - 1, Math.floor((x + r - P.x0) / hx));
    range.k0 = Math.max(0, Math.floor((z - r - P.z0) / hz));
    range.k1 = Math.min(nz - 1, Math.floor((z + r - P.z0) / hz));
    return range;
  }

  // ---- the frame

  update(dt: number, creatures: readonly Creature[]): void {
    if (dt <= 0) return;
    this.t += dt;
    this.blobs.update(dt, this.P, this.game.world, this.surface);
    if (!this.film.visible && !this.poured) return;
    this.poured = false;
    let total = 0;
    for (let c = 0; c < this.a.length; c++) total += this.a[c];
    // While the film is hidden, such traces stay in the cells and count with the next pouring; a
    // visible film is wiped.
    if (total < TH) {
      if (this.film.visible) this.clearFilm();
      return;
    }
    this.total = total;
    this.film.visible = true;
    if (!this.film.parent) this.game.world.scene.add(this.film);
    // Adding a * dt to m makes the age m / a grow by dt, however much fuel there is.
    for (let c = 0; c < this.a.length; c++) this.m[c] += this.a[c] * dt;
    this.drift(dt);
    this.spread(dt);
    this.burn(dt);
    this.catchFire(dt, creatures);
    this.draw(dt);
  }

  /** A faint current carries the film: each cell takes what lay upstream. */
  private drift(dt: number): void {
    const { nx, nz, hx, hz, a, m, ta, tm, t } = this;
    const { sin, cos } = Math;
    let sum = 0;
    for (let k = 0, c = 0; k < nz; k++) {
      const Z = k * hz;
      for (let i = 0; i < nx; i++, c++) {
        const X = i * hx;
        const u = 0.05 * sin(2.1 * Z + 0.21 * t) + 0.03 * sin(5.3 * Z - 1.7 * X + 0.37 * t);
        const v = 0.05 * cos(1.9 * X - 0.17 * t) + 0.03 * cos(4.7 * X + 2.3 * Z - 0.29 * t);
        // Stops short of the last cell, so that the neighbours n + 1 and n + nx exist: with 8
        // cells the limit is 6.999, which reads cells 6 and 7.
        const fi = clamp(i - (u * dt) / hx, 0, nx - 1.001);
        const fk = clamp(k - (v * dt) / hz, 0, nz - 1.001);
        const i0 = Math.floor(fi);
        const k0 = Math.floor(fk);
        const f = fi - i0;
        const g = fk - k0;
        const n = k0 * nx + i0;
        const w00 = (1 - f) * (1 - g);
        const w10 = f * (1 - g);
        const w01 = (1 - f) * g;
        const w11 = f * g;
        // Four weights that add up to 1: f = 0.25 and g = 0.5 give 0.375, 0.125, 0.375 and 0.125.
        ta[c] = w00 * a[n] + w10 * a[n + 1] + w01 * a[n + nx] + w11 * a[n + nx + 1];
        tm[c] = w00 * m[n] + w10 * m[n + 1] + w01 * m[n + nx] + w11 * m[n + nx + 1];
        sum += ta[c];
      }
    }
    // Else walls would swallow what drifts against them, and give off fuel where the current leaves them.
    const kept = sum > 0 ? this.total / sum : 1;
    for (let c = 0; c < ta.length; c++) {
      ta[c] *= kept;
      // Scaled like the fuel, or the correction would change its age.
      tm[c] *= kept;
    }
  }

  /** From thick to thin, by the drifted copies: so no cell gives away what it has just been given. */
  private spread(dt: number): void {
    const { nx, nz, a, m, ta, tm } = this;
    // With four neighbours taking at most a quarter of D each, a cell gives away no more than 20%
    // of its fuel and cannot fall below zero.
    const D = Math.min(0.2, 5 * dt);
    a.fill(0);
    m.fill(0);
    for (let k = 0, c = 0; k < nz; k++) {
      for (let i = 0; i < nx; i++, c++) {
        // Adds instead of assigning, as neighbours visited earlier may have given to this cell
        // already.
        a[c] += ta[c];
        m[c] += tm[c];
        if (ta[c] < NOTHING) continue;
        if (i > 0) this.flow(c, c - 1, D);
        if (i < nx - 1) this.flow(c, c + 1, D);
        if (k > 0) this.flow(c, c - nx, D);
        if (k < nz - 1) this.flow(c, c + nx, D);
      }
    }
  }

  /**
   * Called from both sides of a pair, but the thinner side returns at once, so the pair is counted
   * once. With D = 0.08, 0.03 l beside 0.01 l passes on 0.0004 l; a tenth of both passes on only
   * 0.000004 l.
   */
  private flow(c: number, n: number, D: number): void {
    const { a, m, ta, tm } = this;
    const more = ta[c] - ta[n];
    if (more <= 0) return;
    const q = 0.25 * D * more * Math.min(1, 25 * (ta[c] + ta[n])); // thin films spread more slowly
    // The fuel that moves takes its share of the age along.
    const aged = (q * tm[c]) / ta[c];
    a[c] -= q;
    a[n] += q;
    m[c] -= aged;
    m[n] += aged;
  }

  private burn(dt: number): void {
    const { nx, nz, a, m, b, caught } = this;
    // After AGE_GONE seconds e^-3, about 5%, is left.
    const fades = Math.exp((-3 * dt) / AGE_GONE);
    let n = 0;
    let B = 0;
    let Bx = 0;
    let Bz = 0;
    let draw = (2 ** 32 * Math.random()) | 0;
    for (let k = 0, c = 0; k < nz; k++) {
      for (let i = 0; i < nx; i++, c++) {
        if (a[c] < NOTHING) {
          a[c] = m[c] = b[c] = 0;
          continue;
        }
        const age = m[c] / a[c];
        if (age > AGE_FADE) {
          a[c] *= fades;
          m[c] *= fades;
        }
        if (b[c] <= 0) continue;
        if (a[c] < TH) {
          // Too thin to burn, the fuel stays and goes on ageing.
          b[c] = 0;
          continue;
        }
        b[c] = Math.min(1, b[c] + 1.5 * dt);
        // The constant part lets a cell burn out, which a mere share of what is left would never
        // do. 0.01 l in full fire loses 0.0013 l/s.
        const burned = Math.min(a[c], (0.09 * b[c] * a[c] + 0.0004) * dt);
        a[c] -= burned;
        m[c] -= burned * age;
        B += b[c];
        Bx += i * b[c];
        Bz += k * b[c];
        // A congruential generator: Math.random would leave 16 bytes behind for each cell.
        draw = (Math.imul(draw, 1664525) + 1013904223) | 0;
        // About five times a second in full fire, whatever the frame rate.
        if ((draw >>> 0) / 2 ** 32 < 5 * b[c] * dt) caught[n++] = c;
      }
    }
    // After the scan, or a cell lit during it could pass the fire on at once and the fire would
    // cross the pool in one frame.
    for (let j = 0; j < n; j++) this.passOn(caught[j]);
    this.burnTotal = 4 * B * this.hx * this.hz;
    this.lit = B > 0;
    if (!this.lit) return;
    const { light, P } = this;
    // The mean place, weighted by fire: cells 2 and 6 with 0.5 and 1 give 4.67, and half a cell
    // more leads to the centre.
    light.x = P.x0 + (Bx / B + 0.5) * this.hx;
    light.y = P.water + 0.5;
    light.z = P.z0 + (Bz / B + 0.5) * this.hz;
    light.score = Math.min(1.5, 0.08 * Math.sqrt(B));
    this.flame(B, dt);
  }

  private passOn(c: number): void {
    const { nx, nz } = this;
    const i = c % nx;
    // Without this check the first cell of a row would light the last one of the row before.
    if (i > 0) this.kindle(c - 1);
    if (i < nx - 1) this.kindle(c + 1);
    if (c >= nx) this.kindle(c - nx);
    if (c < nx * (nz - 1)) this.kindle(c + nx);
  }

  private kindle(c: number): void {
    if (this.a[c] > TH && this.b[c] === 0) this.b[c] = 0.3;
  }

  private flame(B: number, dt: number): void {
    const { b, nx, hx, hz, P } = this;
    const { flames, smoke } = this.game.fire;
    const wanted = Math.min(MOST_FLAMES, 8 + 2 * B) * dt;
    // Cells are drawn at random, and the 200 draws bound the work when few of them burn. A fire of
    // B = 20 wants 48 flames a second, so 0.8 in a frame of 1/60 s.
    for (let draws = 0, made = 0; draws < 200 && made < wanted; draws++) {
      const c = Math.floor(b.length * Math.random());
      if (b[c] < 0.3) continue;
      if (!chance(wanted - made)) break; // a fraction of a flame is met on average
      const x = P.x0 + ((c % nx) + Math.random()) * hx;
      const z = P.z0 + (Math.floor(c / nx) + Math.random()) * hz;
      const aside = uniform(-0.15, 0.15);
      const size = 0.14 + 0.12 * b[c];
      const life = uniform(0.4, 0.8);
      flames.spawn(
        x,
        P.water + 0.03,
        z,
        aside,
        uniform(0.7, 1.3),
        uniform(-0.15, 0.15),
        size,
        0.7,
        life,
        1,
        2.2,
      );
      if (chance(0.25)) smoke.spawn(x, P.water + 0.5, z, 0, 0.9, 0, 0.3, 0.8, uniform(3.5, 5.5), 0.9, 0.3);
      made++;
    }
  }

  // ---- fire between the film and what is near it

  private catchFire(dt: number, creatures: readonly Creature[]): void {
    const { x0, x1, z0, z1, water } = this.P;
    for (const { x, y, z, r, fuel } of this.game.fire.patches) {
      if (Math.abs(y - water) < 0.5 && fuel > 0.5) this.ignite(x, z, r + 0.15);
    }
    for (const c of creatures) {
      const { rag, def } = c;
      const x = rag.x[3 * def.ROOT];
      const z = rag.x[3 * def.ROOT + 2];
      // One point decides whether the body is near enough for all of its points to be tested.
      if (x > x0 - 1 && x < x1 + 1 && z > z0 - 1 && z < z1 + 1) this.touch(c, dt);
    }
  }

  private touch(body: Creature, dt: number): void {
    const { x } = body.rag;
    const { water } = this.P;
    for (let i = 0, o = 0; i < body.def.NP; i++, o += 3) {
      if (Math.abs(x[o + 1] - water) > 0.25) continue;
      const c = this.cellAt(x[o], x[o + 2]);
      if (c < 0) continue;
      // Fire goes either way: a point with fuel lights the film; otherwise a burning cell may
      // light the point, about twice a second, unless it is more than 8 cm under water.
      if (body.fuel[i] > 0 && this.a[c] > TH) this.ignite(x[o], x[o + 2], 0.15);
      else if (this.b[c] > 0.4 && x[o + 1] > water - 0.08 && chance(2 * dt)) body.ignite(i, 0.25);
    }
  }

  // ---- the picture

  private draw(dt: number): void {
    const { a, m, b, char, texels } = this;
    for (let c = 0, o = 0; c < a.length; c++, o += 4) {
      const some = a[c] >= 1e-5;
      // Charring takes about 2 s of fire to be complete and stays with the cell, not with the
      // drifting fuel, until the cell is empty.
      char[c] = some ? Math.min(255, char[c] + (b[c] > 0 ? 120 * dt : 0)) : 0;
      // The limit matters, as a byte array wraps: 256 would be stored as 0.
      texels[o] = Math.min(255, 9000 * a[c]);
      texels[o + 1] = Math.min(255, 255 * b[c]);
      texels[o + 2] = char[c];
      // Full up to an age of 25 s, half at 30 s and nothing from 35 s on.
      texels[o + 3] = some ? 255 * clamp01(1 - (m[c] / a[c] - AGE_FADE) / AGE_GONE) : 0;
    }
    this.texture.needsUpdate = true;
    this.film.material.uniforms.uT.value = this.t;
  }

  /**
   * Takes the rising blobs too. The texture may keep its old picture, since the film is hidden and
   * update redraws it in the same call that shows it again.
   */
  clear(): void {
    for (const cells of [this.a, this.m, this.b]) cells.fill(0);
    this.blobs.clear();
    this.total = this.burnTotal = 0;
    this.lit = this.film.visible = false;
  }

  /** Wipes the film; what still rises stays. */
  clearFilm(): void {
    for (const cells of [this.a, this.m, this.b, this.char, this.texels]) cells.fill(0);
    this.texture.needsUpdate = true;
    this.total = this.burnTotal = 0;
    this.lit = this.film.visible = false;
  }
}

const range = { i0: 0, i1: 0, k0: 0, k1: 0 };
