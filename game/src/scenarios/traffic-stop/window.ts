// window.ts: the driver's window, the hand that comes out of it, and what it holds.

import { Matrix4, type Object3D, Vector3 } from 'three';
import type { Human } from '../../body/human/human';
import { B } from '../../body/skeleton/bones';
import { P } from '../../body/skeleton/particles';
import { clamp } from '../../core/maths';
import { tr } from '../../core/text';
import { askId, handOver, takeCard } from './conversation';
import { calmDriver } from './occupant';
import type { Stage } from './records';
import type { TrafficStop } from './stop';

const AT_WINDOW = 2; // m
const AT_CARD = 1.7;

type Act = readonly [en: string, zh: string, fn: (stop: TrafficStop) => void];

/** What F does there. */
const ACTS: Partial<Record<Stage, Act>> = {
  ask: ['Ask for license and registration', '要駕照和行照', askId],
  warrant: ['Order the driver out of the car', '叫駕駛下車', (stop) => stop._orderDriver()],
  handover: ['Hand over the citation', '把罰單交給駕駛', handOver],
};

/**
 * Adds two points for F: the window, whose label and action follow the stage through ACTS, and the
 * card held out of it. The window's needs a calm driver and no panic; both need the player on foot
 * and a stop that hasn't ended.
 */
export function addWindowPoints(stop: TrafficStop): void {
  const { interact, player } = stop.game;
  const onFoot = () => !stop.ended && !player.vehicle;
  interact.add({
    pos: stop.winPos,
    range: AT_WINDOW,
    enabled: () => !!ACTS[stop.stage] && onFoot() && !!calmDriver(stop) && stop.panicT <= 0,
    label() {
      const [en, zh] = ACTS[stop.stage] ?? ['', ''];
      return tr(en, zh);
    },
    fn: () => ACTS[stop.stage]?.[2](stop),
  });
  interact.add({
    pos: stop.cardPos,
    range: AT_CARD,
    enabled: () => stop.stage === 'card' && stop.card.visible && onFoot(),
    label: () => tr('Take the license', '拿駕照'),
    fn: () => takeCard(stop),
  });
}

// ---- the pane

const MOVES = 1.6; // s from shut to down

/**
 * Places winPos before the early return, so the point follows the car even while the pane rests.
 */
export function moveWindow(stop: TrafficStop, dt: number): void {
  const { car, drvSeat, winK, winWant, winIdx, winPos } = stop;
  const side = Math.sign(drvSeat.x);
  winPos.set(side * (car.spec.wid / 2 + 0.3), 1.25, drvSeat.z + 0.1).applyMatrix4(car.mat);
  if (winK === winWant || dt === 0) return;
  // The motor is heard when the pane leaves either end; turning round halfway starts no second
  // sound.
  if (winK === 0 || winK === 1) stop.game.audio.winMotor(winPos, MOVES);
  // A step of 0.08 s moves it by 0.05. The last step is cut to what remains, so the pane doesn't
  // overshoot.
  stop.winK = winK + clamp(winWant - winK, -dt / MOVES, dt / MOVES);
  car.setWindow(winIdx, stop.winK);
}

// ---- the hand

/** s since it came out */
const SHOWS_CARD = 0.5;
const SHOWS_TICKET = 0.7;
const DRAWS = 1;
const LONG = { card: 0.0856, ticket: 0.19 }; // m

export function reachOut(stop: TrafficStop, dt: number): void {
  const { offer, car, drvSeat, card, ticket } = stop;
  if (!offer) return;
  const driver = calmDriver(stop);
  // Without a calm driver the offer is withdrawn and both papers vanish, but one with a gun behind
  // it stays.
  if (!driver && !offer.gun) {
    stop.offer = null;
    card.visible = ticket.visible = false;
    return;
  }
  stop.handT += dt;
  const { wid, ev } = car.spec;
  // The wrist lies on the window's frame, the fingers are outside
  const x = Math.sign(drvSeat.x) * (wid / 2 + 0.16);
  offer.pt.set(x, ev ? 1.17 : 1.12, drvSeat.z + 0.22).applyMatrix4(car.mat);
  if (!driver) return;
  // Here he holds the citation; otherwise he shows his card.
  if (offer.take) {
    if (stop.handT >= SHOWS_TICKET) putInHand(ticket, driver, LONG.ticket);
    return;
  }
  if (stop.handT >= SHOWS_CARD) {
    putInHand(card, driver, LONG.card);
    stop.cardPos.copy(card.position);
  }
  // The card is out from 0.5 s, so the player sees it for half a second before the attack.
  if (offer.gun && stop.handT >= DRAWS) stop._attackWindow(driver);
}

/**
 * Scratch objects shared by all calls of putInHand; their values mean nothing after it returns.
 */
const wrist = new Vector3();
const fingers = new Vector3();
const palm = new Vector3();
const across = new Vector3();
const toThumb = new Vector3();
const basis = new Matrix4();

/** Between the thumb and the first finger of the left hand. */
function putInHand(thing: Object3D, { rag }: Human, long: number): void {
  const { x, frames } = rag;
  // Each bone has 16 numbers in frames: one axis starts at 0 and another at 8. Particles take
  // three numbers each.
  const hand = 16 * B.HAND_L;
  wrist.fromArray(x, 3 * P.WRI_L);
  fingers
    .fromArray(x, 3 * P.HAND_L)
    .sub(wrist)
    .normalize();
  palm.fromArray(frames, hand);
  // Removes the part along the fingers, so that the axes stand at right angles and form a proper
  // rotation.
  palm.addScaledVector(fingers, -palm.dot(fingers)).normalize();
  across.crossVectors(fingers, palm);
  // The side on which the thumb lies; if the product is 0, it takes 1 so that the offset isn't
  // lost.
  const thumb = Math.sign(across.dot(toThumb.fromArray(frames, hand + 8))) || 1;
  thing.position
    .copy(wrist)
    .addScaledVector(fingers, 0.115 + 0.3 * long)
    .addScaledVector(across, 0.018 * thumb);
  thing.quaternion.setFromRotationMatrix(basis.makeBasis(fingers, palm, across));
  thing.visible = true;
}
