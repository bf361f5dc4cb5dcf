// menus.ts: the menus over an empty picture. --arg show=sheet|settings|pause|notes|paper|custom|maps|mods|modio
// --arg sign=typed (the sheet)  --arg burn=1 (the settings)  --arg tab=2 (the pause menu, all that it can draw)
// --arg lang=zh

import { setLang, t } from '../../../game/src/core/text';
import { Factions } from '../../../game/src/factions/factions';
import { Game } from '../../../game/src/game';
import { Changelog } from '../../../game/src/ui/changelog';
import { Gate } from '../../../game/src/ui/consent/gate';
import { CustomPanel } from '../../../game/src/ui/custom-gear/custom-panel';
import type { ExtraPage } from '../../../game/src/ui/custom-gear/extra-pages';
import { injectPaperCSS, paperPage } from '../../../game/src/ui/newspaper/page';
import { halftone, snapshot } from '../../../game/src/ui/newspaper/photos';
import type { ModService } from '../../../game/src/ui/pause-menu/content';
import { TILE_ICONS } from '../../../game/src/ui/pause-menu/drawings';
import { modPages } from '../../../game/src/ui/pause-menu/mod-pages';
import { PauseMenu } from '../../../game/src/ui/pause-menu/pause-menu';
import { SettingsPanel } from '../../../game/src/ui/settings/settings-panel';
import { injectTheme } from '../../../game/src/ui/theme';
import type { Show } from '../stage';

/**
 * Opens one of the game's menus over a blank picture, chosen by the show argument and filled with
 * sample data. The scene is rendered once first, then theme and language are set, and the chosen
 * function builds its panel. That function runs inside SteppedFrames.during, which catches
 * requests for animation frames, and each later step plays them by the stage's time. The maps,
 * mods and modio pages are the custom page opened at a section.
 */
const shown = (): Record<string, (args: URLSearchParams) => void> => ({
  sheet,
  settings,
  pause,
  notes,
  paper,
  custom,
  maps: (args) => custom(args, 'maps'),
  mods: (args) => custom(args, 'mods'),
  modio: (args) => custom(args, 'modio'),
});

export const show: Show = ({ args, renderer, scene, camera }) => {
  renderer.render(scene, camera); // for the press photo
  injectTheme();
  setLang(args.get('lang') ?? 'en');
  const frames = new SteppedFrames();
  frames.during(() => shown()[args.get('show') ?? 'sheet'](args));
  return { step: (dt) => frames.step(dt) };
};

/** Fires burn on the display's own frames; here these come with the stage's time. */
class SteppedFrames {
  /**
   * It starts at performance.now() so that the times handed to callbacks fit those that the menus'
   * code may read from the same clock.
   */
  private now = performance.now();
  private waiting: FrameRequestCallback[] = [];

  /** Whoever asks for a frame in `work` gets the next step's. */
  during(work: () => void): void {
    // Only what is asked for while `work` runs is caught. A request made later, say after a
    // promise resolves, goes to the browser's own function, which is back in place by then. The
    // handle returned is the queue's new length.
    const real = window.requestAnimationFrame;
    window.requestAnimationFrame = (frame) => this.waiting.push(frame);
    work();
    window.requestAnimationFrame = real;
  }

  step(dt: number): void {
    // dt is in seconds and frame times are in milliseconds: a step of 1/60 adds about 16.7.
    this.now += dt * 1000;
    const due = this.waiting;
    // The queue is swapped before its callbacks run. An animation that asks for its next frame
    // from within a frame then lands in the new list and waits for the next step; in the old list
    // the loop would reach it at once and never end.
    this.waiting = [];
    this.during(() => {
      for (const frame of due) frame(this.now);
    });
  }
}

function sheet(args: URLSearchParams): void {
  new Gate({ version: '0.1.5' });
  const sign = args.get('sign');
  // The key goes out after the gate is built, since an event reaches only listeners that already
  // exist.
  if (sign === 'typed') window.dispatchEvent(new KeyboardEvent('keydown', { code: 'Enter' }));
}

function settings(args: URLSearchParams): void {
  const game = new Game();
  game.factions = new Factions(game);
  const panel = new SettingsPanel(
    game,
    () => {},
    () => {},
  );
  panel.show();
  if (!args.has('burn')) return;
  panel.el.style.transition = 'none'; // it is there at once
  panel.el.classList.add('in');
  // This still runs inside SteppedFrames.during, so a frame requested directly by this call
  // follows the stage's time.
  panel.burnAway({ x: 0.09, y: 0.45 });
}

