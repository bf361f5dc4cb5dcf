// bench.ts: measures the simulation and prints one table a group: `sound`, `frame` and `play` in a browser, all others in
// Node.
// `npm run bench -- ragdoll` runs one group; `--cpu-prof` writes a profile to open in a browser's tools; `--load` only
// sees whether every group and the game start.

import { spawnSync } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import { openGame } from './open-game';
import type { Row } from './rows';

/** Each group is loaded only when it runs, so that one broken room does not stop the others. */
const GROUPS: Record<string, () => Promise<() => Row[] | Promise<Row[]>>> = {
  world: async () => (await import('./world')).benchWorld,
  shots: async () => (await import('./shots')).benchShots,
  minds: async () => (await import('./minds')).benchMinds,
  people: async () => (await import('./people')).benchPeople,
  avatars: async () => (await import('./avatars')).benchAvatars,
  animals: async () => (await import('./animals')).benchAnimals,
  bullets: async () => (await import('./bullets')).benchBullets,
  blood: async () => (await import('./blood')).benchBlood,
  fire: async () => (await import('./fire')).benchFire,
  water: async () => (await import('./water')).benchWater,
  blasts: async () => (await import('./blasts')).benchBlasts,
  taser: async () => (await import('./taser')).benchTaser,
  drones: async () => (await import('./drones')).benchDrones,
  cars: async () => (await import('./cars')).benchCars,
  crash: async () => (await import('./crash')).benchCrash,
  riders: async () => (await import('./riders')).benchRiders,
  highway: async () => (await import('./highway')).benchHighway,
  rigs: async () => (await import('./rigs')).benchRigs,
  dock: async () => (await import('./dock')).benchDock,
  loose: async () => (await import('./loose')).benchLoose,
  airliner: async () => (await import('./airliner')).benchAirliner,
  sharks: async () => (await import('./sharks')).benchSharks,
  maze: async () => (await import('./maze')).benchMaze,
  'car-fire': async () => (await import('./car-fire')).benchCarFire,
  doors: async () => (await import('./doors')).benchDoors,
  ragdoll: async () => (await import('./ragdoll')).benchRagdoll,
  horde: async () => (await import('./horde')).benchHorde,
  fights: async () => (await import('./fights')).benchFights,
  weights: async () => (await import('./weights')).benchWeights,
  sound: async () => (await import('./sound')).benchSound,
  frame: async () => (await import('./frame')).benchFrame,
  play: async () => (await import('./play')).benchPlay,
};

async function main(names: string[]): Promise<void> {
  const wanted = names.length > 0 ? names : Object.keys(GROUPS);
  for (const name of wanted) {
    const load = GROUPS[name];
    if (!load) throw new Error(`No group "${name}". There are: ${Object.keys(GROUPS).join(' ')}`);
    const run = await load();
    print(name, await run());
  }
}

function print(title: string, rows: Row[]): void {
  const width = Math.max(...rows.map((row) => row.what.length));
  console.log(`\n${title}`);
  for (const { what, value, unit } of rows) {
    console.log(`  ${what.padEnd(width)}  ${format(value).padStart(12)} ${unit}`);
  }
}

function format(value: number): string {
  const digits = Math.abs(value) >= 100 ? 0 : 2;
  return value.toLocaleString('en', { maximumFractionDigits: digits, minimumFractionDigits: digits });
}

const args = process.argv.slice(2);
if (args.includes('--cpu-prof')) {
  const rest = args.filter((arg) => arg !== '--cpu-prof');
  const self = fileURLToPath(import.meta.url);
  process.exitCode =
    spawnSync(process.execPath, ['--cpu-prof', '--import', 'tsx', self, ...rest], { stdio: 'inherit' })
      .status ?? 1;
} else if (args.includes('--load')) {
  await Promise.all(Object.values(GROUPS).map((load) => load()));
  await openGame('?test=bench&npc=0&map=lab');
} else {
  await main(args);
}
process.exit(); // a game that was opened has timers, which would go on
