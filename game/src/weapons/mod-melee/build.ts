// build.ts: a melee weapon out of a pack, ready to be taken up. Nothing of the game changes yet.

import { Group } from 'three';
import type { NameRecord } from '../../core/text';
import { MELEE_SOUNDS, type MeleeJson, type PackFiles } from '../../packs/format';
import type { MeleeItem } from '../../packs/validate';
import { ICON } from '../../ui/wheel/icons';
import type { BladeLook } from '../melee/blade-look';
import { silhouette } from '../mod-guns/silhouette';
import { takeBlood } from './blood';
import { type Strength, strengthOf } from './strength';

export interface BuiltMelee {
  kind: string; // "modm:pack:weapon", its tool id
  name: NameRecord;
  view: Group; // the tip toward -Z, the edge down
  long: number; // m in front of the grip
  blood: BladeLook;
  strength: Strength;
  sounds: MeleeSounds;
  samples: ReadonlyMap<string, ArrayBuffer>; // sound files by their key
  icon: string;
}

/** The game's own, heard where the pack brings none and until its file is decoded. */
export interface MeleeSounds {
  hit: 'knife' | 'bat';
  swing: 'heavy' | 'blade' | 'bat';
}

const HELD = 0.06; // m behind the origin, as the knife's handle
const WRIST = [0.83, -0.55, 0]; // from the grip, as the knife's: in both slashes the arm comes from its own side
const HEAVY = 1.2; // kg: it is heard in the swing

/** A text says what it lacks. */
export function buildMelee({ json, fullId, info }: MeleeItem, files: PackFiles): BuiltMelee | string {
  const { type, attack, weightKg: kg, bladeLengthCm } = json;
  if (!info) return 'model';
  if (!info.handle) return 'handle__';
  if (!type) return 'type';
  if (!attack.left || !attack.right) return 'attack';
  if (kg === undefined) return 'weightKg';
  if (!bladeLengthCm && Object.values(attack).includes('slash')) return 'slash';
  const kind = `modm:${fullId}`;
  const grip = info.handle;
  const long = Math.max(0.02, info.box.max.x - grip.x);
  const blood = takeBlood(info.scene, info.blood, grip.x, long);
  const turned = new Group().add(info.scene);
  info.scene.position.sub(grip);
  turned.rotation.y = Math.PI / 2; // +X becomes -Z
  turned.position.z = HELD;
  const view = new Group().add(turned);
  view.userData.hold = { R: { c: [0, 0, HELD], a: [0, 0, -1], o: WRIST }, L: null };
  const samples = new Map<string, ArrayBuffer>();
  for (const event of ['hit', 'swing'] as const) {
    const bytes = files.get(json.sound[event] ?? '');
    if (bytes) samples.set(`${kind}_${event}`, bytes.slice().buffer);
  }
  return {
    kind,
    name: json.name,
    view,
    long,
    blood,
    strength: strengthOf(json, kg, info.reach),
    sounds: soundsOf(json, kg),
    samples,
    icon: silhouette(view) ?? ICON.knife,
  };
}

function soundsOf({ sound, bladeLengthCm }: MeleeJson, kg: number): MeleeSounds {
  const hit = MELEE_SOUNDS.find((id) => id === sound.hit) ?? (bladeLengthCm ? 'knife' : 'bat');
  return { hit, swing: kg >= HEAVY ? 'heavy' : bladeLengthCm ? 'blade' : 'bat' };
}
