// sample.ts: a pack of weapons as a player would publish it. Tests and pictures load it; it isn't shipped.

import { once } from '../../game/src/core/once';
import { randomizer } from '../../game/src/core/random';
import { zip } from '../../game/src/core/zip';
import { wav } from '../assets/sound/wav';
import { makeSight, makeSilencer } from './attachments';
import { makeRifle } from './rifle';
import { makeSword } from './sword';

/**
 * Keys are paths within the pack, written just as the JSON files name them.
 */
export type Files = Map<string, Uint8Array>;

/**
 * A path named in these texts has to be a key here, in `models`, or the sound that samplePack
 * adds. 'sample:silencer' joins the mod's id and the attachment's id with a colon, so changing
 * either id means changing the rifle's slots as well. 'drum' and 'long' likewise stand both in a
 * slot and under `variants`.
 */
const TEXTS: Readonly<Record<string, unknown>> = {
  'mod.json': {
    schemaVersion: 1,
    id: 'sample',
    name: { en: 'Workshop samples', zh: '工坊範例' },
    version: '1.2',
    author: 'Quilvane',
    guns: ['guns/rifle.json'],
    attachments: ['attachments/silencer.json', 'attachments/sight.json'],
    melee: ['melee/sword.json'],
  },
  'guns/rifle.json': {
    id: 'rifle',
    name: { en: 'Bench rifle', zh: '工作檯步槍' },
    base: 'ak',
    class: 'rifle',
    model: 'guns/rifle.glb',
    weightKg: 3.6,
    fire: { rpm: 640, action: 'auto' },
    mag: { size: 24, type: 'box', reloadTime: 2.1 },
    ballistics: { muzzleVelocity: 760, caliber: '762x39' },
    handling: { recoilKickUp: 0.9, adsTime: 0.22 },
    sound: { fire: 'sounds/shot.wav', reload: 'ak', loud: 1.4 },
    ammo: ['fmj', 'ap', 'pepper'],
    pepperColor: '#e07a1f',
    slots: {
      muzzle: ['none', 'suppressor', 'sample:silencer', 'long'],
      optic: ['iron', 'reddot', 'sample:sight'],
      under: ['none', 'light'],
      side: ['none', 'light', 'laser'],
      mag: ['std', 'drum'],
    },
    variants: {
      drum: {
        slot: 'mag',
        name: { en: 'Drum, 60 rounds', zh: '60 發彈鼓' },
        hides: ['mag__'],
        effect: { magSize: 60, reloadTime: 0.8 },
      },
      long: {
        slot: 'muzzle',
        name: { en: 'Long barrel', zh: '長槍管' },
        hides: ['body__barrel'],
        effect: { muzzleVelocity: 1.08, adsTime: 0.04 },
        muzzle: 'pt_muzzle_long',
      },
    },
    parts: { bolt: { travel: 0.05 } },
  },
  'attachments/silencer.json': {
    id: 'silencer',
    name: { en: 'Bench silencer', zh: '工作檯滅音器' },
    slot: 'muzzle',
    model: 'attachments/silencer.glb',
    effect: { suppressed: true, loud: 0.3 },
  },
  'attachments/sight.json': {
    id: 'sight',
    name: { en: 'Bench sight 2x', zh: '工作檯 2 倍鏡' },
    slot: 'optic',
    model: 'attachments/sight.glb',
    fits: { class: ['rifle', 'smg'] },
    effect: { zoom: 2, spreadAds: 0.7 },
  },
  'melee/sword.json': {
    type: 'melee',
    id: 'sword',
    name: { en: 'Bench sword', zh: '工作檯長劍' },
    attack: { left: 'slash', right: 'stab' },
    weightKg: 1.1,
    bladeLengthCm: 70,
    sound: { swing: 'sounds/shot.wav' },
    model: 'melee/sword.glb',
    bloodMeshes: ['blade__'],
  },
};

/**
 * The keys repeat the `model` fields of the texts. The four are built one after another, and a
 * failure in one rejects the whole.
 */
const models = once(async () => ({
  'guns/rifle.glb': await makeRifle(),
  'attachments/silencer.glb': await makeSilencer(),
  'attachments/sight.glb': await makeSight(),
  'melee/sword.glb': await makeSword(),
}));

/**
 * Each call fills a new Map, so a test may replace or drop an entry without changing the pack that
 * the next caller gets.
 */
export async function samplePack(): Promise<Files> {
  const texts = Object.entries(TEXTS).map(([path, json]): [string, Uint8Array] => [path, jsonFile(json)]);
  return new Map([...texts, ...Object.entries(await models()), ['sounds/shot.wav', shot()]]);
}

/** As a player would choose it. */
export const sampleZip = async () => zip(await samplePack());

/**
 * samplePack stands above this constant and may still use it, because it reads it only when
 * called, after the whole module has run.
 */
export const jsonFile = (value: unknown): Uint8Array =>
  new TextEncoder().encode(JSON.stringify(value, null, 2));

const RATE = 22_050; // Hz

/** A crack that dies away over a low thump. */
function shot(): Uint8Array {
  // Started from a constant, where Math.random would give other noise on every run.
  const random = randomizer(1);
  // 0.4 s at 22,050 samples a second makes 8820 samples.
  const samples = Float32Array.from({ length: 0.4 * RATE }, (_, i) => {
    const t = i / RATE;
    const crack = (random() - 0.5) * Math.exp(-t / 0.03);
    // With random() between 0 and 1, crack and thump reach at most 0.45 each, so their sum stays
    // within 0.9 of a full scale of 1. After 0.09 s the crack has fallen to e^-3, about 5 %, and
    // the thump only to e^-1, about 37 %.
    return 0.9 * crack + 0.45 * Math.sin(2 * Math.PI * 85 * t) * Math.exp(-t / 0.09);
  });
  return Uint8Array.from(wav({ samples, rate: RATE }, true));
}
