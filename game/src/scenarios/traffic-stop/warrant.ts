// warrant.ts: a driver who is wanted: he is told to get out, and does, or doesn't.

import type { Human } from '../../body/human/human';
import { chance, oneOf } from '../../core/random';
import { tr } from '../../core/text';
import { canLead, getOut, standWithHandsUp } from './leading';
import { roleOf, seated } from './occupant';
import type { TrafficStop } from './stop';
import { speaker, type Words, you } from './talk';

const RUNS = 0.3; // chance
const DOES: readonly Words[] = [
  ['This is a mistake, man... okay.', '一定是搞錯了……好啦。'],
  ["Alright. Don't shoot.", '好，別開槍。'],
];

/**
 * Gives the order and picks the answer. A driver at the handover, or one whose plan is to attack,
 * refuses; of the others about 3 in 10 pretend to obey and run, and the rest comply. What he does
 * hangs on his spoken line as its fn, so it isn't started here.
 */
export function orderDriver(stop: TrafficStop): void {
  const { driver, name: who } = stop;
  if (!driver) return;
  stop.stage = 'order';
  const text = tr(
    'Step out of the car. Keep your hands where I can see them.',
    '下車。手放在我看得到的地方。',
  );
  stop.talk([{ who: you(), text, dur: 2.4 }]);
  if (stop.event === 'handover' || roleOf(driver).plan === 'attack') {
    const no = tr('Yeah? Make me.', '是喔？你試試看。');
    stop.talk([{ who, text: no, dur: 0.6, fn: () => stop._attackWindow(driver) }]);
  } else if (chance(RUNS)) {
    const yes = tr("Okay, okay... I'm getting out.", '好啦好啦……我下車。');
    stop.talk([{ who, text: yes, dur: 1.4, fn: () => getOutAndRun(stop, driver) }]);
  } else stop.talk([{ who, text: tr(...oneOf(DOES)), dur: 1.6, fn: () => stop._comply(driver) }]);
}

function getOutAndRun(stop: TrafficStop, h: Human): void {
  const role = roleOf(h);
  stop.custody = h; // so it seems
  // Runs repeatedly: while he sits it makes him get out, and on the first call after that it
  // clears the custody and itself, then starts the run. Cleared first, the script can't steer him
  // while he flees.
  role.walkScript = () => {
    if (seated(h)) getOut(h);
    else {
      stop.custody = role.walkScript = null;
      stop._footRun(h);
    }
    return true;
  };
}

/** As soon as he can get out. */
function giveUp(h: Human): boolean {
  // False means that he can neither leave a seat nor be led at present.
  if (seated(h)) getOut(h);
  else if (canLead(h)) standWithHandsUp(h);
  else return false;
  return true;
}

export function comply(stop: TrafficStop, h: Human): void {
  stop.custody = h;
  // Keeps him listed once even if he is told again.
  if (!stop.held.includes(h)) stop.held.push(h);
  roleOf(h).walkScript = giveUp;
  // At this stage the order was for the driver; otherwise the text has to say who is coming out.
  if (stop.stage === 'order') {
    const text = tr('The driver is stepping out. Restrain him (F).', '駕駛下車了。上前控制他（F）。');
    stop._goal(text, tr('ARREST', '逮捕'));
    return;
  }
  const who = speaker(stop, h);
  const text = tr(
    `${who} is stepping out with hands up. Restrain them (F).`,
    `${who}舉著手下車了。上前控制（F）。`,
  );
  stop._say('', text, 3);
}

/** The order was followed to its end. */
export function arrested(stop: TrafficStop): void {
  const { custody, driver } = stop;
  // A passenger in cuffs doesn't complete the warrant.
  if (!custody?.cuffed || custody !== driver) return;
  const peaceful = tr(
    'The wanted driver was taken into custody without a fight.',
    '通緝犯沒有反抗，已逮捕。',
  );
  stop.end(true, tr('Arrest made', '逮捕到案'), [...stop.statLines(), peaceful]);
}
