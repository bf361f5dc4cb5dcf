/*
 * Builds game states by hand and checks what mainState and contextList make of them. The states
 * come from holding, which lays plain stubs over a new Game and then the overrides of the case.
 * Texts are matched in part, so a case names just the labels it cares about, while hidden buttons
 * and row keys have to match completely. Row keys are also compared in order.
 */
import { expect, test } from 'vitest';
import { S } from '../../core/settings';
import { Game } from '../../game';
import { contextList, MAIN, mainState } from './situation';

/** On foot with a tool, everything else at rest. */
function holding(tool: string, more: object = {}): Game {
  const off = {
    on: false,
    busy: false,
    open: false,
    active: false,
    scoped: 0,
    mode: false,
    // Nothing is mounted on any tool, so ofGun adds no entries for the pistol or the barrett.
    has: () => false,
  };
  const names = ['freecam', 'sniper', 'mods', 'ugl', 'flashlight', 'laser', 'spawner'];
  // Each name gets its own copy of the resting stub, so changing one in a case doesn't change the
  // others.
  const game = Object.assign(new Game(), Object.fromEntries(names.map((name) => [name, { ...off }])), {
    player: { vehicle: null, crane: null, seat: null, _swim: false },
    chip: { viewing: false, link: null, host: null },
    drag: { mode: 'grab', power: 1, lobo: false },
    longGuns: { models: new Map([['ar', { userData: { zooms: [2, 4] } }]]) },
    tool,
  });
  // Written into the existing guns object instead of replacing it. 'ar' is left out on purpose of
  // these cases: its zoom comes from longGuns, not from guns.has.
  Object.assign(game.guns, { has: (id: string) => id === 'pistol' || id === 'barrett' });
  // A shallow merge: an override replaces the whole property. With { sniper: { scoped: 0.8 } },
  // sniper.busy is undefined, which counts as not busy.
  return Object.assign(game, more);
}

test.each([
  { tool: 'pistol', says: { fire: 'tc.fire' }, hidden: [] },
  { tool: 'knife', says: { fire: 'tc.attack', aim: 'tc.stab' }, hidden: ['reload'] },
  { tool: 'grenade', says: { fire: 'tc.toss', aim: 'tc.lob' }, hidden: ['reload'] },
  { tool: 'axe', says: { fire: 'tc.attack', aim: 'tc.toss' }, hidden: ['reload'] },
  { tool: 'aed', says: { fire: 'tc.apply', aim: 'tc.remove' }, hidden: ['reload'] },
  { tool: 'bandage', says: { fire: 'tc.apply' }, hidden: ['aim', 'reload'] },
  { tool: 'extinguisher', says: { fire: 'tc.spray' }, hidden: ['aim'] },
  { tool: 'barrett', more: { sniper: { scoped: 0.8 } }, says: { jump: 'tc.breath' }, hidden: [] },
  { tool: 'pistol', more: { freecam: { on: true } }, says: {}, hidden: [...MAIN] },
  {
    tool: 'pistol',
    more: { player: { vehicle: { fp: false } } },
    says: { jump: 'tc.brake' },
    hidden: ['fire', 'aim', 'reload', 'crouch'],
  },
  {
    tool: 'pistol',
    more: { player: { vehicle: { fp: true, rocket: { latch: true } } } },
    says: { jump: 'tc.rcsLock' },
    hidden: ['crouch'],
  },
])('$tool: the buttons say $says, without $hidden', ({ tool, more, says, hidden }) => {
  const state = mainState(holding(tool, more), '');
  expect(state.text).toMatchObject(says);
  // Sorted as copies, because with the free camera on state.hidden is MAIN itself, and sorting
  // that in place would reorder it for everybody.
  expect([...state.hidden].sort()).toEqual([...hidden].sort());
});

const UP = { jump: 'tc.up', crouch: 'tc.down' };

test.each([
  { kind: 'kamikaze', says: { fire: 'tc.det', ...UP }, hidden: ['aim', 'reload', 'use'] },
  { kind: 'bomber', says: { fire: 'tc.drop', reload: 'tc.rearm', ...UP }, hidden: ['aim'] },
  { kind: 'rifle', says: { fire: 'tc.fire', reload: 'tc.reload', ...UP }, hidden: ['aim'] },
  { kind: 'fpv', says: UP, hidden: ['aim', 'fire', 'reload'] },
])('a flying drone, $kind: the buttons say $says, without $hidden', ({ kind, says, hidden }) => {
  const flies = { state: 'fly', busy: true, kind, canRecall: kind !== 'kamikaze' };
  const game = holding('drone', { drone: flies });
  const state = mainState(game, '');
  expect(state.text).toMatchObject(says);
  expect([...state.hidden].sort()).toEqual([...hidden].sort());
  // The same flight with two sticks: the left one climbs, so the two buttons for up and down go as
  // well.
  expect([...mainState(game, 'drone2').hidden].sort()).toEqual([...hidden, 'crouch', 'jump'].sort());
  const tilts = kind === 'bomber' ? [] : ['dtu', 'dtd']; // its camera looks down by itself
  S.sim.slowMo = true; // whose speed stays as it is until the drone is back
  expect(contextList(game, 'drone2').map(([key]) => key)).toEqual(tilts);
  // S is shared by the whole module, and the rows expected in the next test have no entries for
  // slow motion.
  S.sim.slowMo = false;
  // Still busy but no longer in state 'fly', so mainState passes over flying() and offers the skip
  // button.
  const film = holding('drone', { drone: { ...flies, state: 'replay', canRecall: false } });
  expect(mainState(film, '')).toMatchObject({ text: { jump: 'tc.skip' } });
});

test('only what this moment needs stands in the row', () => {
  const keys = (game: Game) => contextList(game).map(([key]) => key);
  expect(keys(holding('pistol'))).toEqual([]);
  expect(keys(holding('c4'))).toEqual(['kG']);
  expect(keys(holding('drag'))).toEqual(['dragm', 'kL', 'wdn', 'wup']);
  expect(keys(holding('pistol', { freecam: { on: true } }))).toEqual(['fcx']);
  expect(keys(holding('barrett', { sniper: { scoped: 0.8 } }))).toEqual(['wdn', 'wup']);
  expect(keys(holding('barrett', { sniper: { scoped: 0.01 } }))).toEqual([]); // its picture fades
  const aims = { vehicle: null, crane: null, ads: true, adsBlend: 1 };
  expect(keys(holding('ar', { player: aims }))).toEqual(['wdn', 'wup']);
  expect(keys(holding('ar'))).toEqual([]);
  expect(keys(holding('pistol', { chip: { viewing: true, host: {} } }))).toEqual(['kV', 'kB']);
  expect(keys(holding('pistol', { chip: { viewing: true, host: null } }))).toEqual(['kV', 'horn']);
  expect(keys(holding('pistol', { chip: { link: {}, car: {} } }))).toEqual(['kV', 'aL', 'aU', 'aD', 'aR']);
});
