// flies.ts: blowflies find whoever has been dead for a while.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { chestOf, rootOf } from '../../body/creature/points';
import { FRACTION } from '../../core/maths';
import { S } from '../../core/settings';
import type { Game } from '../../game';
import { drawsFlies } from './corpse';
import { poseFly } from './flight';
import { FlyMesh } from './model';
import { arrives, isFar, leave, newSwarm, type Swarm, stepSwarm } from './swarm';

const MAX = 320; // flies in the world
const REVIEW = 0.5; // s between two looks at who lies dead
const HEARD = 2; // swarms
const BUZZ_EVERY = 0.05; // s: sounds glide to where they are told to be, and corpses lie still
const SLOWEST = 1 / 60; // s that a frame counts for at least: in slow motion the player walks on at their own pace

const at = new Vector3();
const ahead = new Vector3();
const up = new Vector3();

export class Flies {
  readonly mesh = new FlyMesh(MAX);
  readonly swarms: Swarm[] = []; // oldest first
  total = 0; // flies
  private review = FRACTION; // s until the next
  private quiet = FRACTION; // s until their sounds are looked after again

  constructor(private readonly game: Game) {
    game.world.scene.add(this.mesh);
  }

  /** While world time stands still they hang where they are. */
  update(dt: number, creatures: readonly Creature[], eye: Vector3): void {
    if (!S.fx.flies) {
      if (this.swarms.length > 0) this.clear();
      return;
    }
    this.review -= dt;
    if (this.review <= 0) {
      this.review = REVIEW;
      this.reviewBodies(creatures);
    }
    if (dt > 0) {
      this.step(dt, creatures, eye);
      this.quiet -= Math.max(dt, SLOWEST);
      if (this.quiet <= 0) {
        this.quiet = BUZZ_EVERY;
        this.buzz();
      }
    }
    this.draw();
  }

  clear(): void {
    for (const swarm of this.swarms) this.game.audio.flies(swarm, null, 0);
    this.swarms.length = 0;
    this.total = 0;
    this.mesh.count = 0;
  }

  private reviewBodies(creatures: readonly Creature[]): void {
    const { swarms, game } = this;
    for (const c of creatures) {
      if (drawsFlies(c) && !swarms.some((swarm) => swarm.c === c)) swarms.push(newSwarm(c, game.simTime));
    }
    for (let i = swarms.length - 1; i >= 0; i--) {
      const swarm = swarms[i];
      if (!swarm.gone && !(drawsFlies(swarm.c) && creatures.includes(swarm.c))) leave(swarm);
      if (!swarm.gone || (swarm.flies.length > 0 && !isFar(swarm))) continue;
      this.total -= swarm.flies.length; // nobody sees them fly away
      game.audio.flies(swarm, null, 0);
      swarms.splice(i, 1);
    }
  }

  private step(dt: number, creatures: readonly Creature[], eye: Vector3): void {
    for (const swarm of this.swarms) {
      swarm.away = rootOf(swarm.c, at).distanceTo(eye);
      if (this.total < MAX && arrives(swarm, this.game.simTime)) this.total++;
      if (!isFar(swarm)) this.total -= stepSwarm(swarm, dt, eye, creatures);
    }
  }

  private buzz(): void {
    const { swarms } = this;
    for (let i = 0; i < swarms.length; i++) {
      const swarm = swarms[i];
      const { c, flies, gone } = swarm;
      if (!gone && flies.length > 0 && this.isHeard(swarm)) {
        chestOf(c, at).y += 0.15;
        this.game.audio.flies(swarm, at, loudness(swarm));
      } else if (gone || flies.length > 0) this.game.audio.flies(swarm, null, 0);
    }
  }

  /** One of the nearest with flies. */
  private isHeard(swarm: Swarm): boolean {
    const { swarms } = this;
    let nearer = 0;
    for (let i = 0; i < swarms.length; i++) {
      const other = swarms[i];
      if (!other.gone && other.flies.length > 0 && other.away < swarm.away) nearer++;
    }
    return nearer < HEARD;
  }

  private draw(): void {
    const { mesh, swarms } = this;
    mesh.count = 0;
    for (let n = 0; n < swarms.length; n++) {
      const { c, flies } = swarms[n];
      if (isFar(swarms[n])) continue;
      for (let i = 0; i < flies.length; i++) {
        poseFly(flies[i], c, ahead, up);
        mesh.put(flies[i].p, ahead, up);
      }
    }
    mesh.upload();
  }
}

/** Most of it comes from those in the air. */
function loudness({ flies }: Swarm): number {
  let k = 0;
  for (let i = 0; i < flies.length; i++) k += flies[i].mode === 'land' ? 0.2 : 1.2;
  return Math.min(1, k / 8);
}
