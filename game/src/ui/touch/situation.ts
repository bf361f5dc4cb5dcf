// situation.ts: what the fingers can do now: which main buttons there are and what they say, and the row of buttons that
// only this moment needs.

import { isLiveZombie } from '../../body/human/states';
import { S } from '../../core/settings';
import { t } from '../../core/text';
import { type View, viewOf } from '../../core/whose-view';
import type { Game } from '../../game';
import { isGun } from '../../weapons/carried/gun-table';
import type { DroneTool } from '../../weapons/drone/drone';
import type { DroneKind } from '../../weapons/drone/kinds';
import { AID, AIMED, MELEE, THROWN } from '../../weapons/tools';

/**
 * 'drone2' takes jump and crouch away in flight and adds the camera tilt to the row; 'pedals'
 * takes the brake button away in a vehicle without a rocket.
 */
export type Mode = '' | 'drone2' | 'pedals';

/**
 * The type Main is derived from this tuple, and NOTHING hides exactly these, so a new key here is
 * covered by both.
 */
export const MAIN = ['fire', 'aim', 'reload', 'jump', 'crouch', 'use'] as const;
export type Main = (typeof MAIN)[number];

/**
 * What mainState hands out. A text may also be given for a hidden button, as for jump and crouch
 * in flight with two sticks, so hidden has to be looked at first.
 */
export interface MainState {
  readonly text: Partial<Record<Main, string>>; // keys, where a button doesn't say its own
  readonly hidden: readonly Main[];
}

const NOT_AT_HAND: readonly View[] = ['drone', 'sniper', 'freecam', 'chip'];
/**
 * Adds to the views above the two in which fingers can still work something but digit keys don't
 * switch tools.
 */
const DIGITS_OFF: readonly View[] = [...NOT_AT_HAND, 'crane', 'car'];
const AIMED_FULLY = 0.9; // from here on an optic can be turned up and down

/**
 * Gives a new array on each call, which flying() goes on to fill. A shared constant would collect
 * the entries of earlier calls.
 */
const hide = (...hidden: Main[]) => hidden;
/** The eye is at its scope, which shows more than the bare view. */
const scoped = ({ tool, sniper }: Game) => tool === 'barrett' && sniper.scoped > 0.5;
const NOTHING: MainState = { text: {}, hidden: MAIN };

/**
 * The first state that applies wins, so the order matters. The free camera comes before all else,
 * then a possessed host, then the drone, and the player's own body comes last.
 */
export function mainState(g: Game, mode: Mode): MainState {
  const { player, freecam, chip, sniper, drone } = g;
  if (freecam.on) return NOTHING;
  if (chip.viewing) return possessed(g);
  // Has to come before the check of drone.busy: a drone in flight can be busy too, and would then
  // offer nothing but the skip button.
  if (drone?.state === 'fly') return flying(drone, mode);
  if (sniper.busy || drone?.busy)
    return { text: { jump: 'tc.skip' }, hidden: hide('fire', 'aim', 'reload', 'crouch', 'use') };
  if (player.crane) {
    return {
      text: { fire: 'tc.magnet', jump: 'tc.raise', crouch: 'tc.lower' },
      hidden: hide('aim', 'reload'),
    };
  }
  if (player.vehicle) {
    const { fp, rocket } = player.vehicle;
    // Hands are free for a weapon just in first person with the mod menu closed; otherwise fire,
    // aim and reload go. The array is new each time, so more can be pushed below.
    const hands: Main[] = fp && !g.carMods?.open ? [] : ['fire', 'aim', 'reload'];
    // Returns before the look at the pedals: jump works the thrusters' latch here instead of the
    // brake, and so stays on screen in that mode too.
    if (rocket)
      return { text: { jump: rocket.latch ? 'tc.rcsLock' : 'tc.rcs' }, hidden: [...hands, 'crouch'] };
    if (mode === 'pedals') hands.push('jump');
    return { text: { jump: 'tc.brake' }, hidden: [...hands, 'crouch'] };
  }
  return onFoot(g);
}

/**
 * A button without a text here is also hidden by flying(), so fpv, with no entries, loses both
 * fire and reload. The Record type makes the compiler ask for an entry when a kind is added.
 */
