// scenario-options.ts: what the player has chosen for the scenarios, kept from visit to visit.

const STORE_KEY = 'quv.scenOpts';

const DEFAULTS = { crime: 'normal', hostiles: 'few', hwRoad: 'two' };

export type ScenarioOption = keyof typeof DEFAULTS;

export function scenOpt(name: ScenarioOption): string {
  const stored = read().get(name);
  return typeof stored === 'string' ? stored : DEFAULTS[name];
}

export function setScenOpt(name: ScenarioOption, value: string): void {
  try {
    localStorage.setItem(STORE_KEY, JSON.stringify(Object.fromEntries(read().set(name, value))));
  } catch {
    // no storage: the scenario starts as usual
  }
}

function read(): Map<string, unknown> {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(STORE_KEY) ?? '{}');
    return new Map(stored instanceof Object ? Object.entries(stored) : []);
  } catch {
    return new Map();
  }
}
