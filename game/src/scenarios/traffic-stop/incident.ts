// incident.ts: the player shoots without cause, or somebody is hurt who attacked nobody; and whom the player orders out.

import type { Vector3 } from 'three';
import type { Human } from '../../body/human/human';
import type { Car } from '../../cars/car';
import { chance, oneOf, uniform } from '../../core/random';
import { tr } from '../../core/text';
import type { ArmKind } from '../../weapons/carried/record';
import { allAttack, isBeaten } from './attack';
import { still } from './cars';
import { VIOLENT } from './events';
import { getOut } from './leading';
import { able, inReach, roleOf, seated } from './occupant';
import { ROUTINE } from './records';
import { breakOff } from './result';
import type { TrafficStop } from './stop';
import { dispatch, speaker, you } from './talk';
import { addVictim, isQuiet } from './watch';

// ---- a shot, a blast

const NEAR = 30; // m from the stopped car
const FREEZES = 5; // s

export function playerShot(stop: TrafficStop): void {
  const { game, car } = stop;
  if (ROUTINE.has(stop.stage) && game.player.position.distanceTo(car.pos) < NEAR) alarm(stop);
}

const CELL = 0.5; // x a pistol, at most: the cells of a burning battery burst for minutes

/**
 * Nobody but the player has anything that goes off. It counts once: not again after the shot that sent it. A car that
 * bursts because it burns doesn't count: either what lit it has, or it was an accident.
 */
export function blast(stop: TrafficStop, at: Vector3, loud = 1): void {
  const { car, panicT, game } = stop;
  if (!isQuiet(stop) || at.distanceTo(car.pos) > NEAR) return;
  stop.bombed = true;
  if (!ROUTINE.has(stop.stage)) return;
  if (panicT <= 0 && !game.cars.some((other) => burstsBurning(other, at))) alarm(stop);
  else if (loud > CELL) freeze(stop);
}

/** Not one whose tank a grenade has just burst: that is heard before the grenade. */
const burstsBurning = ({ fuel, batt, pos, spec }: Car, at: Vector3): boolean =>
  Boolean((fuel?.done && fuel.heat > fuel.boomAt) || batt?.run) && pos.distanceTo(at) < spec.len / 2;

function alarm(stop: TrafficStop): void {
  const { event } = stop;
  stop.discharges++;
  if (stop.panicT > 0) {
    freeze(stop);
    return;
  }
  if (VIOLENT.has(event) && allAttack(stop, (h) => strike(stop, h, 'glock'))) return;
  if (startsFlight(stop)) return;
  freeze(stop);
  const { driver } = stop;
  if (!able(driver)) return;
  const words = oneOf([
    tr('WHOA! WHOA! What the hell?!', '哇！哇！你在幹嘛？！'),
    tr("Don't shoot! Don't shoot!", '不要開槍！不要開槍！'),
    tr('Jesus! Are you crazy?!', '天啊！你瘋了嗎？！'),
  ]);
  stop._say(speaker(stop, driver), words, 2.6);
}

function freeze(stop: TrafficStop): void {
  stop.panicT = FREEZES;
  raiseHands(stop, FREEZES);
}

function raiseHands({ people }: TrafficStop, s: number, but?: Human): void {
  for (const h of people) if (h !== but && able(h)) roleOf(h).handsT = s;
}

/** False: there is nobody left who could. */
function startsFlight(stop: TrafficStop): boolean {
  if (stop.trig || (stop.event !== 'run' && stop.event !== 'drive')) return false;
  stop._bolt();
  return !ROUTINE.has(stop.stage);
}

// ---- somebody is hurt

export function incident(stop: TrafficStop, h: Human, byPlayer: boolean): void {
  const role = roleOf(h);
  role.hurt = true;
  stop._interrupt();
  still(stop.car); // it may be leaving
  stop.winWant = 1;
  if (VIOLENT.has(stop.event) && allAttack(stop, (o) => strikeBack(stop, o))) {
    if (role.plan === 'none') addVictim(stop, h);
    return;
  }
  const flees = startsFlight(stop);
  if (!flees || !able(h)) addVictim(stop, h);
  if (flees) return;
  stop.stage = 'incident';
  const goal = byPlayer
    ? tr(
        "You used force on someone who wasn't attacking. Get them out of the car and restrain them, then wait for backup.",
        '你對沒有攻擊的人動手了。叫他下車、控制住，等支援到場。',
      )
    : tr('Someone was hurt. Secure the scene and wait for backup.', '有人受傷了。控制現場，等支援到場。');
  stop._goal(goal, tr('USE OF FORCE', '使用武力'));
  cryOut(stop, h);
  raiseHands(stop, 8, h);
  callForHelp(stop);
}

