// on-foot.ts: people who get out and run for the fog, and how a chase ends.

import { Vector3 } from 'three';
import { groundTo } from '../../body/creature/points';
import type { Human } from '../../body/human/human';
import type { Brain } from '../../body/mind/brain';
import { chance, oneOf, uniform } from '../../core/random';
import { tr } from '../../core/text';
import { lookAt } from '../../factions/goals';
import { isDown } from '../../police/suspects';
import { ZONE_ESC } from '../../world/street/zones';
import { isSecured } from '../fate';
import { canLead, getOut, runSpeed, sitWithHandsUp, standWithHandsUp } from './leading';
import { inReach, isHere, type Occupant, roleOf } from './occupant';
import type { TrafficStop } from './stop';
import { speaker } from './talk';

/**
 * Turns an occupant into a runner, leads him each frame and decides when the pursuit is over.
 * footRun picks his goal and hangs a script on his role; that script has him strain at a blocked
 * door, stand with his hands up, or run on. Giving up is not final: runSur switches back when he
 * is left unwatched. stop.runners is the shared list, which footRun fills and the end of the chase
 * is judged by, with an escape tested before custody.
 */
const FOG = ZONE_ESC + 10; // m
const PAVEMENT = [12.2, 12.9]; // m, |x| of the first runner and of all others
const AFRAID = 1.2;

/** Away from the player, on his own side of the street. */
export function footRun(stop: TrafficStop, h: Human): void {
  const { runners, game } = stop;
  // A second call for the same person changes nothing, so his goal and his readiness to give up
  // are set once.
  if (runners.includes(h)) return;
  const { position } = game.player;
  const { x, z } = h.pelvis;
  const role = roleOf(h);
  const side = x < 0 ? -1 : 1;
  const way = z >= position.z ? 1 : -1;
  // The length is read before the push below: the first runner gets 12.2, later ones 12.9. From x
  // = -3, z = 5 with the player at z = 2, the first heads for (-12.2, 0, FOG). That lies 10 m
  // beyond ZONE_ESC, so he is still running when he counts as escaped.
  role.runGoal = new Vector3(side * PAVEMENT[Math.min(runners.length, 1)], 0, way * FOG);
  role.runGive = uniform(0.25, 0.55);
  role.walkScript = (_h, b, dt) => run(stop, role, b, dt);
  runners.push(h);
  h.brain.fear = AFRAID;
  h.brain.knowsThreat = true;
  h.brain.threatBy = null;
  // A copy, so the place he fears stays where the player stood when he bolted.
  h.brain.threat.copy(position);
  // Somebody seated is not set to 'flee' here; flee() does that once he is out.
  if (h.ride) getOut(h);
  else h.setState('flee');
  // Another runner joining a chase leaves its goal and the backup time alone.
  if (stop.stage !== 'chase') startChase(stop);
}

function startChase(stop: TrafficStop): void {
  stop.stage = 'chase';
  const goal = tr(
    'The suspect is running for the fog. Stop him (tackle, taser, or make him give up) and restrain him.',
    '嫌犯往霧裡跑。攔下他（撲倒、電擊、或讓他放棄），然後控制住。',
  );
  stop._goal(goal, tr('FOOT PURSUIT', '徒步追捕'));
  stop._say('', tr('The suspect bolts!', '嫌犯拔腿就跑！'), 2.5);
  stop.ui.progress('', -1);
  // A time of 0 or more means that backup is already arranged, and it is not put off.
  if (stop.backupAt >= 0) return;
  stop.backupAt = stop.game.simTime + uniform(6, 10);
  stop.callIn = true;
}

// ---- a frame of a runner

function run(stop: TrafficStop, role: Occupant, b: Brain, dt: number): boolean {
  const { h } = b;
  if (h.ride) {
    strain(stop, role, h, dt);
    return true;
  }
  // False hands him back to his own mind for this frame.
  if (!canLead(h)) return false;
  const hurt = isHurt(h);
  if (role.runSur) {
    if (!dares(role, b, dt)) {
      standWithHandsUp(h);
      return true;
    }
    // He runs in this same frame; whether he gives up again is first asked in the next one.
    role.runSur = false;
  } else if (givesUp(role, b, hurt)) {
    role.runSur = true;
    // Unwatched time counts from this surrender, not from an earlier one.
    role.surT = 0;
    const words = oneOf([
      tr("Okay! Okay! Don't shoot!", '好啦好啦！別開槍！'),
      tr('I give up, man!', '我投降！'),
    ]);
    stop._say(speaker(stop, h), words, 2.2);
    standWithHandsUp(h);
    return true;
  }
  flee(role, b);
  return true;
}

const STUCK = 4; // s