function pause(args: URLSearchParams): void {
  const maps = {
    list: ['lab', 'dock', 'metro', 'school', 'platform', 'bedroom', 'airbus'],
    scen: ['traffic', 'cqb', 'highway'],
    current: 'lab',
    npc: true,
    load() {},
  };
  // The tiles vary so that several looks show at once: numbers 3 and 7 are pinned, number 1 has a
  // state that reads on, number 6 one that reads off, and most have no state.
  const tiles = TILE_ICONS.map((icon, i) => ({
    label: icon,
    icon,
    pin: i % 4 === 3,
    state: i % 5 === 1 ? () => t(i % 2 ? 'menu.on' : 'menu.off') : undefined,
    fn() {},
  }));
  const tabs = [{ id: 'map' }, { id: 'scen' }, { id: 'scene', items: tiles }, { id: 'freecam', action() {} }];
  const menu = new PauseMenu(
    () => tabs,
    maps,
    () => {},
  );
  menu.show();
  // The argument counts tabs from 1 and setTab from 0, so tab=2 opens `scen`.
  menu.setTab(Number(args.get('tab') ?? 1) - 1);
}

function notes(): void {
  new Changelog('0.1.5').open();
}

function paper(args: URLSearchParams): void {
  injectPaperCSS();
  const view = document.querySelector<HTMLCanvasElement>('#view');
  // The photo is taken from the canvas that show has just rendered. Without a #view element it
  // stays null, and the page gets undefined instead.
  const photo = view && halftone(snapshot(view, 420, 262)).toDataURL();
  const page = paperPage(
    {
      ok: args.has('ok'),
      title: args.get('title') ?? 'Scene secured',
      lines: ['Time on scene  1:05', 'Rounds fired  14', 'Hits  9', 'Backup arrived two minutes later.'],
      keys: [
        ['Enter', 'again'],
        ['N', 'new layout'],
      ],
      map: 'traffic',
      dead: false,
      hits: 2,
      time: '1:05',
      peak: 152,
      sus: [
        { arm: 'glock', dead: true, cuffed: false, down: false },
        { arm: 'fists', dead: false, cuffed: true, down: false },
      ],
      hitLog: [{ kind: 'bullet', vest: true }, { kind: 'blunt' }],
      event: 'exit',
      photo: photo ?? undefined,
    },
    true,
  );
  page.style.cssText = 'position:fixed;left:50%;top:50%;transform:translate(-50%,-50%)';
  document.body.append(page);
}

const MEGABYTE = 1_048_576;

/** The custom tab, with stores that know a few things by heart. */
function custom(args: URLSearchParams, section: ExtraPage | null = null): void {
  const none = async () => {};
  // A function, not a ready promise: a rejection made in advance would be reported as unhandled
  // before anybody asked for it.
  const refuse = () => Promise.reject(new Error('This is only a picture.'));
  // One entry has an author, a Chinese name and megabytes, the other none of these, so the list is
  // seen with and without the optional fields.
  const stored = [
    { id: 'pier', name: { en: 'Old pier', zh: '舊碼頭' }, author: 'velmar9', size: 3 * MEGABYTE },
    { id: 'yard', name: { en: 'Yard' }, size: 40_000 },
  ];
  const packs = args.has('empty')
    ? []
    : [{ id: 'rifles', name: { en: 'Three rifles' }, version: '1.2', files: 12 }];
  const panel = new CustomPanel(null);
  // The panel's render is bound because the menu calls it as a plain function, where `this` would
  // be lost.
  const menu = new PauseMenu(
    () => [{ id: 'custom', page: panel.render.bind(panel) }],
    {
      list: ['lab'],
      current: 'lab',
      npc: true,
      load() {},
      custom: { list: async () => stored, add: async () => stored[0], del: none, current: 'pier', load() {} },
      mods: { list: () => packs, guns: () => ['M1', 'M2'], add: refuse, preview() {}, del: none },
      service: sampleService(),
    },
    () => {},
  );
  // Menu and panel need each other: the menu takes the panel's render, and the extra pages take
  // the menu. So they can only be added once both exist, and they are in place before the menu is
  // shown.
  panel.extras = modPages(menu);
  panel.section = section;
  menu.show();
}

function sampleService(): ModService {
  // The index serves as id and scales the rest: id 2 gets its summary three times over, 360
  // downloads and a file of 2.4 MB.
  const list = ['Harbour at night', 'Six revolvers', 'Long bridge'].map((name, id) => ({
    id,
    name,
    summary: 'What its maker writes about it, in a line or two, and sometimes in more than that. '.repeat(
      id + 1,
    ),
    author: 'somebody',
    thumb: '',
    downloads: 120 * (id + 1),
    file: { id, name: 'mod.zip', size: (id + 0.4) * MEGABYTE, url: '', version: '1.0' },
  }));
  return {
    // The total exceeds the three entries given, as if this were one page of a longer list.
    listMods: async () => ({ list, total: 9 }),
    gamePage: async () => 'https://example.invalid/',
    refresh() {},
    // One mod for each state: id 0 is `ok`, 1 is `old` and 2 has none.
    installState: ({ id }) => (['ok', 'old', null] as const)[id],
    download: async () => '',
    forget() {},
  };
}
