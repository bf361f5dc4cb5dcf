// watch.ts: looks once a frame at what happens to the people of the stopped car, at whom the player aims, and where the
// player goes.

import { groundTo } from '../../body/creature/points';
import { tazed } from '../../body/creature/taser-current';
import type { Human } from '../../body/human/human';
import { isLiveZombie } from '../../body/human/states';
import { flat } from '../../core/maths';
import { chance, oneOf } from '../../core/random';
import { tr } from '../../core/text';
import { ZONE_ESC } from '../../world/street/zones';
import { able, driverAtWheel, isHere, roleOf, seated } from './occupant';
import { ROUTINE } from './records';
import { breakOff } from './result';
import type { TrafficStop } from './stop';
import { speaker } from './talk';

/** May end the stop. */
export function watchScene(stop: TrafficStop, dt: number): void {
  for (const h of stop.people) {
    if (!isHere(h)) continue;
    heedHits(stop, h);
    heedLoss(stop, h);
    if (!seated(h)) roleOf(h).handsT = 0;
  }
  heedAbsence(stop);
  heedAim(stop, dt);
  heedDoor(stop, dt);
  if (leavesScene(stop)) return;
  warnOfFog(stop);
}

// ---- somebody is hit

const SETTLES = 1.5; // s at the start in which people find their seats

function heedHits(stop: TrafficStop, h: Human): void {
  const { game, t0, hostiles, runners, cops, walker } = stop;
  const role = roleOf(h);
  const { playerHitT = -1, lastHitT } = h;
  const current = tazed(h) > 0.05;
  const shot = playerHitT !== role.byPlayerT;
  const zapped = current && !role.tased;
  const hit = lastHitT !== role.hitT;
  const known = role.seen && game.simTime - t0 > SETTLES;
  role.byPlayerT = playerHitT;
  role.tased = current;
  role.hitT = lastHitT;
  role.seen = true;
  if (!known || !(shot || zapped || hit)) return;
  const byPlayer = shot || (zapped ? !byOfficer(h) : runOver(h));
  const alone = hostiles.length === 0 && cops.length === 0;
  if (seated(h) && !byPlayer && !zapped && alone) return; // bumped into his own car
  const fights = hostiles.includes(h) || runners.includes(h);
  const earned = fights || (stop.fleeCar && h === stop.driver) || (h === walker && role.hurt);
  if (byPlayer && !earned) stop.firedOn.add(h);
  const matters = ROUTINE.has(stop.stage) || (byPlayer && stop.stage === 'leave');
  if (matters) stop._incident(h, byPlayer || stop.firedOn.has(h));
  else if (!fights) {
    role.hurt = true;
    if (stop.stage === 'incident') addVictim(stop, h);
  }
}

// ---- somebody is lost without a blow of the player's

export const isQuiet = ({ stage }: TrafficStop): boolean => ROUTINE.has(stage) || stage === 'leave';

/** Whoever has turned attacks; of all others the stop needs its driver, at the wheel, and nobody dead. */
function heedLoss(stop: TrafficStop, h: Human): void {
  if (isLiveZombie(h)) stop._turned(h);
  else if (isQuiet(stop) && isLost(stop, h)) stop._incident(h, stop.bombed || stop.firedOn.has(h));
}

function isLost(stop: TrafficStop, h: Human): boolean {
  if (h.phys.dead) return true;
  if (h !== stop.driver || stop.stage === 'order') return false; // told to get out
  return stop.trig ? !able(h) : !driverAtWheel(stop); // he may be on his way to the player
}

/** A menu has removed the driver: nobody is left to deal with. */
function heedAbsence(stop: TrafficStop): void {
  if (!isQuiet(stop) || !stop.driver || isHere(stop.driver)) return;
  stop._interrupt();
  stop.stage = 'alone';
  stop._goal(tr("This stop can't go on. Drive off to end it.", '這次攔檢無法繼續了，把車開走就結束。'));
}

export function addVictim({ victims }: TrafficStop, h: Human): void {
  if (!victims.includes(h)) victims.push(h);
}

