// scenario-options.ts: what the player has chosen for the scenarios, kept from visit to visit.

import { store } from './stored';

const STORE_KEY = 'quv.scenOpts';

const DEFAULTS = { crime: 'normal', hostiles: 'few', hwRoad: 'two' };

export type ScenarioOption = keyof typeof DEFAULTS;

export function scenOpt(name: ScenarioOption): string {
  const chosen = read().get(name);
  // Any string passes, known choice or not; a missing or non-string value gives the default.
  return typeof chosen === 'string' ? chosen : DEFAULTS[name];
}

export function setScenOpt(name: ScenarioOption, value: string): void {
  // The whole record is rewritten, so other choices survive. If the stored text can't be parsed,
  // read() gives an empty map and only this choice is kept.
  store(STORE_KEY, JSON.stringify(Object.fromEntries(read().set(name, value))));
}

function read(): Map<string, unknown> {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(STORE_KEY) ?? '{}');
    return new Map(stored instanceof Object ? Object.entries(stored) : []);
  } catch {
    return new Map();
  }
}