function strike(stop: TrafficStop, h: Human, arm: ArmKind): void {
  if (seated(h)) stop._attackWindow(h);
  else stop._hostile(h, arm, { style: 'advance' });
}

function strikeBack(stop: TrafficStop, h: Human): void {
  const arm = h === stop.attacker ? 'glock' : oneOf<ArmKind>(['glock', 'knife']);
  if (seated(h) && !chance(0.6)) {
    stop._hostile(h, arm, { style: 'advance' });
    getOut(h);
  } else strike(stop, h, arm);
}

const JUST_NOW = 0.5; // s

/** Who was struck, not who was only led away. */
function cryOut(stop: TrafficStop, h: Human): void {
  if (!able(h) || h.time - h.lastHitT > JUST_NOW) return;
  const plain = tr("What the hell, man! I'm bleeding!", '你在幹嘛！我在流血！');
  const shot = [
    tr("AAH! You shot me! Why?! I didn't do anything!", '啊！你開槍打我！為什麼？！我什麼都沒做！'),
    tr("Please! Please don't shoot! I have kids!", '拜託！拜託不要開槍！我有小孩！'),
  ];
  const words = stop.game.simTime - stop.shotT < JUST_NOW ? oneOf([...shot, plain]) : plain;
  stop._say(speaker(stop, h), words, 3.2);
}

function callForHelp(stop: TrafficStop): void {
  const { game } = stop;
  game.audio.radio();
  const call =
    stop.shotT >= 0 || stop.bombed
      ? tr(
          'Unit 12, we have reports of shots fired at your location. Unit 27 is responding.',
          '12 號車，報案說你的位置有槍聲。27 號車前往支援。',
        )
      : tr(
          'Unit 12, we have reports of someone hurt at your location. Unit 27 is responding.',
          '12 號車，報案說你的位置有人受傷。27 號車前往支援。',
        );
  stop._after(2.5, () => stop._say(dispatch(), call, 3.8));
  if (stop.backupAt < 0) stop.backupAt = game.simTime + uniform(7, 10);
}

const TAKES_OVER = 3; // s

/** How it ends: never well. Whom the player has harmed he must restrain; all others the officers see to. */
export function incidentRules(stop: TrafficStop): void {
  const { victims, firedOn, discharges, bombed, backupT, game } = stop;
  const dead = victims.filter(({ phys }) => phys.dead).length;
  const secured = victims.every((h) => h.cuffed || !inReach(h));
  const helped = firedOn.size === 0 && backupT >= 0 && game.simTime - backupT > TAKES_OVER;
  if (dead > 0) {
    if (stop._once('death')) stop._after(2.5, () => mourn(stop, dead));
  } else if (!secured && !helped) return;
  else if (firedOn.size === 0 && discharges === 0 && !bombed) breakOff(stop);
  else {
    const line = tr('Nobody in the car attacked you.', '車上沒有人攻擊你。');
    stop.end(false, tr('Unjustified use of force', '不當使用武力'), [...stop.statLines(), line]);
  }
}

function mourn(stop: TrafficStop, n: number): void {
  const line = tr(`${n} person(s) who never attacked you died.`, `${n} 個沒有攻擊你的人死亡。`);
  stop.end(false, tr('An unarmed person died', '沒有武器的人死了'), [...stop.statLines(), line]);
}

// ---- "Out of the car!"

export function canOrderOut(stop: TrafficStop, h: Human): boolean {
  const { victims, stage, hostiles, fleeCar } = stop;
  if (victims.includes(h) || roleOf(h).runSur || isBeaten(stop, h)) return true;
  return (stage === 'fight' || stage === 'incident') && !hostiles.includes(h) && !fleeCar;
}

export function orderOut(stop: TrafficStop, h: Human): void {
  const role = roleOf(h);
  stop._say(you(), tr('Out of the car! Slowly! Hands up!', '下車！慢慢來！手舉起來！'), 2);
  if (stop.runners.includes(h) || isBeaten(stop, h)) {
    role.walkScript = null;
    role.handsT = 0;
    stop._comply(h);
  } else if (h === stop.driver && stop.stage === 'warrant') stop._orderDriver();
  else if (role.plan === 'attack' || role.plan === 'accomplice') {
    stop._hostile(h, oneOf<ArmKind>(['glock', 'knife']));
    getOut(h);
  } else {
    stop._comply(h);
    addVictim(stop, h);
  }
}

/** The player tackles him. */
export function onForce(stop: TrafficStop, h: Human): void {
  const { hostiles, runners, walker, event, driver } = stop;
  const earned = hostiles.includes(h) || runners.includes(h) || h === walker;
  if (!earned && !(event === 'drive' && h === driver)) stop.firedOn.add(h);
}
