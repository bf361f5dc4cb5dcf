// gear.ts: the pause menu's pages of what the player has made.
//   --arg page=bullet  bullet, grenade, vest or yoxi; the cards without it
//   --arg compact      as phones have it
//   --arg lang=zh      in Chinese
//   --arg mat=tungsten, powder=black, filler=nails ...   what is chosen

import { type GearKey, setCustom } from '../../../game/src/core/custom';
import { setLang } from '../../../game/src/core/text';
import { CustomPanel, type Section } from '../../../game/src/ui/custom-gear/custom-panel';
import { PauseMenu } from '../../../game/src/ui/pause-menu/pause-menu';
import { choose } from '../choose';
import type { Show } from '../stage';

const PAGES: Readonly<Record<string, Exclude<Section, 'vrm'> | null>> = {
  cards: null,
  yoxi: 'yoxi',
  bullet: 'bullet',
  grenade: 'grenade',
  vest: 'vest',
};

export const show: Show = ({ renderer, args }) => {
  setLang(args.get('lang') ?? 'en');
  const panel = new CustomPanel(renderer);
  const tabs = [{ id: 'map' }, { id: 'custom', page: panel.render.bind(panel) }];
  const maps = { list: ['lab'], current: 'lab', npc: true, load() {} };
  const menu = new PauseMenu(
    () => tabs,
    maps,
    () => {},
  );
  menu.tab = 1;
  const page = choose(args, 'page', PAGES, 'cards');
  if (page && page !== 'yoxi') setCustom(page satisfies GearKey, Object.fromEntries(args));
  if (page) panel.open(page);
  menu.show();
  return {};
};
