// melee.ts: fists, feet and the bat. A blow is one moment in a move; punches and kicks are stronger the longer they are
// held back.

import { Euler, type Object3D, type PerspectiveCamera } from 'three';
import type { Input } from '../../core/input';
import { FRACTION } from '../../core/maths';
import type { Game } from '../../game';
import type { Player } from '../../player/player';
import { enterHand } from '../enter-hand';
import type { Viewmodel } from '../viewmodel';
import { batModel, fistModel } from './models';
import { poseHands } from './pose';
import { strike } from './strike';

export interface MeleeMove {
  hit: number; // s until the blow
  total: number; // s
  reach: number; // m from the eye
  v: number; // m/s of a heavy thing that would do as much harm
  push: number; // N s
  arc: number; // rad, of the rays around the crosshair
  low?: number; // by how much they are lowered, as a slope
}

export type MeleeKind = 'fists' | 'bat';
export type MeleeStyle = 'light' | 'heavy' | 'kick';

export const MOVES: Readonly<Record<MeleeKind, Partial<Record<MeleeStyle, MeleeMove>>>> = {
  fists: {
    light: { hit: 0.09, total: 0.3, reach: 0.85, v: 3.4, push: 26, arc: 0.12 },
    kick: { hit: 0.18, total: 0.6, reach: 1.2, v: 4.2, push: 95, arc: 0.1, low: 0.45 },
  },
  bat: {
    light: { hit: 0.2, total: 0.7, reach: 1.35, v: 11.5, push: 120, arc: 0.9 },
    heavy: { hit: 0.14, total: 0.5, reach: 1.25, v: 5.5, push: 70, arc: 0.1 },
  },
};

const CHARGE_MAX = 1.2; // s
const CHARGED = 0.05; // from where on it counts

export class Melee {
  kind: MeleeKind = 'fists';
  t = -1; // s since the move began, -1 while it rests
  move: MeleeMove = { hit: 0, total: 0, reach: 0, v: 0, push: 0, arc: 0 };
  style: MeleeStyle = 'light';
  c = FRACTION; // 0..1, how long the blow was held back
  side = 1; // the hand, or forehand and backhand
  chargeT = -1; // s, -1 while nothing is held back
  chargeBtn: 0 | 2 = 0;
  hitStop = FRACTION; // s for which the world nearly stands still
  private done = false; // it has struck

  readonly fistL: Object3D = fistModel();
  readonly fistR: Object3D = fistModel();
  readonly bat: Object3D = batModel();
  readonly show = { fists: FRACTION, bat: FRACTION }; // 0..1
  bob = FRACTION; // rad
  fistOn = false; // the fists' poses are live, for the player's own body

  constructor(
    readonly game: Game,
    vm: Pick<Viewmodel, 'scene'>,
  ) {
    this.bat.rotation.copy(new Euler(0, 0, 0, 'YXZ'));
    vm.scene.add(this.fistL, this.fistR);
    enterHand(vm.scene, this.bat);
  }

  get busy(): boolean {
    return this.t >= 0;
  }

  /** 0..1, 0 while nothing is held back. */
  get charge(): number {
    return this.chargeT < 0 ? 0 : Math.min(1, this.chargeT / CHARGE_MAX);
  }

  get visible(): boolean {
    return this.show.bat > 0.02;
  }

  /** Once a frame, on real time. `tool`: what is held. */
  update(dt: number, input: Input, camera: PerspectiveCamera, active: boolean, tool: string): void {
    if (this.busy) this.moveOn(dt, camera);
    if (active && !this.busy) this.kind = tool === 'bat' ? 'bat' : 'fists'; // a kick doesn't land as a bat
    if (!active) this.chargeT = -1;
    else if (this.busy) return;
    else if (this.kind === 'bat') {
      if (input.mouseJustPressed(0)) this.start('light', 0);
      else if (input.mouseJustPressed(2)) this.start('heavy', 0);
    } else this.holdBack(dt, input);
  }

  updateView(dt: number, tool: string, player: Player): void {
    poseHands(this, dt, tool, player);
  }

  clear(): void {
    this.chargeT = -1;
    this.hitStop = 0;
  }

  private moveOn(dt: number, camera: PerspectiveCamera): void {
    this.t += dt;
    if (!this.done && this.t >= this.move.hit) {
      this.done = true;
      const { move, side, c, style } = this;
      strike(this.game, camera, {
        move,
        bat: this.kind === 'bat',
        side,
        hitSnd: null,
        charge: c,
        kick: style === 'kick',
      });
    }
    if (this.t >= this.move.total) this.t = -1;
  }

  /** Pressed, a fist is drawn back; released, it strikes. */
  private holdBack(dt: number, input: Input): void {
    if (this.chargeT < 0) {
      const button = input.mouseJustPressed(0) ? 0 : input.mouseJustPressed(2) ? 2 : null;
      if (button === null) return;
      this.chargeBtn = button;
      this.chargeT = 0;
      return;
    }
    this.chargeT += dt;
    if (input.mouseDown(this.chargeBtn)) return;
    const { charge } = this;
    this.chargeT = -1;
    this.start(this.chargeBtn === 0 ? 'light' : 'kick', charge);
  }

  private start(style: MeleeStyle, c: number): void {
    const plain = MOVES[this.kind][style];
    if (!plain) return;
    this.style = style;
    this.c = c;
    this.move = c > CHARGED ? charged(plain, style, c) : plain;
    this.t = 0;
    this.done = false;
    this.side = -this.side;
    const { audio, player } = this.game;
    audio.swing(this.kind === 'bat' ? 'bat' : style === 'kick' || c > 0.5 ? 'heavy' : 'fist');
    if (this.kind === 'bat') return;
    if (style === 'kick') player.addRecoil(0.4 + 0.6 * c, 0, 0);
    else player.addRecoil(-0.3 * (1 + c), 0.4 * this.side * (1 + c), 0);
  }
}

function charged(plain: MeleeMove, style: MeleeStyle, c: number): MeleeMove {
  const kick = style === 'kick';
  return {
    ...plain,
    v: plain.v * (1 + (kick ? 0.7 : 1.2) * c),
    push: plain.push * (1 + (kick ? 3.5 : 1.5) * c),
    hit: plain.hit * (1 + 0.3 * c),
    total: plain.total * (1 + 0.3 * c),
  };
}
