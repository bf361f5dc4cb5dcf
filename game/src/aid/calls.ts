// calls.ts: the phone: who is called to whom, and what else happens on its screen while it is held.

import { type PerspectiveCamera, Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import { segBox } from '../cars/box';
import type { Car } from '../cars/car';
import { smooth } from '../core/maths';
import { t } from '../core/text';
import type { Game } from '../game';
import type { FirstAid } from './first-aid';
import { type Notice, showOnPhone } from './props/phone';

const REACH = 60; // m
const BEFORE = 0.5; // m that a burning car may be behind somebody, and still is meant

const eye = new Vector3();
const ahead = new Vector3();
const normal = new Vector3();

const burns = ({ burn, batt }: Car) => Boolean(burn || batt?.run);

/** A car that burns, also through its open windows, or somebody, also behind the glass of one. Only walls are in the way. */
export function calledTo(
  { world, creatures, cars, rayVehicles }: Game,
  camera: PerspectiveCamera,
): { car: Car | null; body: Creature | null } {
  camera.getWorldPosition(eye);
  camera.getWorldDirection(ahead);
  const wall = world.raycast(eye.x, eye.y, eye.z, ahead.x, ahead.y, ahead.z, REACH, normal);
  let reach = Math.min(REACH, wall);
  const hit = rayVehicles?.(cars, eye, ahead, reach);
  const burning = hit && burns(hit.car) ? { car: hit.car, t: hit.t } : null;
  let body: Creature | null = null;
  for (const c of creatures) {
    if ('medic' in c && c.medic) continue;
    const pick = c.pick(eye, ahead, reach);
    if (!pick) continue;
    reach = pick.t;
    body = c;
  }
  if (!body && !hit) return { car: cars.find((car) => burns(car) && looksThrough(car, reach)) ?? null, body };
  const car = burning && (!body || burning.t < reach + BEFORE) ? burning.car : null;
  return { car, body };
}

const from = new Vector3();
const along = new Vector3();

/** Two windows in a row let the look pass. */
function looksThrough({ inv, spec: { wid, len, y0, y1 } }: Car, reach: number): boolean {
  from.copy(eye).applyMatrix4(inv);
  along.copy(ahead).transformDirection(inv);
  return segBox(from, along, reach, -wid / 2, y0, -len / 2, wid / 2, y1, len / 2) >= 0;
}

const CREWS = 3; // at once, with those on their way
const DISPATCH = 2.5; // s of world time
const TALK = 32.5; // s of real time

/** Returns the text that tells how the call went. */
export function callCrew(aid: FirstAid, h: Creature): string {
  const { pending } = aid;
  const teams = aid.teams.filter(({ phase }) => phase !== 'leave'); // who walks off is free
  if (teams.some(({ patient }) => patient === h) || pending.some((call) => call.h === h))
    return 'fa.ems.already';
  if (teams.length + pending.length >= CREWS) return 'fa.ems.busy';
  pending.push({ h, t: DISPATCH });
  return 'fa.ems.called';
}

const NOTICES = 5;
const EVERY = 40; // s of holding
const SLIDES = 0.3; // s
const STAYS = 6; // s

export class PhoneScreen {
  callT = -1; // s of real time since the call
  private heldT = 0; // s
  private noteT = -1; // s that the notice has been there
  private note = 0; // 1..5
  private shown = '';

  /** `held`: it is in the hand. True when a notice comes in. */
  update(dt: number, held: boolean, waiting: boolean): boolean {
    if (this.callT >= 0) this.callT += dt;
    if (this.callT > TALK && !waiting) this.callT = -1;
    if (!held) {
      this.heldT = 0;
      this.noteT = -1;
      return false;
    }
    this.heldT += dt;
    if (this.noteT >= 0) this.noteT += dt;
    if (this.noteT > STAYS + 2 * SLIDES) this.noteT = -1;
    const notified = this.heldT >= EVERY;
    if (notified) {
      this.heldT = this.noteT = 0;
      this.note = (this.note % NOTICES) + 1;
    }
    this.draw();
    return notified;
  }

  private draw(): void {
    const sec = this.callT >= 0 ? Math.floor(this.callT) : -1;
    const k = Math.round(30 * this.level()) / 30;
    const now = `${sec} ${k} ${this.note}`;
    if (now === this.shown) return;
    this.shown = now;
    showOnPhone(sec, k > 0 ? this.notice(k) : null);
  }

  private notice(k: number): Notice {
    const key = `phone.n${this.note}`;
    return { from: t(`${key}.from`), text: t(key), time: t('phone.now'), k };
  }

  private level(): number {
    const b = this.noteT;
    if (b < 0) return 0;
    return smooth(b < SLIDES + STAYS ? b / SLIDES : (STAYS + 2 * SLIDES - b) / SLIDES);
  }
}
