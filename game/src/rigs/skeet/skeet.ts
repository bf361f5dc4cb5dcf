// skeet.ts: a launcher that throws people over the east outer wall as clay targets, and counts whom the player hit.

import { Vector3 } from 'three';
import type { Human } from '../../body/human/human';
import { throwBody } from '../../body/ragdoll/throw';
import { G } from '../../core/gravity';
import { flat } from '../../core/maths';
import { uniform } from '../../core/random';
import { S } from '../../core/settings';
import { t } from '../../core/text';
import type { Game } from '../../game';
import type { MachinePort } from '../../ports';
import type { Course, FloorPoint } from '../../world/course';
import { Scoreboard } from './scoreboard';
import { MUZZLE, Turret } from './turret';

type Place = NonNullable<Course['skeet']>;

interface Target {
  h: Human;
  t0: number; // s of world time, when it was launched
  hit: boolean; // counted
  lh: number; // its `lastHitT` at the launch
}

const MAX_LIVE = 6;
const FIRST_ID = 900000; // never one of the game's own numbers, from which people's looks are drawn
const FIRST = 0.8; // s after it was switched on
const AIMS_AGAIN = 0.05; // s
const ASIDE = 7; // m beyond the turret's side to which it shoots at most
const SPREAD = 0.06; // rad
const TUMBLE = 1.5; // 1/s
const CLEARS = 7.5; // m: as high as a body still is over the wall, whose top is at 6 m
const RISES = [11.5, 13.5] as const; // m/s upwards
const FLIES = [7.5, 12] as const; // m/s ahead, unless the wall asks for more
const BEYOND = 0.6; // m behind the wall's line,
const FALLEN = 1.3; // m over the ground: nobody there has touched it yet, which would count as a hit
const GONE = -25; // m
const LONGEST = 15; // s

const v = new Vector3();

export class Skeet implements MachinePort {
  on = false;
  hits = 0;
  shots = 0;
  readonly live: Target[] = [];
  timer = 0.6; // s of world time until the next try
  _id = FIRST_ID;
  readonly dir: FloorPoint = { x: 1, z: 0 };
  private readonly turret: Turret;
  private readonly board: Scoreboard;

  constructor(
    private readonly game: Game,
    private readonly place: Place,
  ) {
    const { scene } = game.world;
    const surroundings = game.blood?.surf.envRT?.texture ?? null;
    this.turret = new Turret(place.turret, surroundings);
    this.board = new Scoreboard(place.board, surroundings);
    scene.add(this.turret.group, this.board.group);
    this._pickAim();
    this.turret.yawNow = this.turret.yawT;
    this._draw();
    game.interact.addButton(
      place.button,
      () => t(this.on ? 'int.skeet.stop' : 'int.skeet.start'),
      () => this.toggle(),
    );
  }

  toggle(): void {
    this.on = !this.on;
    if (this.on) {
      this.hits = this.shots = 0;
      this.timer = FIRST;
    }
    this.game.audio.click();
  }

  step(h: number): void {
    if (!this.on) return;
    this.timer -= h;
    if (this.timer > 0) return;
    if (!this.turret.isAimed()) {
      this.timer = AIMS_AGAIN;
      return;
    }
    this.timer = uniform(1.6, 3.2);
    if (this.live.length < MAX_LIVE) this._launch();
    this._pickAim();
  }

  /** On real time. */
  update(dt: number): void {
    this.turret.update(dt);
    for (let i = this.live.length - 1; i >= 0; i--) if (!this.flies(this.live[i])) this.live.splice(i, 1);
    this._draw();
  }

  /** Counts a target once, and takes it away when it is down. */
  private flies(target: Target): boolean {
    const { game } = this;
    const { h } = target;
    if (!game.creatures.includes(h)) return false;
    if (!target.hit && h.lastHitT !== target.lh) {
      target.hit = true;
      this.hits++;
    }
    const [x, y, z] = h.rag.x;
    const outside = Math.max(Math.abs(x), Math.abs(z)) > game.world.half + BEYOND;
    if (y > GONE && !(outside && y < FALLEN) && game.simTime - target.t0 <= LONGEST) return true;
    game.remove(h);
    return false;
  }

  /** Somewhere along the east wall, from straight down the range to beyond the turret's side. */
  _pickAim(): void {
    const { x, z, aim } = this.place.turret;
    const side = z > aim.z ? 1 : -1;
    const toX = this.game.world.half - x;
    const toZ = aim.z + side * uniform(0, Math.abs(z - aim.z) + ASIDE) - z;
    const d = flat(toX, toZ);
    this.dir.x = toX / d;
    this.dir.z = toZ / d;
    this.turret.yawT = Math.atan2(-this.dir.z, this.dir.x);
  }

  _launch(): void {
    const { game, dir, place } = this;
    const x = place.turret.x + MUZZLE.ahead * dir.x;
    const z = place.turret.z + MUZZLE.ahead * dir.z;
    const h = game.spawnAs(this._id++, x, z, uniform(0, 2 * Math.PI), MUZZLE.y - 0.9);
    h.setState('fallen');
    throwBody(h.rag, this.velocity(x), { x: uniform(-TUMBLE, TUMBLE), z: 0 }, MUZZLE.y);
    this.live.push({ h, t0: game.simTime, hit: false, lh: h.lastHitT });
    this.shots++;
    this.turret.recoil = 1;
    game.audio.sfx('exit', { pos: v.set(x, MUZZLE.y, z), gain: 0.5, rate: 0.5, ref: 3 });
  }

  /** Fast enough to be over the wall before it has come down to its height. */
  private velocity(fromX: number): Vector3 {
    const yaw = uniform(-SPREAD, SPREAD);
    const x = this.dir.x * Math.cos(yaw) + this.dir.z * Math.sin(yaw);
    const z = this.dir.z * Math.cos(yaw) - this.dir.x * Math.sin(yaw);
    const up = uniform(...RISES);
    const needed = (this.game.world.half + 0.5 - fromX) / Math.max(0.2, x) / flight(up);
    const ahead = Math.max(1.05 * needed, uniform(...FLIES));
    return v.set(ahead * x, up, ahead * z);
  }

  _draw(): void {
    this.board.show(this.hits, this.shots, this.on);
  }
}

/** m that somebody thrown up so fast flies for each m/s ahead, until they have come down to CLEARS. */
function flight(up: number): number {
  const h = 1 / S.sim.physicsHz;
  let way = 0;
  let left = 1; // share of the speed: the air takes some, and without it one in a hundred grazed the wall
  for (let y = MUZZLE.y, vy = up; vy > 0 || y > CLEARS; y += vy * h) {
    left *= S.body.damping;
    vy = vy * S.body.damping - G * h;
    way += left * h;
  }
  return way;
}
