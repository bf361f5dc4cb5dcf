// update.ts: a frame of an animal's mind. The order is the rule: the first that applies has the body for this frame.

import { clamp01, flat } from '../../../core/maths';
import { isLiveZombie } from '../../human/states';
import { driveAnimal } from '../../zombie/drive-animal';
import { STANDS } from '../states';
import type { AnimalBrain } from './animal-brain';
import { letVictimGo } from './attacks';
import { fallen, getUp, pinnedDown, pullAlong } from './down';
import { burn, charge, flee } from './fright';
import { clearGoals } from './goals';
import { hold, hunt } from './hunting';
import { possessed } from './possession';
import { calm, onGuard, stands, topSpeed } from './standing';
import { breaksOff, teamFight } from './team';
import { calmDown, followThreat, watchForTurned } from './threat';
import { water } from './water';

export function update(b: AnimalBrain, dt: number): void {
  const { a } = b;
  clearGoals(a);
  // Whatever ended the maul, the victim is freed here before anything else is decided.
  if (a.state !== 'maul') letVictimGo(a);
  // A turned one skips all that follows. One that mauls checks first whether it must break off; if
  // so it is already fleeing and thinks in this same frame. A possessed one isn't asked.
  if (a.zombie && isLiveZombie(a)) driveAnimal(b, a.zombie, dt);
  else if (lost(b)) return;
  else if (a.state === 'maul' && (a.possessed || !breaksOff(b))) hold(b, dt);
  else think(b, dt);
}

/** Dead, out of its senses, or without control of its body. */
function lost(b: AnimalBrain): boolean {
  // The first match wins. Out below 0.3, it comes round above 0.55 and keeps its state between, so
  // it doesn't flicker at one limit. Current and sedation count on land; in water it goes on to
  // swim or sink.
  const { a } = b;
  const { phys, inWater } = a;
  if (phys.dead) a.setState('dead');
  else if (phys.conscious < 0.3) a.setState('unconscious');
  else if (!inWater && (a.tazed > 0.35 || (a.tz?.hold ?? 0) > 0)) {
    a.setState('fallen');
    b.fear = Math.max(1, b.fear);
  } else if (a.state === 'unconscious') {
    if (phys.conscious > 0.55) a.setState('fallen');
  } else if (!inWater && phys.sedation > 0) sleep(b);
  else return false;
  return true;
}

function sleep(b: AnimalBrain): void {
  const { a } = b;
  // Cleared in each frame of sleep, so that it wakes with no fright left from before.
  b.fear = b.dangerT = b.anger = 0;
  b.knowsThreat = false;
  a.setState('fallen');
  a.loco.headDown = 1;
}

function think(b: AnimalBrain, dt: number): void {
  const { a } = b;
  const { phys } = a;
  // The order matters: a turned one found now is followed in the same frame, and fear fades after
  // it was raised.
  watchForTurned(b, dt);
  followThreat(b);
  calmDown(b, dt);
  // While it climbs out, its body may already have left the water.
  const swims = a.inWater || a.state === 'aclimb';
  // Swimming takes its own share of stamina in water(), so it isn't charged or restored here as
  // well.
  if (!swims) tire(b, dt);
  // Follows the lack of stamina about a second behind. The min keeps a long frame from
  // overshooting.
  b.breath += (1 - b.stamina - b.breath) * Math.min(1, dt);
  if (a.burning > 1 && phys.conscious > 0.5 && STANDS.has(a.state)) a.setState('burning');
  if (swims) water(b, dt);
  else if (a.state === 'paddle') a.setState('fallen');
  else if (a.pinned && pinnedDown(b, dt)) return;
  else if (a.possessed && possessed(b, a.possessed, dt)) return;
  else if (a.state === 'fallen') fallen(b);
  else if (a.state === 'getup') getUp(b);
  else if (a.state === 'drag') pullAlong(b);
  else if (stands(b)) act(b, dt);
}

const RUNS = 3; // m/s, of an animal 1 m high

/** A body that lies keeps the speed with which it fell. */
function tire(b: AnimalBrain, dt: number): void {
  const { mode, vel, Z } = b.a.loco;
  // The limit goes by the root of the height: an animal 0.49 m high runs from 2.1 m/s. Running
  // empties full stamina in 25 s, and rest fills it in 20 s.
  const runs = mode === 'stand' && flat(vel.x, vel.z) > RUNS * Math.sqrt(Z.H);
  b.stamina = clamp01(b.stamina + (runs ? -0.04 : 0.05) * dt);
}

function act(b: AnimalBrain, dt: number): void {
  const { a } = b;
  const vmax = topSpeed(b);
  // False leaves the body to the lines below. That is how a fighter who has given up gets to flee.
  if (a.team && teamFight(b, dt, vmax)) return;
  if (b.fierce && hunt(b, dt, vmax)) return;
  // A hunt that has ended becomes calm before fear is looked at, so a frightened hunter can flee
  // in this very frame.
  if (a.state === 'hunt' || a.state === 'eat') a.setState('calm');
  if (b.fear > 0.45 && (a.state === 'calm' || a.state === 'alert')) a.setState('flee');
  if (a.state === 'calm') calm(b, dt);
  else if (a.state === 'alert') onGuard(b, dt);
  else if (a.state === 'charge') charge(b, dt, vmax);
  else if (a.state === 'burning') burn(b, dt, vmax);
  else flee(b, dt, vmax);
}
