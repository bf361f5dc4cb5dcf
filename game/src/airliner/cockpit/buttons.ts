// buttons.ts: what pressing a button of the cockpit does.

import { Vector3 } from 'three';
import { chance } from '../../core/random';
import type { Airbus } from '../airliner';
import type { Engine, PushButton } from '../records';

const at = new Vector3();

export function press(a: Airbus, b: PushButton, who: 'player' | 'pilot'): void {
  a.game.audio.click(0.5);
  if (b.kind === 'ap') {
    if (a.ap) a.apOff(false);
    else a.apOn();
  } else if (b.kind === 'mw') {
    silence(a);
  } else if (b.eng !== undefined) {
    const e = a.eng[b.eng];
    if (b.kind === 'agent') discharge(a, e, b.n ?? 0, who);
    else if (!e.pushed) a._engCut(e, who);
  }
}

/** Until there is something new to warn of. */
function silence(a: Airbus): void {
  a.silenced = a.warnSig;
  a.pulseT = null;
}

/** Empties an extinguisher into an engine, which has to be off for it. */
function discharge(a: Airbus, e: Engine, bottle: number, who: 'player' | 'pilot'): void {
  if (!e.bottles[bottle]) return;
  if (!e.pushed) a._engCut(e, who);
  e.bottles[bottle] = 0;
  a.game.audio.boom(0, a._engPos(e.i, at), { size: 0.05 });
  e.fire = chance(0.75 - 0.2 * e.fire) ? 0 : e.fire / 2;
}
