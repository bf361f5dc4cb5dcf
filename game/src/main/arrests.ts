// arrests.ts: without a scenario everybody but the police may be arrested, to try it out.

import type { Human } from '../body/human/human';
import { isPerson } from '../body/human/person';
import type { Game } from '../game';
import { Arrest } from '../player/arrest';
import { COP_OUTFIT, makeCop } from '../police/officer';
import { overlay } from '../ui/elements';

export const suspects = ({ creatures }: Game): Human[] =>
  creatures.filter(isPerson).filter((h) => !h.cop && !h.medic);

export function startArrests(game: Game): void {
  if (game.scenario) return;
  const bar = overlay('qv-panel', 'left:50%;top:60%;transform:translateX(-50%);padding:6px 12px;z-index:12');
  const fill = document.createElement('progress');
  fill.max = 1;
  bar.style.display = 'none';
  const ui = {
    progress(label: string, k: number) {
      bar.style.display = k < 0 ? 'none' : 'block';
      bar.replaceChildren(label, ' ', fill);
      fill.value = k;
    },
  };
  const arrest = new Arrest(game, { ended: false, ui }, () => suspects(game));
  game.scenario = { begin: () => arrest.reset(), update: (_dt, simDt) => arrest.update(simDt) };
}

/** Beside the player at once. */
export function callOfficer(game: Game, x: number, z: number, heading: number, y: number): Human {
  startArrests(game); // whom he restrains needs it
  game.factions.fighting = true;
  return makeCop(game.spawn(x, z, heading, y, COP_OUTFIT), () => suspects(game));
}
