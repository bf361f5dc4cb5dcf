// general-keys.ts: the keys of the whole game, as far as there is something that answers them.

import { t } from '../core/text';
import type { Game } from '../game';
import { HOTKEY_CATS } from '../weapons/tools';
import { GAP } from './elements';
import { parseHints } from './key-hints';

/** Who answers, by the key's name in the text `controls`. Keys that are not listed always work. */
const ANSWERS: Readonly<Record<string, (g: Game) => unknown>> = {
  Q: ({ wheel }) => wheel.cats.reduce((sum, cat) => sum + wheel.places(cat).length, 0) > 1,
  E: (g) => g.spawner,
  X: (g) => g.xray,
  L: (g) => g.mods,
  I: (g) => g.flashlight ?? g.laser,
  K: (g) => g.ugl?.has(g.tool),
};
const DIGITS = '1-5';

/** A text of hints like `controls`, without the keys that would do nothing. */
export function generalKeys(g: Game): string {
  const works = parseHints(t('controls')).flatMap(({ key, label }) => {
    if (key === DIGITS) return digitKeys(g, label);
    return !ANSWERS[key] || ANSWERS[key](g) ? `${key} ${label}` : [];
  });
  return works.join(GAP);
}

/** `label` names the category of each digit: "gun / drag / ... (press again for next)". */
function digitKeys({ wheel }: Game, label: string): string[] {
  const choices = HOTKEY_CATS.map((cat) => wheel.choices(cat));
  if (choices.every((n) => n > 0)) return [`${DIGITS} ${label}`];
  if (choices.reduce((sum, n) => sum + n) < 2) return []; // the only thing there is lies in the hand
  const again = label.match(/\s*[(（].*/)?.[0] ?? '';
  const names = label.replace(again, '').split(' / ');
  const filled = names.flatMap((name, i) => (choices[i] > 0 ? { digit: i + 1, name } : []));
  const digits = filled.map(({ digit }) => digit).join('/');
  return [`${digits} ${filled.map(({ name }) => name).join(' / ')}${again}`];
}
