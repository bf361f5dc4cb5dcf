// crowd.ts: what ten people in the lab do about a shot into the floor and a hit: prints who was in which state and how
// often that changed, and draws where everybody went.
// `npm run crowd -- [--people 10] [--seconds 60] [--seed 1] [--hit SHO_L] [--out tracks.svg] [--log]`
// With `--turned 2` nobody shoots: that many get the serum, and it prints how many have risen.
// With `--joints` it prints how far everybody's joints went, and how much their bones stretched.
// `--small`: their bodies move by the small-step solver.

import { writeFileSync } from 'node:fs';
import { parseArgs } from 'node:util';
import { isLiveZombie } from '../../game/src/body/human/states';
import { live } from '../../game/src/body/mind/trial';
import { HUMAN } from '../../game/src/body/shape/human-def';
import { infect } from '../../game/src/body/zombie/infection';
import { randomizer } from '../../game/src/core/random';
import { S } from '../../game/src/core/settings';
import { JointAudit } from './joint-audit';
import { type Shooting, stageShooting } from './shooting';
import { drawTracks, type Step } from './tracks';

const COLUMN = 2; // s
const MINUTE = 60; // s
const BRIEF = 0.5; // s: who leaves a state so soon has flickered

interface Diary {
  walk: Step[];
  changes: { t: number; from: string; to: string; after: number }[];
}

const { values } = parseArgs({
  options: {
    people: { type: 'string', default: '10' },
    seconds: { type: 'string', default: '60' },
    seed: { type: 'string', default: '1' },
    hit: { type: 'string', default: 'SHO_L' },
    out: { type: 'string' },
    turned: { type: 'string', default: '0' },
    log: { type: 'boolean', default: false },
    joints: { type: 'boolean', default: false },
    small: { type: 'boolean', default: false },
  },
});

function main(): void {
  Math.random = randomizer(Number(values.seed));
  S.body.ragdollV2 = values.small;
  const seconds = Number(values.seconds);
  const turned = Number(values.turned);
  const shooting = stageShooting(Number(values.people), values.hit);
  if (turned > 0) {
    countTurned(shooting, turned, seconds);
    return;
  }
  if (values.joints) {
    auditJoints(shooting, seconds);
    return;
  }
  const diaries = watch(shooting, seconds);
  printStates(diaries, seconds);
  printChanges(diaries, seconds);
  if (!values.out) return;
  const { world, player } = shooting.game;
  const { x, z } = player.position;
  const walks = diaries.map(({ walk }) => walk);
  writeFileSync(values.out, drawTracks(world, walks, [{ x, z, text: 'player' }]));
}

function countTurned({ game, crowd }: Shooting, first: number, seconds: number): void {
  game.onHumanHit = () => {};
  for (const { h } of crowd.slice(0, first)) infect(h, true);
  for (let t = 0; t < seconds; t += MINUTE / 2) {
    live(game, MINUTE / 2);
    const risen = crowd.filter(({ h }) => isLiveZombie(h)).length;
    const dead = crowd.filter(({ h }) => h.phys.dead).length;
    console.log(`${t + MINUTE / 2} s: ${risen} have risen, ${dead} are dead`);
  }
}

function auditJoints({ crowd, play }: Shooting, seconds: number): void {
  const audit = new JointAudit(HUMAN);
  play(seconds, (t) => {
    for (const { h } of crowd) audit.measure(h, t);
  });
  for (const [what, line] of Object.entries(audit.report())) console.log(`${what.padEnd(12)} ${line}`);
}

function watch({ crowd, play }: Shooting, seconds: number): Diary[] {
  const diaries = crowd.map((): Diary => ({ walk: [], changes: [] }));
  const last = crowd.map(() => ({ state: 'calm', since: 0 }));
  play(seconds, (t) => {
    for (const [n, { h }] of crowd.entries()) {
      const { state, since } = last[n];
      if (h.state !== state) {
        diaries[n].changes.push({ t, from: state, to: h.state, after: t - since });
        last[n] = { state: h.state, since: t };
      }
      const { x, z } = h.pelvis;
      diaries[n].walk.push({ x, z, state: h.state });
    }
  });
  return diaries;
}

/** One line a person, one column every two seconds. */
function printStates(diaries: readonly Diary[], seconds: number): void {
  const width = 6;
  const row = (cells: string[]) => cells.map((s) => s.slice(0, width - 1).padEnd(width)).join('');
  const times = Array.from({ length: Math.floor(seconds / COLUMN) }, (_, n) => n * COLUMN);
  console.log(row(['', ...times.map(String)]));
  for (const [n, { walk }] of diaries.entries()) {
    console.log(row([`${n}`, ...times.map((t) => walk[Math.floor((t / seconds) * walk.length)].state)]));
  }
}

function printChanges(diaries: readonly Diary[], seconds: number): void {
  console.log('\nperson  changes/min  left within half a second');
  for (const [n, { changes }] of diaries.entries()) {
    const brief = changes.filter(({ after }) => after < BRIEF);
    const list = brief.map(({ from, to, t }) => `${from}>${to} at ${t.toFixed(1)}`).join(', ');
    console.log(
      `${String(n).padStart(6)}${((changes.length * 60) / seconds).toFixed(1).padStart(13)}  ${list}`,
    );
    if (!values.log) continue;
    for (const { t, from, to } of changes) console.log(`${t.toFixed(2).padStart(19)}  ${from} > ${to}`);
  }
}

main();
