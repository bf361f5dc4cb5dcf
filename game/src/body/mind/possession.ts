// possession.ts: a person whom the player leads. The body keeps its own half of the mind: it reels, limps, falls and faints.

import type { Vector3 } from 'three';
import { S } from '../../core/settings';
import type { PossessInput } from '../../player/chip/host-keys';
import { heldDown } from '../biting/attack';
import type { Creature } from '../creature/creature';
import type { Human } from '../human/human';
import { isPerson } from '../human/person';
import { enterCar, takesSeat } from './boarding';
import type { Brain } from './brain';
import { stairSpeed } from './edges';
import { fightsOf } from './fights';

const DRIED = 2.5; // s after climbing out of water, in which it gets up by itself

function lookAt({ loco }: Human, p: Vector3): void {
  loco.look.copy(p);
  loco.lookActive = true;
}

function getUp(b: Brain): void {
  b.h.setState('getup');
  b.lag = 0;
}

/** Who lies, crawls or sits. False for who stands. */
export function possessDown(b: Brain, input: PossessInput): boolean {
  const { h } = b;
  const act = DOWN[h.state];
  act?.(b, h, input);
  return act !== undefined;
}

type Act = (b: Brain, h: Human, input: PossessInput) => void;

const sits: Act = (b, h, { aimPt, jumpJust, useJust, mag }) => {
  lookAt(h, aimPt);
  if (h.ride) {
    if (useJust || mag > 0.5) h.setState('calm');
  } else if (jumpJust || useJust || mag > 0.5) getUp(b);
};

const DOWN: Partial<Record<string, Act>> = {
  sitchair: sits,
  sitwall: sits,
  fallen(b, h, { aimPt, jumpJust, mag }) {
    if (h.phys.conscious > 0.6) lookAt(h, aimPt);
    const held = h.grabbed || heldDown(h) || h.tazed > 0.02 || (h.tz?.hold ?? 0) > 0;
    if (held || (h.holdDown ?? 0) > h.time) return;
    if (h.time - b.climbOutT < DRIED && h.stateT > 0.25 && b.canStand()) {
      getUp(b);
      return;
    }
    if (h.stateT < 0.5) return;
    if (jumpJust && b.canStand()) getUp(b);
    else if (mag > 0.3 && b.canCrawl()) {
      h.crawlStyle = 'prone';
      h.setState('crawl');
    }
  },
  crawl(b, h, { mx, mz, aimPt, jumpJust }) {
    if (h.caps.arm[0] + h.caps.arm[1] < 0.45 || h.phys.conscious < 0.5 || h.grabbed) {
      h.setState('fallen');
      return;
    }
    if (h.loco.mode === 'seq') return;
    h.want.set(mx, 0, mz);
    lookAt(h, aimPt);
    if (jumpJust && b.canStand()) getUp(b);
  },
};

const BACKWARD = -0.3; // cosine to the view

/** On its feet. `vmax`: m/s that the body still has in it. */
export function possessStand(b: Brain, input: PossessInput, dt: number, vmax: number): void {
  const { h } = b;
  const { loco, want } = h;
  const { mx, mz, face } = input;
  if (h.state !== 'calm' && h.state !== 'alert') h.setState('calm');
  if (takesSeat(h, input, dt) || fightsOf(h).possessPick?.(h, dt, input)) return;
  if (input.useJust && !input.enter && enterCar(h, input)) return;
  const walk = Math.min(vmax, 1.2 * S.body.walkSpeed);
  // Nobody runs backward: the body would turn into its way and take the view along.
  const back = mx * Math.sin(face) + mz * Math.cos(face) < BACKWARD;
  const speed = input.sprint && !back ? Math.min(vmax, stairSpeed(h.world, loco.root, mx, mz)) : walk;
  want.set(mx, 0, mz).multiplyScalar(input.crouch ? speed / 2 : speed);
  if (input.crouch) loco.crouch = 0.5;
  h.face = face;
  h.faceLock = speed <= walk;
  lookAt(h, input.aimPt);
  fightsOf(h).possessArms?.(h, dt, input);
}

export function unpossess(c: Creature): void {
  const input = c.possessed;
  if (input) input.pick = input.enter = null;
  c.possessed = null;
  c.fpHide = false;
  if (!isPerson(c)) return;
  if (c._chipFx) {
    c.fx = null;
    c._chipFx = false;
  } else if (c.fx) {
    c.fx.pt[0] = c.fx.pt[1] = -1;
    c.fx.foe = null;
  }
  c.loco.punch[0] = c.loco.punch[1] = 0;
  if (!c.wpn || c.wpn.swing < 0) c.loco.swing = -1;
}
