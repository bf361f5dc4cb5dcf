// prompts.ts: what the player can work with F.

import type { Airbus } from '../airliner';

export function addPrompts(_a: Airbus): void {}
