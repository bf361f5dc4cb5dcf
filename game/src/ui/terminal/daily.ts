// daily.ts: the one command with words of its own: the effect of the day.

import { t } from '../../core/text';
import type { DailyFx } from '../../modifiers/daily/daily-fx';
import { display } from './suggestions';
import type { Answer } from './terminal';

const ON = ['true', 'on'];
const OFF = ['false', 'off'];

/** Any number sets its value, 0 and 1 too. */
export function answerDaily(daily: DailyFx, argument: string | undefined): Answer {
  const on = switched(daily, argument);
  const value = Number(argument);
  if (on === undefined && !Number.isFinite(value)) return { text: t('term.baddaily'), error: true };
  const { key, error } = on === undefined ? daily.setValue(value) : daily.setOn(on);
  const { fx, val, numRange } = daily;
  const text = t(key).replace('%s', () => (fx ? t(`dfx.${fx.id}`) : ''));
  if (error || !daily.on || !fx) return { text, error };
  const amount = numRange && val !== null ? `  = ${display(val)}` : '';
  return { text: text + amount, about: t(`dfx.${fx.id}.d`) };
}

/** Undefined: that is no word of a switch. */
function switched(daily: DailyFx, argument: string | undefined): boolean | undefined {
  if (argument === undefined) return !daily.on;
  if (ON.includes(argument)) return true;
  return OFF.includes(argument) ? false : undefined;
}
