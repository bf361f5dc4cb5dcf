// general-keys.ts: the keys of the whole game that do something with what is in the hand.

import { t } from '../core/text';
import type { Game } from '../game';
import { GAP } from './elements';
import { parseHints } from './key-hints';

/** The text `controls`, without the launcher's key where none hangs under the barrel. */
export function generalKeys({ ugl, tool }: Game): string {
  const works = parseHints(t('controls')).filter(({ key }) => key !== 'K' || ugl.has(tool));
  return works.map(({ key, label }) => `${key} ${label}`).join(GAP);
}
