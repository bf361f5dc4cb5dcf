// conversation.ts: what the player and the driver say to each other at the window, and what passes from hand to hand.

import { Vector3 } from 'three';
import type { Human } from '../../body/human/human';
import { oneOf } from '../../core/random';
import { tr } from '../../core/text';
import type { Line } from '../dialogue';
import type { TrafficStop } from './stop';
import { speaker, type Words, you } from './talk';

// ---- the licence

const WARY: readonly Words[] = [
  ["Uh, yeah... sure. What's this about?", '呃……好。是有什麼事嗎？'],
  ["Why'd you pull me over? I didn't do anything.", '你幹嘛攔我？我又沒怎樣。'],
];

/**
 * The whole answer is chosen now, before the player's question has been spoken. What follows from
 * it hangs on the lines as fn and comes with them.
 */
export function askId(stop: TrafficStop): void {
  stop.stage = 'talk';
  const text = tr('Evening. License and registration, please.', '晚安，駕照跟行照麻煩一下。');
  stop.talk([{ who: you(), text, dur: 2.4 }, ...answer(stop)]);
}

/**
 * Decides how the event shows itself at the window. Attacks and an escape at this moment come
 * first and return their own lines; whatever is left ends with the licence being offered.
 */
function answer(stop: TrafficStop): Line[] {
  const { event, when, name: who, attacker, driver } = stop;
  const flees = event === 'run' || event === 'drive';
  if (event === 'window') {
    return [
      { who, text: tr("...Yeah. Hold on. It's in the glovebox.", '……好。等一下，在置物箱裡。'), dur: 2 },
      { who, text: tr('Sorry, officer.', '對不起了，警察先生。'), dur: 0.6, fn: () => shoots(stop, driver) },
    ];
  }
  // Without an attacker this falls through, and the driver simply hands over the licence.
  if (event === 'paxwin' && attacker) {
    const text = tr('Drive, man. DRIVE!', '開車啊！快開！');
    return [
      { who, text: tr("Sure, it's... somewhere in here.", '好，在……這裡面某個地方。'), dur: 1.8 },
      { who: speaker(stop, attacker), text, dur: 0.7, fn: () => shoots(stop, attacker) },
    ];
  }
  // A driver who means to flee at another moment goes on to hand over the licence, but with wary
  // words.
  if (flees && when === 'ask') {
    return [{ who, text: tr('Yeah... hold on a second.', '好……等一下。'), dur: 1.6, fn: () => stop._bolt() }];
  }
  // The wary words are a hint for the player: they are said if trouble is still to come from
  // flight, from a gun in place of the card, or at the handover.
  const wary = flees || event === 'idgun' || event === 'handover';
  const text = tr('The driver hands you a license.', '駕駛把駕照遞出來。');
  return [
    wary ? { who, text: tr(...oneOf(WARY)), dur: 2.4 } : willing(who),
    { who: '', text, dur: 0.4, fn: () => offerCard(stop) },
  ];
}

const willing = (who: string): Line =>
  oneOf([
    { who, text: tr('Sure, officer. Here you go.', '好的，警察先生，給你。'), dur: 2.2 },
    { who, text: tr('Was I speeding? Sorry about that.', '我開太快了嗎？不好意思。'), dur: 2.4 },
  ]);

/**
 * The person is the one known when the lines were made, not when they are spoken. Nobody at all is
 * allowed, and then nothing happens.
 */
function shoots(stop: TrafficStop, h: Human | null): void {
  if (h) stop._attackWindow(h);
}

export function offerCard(stop: TrafficStop): void {
  stop.stage = 'card';
  // The point is a fresh vector at the origin, to be moved to the hand later. take is false while
  // the driver gives something and true when he is to receive it, as in handOver.
  stop.offer = { pt: new Vector3(), gun: stop.event === 'idgun', take: false };
  stop.handT = stop.cardT = 0;
  stop._goal(tr('Take the license (F).', '拿駕照（F）。'));
}

export function takeCard(stop: TrafficStop): void {
  stop.card.visible = false;
  // With the offer gone, the same card can't be taken twice.
  stop.offer = null;
  stop.game.audio.click(0.3);
  stop.stage = 'check';
  stop.checkT = 0;
  stop._say('', tr(`License: ${stop.name}`, `駕照：${stop.name}`), 2.4);
  stop._goal(tr('Return to your patrol car and run the license.', '回警車查詢駕照。'));
}

// ---- the citation

const THANKS: readonly Words[] = [
  ['Yeah, yeah. Thanks.', '好啦好啦，謝了。'],
  ['Have a good night, officer.', '辛苦了，警察先生。'],
];

/**
 * The last moment at which the driver can attack. If he does, the function returns before an offer
 * is made, so the citation never reaches his hand.
 */
export function handOver(stop: TrafficStop): void {
  const { name: who, driver } = stop;
  stop.stage = 'talk2';
  const text = tr(
    "Here's your citation and your license. You can contest it in court.",
    '這是你的罰單跟駕照，有異議可以向法院申訴。',
  );
  stop.talk([{ who: you(), text, dur: 2.6 }]);
  if (stop.event === 'handover') {
    const no = tr("I'm not going back.", '我不會再回去了。');
    stop.talk([{ who, text: no, dur: 0.7, fn: () => shoots(stop, driver) }]);
    return;
  }
  // The offer stands while he says his thanks; letGo, which hangs on that line, withdraws it.
  stop.offer = { pt: new Vector3(), gun: false, take: true };
  stop.handT = 0;
  stop.talk([{ who, text: tr(...oneOf(THANKS)), dur: 2, fn: () => letGo(stop) }]);
}

/**
 * Clears the hand and the ticket, lets the window go back to 0, as at the start of a stop, and
 * counts the time of leaving from zero.
 */
function letGo(stop: TrafficStop): void {
  stop.offer = null;
  stop.ticket.visible = false;
  stop.winWant = 0;
  stop.stage = 'leave';
  stop.leaveT = 0;
}
