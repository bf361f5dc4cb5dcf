// passers-by.ts: a few people on the pavements. After a fright they run away from the stop, into the fog.

import { Vector3 } from 'three';
import type { Human } from '../../body/human/human';
import type { Brain } from '../../body/mind/brain';
import { bodyFirst } from '../../body/mind/scripted';
import { either, uniform } from '../../core/random';
import { S } from '../../core/settings';
import { bothArms, lookAt } from '../../factions/goals';
import { groundUnder } from '../../world/floor';
import { ZONE_FULL } from '../../world/street/zones';
import { runSpeed } from './leading';
import { able, isHere } from './occupant';
import type { Scene } from './street-life';

const MOST = 4; // at once
const FOG = 62; // m, |z| where they come from
const GOAL = 63; // m, beyond where they leave
const GONE = { walks: 61, flees: ZONE_FULL + 1.5 }; // m

const STRETCH = 10; // m that they look ahead
const NEAR = 2; // m to the end of that
const ROOM = 0.4; // m round somebody

interface Passer {
  readonly h: Human;
  readonly goal: Vector3;
  readonly next: Vector3; // on the way there
  readonly speed: number; // m/s
  flees: boolean;
  shotT: number | undefined; // s of their own time, when the player last hurt them
}

const LED: ReadonlySet<string> = new Set(['calm', 'flee', 'alert']);

export class PassersBy {
  readonly list: Passer[] = [];
  private nextT = 0; // s until somebody may come
  private hot = false; // there is trouble in the street

  constructor(private readonly scene: Scene) {}

  begin(): void {
    this.list.length = 0;
    for (let i = 0; i < 2; i++) this.add(uniform(-25, 25), either(1, -1));
    this.nextT = uniform(3, 7);
  }

  update(dt: number, hot: boolean): void {
    this.hot = hot;
    for (let i = this.list.length - 1; i >= 0; i--) if (this.isGone(this.list[i])) this.list.splice(i, 1);
    this.nextT -= dt;
    if (this.nextT > 0 || hot || this.scene.ended || this.number() >= MOST) return;
    const way = either(1, -1);
    this.add(-way * FOG, way);
    this.nextT = uniform(4, 11);
  }

  private number(): number {
    let n = 0;
    for (const { h } of this.list) if (able(h)) n++;
    return n;
  }

  /** Notes, too, whom the player has hurt. */
  private isGone(p: Passer): boolean {
    const { h, flees, goal } = p;
    if (!isHere(h)) return true;
    if (h.playerHitT !== p.shotT) {
      p.shotT = h.playerHitT;
      this.scene.firedOn?.add(h);
    }
    const out = h.pelvis.z * Math.sign(goal.z) > (flees ? GONE.flees : GONE.walks);
    if (!out || !able(h) || !LED.has(h.state)) return false;
    h.game.remove(h);
    return true;
  }

  /** On one of the pavements, unless something stands there. */
  private add(z: number, way: 1 | -1): void {
    const { game } = this.scene;
    const x = either(1, -1) * uniform(11.85, 12.75);
    if (game.world.blocked(x, z, ROOM)) return;
    const h = game.spawnPop('map', x, z, way > 0 ? 0 : Math.PI, groundUnder(game.world, x, z));
    const speed = S.body.walkSpeed * uniform(0.85, 1.15);
    const goal = new Vector3(x, 0, way * GOAL);
    const p: Passer = { h, goal, next: new Vector3(x, 0, z), speed, flees: false, shotT: undefined };
    h.script = (b, dt) => {
      b._tickFear(dt); // or each car's horn would add to the fright of the last
      return bodyFirst(b, dt) || this.lead(p, b);
    };
    this.list.push(p);
  }

  // ---- a frame of one of them

  private lead(p: Passer, b: Brain): boolean {
    if (!LED.has(p.h.state)) return false;
    if (!p.flees && this.isFrightened(b)) this.flee(p);
    if (p.flees) this.run(p, b);
    else {
      b._steer(this.ahead(p), p.speed, 1);
      bothArms(p.h, 'swing');
    }
    return true;
  }

  /** A way to the end of the street in one go would leave the pavement at its first tree. */
  private ahead({ h, goal, next }: Passer): Vector3 {
    const way = Math.sign(goal.z);
    const { z } = h.pelvis;
    if ((next.z - z) * way > NEAR) return next;
    next.z = z + way * STRETCH;
    while (next.z * way < GOAL && h.world.blocked(next.x, next.z, ROOM)) next.z += way;
    if (next.z * way > GOAL) next.z = goal.z;
    return next;
  }

  private isFrightened({ fear, knowsThreat }: Brain): boolean {
    return fear > 0.35 || (knowsThreat && fear > 0.15) || this.hot;
  }

  /** Away from the patrol car, for good. */
  private flee(p: Passer): void {
    p.flees = true;
    const way = p.h.pelvis.z >= this.scene.police.pos.z ? 1 : -1;
    p.goal.z = way * (GOAL + 0.5);
  }

  private run(p: Passer, b: Brain): void {
    const { h } = p;
    const { loco } = h;
    if (h.state !== 'flee') h.setState('flee');
    loco.panic = 0.6;
    b._steer(this.ahead(p), runSpeed(h), 1);
    if (h.time % 2.6 < 0.4) lookAt(h, back.set(loco.root.x, 1.5, this.scene.police.pos.z));
  }
}

const back = new Vector3();
