// fire-fx.ts: the one fire of the game. Burning drops fly until they land, patches burn where they did, and people who
// catch fire pass it on. All flames and all smoke go into two pools, into which others throw theirs too.

import type { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { FRACTION } from '../../core/maths';
import type { Game } from '../../game';
import type { World } from '../../world/world';
import { Sprites } from '../sprites';
import { measureBodies } from './body-boxes';
import { flameBodies, spreadFire } from './burning-bodies';
import { stepPatches } from './burning-down';
import { launchDrop, MAXD, stepDrops } from './drops';
import { extinguish } from './extinguishing';
import { fireball } from './fireball';
import { createLights, type FireLight, placeLights } from './lights';
import { addPatch, type FirePatch, type PatchOptions } from './patches';
import { sparks } from './sparks';

const SPREAD_DT = 0.2; // s from one pass of body to body to the next

export class FireFX {
  readonly world: World;
  readonly flames: Sprites;
  readonly smoke: Sprites;
  readonly patches: FirePatch[] = []; // oldest first
  readonly lights: readonly FireLight[];

  // Drops in the air: the first `dn` slots
  dn = 0;
  readonly dp = new Float32Array(3 * MAXD); // m
  readonly dv = new Float32Array(3 * MAXD); // m/s
  readonly dl = new Float32Array(MAXD); // s, age
  readonly dFuel = new Float32Array(MAXD);

  _acc = FRACTION; // flames that the patches still owe
  _spreadT = FRACTION; // s until the next pass
  _stepping = false; // the patches are being walked

  constructor(readonly game: Game) {
    this.world = game.world;
    const { scene } = game.world;
    this.flames = new Sprites(scene, 1600, 'flame');
    this.smoke = new Sprites(scene, 700, 'smoke');
    this.lights = createLights(scene);
  }

  /** With simDt = 0 everything hangs where it is, and is drawn all the same. */
  update(simDt: number, creatures: readonly Creature[]): void {
    if (simDt > 0) {
      if (this.dn > 0 || this.patches.length > 0 || anyoneBurns(creatures)) measureBodies(creatures);
      stepDrops(this, simDt, creatures);
      stepPatches(this, simDt, creatures);
      flameBodies(this, simDt, creatures);
      this._spreadT -= simDt;
      if (this._spreadT <= 0) {
        this._spreadT = SPREAD_DT;
        spreadFire(this, SPREAD_DT, creatures);
      }
    }
    this.flames.update(simDt);
    this.smoke.update(simDt);
    if (simDt > 0) placeLights(this, simDt, creatures);
  }

  /** Who burns goes on burning: that fuel is the body's own. */
  clear(): void {
    this.flames.clear();
    this.smoke.clear();
    this.dn = 0;
    this.patches.length = 0;
    for (const light of this.lights) light.putOut();
  }

  /** Throws one burning drop from a point in the open, m and m/s. The flamethrower's carry 0.35 of fuel. */
  fuelDrop(x: number, y: number, z: number, vx: number, vy: number, vz: number, fuel: number): void {
    launchDrop(this, x, y, z, vx, vy, vz, fuel);
  }

  /** Pours burning fuel onto a surface with that normal. About 1 burns in a second. Returns the patch that took it. */
  addPatch(
    x: number,
    y: number,
    z: number,
    nx: number,
    ny: number,
    nz: number,
    fuel: number,
    options: PatchOptions = {},
  ): FirePatch {
    return addPatch(this, x, y, z, nx, ny, nz, fuel, options);
  }

  /** The ball of fire of an explosion, r in m. */
  fireball(p: Vector3, r: number): void {
    fireball(this, p, r);
  }

  /** Off steel at p, whose face looks along n, struck along d. */
  sparks(p: Readonly<Vector3>, n: Readonly<Vector3>, d: Readonly<Vector3>, count: number): void {
    sparks(this, p, n, d, count);
  }

  /** Lets k of powder work on whatever burns within r m. */
  extinguish(p: Vector3, r: number, k: number): void {
    extinguish(this, p, r, k);
  }
}

function anyoneBurns(creatures: readonly Creature[]): boolean {
  for (let i = 0; i < creatures.length; i++) if (creatures[i].burning > 0) return true;
  return false;
}
