// editor.ts: the editor of the player's person in the pause menu, seen 0.5 s after it opened.
// --arg tab=face|hair|brow|eye|nose|mouth|ear|body|clothes  --arg weight=0..1  --arg sex=1

import { setYoxi } from '../../../game/src/body/design/record';
import { PauseMenu } from '../../../game/src/ui/pause-menu/pause-menu';
import { DesignPage } from '../../../game/src/ui/person-editor/design-page';
import type { Show } from '../stage';

export const show: Show = ({ renderer, args }) => {
  setYoxi({
    ...{ hair: Number(args.get('hair') ?? 5), hairCol: 3, sex: Number(args.get('sex') ?? 1), shirt: 6, pants: 4 },
    weight: Number(args.get('weight') ?? 0.5),
  });
  const design = new DesignPage(renderer);
  const menu = new PauseMenu(
    () => [{ id: 'custom', page: design.show.bind(design) }],
    { list: ['lab'], current: 'lab', npc: true, load() {} },
    () => {},
  );
  menu.show();
  document.querySelector<HTMLElement>(`.qv-person [data-tab=${args.get('tab') ?? 'face'}]`)?.click();
  return { step() {} };
};
