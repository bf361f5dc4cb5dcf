// text.ts: every text the player reads, by key, in English and Traditional Chinese.

import { MAC_KEYS } from './device';
import { anatomy } from './texts/anatomy';
import { controls } from './texts/controls';
import { custom } from './texts/custom';
import { interaction } from './texts/interaction';
import { menus } from './texts/menus';
import { states } from './texts/states';
import { terminal } from './texts/terminal';
import { tools } from './texts/tools';

export type Lang = 'en' | 'zh';

/** A name that content from outside brings along. It is plain text, never markup. */
export interface NameRecord {
  en?: string;
  zh?: string;
}

const TEXTS: Record<Lang, Map<string, string>> = { en: new Map(), zh: new Map() };
for (const texts of [controls, interaction, tools, custom, anatomy, states, menus, terminal]) {
  for (const [key, [en, zh]] of Object.entries(texts)) setText(key, en, zh);
}
if (MAC_KEYS) setText('key.rmb', 'RMB / OPTION', '右鍵 / Option');

const listeners = new Set<(lang: Lang) => void>();
let lang = autoLang();
tagDocument();

type TextKey = keyof (typeof controls &
  typeof interaction &
  typeof tools &
  typeof custom &
  typeof anatomy &
  typeof states &
  typeof menus &
  typeof terminal);

/** A key that the compiler can work out must have its text. Of any other it knows nothing. */
type Told<K extends string> = K extends TextKey ? K : Record<never, 1> extends Record<K, 1> ? K : never;

/** The text in the current language, else in English, else the key itself. */
export function t<K extends string>(key: Told<K>): string {
  return TEXTS[lang].get(key) ?? TEXTS.en.get(key) ?? key;
}

/** For a line that stands where it is shown, and has no key. */
export const tr = (en: string, zh: string): string => (lang === 'zh' ? zh : en);

/** Enters a name in both languages; one that is missing or empty is stood in for by the other. */
export function addText(key: string, name?: NameRecord | null): void {
  setText(key, name?.en || name?.zh || key, name?.zh || name?.en || key);
}

export function getLang(): Lang {
  return lang;
}

/** Any code but `en` and `zh` is ignored. */
export function setLang(code: string): void {
  if (!isLang(code) || code === lang) return;
  lang = code;
  tagDocument();
  for (const tell of listeners) tell(lang);
}

/** Calls `tell` after every change of the language; returns what ends that. */
export function onLangChange(tell: (lang: Lang) => void): () => void {
  listeners.add(tell);
  return () => {
    listeners.delete(tell);
  };
}

/** The language that the page's address asks for, else the first of the browser's that we speak. */
export function autoLang(): Lang {
  const asked = typeof location === 'undefined' ? null : new URLSearchParams(location.search).get('lang');
  if (asked !== null && isLang(asked)) return asked;
  for (const tag of browserLanguages()) {
    if (/^zh\b/i.test(tag)) return 'zh';
    if (/^en\b/i.test(tag)) return 'en';
  }
  return 'en';
}

function browserLanguages(): readonly string[] {
  if (typeof navigator === 'undefined') return [];
  return navigator.languages?.length ? navigator.languages : [navigator.language ?? 'en'];
}

function isLang(code: string): code is Lang {
  return code === 'en' || code === 'zh';
}

function setText(key: string, en: string, zh: string): void {
  TEXTS.en.set(key, en);
  TEXTS.zh.set(key, zh);
}

function tagDocument(): void {
  if (typeof document !== 'undefined') document.documentElement.lang = lang === 'zh' ? 'zh-Hant' : 'en';
}
