// profile.ts: how a pack's gun cycles, shoots, kicks and sounds: as its base does, but for what its json says.

import { S } from '../../core/settings';
import type { Base, GunJson } from '../../packs/format';
import { GUNS, type GunProfile, soundKind } from '../profiles';

const RELOAD = 2.5; // s, of a gun whose base is loaded shell by shell
const SHELL = 0.5; // s

export function profileOf(json: GunJson, base: Base): GunProfile {
  const { fire, mag, ballistics, handling, sound } = json;
  const from: GunProfile = base === 'pistol' ? S.weapon : GUNS[base];
  return {
    ...from,
    sk: soundKind(from), // not by what the gun has become: a rifle that fires single shots stays a rifle
    rpm: fire.rpm ?? from.rpm,
    auto: fire.auto ?? from.auto,
    magSize: mag.size ?? from.magSize,
    ...reloadOf(mag, from),
    ...ballistics,
    ...handling,
    loud: sound.loud ?? handling.loud ?? from.loud,
    scope: undefined,
  };
}

function reloadOf({ type, ...mag }: GunJson['mag'], from: GunProfile): Partial<GunProfile> {
  if (!type) return from.reloadTime === undefined ? {} : { reloadTime: mag.reloadTime ?? from.reloadTime };
  const shells = type === 'tube' || type === 'internal';
  // The recordings of the base fit only its own way to be loaded
  if (shells) {
    const each = mag.shellReload ?? from.shellReload ?? SHELL;
    return { shellReload: each, reloadTime: undefined, rlSnd: 'shotgun' };
  }
  const whole = mag.reloadTime ?? from.reloadTime ?? RELOAD;
  return { reloadTime: whole, shellReload: undefined, rlSnd: from.shellReload ? 'ak' : from.rlSnd };
}
