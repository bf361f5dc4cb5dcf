// lang.ts: the debug menu's tab for the language.

import { getLang, setLang, t } from '../../core/text';
import type { DebugItem } from '../../ui/debug-menu/items';

const LANGUAGES = [
  ['en', 'English'],
  ['zh', '中文'],
] as const;

export const lang = (): DebugItem[] => [
  { type: 'select', label: t('dbg.tab.lang'), options: LANGUAGES, get: getLang, set: setLang },
];
