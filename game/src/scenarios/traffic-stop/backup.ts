// backup.ts: the panic button, the patrol car that comes, and the two officers in it.

import type { Human } from '../../body/human/human';
import type { CarSeat } from '../../cars/specs/spec';
import { uniform } from '../../core/random';
import { tr } from '../../core/text';
import { COP_OUTFIT, makeCop } from '../../police/officer';
import { addRider } from '../riders';
import { driveLane } from './lane';
import { getOut } from './leading';
import { seated } from './occupant';
import type { TrafficStop } from './stop';
import { dispatch, officer, unit27 } from './talk';

/** Once a frame of dt s. */
export function backupTick(stop: TrafficStop, dt: number): void {
  const { game, backupState } = stop;
  const { simTime } = game;
  // Times below 0 mean that nothing is planned. The button comes first, because it may bring
  // backupAt forward for the check below.
  if (stop.panicAt >= 0 && simTime >= stop.panicAt) pressButton(stop);
  if (backupState === 'home') {
    // A car whose body is not made yet stays at home. The time is compared anew in each frame, so
    // it sets out late rather than not at all.
    if (stop.backupAt >= 0 && simTime >= stop.backupAt && !stop.backup.bare) setOut(stop);
  } else if (backupState === 'enroute') drive(stop, dt);
  else for (const h of stop.cops) if (seated(h)) getOut(h);
}

function pressButton(stop: TrafficStop): void {
  const { game } = stop;
  // Cleared at once, or the alarm would sound again in the next frame.
  stop.panicAt = -1;
  game.audio.panic();
  const call = tr(
    'Unit 12 emergency button activated. All units, officer needs assistance!',
    '12 號車觸發緊急按鈕。各單位注意，員警需要支援！',
  );
  stop._say(dispatch(), call, 4);
  // Help that is already close is not put off. At 100 s, a car due at 130 s now comes between 103
  // and 105 s, while one due at 104 s keeps its time.
  if (stop.backupAt < 0 || stop.backupAt > game.simTime + 5) stop.backupAt = game.simTime + uniform(3, 5);
}

// ---- on its way

const COMES = 14; // m/s, out of the fog

function setOut(stop: TrafficStop): void {
  const { game, backup, cfg } = stop;
  const [x, z] = cfg.backupIn;
  stop.backupState = 'enroute';
  game.ropes.forgetOwner(backup);
  // It appears already rolling at 14 m/s. Since the start of the stop it has stood hidden in its
  // garage with the brake on, so both must be undone here.
  backup.placeAt({ x, y: game.world.groundAt(x, z, 1), z }, 0, COMES);
  backup.group.visible = true;
  backup.npcDrive = true;
  backup.ctl.brake = false;
  // The front seats get an officer each. They are spawned now, after the car has been moved, so
  // that they enter it where it really is.
  for (const seat of backup.seats) if (seat.low === 1) stop.cops.push(addOfficer(stop, seat));
  game.audio.radio();
  const call = stop.callIn
    ? tr('Unit 27, en route to the foot pursuit.', '27 號車，前往支援徒步追捕。')
    : tr('Unit 27 responding, code 3!', '27 號車前往支援，鳴笛前進！');
  stop._say(unit27(), call, 3);
}

function addOfficer(stop: TrafficStop, seat: CarSeat): Human {
  const { game, backup } = stop;
  const h = addRider(backup, seat, (...at) => game.spawn(...at, COP_OUTFIT));
  // Passed as a function, so that an officer can ask again for suspects who have joined since.
  return makeCop(h, () => stop.copSuspects());
}

const LANE = -6.2; // m, x
const SPEED = 17; // m/s
const BEHIND = 7.5; // m from the player's car
const STANDS = { speed: 0.4, near: 1.2, s: 3 }; // m/s, m before the line, s anywhere else

function drive(stop: TrafficStop, dt: number): void {
  const { game, backup, police } = stop;
  const stopZ = police.pos.z - BEHIND;
  driveLane(backup, LANE, SPEED, { thr: 0.7, stopZ });
  // In a paused world dt is 0, and the siren falls silent.
  game.audio.siren(backup, backup.pos, dt > 0);
  const stands = Math.abs(backup.speed) < STANDS.speed;
  // Counts the time at a standstill and starts again as soon as the car moves.
  stop.backupStuckT = stands ? stop.backupStuckT + dt : 0;
  // With the player's car at z = 0 the line is at -7.5, and a car standing beyond -8.7 has
  // arrived. One held up farther back counts as arrived after 3 s, or its officers would sit in it
  // for good.
  if (stands && (backup.pos.z > stopZ - STANDS.near || stop.backupStuckT > STANDS.s)) arrive(stop);
}

function arrive(stop: TrafficStop): void {
  const { game, backup, cops } = stop;
  stop.backupState = 'arrived';
  // The end of the fight reports how long after the attack this was.
  stop.backupT = game.simTime;
  Object.assign(backup.ctl, { throttle: 0, steer: 0, brake: true });
  backup.npcDrive = false;
  game.audio.siren(backup, backup.pos, false);
  // backupTick repeats this in each later frame for whoever is still seated.
  for (const h of cops) getOut(h);
  game.audio.radio();
  stop._say(unit27(), tr('Unit 27 on scene!', '27 號車到場！'), 2.2);
}

// ---- the officers

/** One has pulled him out of the car. */
export function onExtracted(stop: TrafficStop, h: Human): void {
  if (h === stop.custody) stop.doorT = 0;
  if (h.occupant) h.occupant.handsT = 0;
}

export function officerSays(stop: TrafficStop, what: 'taser' | 'staydown'): void {
  if (what === 'taser') stop._say(officer(), tr('Taser! Taser!', '電擊！電擊！'), 1.6);
  else {
    const words = tr('Stay down! Hands behind your back!', '趴著別動！手放到背後！');
    stop._say(officer(), words, 2.2);
  }
}
