// hits.ts: bullets that strike bodies and walls, and bones that break.

import { chance, uniform } from '../../../core/random';
import type { Audio } from '../audio';
import type { SoundOptions, Spot } from '../chain';
import { burst } from '../playing';
import { anyBut, anyOf, playCut } from './cuts';

export interface BodyHitOptions {
  E?: number; // J
  frag?: boolean; // of an explosion
  bone?: boolean;
  skull?: boolean;
  exit?: Spot | null;
  cavity?: boolean; // the exit tore one
  armor?: boolean; // came through it
}

export interface BoneOptions {
  big?: boolean; // a long bone that shatters
  skull?: boolean;
  gain?: number;
  at?: number; // s from now
}

const HEAVY = 900; // J
const MOST_FRAGS = 4;

export function bodyHit(a: Audio, pos: Spot, o: BodyHitOptions): void {
  const { E = 0, frag = false, exit, cavity } = o;
  const heavy = E > HEAVY;
  if (frag && a.ctx && burst(a, 'hit', a.ctx.currentTime) >= MOST_FRAGS) return; // a millisecond each, and unheard
  entry(a, pos, heavy, frag, Boolean(o.armor));
  if (frag) return; // tens of them arrive in one frame
  if (o.bone) a.bone(pos, { big: heavy, skull: o.skull, gain: 0.75, at: 0.002 });
  if (!exit) return;
  a.sfx('exit', {
    pos: exit,
    gain: cavity ? 0.55 : 0.3,
    rate: cavity ? 0.8 : 1,
    ref: 1.5,
    send: 0.2,
    key: 'exit',
    max: 4,
    at: 0.004,
  });
}

function entry(a: Audio, pos: Spot, heavy: boolean, frag: boolean, armor: boolean): void {
  const loud = frag ? 0.35 : 1;
  const o: SoundOptions = {
    pos,
    ref: 1.5,
    send: 0.2,
    echo: frag ? 0 : 0.15,
    key: 'hit',
    max: frag ? MOST_FRAGS : 8,
  };
  const [, , , throughArmor] = a.hitCuts;
  const sorted = a.hitCuts.length === 4; // three plain hits, then one through armour
  const cut = sorted && armor ? throughArmor : anyOf(sorted ? a.hitCuts.slice(0, 3) : a.hitCuts);
  if (!cut) {
    const name = heavy ? 'fleshHeavy' : 'flesh';
    a.sfx(name, { ...o, gain: 0.55 * loud, rate: uniform(0.92, 1.08) });
    return;
  }
  const gain = 1.1 * loud * Math.min(1.5, Math.sqrt(cut.g ?? 1));
  playCut(a, cut, { ...o, gain, rate: (heavy ? 0.88 : 1) * uniform(0.94, 1.04), jit: 0.03 });
}

export function bone(a: Audio, pos: Spot | null, { big, skull, gain = 0.5, at = 0 }: BoneOptions): void {
  const o: SoundOptions = { pos, ref: 1.5, send: 0.15, key: 'bone', max: 4, at };
  const cut = anyBut(a.boneCuts, a._lastBone);
  if (!cut) {
    a.sfx(skull ? 'skull' : big ? 'boneBig' : 'bone', { ...o, gain, rate: uniform(0.9, 1.1) });
    return;
  }
  a._lastBone = cut;
  // Hardly faster and hardly shorter than recorded: a short crack that is sped up sounds electronic.
  const rate = (skull ? 0.82 : big ? 0.88 : 0.95) * uniform(0.92, 1.04);
  const dur = cut.dur * (big || skull ? uniform(0.85, 1) : uniform(0.8, 1));
  playCut(a, cut, { ...o, gain: skull ? 1.15 * gain : gain, rate, dur });
}

export function sever(a: Audio, pos: Spot): void {
  a.sfx('tear', { pos, gain: 0.6, rate: uniform(0.9, 1.1), ref: 1.5, send: 0.25, key: 'tear', max: 3 });
}

/** What a surface answers to a bullet, a blow or a thrown thing. */
export function impact(a: Audio, kind: string, pos: Spot): void {
  const struck = { pos, ref: 1.5, send: 0.3, echo: 0.3, key: 'imp', max: 8 };
  if (kind === 'hard') {
    const whirrs = chance(0.12);
    a.sfx(whirrs ? 'ric' : 'hard', { ...struck, gain: whirrs ? 0.45 : 0.4, rate: uniform(0.9, 1.1) });
  } else if (kind === 'metal') a.sfx('metal', { ...struck, gain: 0.45, rate: uniform(0.85, 1.15) });
  else if (kind === 'glass') {
    const pane = { pos, ref: 1.5, send: 0.3, key: 'glass', max: 3 };
    a.smp('glass_break', { ...pane, gain: 0.7, jit: 0.06 }) ?? a.sfx('glass', { ...pane, gain: 0.5 });
  } else if (kind === 'tire') a.sfx('batFlesh', { pos, gain: 0.4, rate: 0.6, ref: 1.5, send: 0.2 });
  else if (kind === 'soft') a.sfx('punch', { ...struck, gain: 0.3, rate: uniform(0.7, 0.85), lp: 1800 });
  else if (kind === 'wood') a.sfx('batHard', { ...struck, gain: 0.25, rate: uniform(0.9, 1.1) });
}
