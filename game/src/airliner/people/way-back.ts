// way-back.ts: how a pilot gets back to the cockpit by any means: on foot or crawling, through a door that is locked to
// everybody else.

import { groundTo } from '../../body/creature/points';
import type { Human } from '../../body/human/human';
import type { HumanState } from '../../body/human/states';
import { wake } from '../../doors/pull';
import type { DoorPiece } from '../../doors/records';
import type { FloorPoint } from '../../world/course';
import { AB } from '../../world/maps/airliner/outline';
import type { Airbus } from '../airliner';
import { buckleUp, postOf, secondsDown, sitDown, walkTo } from './seats';

const RIGHT = 0.17; // m off the middle: clear of the leaf that has swung open on the left
const BEFORE_DOOR = { x: AB.X1 - 0.55, z: RIGHT };
const BEHIND_DOOR = { x: AB.X1 + 0.8, z: RIGHT };
const INSIDE = { x: AB.X1 + 1, z: 0 };

const PULLS_UP = { after: 2, within: 1.6 }; // s on the floor, m to a seat
const TRIES = 4; // to get up
const CRAWLS_AFTER = 1.5; // s
const ANY_SEAT = 12; // m
const STAYS = 0.6; // m from the post

const BUSY: ReadonlySet<HumanState> = new Set(['surrender', 'burning', 'roll', 'cuffkneel']);

export function pilotHome(a: Airbus, h: Human): void {
  const { brain, loco, state } = h;
  h.crawlTo = null;
  if (state === 'sitchair') buckleUp(h);
  else if (h.phys.conscious < 0.5) return;
  else if (secondsDown(h) > 0) fromTheFloor(a, h);
  else if (state === 'tochair') {
    if (brain.seat?.via) Object.assign(brain.seat.via, throughDoor(a, h));
    a._ckDoorFor(h);
  } else if (state === 'sitwall' && brain.canStand()) {
    h.setState('getup');
    brain.lag = 0;
  } else if (!BUSY.has(state) && loco.mode === 'stand') toTheCockpit(a, h);
}

/** First to the door, and on once that has swung out of the way. */
function throughDoor(a: Airbus, { pelvis: { x } }: Human, near = 1.05): FloorPoint {
  const leaf = cockpitLeaf(a.game.doors);
  const waits = x < AB.X1 && leaf !== null && Math.abs(leaf.th) < PASSABLE;
  return waits || x < AB.X1 - near ? BEFORE_DOOR : BEHIND_DOOR;
}

function toTheCockpit(a: Airbus, h: Human): void {
  const { x, z } = h.pelvis;
  const home = h._abHome;
  const seat = home && a._seatFree(home, h) ? home : a._freeSeat(h, x, z, ANY_SEAT, true);
  const post = postOf(a.posts, h);
  if (!seat && post && h.state === 'calm' && groundTo(h, post.x, post.z) < STAYS) return;
  const target = seat ?? post;
  if (!target) return;
  h.stayPut = false;
  walkTo(h, target);
}

function fromTheFloor(a: Airbus, h: Human): void {
  const { brain, pelvis, state, stateT } = h;
  const { x, z } = pelvis;
  const seat = h._abDown! >= PULLS_UP.after ? a._freeSeat(h, x, z, PULLS_UP.within, true) : null;
  if (seat) {
    sitDown(h, seat);
    return;
  }
  if ((brain.canStand() && brain.attempts < TRIES) || !brain.canCrawl()) return;
  const isInside = x > AB.X1 + 0.1;
  const to = isInside ? INSIDE : throughDoor(a, h, 0.9);
  h._abCrawl ??= h.pelvis.clone();
  h.crawlTo = h._abCrawl.set(to.x, 0, to.z);
  if (!isInside) a._ckDoorFor(h);
  if (state !== 'fallen' || stateT <= CRAWLS_AFTER) return;
  h.crawlStyle = 'prone';
  h.setState('crawl');
}

// ---- the door

const REACH = 1.6; // m
const HALF_DOOR = 0.4; // m from the hinges to its middle
const AJAR = 0.3; // rad
const PASSABLE = 1;
const WIDE = 0.92; // of the way it can open

/** Its code is known to the pilots. */
export function openCockpitDoor({ game: { doors } }: Airbus, h: Human): void {
  const leaf = cockpitLeaf(doors);
  const hinge = leaf?.door.hinge;
  if (!doors || !leaf || !hinge || Math.abs(leaf.th) > AJAR) return;
  if (h.pelvis.x > AB.X1 || groundTo(h, hinge.x, hinge.z + HALF_DOOR) >= REACH) return;
  doors._unlatch(leaf, true);
  leaf.target = WIDE * leaf.door.hi;
  wake(leaf);
}

/** Also without a door. */
export function cockpitDoorOpen({ game: { doors } }: Airbus): boolean {
  const leaf = cockpitLeaf(doors);
  return !leaf || leaf.th > 0.2;
}

/** Null once it is off its hinges. */
function cockpitLeaf(doors: Airbus['game']['doors']): DoorPiece | null {
  const leaf = doors?.doors.find(({ home }) => home.cockpit)?.main;
  return leaf && !leaf.free && !leaf.removed ? leaf : null;
}
