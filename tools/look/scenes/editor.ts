// editor.ts: the editor of the player's person in the pause menu, seen 0.5 s after it opened.
// --arg tab=face|hair|brow|eye|nose|mouth|ear|body|clothes  --arg weight=0..1  --arg sex=1  --arg photo=1: worn

import { setYoxi } from '../../../game/src/body/design/record';
import { CustomPanel } from '../../../game/src/ui/custom-gear/custom-panel';
import { PauseMenu } from '../../../game/src/ui/pause-menu/pause-menu';
import type { Show } from '../stage';
import { storePhoto } from '../stored-photo';

export const show: Show = ({ renderer, args }) => {
  if (args.has('photo')) storePhoto();
  setYoxi({
    ...{
      hair: Number(args.get('hair') ?? 5),
      hairCol: 3,
      sex: Number(args.get('sex') ?? 1),
      shirt: 6,
      pants: 4,
    },
    mask: args.has('photo') ? 1 : 0,
    weight: Number(args.get('weight') ?? 0.5),
  });
  const custom = new CustomPanel(renderer);
  custom.open('yoxi');
  const menu = new PauseMenu(
    () => [{ id: 'custom', page: custom.render.bind(custom) }],
    { list: ['lab'], current: 'lab', npc: true, load() {} },
    () => {},
  );
  menu.show();
  document.querySelector<HTMLElement>(`.qv-person [data-tab=${args.get('tab') ?? 'face'}]`)?.click();
  return { step() {} };
};
