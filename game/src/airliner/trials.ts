// trials.ts: for automation: makes things go wrong, and says how the flight goes.

import type { Airbus } from './airliner';

export function debugAct(_a: Airbus, _act: string, _params: { get(name: string): string | null }): void {}

export function debugLine(_a: Airbus): string {
  return 'ab';
}

export function debugState(_a: Airbus): object {
  return {};
}
