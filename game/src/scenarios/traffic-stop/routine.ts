// routine.ts: what moves a quiet stop on, stage by stage, while the player walks, listens and sits at the laptop.

import { flat } from '../../core/maths';
import { tr } from '../../core/text';
import type { EventId } from './events';
import { leave } from './leaving';
import type { IdResult, Stage } from './records';
import type { TrafficStop } from './stop';
import { dispatch, type Words } from './talk';
import { arrested } from './warrant';

/** Each frame of dt s. In the other stages F does it, or a line that is said. */
export const RULES: Partial<Record<Stage, (stop: TrafficStop, dt: number) => void>> = {
  ...{ incar: getOut, approach: walkUp, talk: listen, card: holdOutCard, check, write, leave },
  order: arrested,
};

/** m over the ground */
const fromWindow = ({ winPos, game: { player } }: TrafficStop): number =>
  flat(player.position.x - winPos.x, player.position.z - winPos.z);

// ---- up to the window

function getOut(stop: TrafficStop): void {
  if (stop.game.player.vehicle) return;
  stop.stage = 'approach';
  stop._goal(tr("Walk up to the driver's window.", '走到駕駛座的車窗旁。'));
}

const NEAR = 5; // m

function walkUp(stop: TrafficStop): void {
  if (stop.game.player.vehicle || fromWindow(stop) > NEAR) return;
  stop.winWant = 1;
  awaitRequest(stop);
  if (stop.event === 'drive' && stop.when === 'approach') stop._bolt();
}

function awaitRequest(stop: TrafficStop): void {
  stop.stage = 'ask';
  stop._goal(tr('Ask the driver for license and registration (F).', '向駕駛要駕照和行照（F）。'));
}

const LEAVES = 6; // m

function listen(stop: TrafficStop): void {
  if (!stop.game.player.vehicle && fromWindow(stop) <= LEAVES) return;
  stop._interrupt();
  stop._say(stop.name, tr('...Officer?', '……警察先生？'), 1.6);
  awaitRequest(stop);
}

// ---- the licence

const ASKS = 7; // s of holding it out
const GIVES_UP = 3;
const TOO_FAR = 9; // m

function holdOutCard(stop: TrafficStop, dt: number): void {
  stop.cardT += dt;
  if (stop.cardT > ASKS && stop._once('card')) {
    stop._say(stop.name, tr('Uh... you want this or not?', '呃……你要不要拿？'), 2);
  }
  if (stop.cardT <= GIVES_UP || fromWindow(stop) <= TOO_FAR) return;
  stop._interrupt();
  stop.once.delete('card');
  awaitRequest(stop);
}

const IMPATIENT = 22; // s after which they don't wait for the player to sit down
const CHECKS = 6; // s
const WRITES = 4;

/** Their attackers come out while the player is busy. */
const TRICKS: ReadonlySet<EventId> = new Set<EventId>(['exit', 'carcover', 'flank', 'ambush']);

function check(stop: TrafficStop, dt: number): void {
  const { event } = stop;
  stop.checkT += dt;
  if (stop.checkT > IMPATIENT && TRICKS.has(event) && !stop.trig) stop._trigger();
  if (stop.stage !== 'check') return;
  if (!workOn(stop, dt / CHECKS, tr(`Running license: ${stop.name}`, `查詢駕照：${stop.name}`))) return;
  const strikes = TRICKS.has(event) || event === 'run' || event === 'drive';
  if (strikes && stop.when === 'check' && stop.prog >= stop.trigAt && !stop.trig) stop._trigger();
  if (stop.prog >= 1 && stop.stage === 'check') report(stop);
}

/** At the laptop, which takes the player sitting there. */
function workOn(stop: TrafficStop, more: number, label: string): boolean {
  const { game, police, ui, arrest } = stop;
  if (game.player.vehicle !== police) {
    if (!arrest.busy) ui.progress('', -1); // the bar shows one thing at a time
    return false;
  }
  stop.prog += more;
  ui.progress(label, stop.prog);
  return true;
}

const FOUND: Record<IdResult, Words> = {
  valid: ['License valid, no warrants.', '駕照有效，沒有通緝。'],
  suspended: ['License is suspended.', '駕照已被吊扣。'],
  warrant: ['Subject has an active felony warrant. Use caution.', '該員有重罪通緝在身，注意安全。'],
};

function report(stop: TrafficStop): void {
  const { idResult, game, ui } = stop;
  stop.prog = 0;
  game.audio.radio();
  stop._say(dispatch(), tr(...FOUND[idResult]), 3.5);
  stop.stage = idResult === 'warrant' ? 'warrant' : 'write';
  if (idResult !== 'warrant') return;
  ui.progress('', -1);
  const text = tr(
    'The driver has an active warrant. Go back and order him out of the car (F at the window), then restrain him.',
    '駕駛有通緝在身。回去叫他下車（在車窗按 F），然後控制住。',
  );
  stop._goal(text, tr('FELONY WARRANT', '重罪通緝'));
}

// ---- the citation

function write(stop: TrafficStop, dt: number): void {
  if (!workOn(stop, dt / WRITES, tr('Writing the citation', '開罰單')) || stop.prog < 1) return;
  stop.stage = 'handover';
  stop.ui.progress('', -1);
  const text = tr(
    'Bring the citation and license back to the driver (F at the window).',
    '把罰單和駕照拿給駕駛（在車窗按 F）。',
  );
  stop._goal(text);
}