/** His door doesn't open, most likely because the player stands in it. */
function strain(stop: TrafficStop, role: Occupant, h: Human, dt: number): void {
  if (role.runSur) {
    sitWithHandsUp(h);
    return;
  }
  // Adds up over the frames he sits there and is not reset here, so he gives up after more than 4
  // s in all.
  role.stuckT += dt;
  if (role.stuckT <= STUCK) return;
  role.runSur = true;
  stop._say(speaker(stop, h), tr("Okay, okay! I'm not going anywhere!", '好啦好啦！我不跑了！'), 2.2);
  // While another runner is still loose on foot, the goal must go on telling the player to chase.
  if (stop.runners.some((o) => o !== h && isHere(o) && !o.ride && !o.cuffed)) return;
  const goal = tr(
    "He couldn't get out and gave up. Order him out of the car (F), then restrain him.",
    '他出不了車門、放棄了。叫他下車（F），然後控制住。',
  );
  stop._goal(goal, tr('SUSPECT GAVE UP', '嫌犯放棄'));
}

const isHurt = ({ phys, tz, holdDown }: Human): boolean =>
  phys.vf < 0.85 || phys.perceivedPain > 0.8 || (tz?.total ?? 0) > 0.3 || holdDown !== undefined;

const toPlayer = (h: Human): number => groundTo(h, h.game.player.position.x, h.game.player.position.z);

const FORGOTTEN = { s: 4, m: 9 }; // unwatched for so long, and so far away

/** Nobody watches him who has given up: he runs again. */
function dares(role: Occupant, b: Brain, dt: number): boolean {
  const away = toPlayer(b.h);
  // Aiming at him or standing within 4 m starts the count afresh. Left unwatched at 6 m it grows,
  // but he stays put; once the player is beyond 9 m and the count is over 4 s, he runs.
  role.surT = b._aimed(16) || away < 4 ? 0 : role.surT + dt;
  return role.surT > FORGOTTEN.s && away > FORGOTTEN.m;
}

const THINKS = 1.2; // s
const GUN = 11; // m at which one stops him

function givesUp(role: Occupant, b: Brain, hurt: boolean): boolean {
  const { h } = b;
  // Without a gun on him, only a hurt runner with the player within 2.2 m considers it.
  if (h.time < role.runCk || !(b._aimed(GUN) || seesGunBehind(h) || (hurt && toPlayer(h) < 2.2)))
    return false;
  // One roll per 1.2 s, or a chance taken every frame would make him give up almost at once. With
  // runGive at 0.25, three rolls under steady aim stop him in about 58% of cases.
  role.runCk = h.time + THINKS;
  return chance(hurt ? 0.75 : role.runGive);
}

/**
 * The first 0.6 s of every 3 s on his own clock: yes at 6.4, no at 7.2. The turn of his head and
 * seesGunBehind share it, so he notices a gun behind him only while he looks back.
 */
const looksBack = ({ time }: Human): boolean => time % 3 < 0.6;

/** A head turns no farther than to the shoulder: from there he sees out of the corner of his eye who aims. */
function seesGunBehind(h: Human): boolean {
  const { player } = h.game;
  return looksBack(h) && player.aimTarget === h && player.ads && toPlayer(h) < GUN;
}

const back = new Vector3();

function flee(role: Occupant, b: Brain): void {
  const { h } = b;
  const { loco, game } = h;
  if (!role.runGoal) return;
  if (h.state !== 'flee') h.setState('flee');
  // At a stamina of 0.2 or less he drops to 60% of his speed.
  const breath = b.stamina > 0.2 ? 1 : 0.6;
  loco.panic = 0.55;
  b._steer(role.runGoal, runSpeed(h) * breath, 1);
  if (looksBack(h)) lookAt(h, back.copy(game.player.eyePos));
}

// ---- the end

/** Somebody has got away. */
export const hasEscaped = (stop: TrafficStop): boolean =>
  stop.runners.some((h) => isHere(h) && !h.cuffed && !isDown(h) && Math.abs(h.pelvis.z) > ZONE_ESC);

export function chaseRules(stop: TrafficStop): void {
  const { runners } = stop;
  // One escape loses the stop, even if the others are secured. Call this only once somebody has
  // run: with an empty list the custody test below is true at once.
  if (hasEscaped(stop)) {
    const line = tr('He disappeared into the fog.', '他消失在霧裡。');
    stop.end(false, tr('Suspect escaped', '嫌犯逃走了'), [...stop.statLines(), line]);
  } else if (runners.every((h) => isSecured(h) || !inReach(h))) {
    // One death decides the title, even when other runners were cuffed.
    const dead = runners.some(({ phys }) => phys.dead);
    const title = dead ? tr('Suspect down', '嫌犯倒地') : tr('Suspect in custody', '嫌犯已逮捕');
    const line = dead
      ? tr('The suspect died.', '嫌犯死亡。')
      : tr('Restrained and taken into custody.', '已控制、逮捕。');
    stop.end(true, title, [...stop.statLines(), line]);
  }
}
