// knife.ts: a blade in the player's hand that slashes and stabs. The axe that chops is one, too, and so are the blades of
// mod packs. Its moves run on real time.

import type { PerspectiveCamera, Vector3 } from 'three';
import type { Input } from '../../core/input';
import { FRACTION } from '../../core/maths';
import type { Game } from '../../game';
import type { MeleeMove } from './melee';
import { cut, type Segment, sweep } from './slash';
import { stab } from './stab';
import { strike } from './strike';
import { wash } from './washing';

const REACH = 1.15; // m from the eye

export interface SlashSpec {
  hit0: number; // s, when the edge begins to cut
  hit1: number; // and ends
  total: number; // s
  depthCm: number; // of soft tissue
  rays: number;
  arc: number; // rad, half of the sweep
  maxHalf?: number; // m, half a cut's length at most; 0.09
}

export interface StabSpec {
  hit: number; // s
  total: number;
  depthCm: number;
}

type Move = 'slash' | 'stab' | 'blunt' | 'poke';

export interface KnifeOpts {
  reach?: number; // m
  slash?: SlashSpec;
  stab?: StabSpec;
  boneCost?: number; // cm of its depth that a bone takes
  moves?: Partial<Record<0 | 2, Move>>; // by mouse button
  blunt?: MeleeMove;
  poke?: MeleeMove;
  swingSnd?: string | (() => void);
  /** True when it has played the sound of the hit. */
  hitSnd?: HitSound | null;
  chopE?: number; // J that each cut adds to the limb's damage
  bloodK?: number; // x blood on the blade
  doorChop?: boolean; // it cuts into wood instead of scraping it
}

export type HitSound = (game: Game, at: Vector3, stab: boolean, bone: boolean) => boolean;

const SLASH: SlashSpec = { hit0: 0.09, hit1: 0.2, total: 0.46, depthCm: 2.5, rays: 13, arc: 0.95 };
const STAB: StabSpec = { hit: 0.17, total: 0.58, depthCm: 13 };
export const STOPPED = 999; // cm: the first bone stops it

/** The throwing axe, while it chops. */
export const AXE: KnifeOpts = {
  reach: 1.1,
  slash: { hit0: 0.14, hit1: 0.25, total: 0.62, depthCm: 6, rays: 11, arc: 0.75, maxHalf: 0.055 },
  boneCost: 10,
  moves: { 0: 'slash' },
  swingSnd: 'heavy',
  hitSnd: ({ audio }, at) => audio.stab(at, { hard: true }) !== null,
  chopE: 600,
  bloodK: 0.3,
  doorChop: true,
};

export class Knife {
  readonly reach: number;
  readonly SL: SlashSpec;
  readonly ST: StabSpec;
  readonly boneCost: number;
  readonly moves: Partial<Record<0 | 2, Move>>;
  readonly blunt: MeleeMove | null;
  readonly poke: MeleeMove | null;
  readonly hitSnd: HitSound | null;
  readonly chopE: number;
  readonly bloodK: number;
  readonly doorChop: boolean;
  private readonly swingSnd: string | (() => void);

  t = -1; // s since the move began, -1 while it rests
  kind: Move | '' = '';
  side = 1; // 1 forehand, -1 backhand
  blood = FRACTION; // 0..1, on the blade
  bloodAge = FRACTION; // s since it was fresh
  _done = false; // the move has struck
  _doorDone = false; // this slash has met a door,
  _scraped = false; // or scraped a wall
  _washOut = FRACTION; // blood on its way into the water
  readonly _sweep: Segment[] = [];

  constructor(
    readonly game: Game,
    opts: KnifeOpts = {},
  ) {
    this.reach = opts.reach ?? REACH;
    this.SL = opts.slash ?? SLASH;
    this.ST = opts.stab ?? STAB;
    this.boneCost = opts.boneCost ?? STOPPED;
    this.moves = opts.moves ?? { 0: 'slash', 2: 'stab' };
    this.blunt = opts.blunt ?? null;
    this.poke = opts.poke ?? null;
    this.swingSnd = opts.swingSnd ?? 'blade';
    this.hitSnd = opts.hitSnd ?? null;
    this.chopE = opts.chopE ?? 0;
    this.bloodK = opts.bloodK ?? 1;
    this.doorChop = opts.doorChop ?? false;
  }

  get busy(): boolean {
    return this.t >= 0;
  }

  /** Once a frame. A move that has begun goes on when the blade is put away. */
  update(dt: number, input: Input, camera: PerspectiveCamera, active: boolean): void {
    if (this.blood > 0) this.bloodAge += dt;
    if (active && this.blood > 0) wash(this, camera, dt);
    if (this.busy) this.moveOn(dt, camera);
    if (!active || this.busy) return;
    for (const button of [0, 2] as const) {
      const move = this.moves[button];
      if (!move || !input.mouseJustPressed(button)) continue;
      this.start(move);
      return;
    }
  }

  private start(kind: Move): void {
    this.kind = kind;
    this.t = 0;
    this._done = false;
    if (kind === 'slash') {
      this._sweep.length = 0;
      this._doorDone = this._scraped = false;
    }
    if (kind === 'slash' || kind === 'blunt') this.side = -this.side;
    if (typeof this.swingSnd === 'function') this.swingSnd();
    else this.game.audio.swing(this.swingSnd);
  }

  private moveOn(dt: number, camera: PerspectiveCamera): void {
    const before = this.t;
    this.t += dt;
    if (this.kind === 'slash') {
      const { hit0, hit1 } = this.SL;
      if (this.t > hit0 && before < hit1) sweep(this, camera, Math.max(before, hit0), Math.min(this.t, hit1));
      if (before < hit1 && this.t >= hit1) cut(this, camera);
      this.endAt(this.SL.total);
    } else if (this.kind === 'stab') {
      if (this.strikesNow(this.ST.hit)) stab(this, camera);
      this.endAt(this.ST.total);
    } else {
      const move = this.kind === 'poke' ? this.poke : this.blunt;
      if (move && this.strikesNow(move.hit)) this.club(camera, move);
      this.endAt(move?.total ?? 0);
    }
  }

  private strikesNow(hit: number): boolean {
    if (this._done || this.t < hit) return false;
    this._done = true;
    return true;
  }

  private endAt(total: number): void {
    if (this.t >= total) this.t = -1;
  }

  private club(camera: PerspectiveCamera, move: MeleeMove): void {
    const blow = { move, bat: true, side: this.side, hitSnd: this.hitSnd, charge: 0, kick: false };
    if (!strike(this.game, camera, blow)) return;
    this.blood = Math.min(1, this.blood + 0.12);
    this.bloodAge = 0;
  }
}
