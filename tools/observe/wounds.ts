// wounds.ts: prints the course of a wound as a table over time: `npm run wounds -- [NAME ...]`.

import type { Physiology } from '../../game/src/body/health/physiology';
import { COURSES, type Course, play, STEP } from './wound-courses';

const ROWS = 20;
const FINAL = 'dead for good';

const COLUMNS: readonly [title: string, value: (p: Physiology) => string][] = [
  ['blood %', (p) => (p.vf * 100).toFixed(0)],
  ['ml/s', (p) => p.bleedRate.toFixed(2)],
  ['mmHg', (p) => p.map.toFixed(0)],
  ['pulse', (p) => p.hr.toFixed(0)],
  ['SpO2 %', (p) => p.spo2.toFixed(0)],
  ['conscious', (p) => p.conscious.toFixed(2)],
  ['pain', (p) => p.perceivedPain.toFixed(2)],
  ['damage', (p) => p.brainDamage.toFixed(2)],
  ['state', state],
];

function print(name: string, course: Course): void {
  console.log(`\n${name}: ${course.about}`);
  console.log(row(['time', ...COLUMNS.map(([title]) => title)]));
  // Seconds between regular lines: a course of 10 minutes gets one every 30 s.
  const every = Math.round((course.minutes * 60) / ROWS);
  let next = 0;
  let before = '';
  play(course, (p, t) => {
    // Once the final state has been printed the rest of the course stays silent. The cause may
    // follow in the same text, hence startsWith.
    if (before.startsWith(FINAL)) return;
    // A line at regular times, and one whenever the patient's state changes.
    const now = state(p);
    // Half a step of slack absorbs rounding in t. The first step prints in any case, as next is 0.
    // A line for a changed state leaves the regular times as they are.
    if (t + STEP / 2 < next && now === before) return;
    if (t + STEP / 2 >= next) next += every;
    before = now;
    console.log(row([clock(t), ...COLUMNS.map(([, value]) => value(p))]));
  });
}

function state(p: Physiology): string {
  // Empty causes and stages drop out, so no stray commas appear.
  return [life(p), p.deathCause, p.drownStage].filter(Boolean).join(', ');
}

/**
 * The order decides: death outranks a stopped heart, which outranks consciousness.
 */
function life(p: Physiology): string {
  if (p.dead) return p.revivable ? 'dead, may be revived' : FINAL;
  if (p.cardiacArrest) return 'heart stopped';
  return p.conscious < 0.5 ? 'unconscious' : 'awake';
}

function clock(t: number): string {
  // Rounds down: 125.9 s becomes 2:05.
  return `${Math.floor(t / 60)}:${String(Math.floor(t % 60)).padStart(2, '0')}`;
}

function row(cells: string[]): string {
  const last = cells.length - 1;
  // The state comes last and is not padded, as its length varies.
  return cells.map((cell, i) => (i === last ? `  ${cell}` : cell.padStart(10))).join('');
}

const all: Record<string, Course> = COURSES;
const names = process.argv.slice(2);
/**
 * One unknown name prints the usage and no course at all. `--help` lands here too, but ends with
 * exit code 0.
 */
const unknown = names.find((name) => !all[name]);
if (unknown) {
  console.log(`npm run wounds -- [NAME ...]\n${Object.keys(all).join(' ')}`);
  process.exitCode = unknown === '--help' ? 0 : 1;
} else for (const name of names.length > 0 ? names : Object.keys(all)) print(name, all[name]);
