// pause-content.ts: what the pause menu offers on this map. What is not there is left out.

import { S } from '../core/settings';
import { t } from '../core/text';
import type { Game } from '../game';
import { modService } from '../packs/service/service';
import type { CustomPanel } from '../ui/custom-gear/custom-panel';
import type { PauseMaps, PauseTab, PauseTile } from '../ui/pause-menu/content';
import { customMaps } from './custom-maps';
import { modPacks } from './mod-packs';
import { flags, openPage } from './page';
import { PLACES, teleport } from './transitions';

// The maps of the cards, in their order
const MAPS = ['lab', 'dock', 'metro', 'school', 'platform', 'bedroom', 'airbus'];
const SCENARIOS = ['traffic', 'cqb', 'highway'];

/** Asked for each time the menu is drawn. */
export function pauseTabs(game: Game, custom?: CustomPanel): PauseTab[] {
  // The tabs of the maps and scenarios have only an id here, since their cards come from
  // pauseMaps. Texts are looked up during this call, so a new language or free camera shows when
  // the tabs are next asked for.
  const { freecam } = game;
  return [
    { id: 'map' },
    { id: 'scen' },
    { id: 'scene', items: sceneTiles(game) },
    ...(custom ? [{ id: 'custom', page: custom.render.bind(custom) }] : []),
    { id: 'freecam', sub: freecam.on ? t('fc.on') : '', action: () => game.toggleFreeCam() },
    ...(game.input.virtual ? [{ id: 'term', action: () => openTerminal(game) }] : []),
  ];
}

/** Within the tap itself: a phone shows its keyboard only then. */
function openTerminal({ pauseMenu, terminal }: Game): void {
  pauseMenu.resume();
  terminal?.toggle(true);
}

export function pauseMaps(game: Game, mainMenu: () => void): PauseMaps {
  return {
    list: MAPS,
    scen: SCENARIOS,
    current: game.world.map,
    npc: flags.people,
    load: openMap,
    custom: customMaps(game),
    mods: modPacks(game),
    service: modService(),
    mainMenu,
  };
}

/** To play there. All else that the page's address asks for stays. */
export function openMap(map: string, people: boolean): void {
  // Starting from the present query keeps its other wishes: from `?map=lab&gate=0`,
  // openMap('dock', false) goes to `map=dock&gate=0&npc=0&play=1`.
  const query = new URLSearchParams(location.search);
  query.set('map', map);
  query.set('npc', people ? '1' : '0');
  query.set('play', '1');
  openPage(query.toString());
}

function sceneTiles(game: Game): PauseTile[] {
  return [...clearing(game), ...machines(game), ...views(game), ...places(game)];
}

function clearing(game: Game): PauseTile[] {
  return [
    { label: t('menu.reset'), icon: 'reset', fn: () => game.resetScene() },
    { label: t('menu.clean'), icon: 'clean', fn: () => game.cleanUp() },
    { label: t('menu.courseNpcs'), icon: 'course', fn: () => renewCourse(game) },
    {
      label: t('menu.removeAll'),
      icon: 'remove',
      fn() {
        game.firstAid.clear();
        game.ext.clear();
        game.clearHumans();
      },
    },
  ];
}

/** Places the people of the map anew. Others stay. */
export function renewCourse(game: Game): void {
  // Some of these may have left game.creatures by other ways, so only those still there are
  // removed. Whoever is not in courseBodies is never touched. Removal comes first, so that the old
  // people are gone when the new ones are placed.
  for (const body of game.courseBodies) {
    if (game.creatures.includes(body)) game.remove(body);
  }
  game.spawnCourse();
}

function machines(game: Game): PauseTile[] {
  // Whatever a map lacks is missing altogether, but cars are a list that may be empty, hence the
  // test of its length.
  const { train, windmill, pendulum, cars, containers, crane } = game;
  const tiles: PauseTile[] = [];
  if (train) tiles.push({ label: t('menu.train'), icon: 'train', fn: () => train.call() });
  if (windmill) tiles.push(toggle('place.windmill', 'windmill', windmill, 'on'));
  if (pendulum) tiles.push(toggle('place.ball', 'ball', pendulum, 'on'));
  if (cars.length) tiles.push({ label: t('menu.cars'), icon: 'cars', fn: () => game.resetCourse() });
  if (containers) tiles.push({ label: t('menu.boxes'), icon: 'boxes', fn: () => containers.reset() });
  if (crane) tiles.push({ label: t('menu.crane'), icon: 'crane', fn: () => game.enterCrane(crane) });
  return tiles;
}

function views({ xray, creatures }: Game): PauseTile[] {
  // A toggle flips a property, while x-ray is switched by a method that also needs the creatures.
  // This pair of accessors joins them: `of[key] = !of[key]` reads xray.enabled and ends in
  // setEnabled.
  const shown = {
    get on() {
      return xray.enabled;
    },
    set on(on) {
      xray.setEnabled(on, creatures);
    },
  };
  return [toggle('menu.slowmo', 'slowmo', S.sim, 'slowMo'), toggle('menu.xray', 'xray', shown, 'on')];
}

/** The menu stays open, to show the new state. */
function toggle<K extends string>(text: string, icon: string, of: Record<K, boolean>, key: K): PauseTile {
  return {
    label: t(text),
    icon,
    keep: true,
    // A function, unlike the label, because it must be read again after each press: with slowMo
    // false it gives the text of 'menu.off', fn() sets true, and the next call gives that of
    // 'menu.on'.
    state: () => t(of[key] ? 'menu.on' : 'menu.off'),
    fn() {
      of[key] = !of[key];
    },
  };
}

function places(game: Game): PauseTile[] {
  const { course, map } = game.world;
  // The places of the course itself go first, even if their list is empty, since `??` passes over
  // only null and undefined. PLACES serve the lab alone; any other map without places gets no such
  // tiles.
  const here = course.places ?? (map === 'lab' ? PLACES : []);
  return here.map(([id, x, y, z, yaw, icon]) => ({
    label: t('menu.goto') + t(`place.${id}`),
    icon,
    pin: true,
    fn: () => teleport(game, { x, y, z }, yaw),
  }));
}