const LOADS: Readonly<Record<DroneKind, Partial<Record<Main, string>>>> = {
  kamikaze: { fire: 'tc.det' },
  bomber: { fire: 'tc.drop', reload: 'tc.rearm' },
  rifle: { fire: 'tc.fire', reload: 'tc.reload' },
  fpv: {},
};

/** With two sticks the left one climbs. */
function flying({ kind, canRecall }: DroneTool, mode: Mode): MainState {
  const load = LOADS[kind];
  const hidden = hide('aim');
  if (!load.fire) hidden.push('fire');
  if (!load.reload) hidden.push('reload');
  if (mode === 'drone2') hidden.push('jump', 'crouch');
  if (!canRecall) hidden.push('use');
  return { text: { ...load, jump: 'tc.up', crouch: 'tc.down' }, hidden };
}

function possessed({ chip }: Game): MainState {
  const { host } = chip;
  if (!host) return { text: { jump: 'tc.brake' }, hidden: hide('fire', 'aim', 'reload', 'crouch', 'use') };
  const text = { fire: 'tc.attack', jump: 'chip.t.getup' };
  // Comes before the question of the kind, so that a live zombie gets no aim button and no growl
  // whatever its def says.
  if (isLiveZombie(host)) return { text, hidden: hide('aim', 'reload', 'use') };
  if (host.def.kind !== 'human')
    return { text: { ...text, aim: 'chip.t.growl' }, hidden: hide('reload', 'use') };
  return { text, hidden: isGun(host.wpn?.kind ?? '') ? [] : hide('reload') };
}

const RELOADED: ReadonlySet<string> = new Set(['taser', 'extinguisher', 'flamer', 'rocket']); // besides the guns

function onFoot(g: Game): MainState {
  const { tool, guns, player } = g;
  const hidden: Main[] = [];
  const aim = aimText(g);
  if (aim === null) hidden.push('aim');
  if (!guns.has(tool) && !RELOADED.has(tool)) hidden.push('reload');
  // Later spreads win: at the scope jump says 'tc.breath' even while swimming. An aim text of ''
  // adds nothing, so the button keeps its own name: a pistol yields just { fire: 'tc.fire' }.
  return {
    text: {
      fire: fireText(g),
      ...(aim && { aim }),
      ...(player._swim && { jump: 'tc.up', crouch: 'tc.dive' }),
      ...(scoped(g) && { jump: 'tc.breath' }),
    },
    hidden,
  };
}

function fireText({ tool, drag }: Game): string {
  if (tool === 'knife' || tool === 'axe' || MELEE.has(tool) || tool.startsWith('modm:')) return 'tc.attack';
  if (tool in THROWN) return 'tc.toss';
  if (tool === 'drone') return 'tc.launch';
  if (tool === 'extinguisher') return 'tc.spray';
  if (AID.has(tool)) return 'tc.apply';
  if (tool === 'drag') return drag.mode === 'grab' ? 'tc.grab' : 'tc.place';
  return 'tc.fire';
}

/** '' for its own name, null for none. */
function aimText({ tool, drag, guns }: Game): string | null {
  // Looked up before the general groups, so that these keep their own second action instead of
  // 'tc.heavy' or 'tc.lob'.
  const named: Readonly<Record<string, string>> = {
    ...{ knife: 'tc.stab', fists: 'tc.kick', aed: 'tc.remove', axe: 'tc.toss' },
  };
  if (named[tool]) return named[tool];
  if (MELEE.has(tool) || tool.startsWith('modm:')) return 'tc.heavy';
  if (tool === 'drag') return drag.mode === 'grab' ? 'tc.throw' : null;
  if (tool in THROWN) return 'tc.lob';
  // onFoot compares with null, not for truth. A gun's '' must leave the button standing.
  return guns.has(tool) || AIMED.has(tool) ? '' : null;
}

/** Whether somebody on foot may lean out to aim. */
export function canPeek(g: Game, { hidden }: MainState): boolean {
  const { player, tool } = g;
  const free = !player.vehicle && !player.crane && !player.seat && !player._swim && !player.onLadder;
  // A visible aim button isn't enough, since on a knife it stabs; hence the further question
  // whether the tool is one that aims.
  return !viewOf(g, NOT_AT_HAND) && free && !hidden.includes('aim') && (g.guns.has(tool) || AIMED.has(tool));
}

