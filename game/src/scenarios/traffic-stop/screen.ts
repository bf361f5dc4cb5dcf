// screen.ts: what the patrol car's laptop shows of the stop.

import { type MdtContent, mdtScreen } from '../../cars/police/mdt-screen';
import { colourWord } from './descriptions';
import type { Stage } from './records';
import type { TrafficStop } from './stop';

/**
 * Builds the laptop's page from the state of the stop and hands it over to be drawn, at most once
 * per 0.1 s of world time. The stage picks the rows, the footer and either a bar or an alert, with
 * alarm stages tested first. The page only reads the stop, apart from screenAt, which holds the
 * time of the next refresh. Rows are label and value, with an optional third entry for red.
 */
type Row = readonly [label: string, value: string, red?: boolean];

const EVERY = 0.1; // s
const BEGINS = 21 * 60 + 40; // min, the time of day

export function drawScreen(stop: TrafficStop): void {
  const { pc, game } = stop;
  if (!pc?.mdt || game.simTime < stop.screenAt) return;
  stop.screenAt = game.simTime + EVERY;
  const content: MdtContent = {
    title: 'MDT  UNIT 12',
    sub: clock(game.simTime - stop.t0),
    ...contentOf(stop),
  };
  // The text stands for the whole page: equal content gives an equal string, which is why the
  // progress is rounded before it gets here.
  pc.mdt.draw(JSON.stringify(content), (ctx, w, h) => mdtScreen(ctx, w, h, content));
}

function clock(seconds: number): string {
  // BEGINS is 1300 min, so 1500 s into the stop gives 1325, shown as 22:05. The remainder by 24
  // below turns midnight into 00 instead of 24.
  const minutes = BEGINS + Math.floor(seconds / 60);
  const two = (n: number) => String(n).padStart(2, '0');
  return `${two(Math.floor(minutes / 60) % 24)}:${two(minutes % 60)}`;
}

/** Of a stop that is no longer routine. */
const ALARMS: Partial<Record<Stage, string>> = {
  fight: 'OFFICER ATTACKED',
  chase: 'FOOT PURSUIT',
  flee: 'VEHICLE FLEEING',
  incident: 'SHOTS FIRED',
};

function contentOf(stop: TrafficStop): Omit<MdtContent, 'title' | 'sub'> {
  const { stage, prog } = stop;
  // Comes before the routine stages, so trouble replaces whatever page was up. The alert may be an
  // empty string.
  if (ALARMS[stage]) return { rows: [...car(stop), known(stop), backup(stop)], alert: alarm(stop) };
  if (stage === 'check') {
    // Changes halfway through the check, after about 3 s at the laptop.
    const query = prog < 0.5 ? 'DMV ...' : 'DMV / NCIC ...';
    return {
      rows: [...car(stop), driver(stop), ['QUERY', query]],
      bar: inSteps(prog),
      foot: 'RUNNING LICENSE',
    };
  }
  if (stage === 'warrant' || stage === 'order') {
    return { rows: warrant(stop), alert: 'WARRANT - TAKE INTO CUSTODY' };
  }
  if (stage === 'write') return { rows: citation(stop), bar: inSteps(prog), foot: 'WRITING CITATION' };
  if (stage === 'handover' || stage === 'talk2' || stage === 'leave') {
    return { rows: citation(stop), foot: 'CITATION READY' };
  }
  // Left for the stages before the check, and for 'alone', which has no alarm text.
  const foot = stage === 'card' ? 'WAITING FOR LICENSE' : 'CONTACT DRIVER';
  return { rows: [...car(stop), ['LOCATION', 'MAIN ST 1200 N']], foot };
}

/** So that the picture changes 50 times at most while it runs. */
const inSteps = (k: number): number => Math.round(50 * k) / 50;

// ---- rows

function car({ stage, plate, car: { spec }, car }: TrafficStop): Row[] {
  const alarm = ALARMS[stage];
  return [
    ['STATUS', alarm ?? 'TRAFFIC STOP', !!alarm],
    ['PLATE', plate],
    ['VEHICLE', `${colourWord(car)} ${spec.ev ? 'EV CROSSOVER' : 'SEDAN'}`],
  ];
}

const driver = ({ name }: TrafficStop): Row => ['DRIVER', name.toUpperCase()];

/** Only once his licence was looked up, or there is a reason to know him. */
function known(stop: TrafficStop): Row {
  const { prog, stage, idResult } = stop;
  // A runner on foot is named even if no check was begun.
  return prog > 0 || stage === 'chase' || idResult === 'warrant' ? driver(stop) : ['DRIVER', 'UNKNOWN'];
}

const warrant = (stop: TrafficStop): Row[] => [
  driver(stop),
  ['LICENSE', 'VALID'],
  ['WARRANTS', '1 ACTIVE - FELONY', true],
  ['CHARGE', 'AGG ASSAULT / FTA'],
  ['ACTION', 'ARREST', true],
];

function citation(stop: TrafficStop): Row[] {
  // A check that finds a warrant leads to the warrant page instead of the citation, so the row for
  // warrants can be fixed here.
  const suspended = stop.idResult === 'suspended';
  const { text, fine } = stop.viol;
  return [
    driver(stop),
    ['LICENSE', suspended ? 'SUSPENDED' : 'VALID', suspended],
    ['WARRANTS', 'NONE'],
    ['CITATION', text],
    ['FINE', `$${fine}`],
  ];
}

// ---- trouble

const DRIVES_UP = 4; // s from its start to the scene

function backup({ backupState, backupAt, game }: TrafficStop): Row {
  // backupAt is when the unit starts, so the drive is added. With backupAt at 100 and the time at
  // 97.3, 6.7 s are left and 7 is shown; it stops at 0. Below 0 no unit is due, and the row shows
  // a dash instead of this number.
  const left = Math.max(0, Math.ceil(backupAt + DRIVES_UP - game.simTime));
  const states = {
    home: backupAt < 0 ? '-' : `ETA ${left}s`,
    enroute: 'EN ROUTE',
    arrived: 'ON SCENE',
  };
  return ['BACKUP', `UNIT 27  ${states[backupState]}`];
}

/** `panicAt` is back at -1 once the button was pressed. */
function alarm({ stage, fightT, panicAt }: TrafficStop): string {
  if (stage === 'incident') return 'SHOTS FIRED - UNIT 27 RESPONDING';
  // Needs a fight that has begun and a button already pressed; until then, and in a chase without
  // a fight, the alert stays empty.
  return fightT >= 0 && panicAt < 0 ? 'EMERGENCY - OFFICER NEEDS ASSISTANCE' : '';
}
