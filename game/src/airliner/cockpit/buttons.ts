// buttons.ts: what pressing a button of the cockpit does.

import type { Airbus } from '../airliner';
import type { PushButton } from '../records';

export function press(_a: Airbus, _b: PushButton, _who: 'player' | 'pilot'): void {}
