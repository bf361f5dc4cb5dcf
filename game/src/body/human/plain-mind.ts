// plain-mind.ts: a mind that only keeps its balance, does as it is told and falls when its legs no longer carry it.

import type { Vector3 } from 'three';
import { flat } from '../../core/maths';
import { S } from '../../core/settings';
import { Brain } from '../mind/brain';
import { clearGoals } from './goals';
import type { Human } from './human';

const LOST_FOR = 0.12; // s out of balance before the body gives in
const THROWN = 1.25; // m/s of a push that it can't stand

export class PlainMind extends Brain {
  override stamina = 1;
  /** Sets the goals of each frame. */
  order: ((h: Human, dt: number) => void) | null = null;

  private lostT = 0;

  override update(dt: number): void {
    const { h } = this;
    clearGoals(h);
    this.shockT = Math.max(0, this.shockT - dt);
    if (h.phys.dead) h.setState('dead');
    else if (h.phys.conscious < 0.3) h.setState('unconscious');
    if (h.state === 'dead' || h.state === 'unconscious') return;
    this.order?.(h, dt);
    if (h.loco.mode === 'stand') this.balance(dt);
  }

  override onHit(from: Vector3): void {
    this.knowsThreat = true;
    this.threat.copy(from);
  }

  override onShove(): void {}
  override onTrauma(): void {}
  override cough(): void {}

  private balance(dt: number): void {
    const { h } = this;
    const { loco, rag } = h;
    const size = h.def.scale ?? 1;
    const low = h.pelvis.y - loco.root.y < 0.5 * size;
    const off = h.balanceErr > S.body.balanceLimit * size || h.torsoTilt() > 1;
    this.lostT = h.support < 0.42 || low || off ? this.lostT + dt : 0;
    const pushed = flat(loco.rPushX.v, loco.rPushZ.v);
    if (this.lostT <= LOST_FOR && pushed <= THROWN) return;
    this.lostT = 0;
    h.setState('fallen');
    rag.wake();
  }
}
