// english.ts: the English article.

import { fmtTime, type InjuryFacts, type SuspectFacts } from './facts';
import type { PaperRecord } from './record';
import type { Reporter } from './reporter';

/**
 * Words the English article from counts that are already made. Most of the work here is grammar:
 * singular or plural, articles before nouns, and commas with a final "and". Suspects and wounds
 * are first collected as short phrases, which `list` joins into one sentence. The suspects
 * paragraph is made of two sentences, weapons and then fates, and the second brings its own
 * leading space.
 */
const NUMBERS = ['no', 'one', 'two', 'three', 'four', 'five', 'six', 'seven', 'eight', 'nine'];

/** They complete "Witnesses say ...". */
const EVENTS: Readonly<Record<string, string>> = {
  window: 'the driver opened fire straight through the window',
  idgun: 'the driver reached for a licence and came back with a gun',
  paxwin: 'a passenger opened fire from the car window',
  exit: 'someone stepped out of the car and went straight for the officer',
  carcover: 'the occupants ducked behind the car and started shooting',
  flank: 'a passenger slipped out to come around the officer’s side',
  ambush: 'an accomplice waiting nearby opened fire on the officer',
  handover: 'the driver lunged the moment the citation was handed over',
  run: 'the driver jumped out and ran off on foot',
  drive: 'the driver floored it and tore off down the street',
};

/**
 * The singular carries its article because it stands alone in a sentence; the plural follows a
 * number word. armName takes the article off again.
 */
const ARMS: Readonly<Record<string, readonly [one: string, several: string]>> = {
  glock: ['a Glock pistol', 'Glock pistols'],
  ak: ['an AK-pattern rifle', 'AK-pattern rifles'],
  shotgun: ['a pump-action shotgun', 'pump-action shotguns'],
  knife: ['a knife', 'knives'],
  bat: ['a baseball bat', 'baseball bats'],
  thrown: ['a grenade', 'grenades'],
};
const OTHER_ARM = ['a firearm', 'firearms'] as const;

export const ENGLISH: Reporter = {
  lead: ({ map, ...o }) => (map === 'traffic' ? trafficLead(o) : drillLead(o)),
  witnesses: (event) => EVENTS[event] && `Witnesses say ${EVENTS[event]}.`,
  // outcomes starts with a space to follow the weapons sentence. When arms returns an empty
  // string, trim removes that space from the start of the paragraph.
  suspects: (facts) => (arms(facts) + outcomes(facts)).trim(),
  injuries: (facts) => `According to the incident report, the officer was ${list(wounds(facts))}.`,
  hostages(n, dead) {
    if (!dead) return `${n === 1 ? 'The hostage was' : `All ${word(n)} hostages were`} brought out alive.`;
    const whole = n === 1 ? 'The hostage' : `All ${word(n)} hostages`;
    const some = `${capital(word(dead))} of the ${word(n)} hostages`;
    // Zero dead has returned above. Three hostages with one dead give "One of the three hostages
    // did not make it out alive."
    return `${dead === n ? whole : some} did not make it out alive.`;
  },
  heart(bpm) {
    const clause =
      bpm > 140
        ? ', a level medics describe as the body fighting to stay alive'
        : bpm > 110
          ? ' as adrenaline took over'
          : '';
    return `Monitors recorded the officer’s heart rate peaking at ${bpm} beats per minute${clause}.`;
  },
  // "an AK-pattern rifle" becomes "AK-pattern rifle", as the caption puts "the" before it. For an
  // unknown kind the optional chain stops before replace, and the fallback word is used.
  armName: (kind) => ARMS[kind]?.[0].replace(/^an? /, '') ?? 'weapon',
};

/**
 * From ten on the digits are printed, so 12 gives "12".
 */
const word = (n: number) => NUMBERS[n] ?? String(n);
const capital = (text: string) => text[0].toUpperCase() + text.slice(1);
const times = (n: number) => (n === 1 ? 'once' : `${word(n)} times`);

function list(phrases: string[]): string {
  // The list must not be empty, or `last` is undefined and ends up in the sentence. The callers
  // see to that: arms returns early without weapons, every suspect falls into one group, and each
  // kind of hit has a phrase. Three phrases give "a, b and c".
  const last = phrases[phrases.length - 1];
  return phrases.length > 1 ? `${phrases.slice(0, -1).join(', ')} and ${last}` : last;
}