/** Shot down, or not yet awake: keys do nothing then, either. */
export const isDown = ({ playerDown, backrooms }: Game): boolean =>
  playerDown || (backrooms?.intro.lies ?? false);

/** Where digit keys do something, too. */
export function canSwitch(g: Game): boolean {
  return !isDown(g) && !viewOf(g, DIGITS_OFF);
}

// ---- what F would do

export function useText({ chip, interact, drone }: Game): string {
  const { host } = chip;
  // A host takes precedence over the drone and over things nearby, even when the answer is '', as
  // for animals and live zombies.
  if (host) return host.def.kind === 'human' && !isLiveZombie(host) ? t('chip.t.use') : '';
  if (drone?.canRecall) return t('tc.recall');
  const { current } = interact;
  // touchLabel is optional, and label() steps in if it is absent or returns null or undefined.
  // With nothing in reach the text is ''.
  return current?.touchLabel?.() ?? current?.label() ?? '';
}

// ---- the row

export type Entry = readonly [key: string, label: string];

const joined = (...keys: string[]) => keys.map(t).join(' ');

export function contextList(g: Game, mode: Mode = ''): Entry[] {
  const { player, chip, freecam, spawner, drone, sniper } = g;
  // While possessing, these two replace the whole row, including the entries for slow motion.
  if (chip.viewing) {
    return [['kV', t('chip.t.back')], chip.host ? ['kB', t('chip.t.cam')] : ['horn', t('tc.horn')]];
  }
  const list: Entry[] = [];
  // Keeps the chip's entries out of states that have uses of their own for such keys: 'kV', for
  // one, also stands in the rows of a vehicle and of the spawner.
  const onFootNow = !player.vehicle && !player.crane && !drone?.busy && !freecam.on && !spawner.active;
  if (onFootNow) list.push(...ofChip(g));
  list.push(...ofSituation(g, mode));
  if (!player.vehicle && !spawner.active && !drone?.busy) list.push(...ofGun(g));
  if (S.sim.slowMo && !sniper.busy && !drone?.busy)
    list.push(['kComma', t('tc.slower')], ['kPeriod', t('tc.faster')]);
  return list;
}

/** A linked car is also driven from outside. */
function ofChip({ chip }: Game): Entry[] {
  // The car is asked for first: with both a car and a link the row has the view and four
  // directions, with a link alone just the one entry to possess.
  if (!chip.car) return chip.link ? [['kV', t('chip.t.possess')]] : [];
  return [
    ['kV', t('chip.t.view')],
    ['aL', t('chip.t.left')],
    ['aU', t('chip.t.fwd')],
    ['aD', t('chip.t.rev')],
    ['aR', t('chip.t.right')],
  ];
}

/**
 * One state at a time fills the row, and the first match wins. An empty result ends the search
 * too: a busy drone with one stick shows nothing of the tool in hand.
 */
function ofSituation(g: Game, mode: Mode): Entry[] {
  const { player, freecam, spawner, mods, tool, drone, carMods } = g;
  if (freecam.on) return [['fcx', t('fc.exit')]];
  if (drone?.busy) return mode === 'drone2' && drone.kind !== 'bomber' ? tilts() : [];
  if (player.vehicle) {
    if (carMods?.open) return menuRow();
    const row: Entry[] = [
      ['kV', t('tc.view')],
      ['horn', t('tc.horn')],
    ];
    if (!player.vehicle.spec.moto) row.push(['kO', t('tc.doors')]);
    return player.vehicle.tech ? [...row, ['kB', t('tc.aeb')]] : row;
  }
  if (drone?.modOpen) {
    return [
      ['m2', t('tc.next') + t('tc.type')],
      ['kL', t('tc.done')],
    ];
  }
  if (spawner.active) return ofSpawner(g);
  if (mods.open) return menuRow();
  if (tool === 'drag') return ofDrag(g);
  if (scoped(g) || turnsOptic(g)) return stepped(t('tc.zoom'));
  if (tool === 'c4') return [['kG', t('tc.det')]];
  return tool === 'itemgun' ? stepped('km/h') : [];
}

