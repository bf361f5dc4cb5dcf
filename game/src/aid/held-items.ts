// held-items.ts: the medical things in the player's hand. Each rises into view when it is taken up.

import { MathUtils, type Object3D, type Scene } from 'three';
import { approach } from '../core/maths';
import { S } from '../core/settings';
import type { Player } from '../player/player';
import { enterHand } from '../weapons/enter-hand';
import { aedModel } from './props/devices';
import { phoneModel } from './props/phone';
import { DRUG, rollModel, syringeModel } from './props/supplies';

const { lerp } = MathUtils;

type Numbers = readonly [x: number, y: number, z: number];

interface Held {
  readonly make: () => Object3D;
  readonly at: Numbers; // m before the eye
  readonly turn: Numbers; // rad
  readonly pushes: number; // m ahead when it is used,
  readonly lifts?: number; // and up
  readonly shown?: Numbers; // rad, in a visible hand until it is used: seen from behind, the fist would hide it
  readonly hold?: { c: Numbers; a: Numbers; o: Numbers }; // where its shape misleads the hand
}

const syringe = (drug: keyof typeof DRUG): Held => ({
  make: () => syringeModel(DRUG[drug]),
  at: [0.1, -0.09, -0.27],
  turn: [0.12, -0.2, 0.3],
  pushes: 0.14,
  shown: [0.3, 0.95, 0.1],
  hold: { c: [0, 0, 0.078], a: [0, 0, -1], o: [-0.4, -1, 0] }, // or the hand hides it
});

const ITEMS: Readonly<Record<string, Held>> = {
  ems: {
    make: phoneModel,
    at: [0.1, -0.11, -0.25],
    turn: [0.12, -0.3, 0.06],
    pushes: 0,
    lifts: 0.03,
    hold: { c: [0, -0.025, 0], a: [0.4, 1, 0], o: [1, -0.4, 0.15] },
  },
  aed: { make: () => aedModel().group, at: [0.15, -0.19, -0.42], turn: [0.9, -0.35, 0], pushes: 0.1 },
  bandage: {
    make: rollModel,
    at: [0.12, -0.1, -0.3],
    turn: [0.2, -0.3, 0],
    pushes: 0.12,
    hold: { c: [0, 0, 0], a: [1, 0, 0], o: [0, -0.4, 1] },
  },
  painkiller: syringe('painkiller'),
  hemostat: syringe('hemostat'),
  sedative: syringe('sedative'),
  zserum: syringe('zserum'),
};

const SEEN = 0.02;
const DROP = 0.35; // m below the picture
export const USE = 0.7; // s

export class HeldItems {
  private readonly models = new Map<string, Object3D>();
  private readonly show = new Map<string, number>(); // 0..1
  private bob = 0; // rad
  visible = false;

  constructor(private readonly scene: Scene) {}

  /** Whether it is up in the picture. */
  shows(tool: string): boolean {
    return (this.show.get(tool) ?? 0) > 0.5;
  }

  /** `useT`: s since something was used, -1 when that is over. */
  update(
    dt: number,
    tool: string,
    { speedRatio, onGround }: Pick<Player, 'speedRatio' | 'onGround'>,
    useT: number,
  ): void {
    if (!ITEMS[tool] && !this.visible) return;
    this.bob += dt * (6 + 7 * speedRatio);
    const swing = onGround ? 0.012 * Math.min(1, speedRatio) : 0;
    const [bx, by] = [Math.cos(this.bob) * swing, -Math.abs(Math.sin(this.bob)) * swing];
    this.visible = false;
    const use = useT < 0 ? 0 : Math.sin(Math.PI * Math.min(1, useT / USE));
    for (const [id, item] of Object.entries(ITEMS)) {
      const before = this.show.get(id) ?? 0;
      const wanted = tool === id ? 1 : 0;
      if (!wanted && before <= SEEN) continue;
      const k = before + (wanted - before) * approach(10, dt);
      this.show.set(id, k);
      const model = this.model(id, item);
      model.visible = k > SEEN;
      this.visible ||= model.visible;
      const [x, y, z] = item.at;
      model.position.set(x + bx, y + by - (1 - k) * DROP + (item.lifts ?? 0) * use, z - item.pushes * use);
      const [tx, ty, tz] = item.turn;
      const [sx, sy, sz] = (S.player.body && item.shown) || item.turn;
      model.rotation.set(lerp(sx, tx, use), lerp(sy, ty, use), lerp(sz, tz, use));
      if (id === 'bandage') model.rotation.y += use;
    }
  }

  /** All of them, for the warm-up. */
  *samples(): Generator<Object3D> {
    for (const [id, item] of Object.entries(ITEMS)) {
      const model = this.model(id, item);
      model.visible = false;
      yield item.make();
    }
  }

  private model(id: string, item: Held): Object3D {
    const known = this.models.get(id);
    if (known) return known;
    const model = enterHand(this.scene, item.make());
    if (item.hold) model.userData.hold = { R: item.hold };
    this.models.set(id, model);
    return model;
  }
}