type Ending = Pick<PaperRecord, 'ok' | 'time' | 'dead' | 'hits'>;

function trafficLead({ ok, time, dead, hits }: Ending): string {
  const start = `MAIN ST — What began as a stop on the 1200 block of Main Street ${ok ? 'ended' : 'went badly wrong'} after ${fmtTime(time)} on scene. `;
  if (dead) {
    return `${start}The responding officer was struck and went down before the situation could be brought under control.`;
  }
  if (!hits) return `${start}The officer was not hurt.`;
  return `${start}The officer was hit ${hits} time${hits === 1 ? '' : 's'} but stayed on their feet.`;
}

function drillLead({ ok, time, dead, hits }: Ending): string {
  const start = `TRAINING AREA — A close-quarters drill inside House B ${ok ? 'was completed' : 'ended in failure'} after ${fmtTime(time)}. `;
  if (dead) return `${start}The entry officer went down inside the house.`;
  if (!hits) return `${start}The entry officer came out without a scratch.`;
  return `${start}The entry officer took ${hits} hit${hits === 1 ? '' : 's'} while clearing the rooms.`;
}

function arms({ n, armed, bare }: SuspectFacts): string {
  if (!armed.length && !bare) return '';
  // Bare fists are certain here, since the case with neither weapons nor fists has returned.
  if (!armed.length) {
    return n === 1
      ? 'The suspect came at the officer with nothing but their own fists.'
      : 'The suspects came at the officer with nothing but their fists.';
  }
  const phrases = armed.map(({ kind, n: k }) => {
    const [one, several] = ARMS[kind] ?? OTHER_ARM;
    return k === 1 ? one : `${word(k)} ${several}`;
  });
  const rest =
    bare === 0
      ? ''
      : bare === 1
        ? '; another came at the officer with bare fists'
        : `; ${word(bare)} others came at the officer with bare fists`;
  // The verb follows the number of all suspects, not of the armed. With two Glocks and one pair of
  // fists it reads: "Police said the suspects were armed with two Glock pistols; another came at
  // the officer with bare fists."
  return `Police said the ${n === 1 ? 'suspect was' : 'suspects were'} armed with ${list(phrases)}${rest}.`;
}

function outcomes({ n, killed, custody, ground, loose }: SuspectFacts): string {
  const who = (k: number) => (n === 1 ? 'the suspect was' : `${word(k)} ${k === 1 ? 'was' : 'were'}`);
  const groups: [number, string][] = [
    [killed, 'killed'],
    [custody, 'taken into custody'],
    [ground, 'left on the ground'],
    [loose, 'still on the loose when it ended'],
  ];
  const phrases = groups.filter(([k]) => k > 0).map(([k, fate]) => `${who(k)} ${fate}`);
  // The groups add up to n, so a lone suspect has exactly one phrase. Three suspects, one killed
  // and two cuffed, give "Of the three suspects, one was killed and two were taken into custody."
  return n === 1 ? ` In the end ${phrases[0]}.` : ` Of the ${word(n)} suspects, ${list(phrases)}.`;
}

function wounds(facts: InjuryFacts): string[] {
  const { bullets, stabs, blows, blasts, burns } = facts;
  const phrases: string[] = [];
  if (bullets) phrases.push(struck(facts));
  if (stabs) phrases.push(`stabbed ${times(stabs)}`);
  if (blows) phrases.push(`hit ${times(blows)} by fists or a club`);
  if (blasts) phrases.push('caught in an explosion');
  if (burns) phrases.push('burned');
  return phrases;
}

function struck({ bullets, vest, less }: InjuryFacts): string {
  const rounds = bullets === 1 ? 'struck by one round' : `struck by ${word(bullets)} rounds`;
  const all = bullets === 1 ? ', which the vest stopped' : ', all of them stopped by the vest';
  // `vest` counts bullets only and cannot exceed `bullets`, so equality means all. Three bullets
  // with one stopped give ", one of them stopped by the vest".
  const stopped = vest === 0 ? '' : vest === bullets ? all : `, ${word(vest)} of them stopped by the vest`;
  const mild = bullets === 1 ? ' (it was less-lethal)' : ' (all less-lethal)';
  // `less` is counted over all kinds of hit, not only bullets, so it may be the larger number.
  const soft = less === 0 ? '' : less >= bullets ? mild : ` (${word(less)} less-lethal)`;
  return rounds + stopped + soft;
}