/**
 * Aiming must be nearly complete: at a blend of 0.9 the answer is still no, at 1 it is yes. A tool
 * without a model, or a model without zooms, gives undefined and so false.
 */
function turnsOptic({ tool, player, longGuns }: Game): boolean {
  const aims = player.ads && player.adsBlend > AIMED_FULLY;
  return aims && longGuns.models.get(tool)?.userData.zooms !== undefined;
}

/** Of the drone's camera, while its right stick flies. */
const tilts = (): Entry[] => [
  ['dtu', `${t('tc.tilt')} +`],
  ['dtd', `${t('tc.tilt')} -`],
];

const menuRow = (): Entry[] => [
  ['m2', t('tc.slot')],
  ['wdn', t('tc.next') + t('tc.part')],
  ['kL', t('tc.done')],
];

const stepped = (what: string): Entry[] => [
  ['wdn', `${what} -`],
  ['wup', `${what} +`],
];

function ofSpawner({ spawner }: Game): Entry[] {
  const { kind, gear } = spawner;
  if (kind === 'vrm') {
    return [
      ['wdn', t('tc.next') + t('spawn.model')],
      ['m0', t('tc.place')],
      ['kE', t('tc.done')],
    ];
  }
  // Those that wear gear get 'm2' for picking the slot; for the others the same key sets the
  // temper.
  const dressed = kind === 'human' || kind === 'yoxi';
  const row: Entry[] = [
    ['wdn', t('tc.next') + t(gear.slot ? 'tc.item' : 'tc.type')],
    ['m0', t('tc.place')],
    ['m2', t(dressed ? 'tc.gear' : 'tc.temper')],
  ];
  if (kind === 'human') row.push(['kV', t(gear.female ? 'spawn.female' : 'spawn.male')]);
  return [...row, ['kE', t('tc.done')]];
}

function ofDrag(g: Game): Entry[] {
  const { drag, factions, ropes } = g;
  // The mode is part of the text key, so a new mode needs a text 'drag.' plus its name. It gets
  // this one entry until it has a case below.
  const row: Entry[] = [['dragm', t(`drag.${drag.mode}`)]];
  switch (drag.mode) {
    case 'grab':
      return [
        ...row,
        ['kL', joined('drag.pow', `drag.pow.${drag.power}`)],
        ['wdn', t('tc.near')],
        ['wup', t('tc.far')],
      ];
    case 'pin':
      return [...row, ['kL', t(drag.lobo ? 'drag.pin.lobo' : 'drag.pin.only')]];
    case 'team':
      row.push(['kL', t(factions.subKey)]);
      return factions.mode === 'fight' ? [...row, ['wdn', `${t(`load.${factions.loadout}`)} >`]] : row;
    case 'rope':
      // The length can be set while aiming or holding, but there is something to drop just while a
      // rope is held.
      if (ropes.held || ropes.aim) row.push(['wdn', t('rope.in')], ['wup', t('rope.out')]);
      return ropes.held ? [...row, ['m2', t('rope.drop')]] : row;
    case 'mop':
      return [...row, ['wdn', t('mop.small')], ['wup', t('mop.big')]];
    default:
      return row;
  }
}

/** Of what is mounted on the held one. */
function ofGun({ tool, guns, ugl, flashlight, laser }: Game): Entry[] {
  if (!guns.has(tool)) return [];
  const row: Entry[] = [];
  if (ugl.has(tool)) {
    // Names what a tap changes to, not what is on: with the launcher active it says 'tc.rifle'.
    // The ammo entry appears in that state alone.
    row.push(['glk', t(ugl.mode ? 'tc.rifle' : 'tc.gl')]);
    if (ugl.mode) row.push(['glam', t(`gl.${ugl.ammo}`)]);
  }
  if (flashlight.has(tool)) row.push(['acc', joined('tc.light', flashlight.on ? 'tc.on' : 'tc.off')]);
  if (laser.has(tool)) row.push(['acc', joined('tc.laser', laser.on ? `laser.c.${laser.color}` : 'tc.off')]);
  return row;
}
