/*
 * Checks the newspaper's text from the outside: a small record of a finished mission goes in, and
 * headline, figures or sentences are compared with what a reader would see. `record` and `suspect`
 * supply a quiet default, so a case names just the facts that matter to it. The headline cases
 * guard above all against claims the record doesn't bear out. Most comparisons look for a
 * fragment, which leaves the rest of the page free to change.
 */
import { expect, test } from 'vitest';
import { writeArticle } from './article';
import { sortLines } from './facts';
import { frontOf } from './headlines';
import type { PaperRecord, Suspect } from './record';

/**
 * A successful traffic stop in which nothing happened. `more` is spread last, so it wins over the
 * defaults.
 */
const record = (more: Partial<PaperRecord>): PaperRecord => ({
  ok: true,
  title: 'Scene secured',
  lines: [],
  keys: [],
  map: 'traffic',
  dead: false,
  hits: 0,
  time: '1:05',
  peak: 0,
  sus: [],
  hitLog: [],
  ...more,
});
/**
 * Neither dead, cuffed nor down unless `fate` says so; an empty `arm` stands for somebody unarmed.
 */
const suspect = (arm: string, fate: Partial<Suspect> = {}): Suspect => ({
  arm,
  dead: false,
  cuffed: false,
  down: false,
  ...fate,
});

test('a stop without events gets the same joke each time the page is drawn', () => {
  const quiet = record({ title: 'Stop complete', time: '0:42' });
  const page = { headline: 'SLOW NEWS DAY ON MAIN STREET', joke: 'This story was going to be longer.' };
  expect(frontOf(quiet)).toMatchObject(page);
  // A photo must not change which joke is picked.
  expect(frontOf({ ...quiet, photo: 'data:' })).toMatchObject(page);
  // Blame outranks the joke, even after a mission that went well.
  expect(frontOf({ ...quiet, blame: ['Fired 1 time(s) without cause'] }).headline).toContain('USE OF FORCE');
  // A title in another script moves to the deck under an English headline. `toEqual` also rules
  // out a joke here.
  expect(frontOf(record({ title: '任務', ok: false }))).toEqual({ headline: 'MISSION FAILED', deck: '任務' });
});

// Shots alone don't make a gunfight: the driver's case has `gunfire` too, but nobody else was
// armed, so the death leads. The runner has no suspect on record, and the title has to tell of the
// death.
test.each<[what: string, Partial<PaperRecord>, headline: string]>([
  ['a fight with guns', { gunfire: true, sus: [suspect('glock', { dead: true })] }, 'GUNFIRE ERUPTS'],
  ['a knife, and no shot', { sus: [suspect('knife', { cuffed: true })] }, 'IN CUSTODY'],
  [
    'a knife, and a death without a shot',
    { sus: [suspect('knife', { dead: true })] },
    'ENDS BEFORE ITS TIME',
  ],
  ['a driver who only fled', { gunfire: true, sus: [suspect('', { dead: true })] }, 'UNARMED CIVILIAN DIES'],
  ['a runner', { title: 'Suspect down', gunfire: true }, 'UNARMED CIVILIAN DIES'],
])('the headline is true of %s', (_, more, headline) => {
  expect(frontOf(record(more)).headline).toContain(headline);
});

test('lines become figures or sentences', () => {
  // The third line has a colon in its time of 0:12 and must still stay a sentence. The peak is no
  // line at all: it is rounded from 140.6 to 141 and put last among the figures.
  const lines = ['Time  1:05', 'Hostages alive: 2 / 3', 'Backup arrived 0:12 after the attack began.'];
  expect(sortLines(record({ lines, peak: 140.6 }))).toEqual({
    stats: [
      ['Time', '1min5sec'],
      ['Hostages alive', '2 / 3'],
      ['Peak heart rate', '141 bpm'],
    ],
    notes: ['Backup arrived 0:12 after the attack began.'],
  });
});

// Weapons are counted by the name they get in print: the uzi and the mp5 have none of their own
// and add up to "two firearms", while the ak is told apart. Fists are no weapon, so they get a
// clause to themselves.
test.each<[string, Partial<PaperRecord>, string]>([
  [
    'one suspect',
    { sus: [suspect('knife', { cuffed: true })] },
    'Police said the suspect was armed with a knife. In the end the suspect was taken into custody.',
  ],
  [
    'three suspects',
    {
      sus: [
        suspect('glock', { dead: true }),
        suspect('glock', { cuffed: true }),
        suspect('fists', { cuffed: true }),
      ],
    },
    'Police said the suspects were armed with two Glock pistols; another came at the officer with bare fists. ' +
      'Of the three suspects, one was killed and two were taken into custody.',
  ],
  [
    'weapons without a name',
    { sus: [suspect('uzi', { dead: true }), suspect('ak', { dead: true }), suspect('mp5', { dead: true })] },
    'Police said the suspects were armed with two firearms and an AK-pattern rifle. ' +
      'Of the three suspects, three were killed.',
  ],
  [
    'a vest that held',
    { hitLog: [{ kind: 'bullet', vest: true }, { kind: 'bullet', vest: true }, { kind: 'stab' }] },
    'According to the incident report, the officer was struck by two rounds, all of them stopped by the vest and stabbed once.',
  ],
  ['hostages', { hostages: { n: 3, dead: 1 } }, 'One of the three hostages did not make it out alive.'],
  [
    'a racing heart',
    { peak: 111 },
    'Monitors recorded the officer’s heart rate peaking at 111 beats per minute as adrenaline took over.',
  ],
])('the article tells of %s', (_, more, sentence) => {
  // The sentence has to appear word for word, somewhere in the article.
  expect(writeArticle(record(more), undefined, [])).toContain(sentence);
});
