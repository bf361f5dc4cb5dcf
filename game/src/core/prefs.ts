// prefs.ts: the player's own choices: kept from visit to visit, and applied to the live settings.

import { COARSE } from './device';
import { clamp } from './maths';
import {
  BASE_PRESET,
  DEFAULTS,
  FPS_CAPS,
  type Prefs,
  type Preset,
  QUALITY,
  RANGES,
  type RenderQuality,
  renderQuality,
} from './quality';
import { S } from './settings';
import { store } from './stored';
import { autoLang, setLang } from './text';

/** Systems that derive something from the settings and must be told. */
export interface PrefsHooks {
  resize?(): void;
  shadows?(on: boolean): void;
  quality?(q: RenderQuality): void;
}

const STORE_KEY = 'quv.prefs';
const MOUSE_SENSITIVITY = 0.0022; // rad per mouse count at `sens` 1
const BULLET_CAM_CHANCE = new Map([
  ['never', 0],
  ['sometimes', 0.5],
  ['always', 1],
]);

export const prefs: Prefs = load();

/** Chooses a preset with all its values; any other name, such as "custom", leaves the visuals alone. */
export function setQualityPreset(q: string): void {
  choosePreset(prefs, q);
}

export function savePrefs(): void {
  store(STORE_KEY, JSON.stringify(prefs));
}

/** Writes the preferences into the live settings, over whatever stood there. */
export function applyPrefs(hooks: PrefsHooks): void {
  setLang(prefs.lang === 'auto' ? autoLang() : prefs.lang);
  applyPicture(hooks);
  applyGore();
  applySound();
  applyControls();
  applyPeople();
}

export function touchOn(): boolean {
  return prefs.touch === 'on' || (prefs.touch === 'auto' && COARSE);
}

/** Side of the blood atlas in texels; allocated once, so a change waits for the next page load. */
export function bloodAtlasSize(): number {
  return prefs.vBlood === '2048' ? 2048 : 3072;
}

function load(): Prefs {
  const loaded = { ...DEFAULTS };
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(STORE_KEY) ?? '{}');
    if (typeof stored === 'object' && stored !== null) merge(loaded, stored);
  } catch {
    // No storage or a damaged record: the defaults stand.
  }
  // A preset may have changed since the record was stored: its present values win.
  if (loaded.quality !== 'custom')
    choosePreset(loaded, isPreset(loaded.quality) ? loaded.quality : BASE_PRESET);
  return loaded;
}

function merge(into: Prefs, stored: object): void {
  const given = new Map<string, unknown>(Object.entries(stored));
  const fitting = Object.entries(DEFAULTS).filter(([key, own]) => typeof given.get(key) === typeof own);
  Object.assign(
    into,
    Object.fromEntries(fitting.map(([key, own]) => [key, sound(key, given.get(key), own)])),
  );
  if (!given.has('vRes')) adoptOldShadowChoice(into, given.get('npcShadows'));
}

/** A damaged number would leave the game without sound or picture. */
function sound(key: string, value: unknown, own: unknown): unknown {
  const range = new Map(Object.entries(RANGES)).get(key);
  if (typeof value !== 'number' || !range) return value;
  return Number.isFinite(value) ? clamp(value, ...range) : own;
}

/** Records from before the visual choices knew only a preset and a switch for people's shadows. */
function adoptOldShadowChoice(into: Prefs, npcShadows: unknown): void {
  if (npcShadows !== 'on' && npcShadows !== 'off') return;
  choosePreset(into, into.quality);
  const shown = npcShadows === 'on';
  if (into.vNpcShadows === shown) return;
  into.vNpcShadows = shown;
  into.quality = 'custom';
}

function choosePreset(into: Prefs, q: string): void {
  into.quality = q;
  if (isPreset(q)) Object.assign(into, QUALITY[q]);
}

function isPreset(q: string): q is Preset {
  return Object.hasOwn(QUALITY, q);
}

function applyPicture(hooks: PrefsHooks): void {
  const { fx } = S;
  fx.pixelRatio = prefs.vRes;
  fx.ssaa = prefs.vSsaa ? 2 : 0;
  fx.dynRes = prefs.vDyn;
  fx.dynPR = 0; // the search starts again from the limit
  if (fx.shadows !== prefs.vShadows) {
    fx.shadows = prefs.vShadows;
    hooks.shadows?.(fx.shadows);
  }
  hooks.quality?.(renderQuality(prefs));
  hooks.resize?.();
  fx.npcShadows = prefs.vNpcShadows;
  fx.fpsCap = FPS_CAPS[prefs.fpsCap] ?? 0;
  fx.scopePip = prefs.scopeQ !== 'low';
  S.player.bulletCam = BULLET_CAM_CHANCE.get(prefs.bulletCam) ?? 0.5;
  S.player.bodycam = false;
  S.xray.pulse = prefs.xrayPulse;
}

function applyGore(): void {
  const { fx } = S;
  fx.blood = prefs.gore !== 'off';
  fx.cavity = prefs.gore === 'full';
  fx.bloodSmears = prefs.gore === 'full';
  fx.dismember = prefs.dismember;
  fx.vomit = prefs.vomit;
  fx.excreta = prefs.excreta;
  fx.flies = prefs.flies;
  fx.bloodDry = prefs.bloodDry;
  fx.damageFeed = prefs.damageFeed;
  fx.skinHoles = prefs.skinHoles;
  fx.censor = prefs.censor;
}

function applySound(): void {
  const { fx } = S;
  fx.volume = prefs.master * prefs.sfx;
  fx.uiVolume = prefs.master * prefs.ui;
  fx.musicVolume = prefs.master * prefs.music;
  fx.screams = prefs.screams;
  fx.coughs = prefs.coughs;
  fx.audioLite = prefs.audioLite;
}

function applyControls(): void {
  const { player } = S;
  player.sensitivity = MOUSE_SENSITIVITY * prefs.sens;
  player.scrollSens = prefs.scroll;
  player.invertScroll = prefs.invertScroll;
  player.touchLook = prefs.touchLook;
}

function applyPeople(): void {
  S.body.femaleShare = Number(prefs.femaleNpc) / 100 || 0;
  S.combat.buddyAid = prefs.buddyAid;
  S.combat.noQuarter = prefs.noQuarter;
}