/** Whether the probes in him are an officer's. */
const byOfficer = (h: Human): boolean =>
  h.game.taser.groups.some(({ owner, probes }) => owner && probes.some(({ host }) => host?.c === h));

const RAMS = { speed: 1.5, near: 4 }; // m/s, m

function runOver(h: Human): boolean {
  const { vehicle } = h.game.player;
  if (!vehicle || Math.abs(vehicle.speed) <= RAMS.speed) return false;
  return groundTo(h, vehicle.pos.x, vehicle.pos.z) < RAMS.near;
}

// ---- a gun points at them

const AIMED = { raises: 0.5, told: 3 }; // s
const CALMS = 0.8; // x as fast as it grows

function heedAim(stop: TrafficStop, dt: number): void {
  if (!ROUTINE.has(stop.stage)) {
    stop.aimT = 0;
    return;
  }
  const h = stop.stage === 'order' || stop.game.player.vehicle ? undefined : stop.people.find(isAimedAt);
  stop.aimT = Math.max(0, stop.aimT + (h ? dt : -CALMS * dt));
  if (!h || stop.aimT <= AIMED.raises) return;
  for (const o of stop.people) {
    const role = roleOf(o);
    if (able(o) && seated(o) && role.plan !== 'attack') role.handsT = 1.2;
  }
  if (stop._once('aimed')) {
    const words = oneOf([
      tr('Whoa, whoa! Okay! What did I do?', '哇哇！好啦！我做了什麼？'),
      tr('Hey, hey, easy! My hands are up!', '欸欸，冷靜！我手舉起來了！'),
    ]);
    stop._say(speaker(stop, h), words, 2.4);
  }
  if (stop.aimT > AIMED.told && stop._once('aimHint')) {
    const hint = tr(
      "They won't move with a gun on them. Lower your weapon to continue.",
      '被槍指著，他們不敢動。把槍放下才能繼續。',
    );
    stop._say('', hint, 3);
  }
  if (stop.event === 'drive' && !stop.trig && stop._once('aimRoll') && chance(0.5)) stop._bolt();
}

const isAimedAt = (h: Human): boolean => able(h) && seated(h) && h.brain._aimed(10);

// ---- where the player stands

/** In the door of somebody who was told to get out. */
function heedDoor(stop: TrafficStop, dt: number): void {
  const { custody, winPos } = stop;
  const { vehicle, position } = stop.game.player;
  if (!custody || !seated(custody) || vehicle) {
    stop.doorT = 0;
    return;
  }
  stop.doorT += dt;
  if (stop.doorT <= 2.5 || flat(position.x - winPos.x, position.z - winPos.z) >= 1.4) return;
  if (stop._once('door')) {
    stop._say('', tr('Step back so he can open the door.', '往後退一點，讓他把門打開。'), 3);
  }
}

const DRIVES_OFF = 30; // m

function leavesScene(stop: TrafficStop): boolean {
  const { police, policeHome, stage, game } = stop;
  const { x, z } = police.pos;
  const gone = game.player.vehicle === police && flat(x - policeHome.x, z - policeHome.z) > DRIVES_OFF;
  if (!gone || !(ROUTINE.has(stage) || stage === 'alone')) return false;
  if (stage === 'alone') {
    breakOff(stop);
    return true;
  }
  stop.end(false, tr('You left the scene', '你離開了現場'), [
    ...stop.statLines(),
    tr('The stop was abandoned.', '攔檢沒有完成就離開了。'),
  ]);
  return true;
}

const OUT = ZONE_ESC + 3; // m

function warnOfFog(stop: TrafficStop): void {
  const { vehicle, position } = stop.game.player;
  const out = !vehicle && Math.abs(position.z) > OUT;
  const counts = ROUTINE.has(stop.stage) || stop.stage === 'fight' || stop.stage === 'incident';
  if (out && counts && !stop.fogTold) {
    const text = tr('You are leaving the scene. Head back to the stop.', '你離現場太遠了，回到攔檢的地方。');
    stop._say('', text, 3);
  }
  stop.fogTold = out && (counts || stop.fogTold);
}
