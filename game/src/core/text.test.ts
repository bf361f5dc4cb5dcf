/*
 * Checks how the text module picks its first language, tells listeners and falls back for missing
 * texts. That module chooses its language while it loads, so each test needs a fresh copy: the
 * module cache is emptied first, then load() stubs the browser globals, and only then imports. All
 * tests share one root element, whose lang each import sets again.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

const root = { lang: '' };

beforeEach(() => {
  vi.resetModules();
  vi.stubGlobal('document', { documentElement: root });
});
afterEach(() => vi.unstubAllGlobals());

async function load({ languages = ['en'], language = 'en', search = '', platform = 'Linux x86_64' } = {}) {
  vi.stubGlobal('navigator', { languages, language, platform });
  vi.stubGlobal('location', { search });
  return import('./text');
}

// In zh_TW the underscore counts as a word character, so \b fails after zh; eng fails likewise,
// which leaves the default en. The address is matched by exact case, so ?lang=ZH is passed over.
test.each([
  { browser: { languages: ['fr-FR', 'zh-TW', 'en-US'] }, lang: 'zh' },
  { browser: { languages: ['de', 'en-GB', 'zh-TW'] }, lang: 'en' },
  { browser: { languages: ['zh_TW', 'eng'] }, lang: 'en' },
  { browser: { languages: [], language: 'ZH-hk' }, lang: 'zh' },
  { browser: { search: '?lang=zh' }, lang: 'zh' },
  { browser: { search: '?lang=ZH' }, lang: 'en' },
])('the first language is $lang for $browser', async ({ browser, lang }) => {
  const { getLang } = await load(browser);
  expect(getLang()).toBe(lang);
  expect(root.lang).toBe(lang === 'zh' ? 'zh-Hant' : 'en');
});

test('a change of language is told once to everybody who still listens', async () => {
  const { t, setLang, onLangChange } = await load();
  const heard: string[] = [];
  const listen = () => heard.push(t('key.rmb'));
  onLangChange(listen);
  const stop = onLangChange(listen);
  // Only the first zh is a change: en is already current and fr is unknown. The listener, added
  // twice, sits in a Set once, so one stop() removes it.
  for (const code of ['en', 'fr', 'zh', 'zh']) setLang(code);
  expect(heard).toEqual(['右鍵']);
  expect(root.lang).toBe('zh-Hant');
  stop();
  setLang('en');
  expect(heard).toHaveLength(1);
});

test('missing texts show their key; names from outside stand in for each other', async () => {
  const { t, addText, setLang } = await load();
  addText('tool.mod:a:b', { zh: '長槍' });
  addText('tool.mod:a:c', { en: 'Pike', zh: '' });
  addText('tool.mod:a:d');
  const keys: string[] = ['tool.mod:a:b', 'tool.mod:a:c', 'tool.mod:a:d', 'constructor', 'hint.nothing'];
  for (const lang of ['en', 'zh']) {
    setLang(lang);
    // From the third key on nothing has a text, so the key itself comes back, even for
    // constructor.
    expect(keys.map((key) => t(key))).toEqual(['長槍', 'Pike', ...keys.slice(2)]);
  }
});

test('on a Mac the Option key is named beside the right button', async () => {
  const { t, setLang } = await load({ platform: 'MacIntel' });
  expect(t('key.rmb')).toBe('RMB / OPTION');
  setLang('zh');
  expect(t('key.rmb')).toBe('右鍵 / Option');
});
