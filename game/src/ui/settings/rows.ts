// rows.ts: what the settings panel offers, group by group.

import { touchOn } from '../../core/prefs';
import { FPS_CAPS, type PrefsOf, RANGES } from '../../core/quality';
import { t } from '../../core/text';
import type { Game } from '../../game';

interface Common {
  label: string; // keys of texts, as all that follow
  note?: string;
  /** Without it the row is always there. */
  shown?: (game: Game) => unknown;
}

/** A value and the text that it is offered by, a key or plain. */
export type Option = readonly [value: string, text: string];

export interface ChoiceRow extends Common {
  kind: 'choice';
  key: PrefsOf<string>;
  options: readonly Option[];
  wide?: boolean; // on a line of its own
}

export interface SwitchRow extends Common {
  kind: 'switch';
  key: PrefsOf<boolean>;
}

/**
 * `from`, `to` and `step` are in the unit of the stored value; `show` only makes the text beside
 * the slider.
 */
export interface SliderRow extends Common {
  kind: 'slider';
  key: PrefsOf<number>;
  from: number;
  to: number;
  step: number;
  show: (value: number) => string;
}

/** Windowed or full screen: a state of the browser, not a preference. */
export interface DisplayRow extends Common {
  kind: 'display';
}

/**
 * `kind` tells the four apart, so a check of it gives access to the fields of that row alone. A
 * display row has no key, as there is no preference behind it.
 */
export type Row = ChoiceRow | SwitchRow | SliderRow | DisplayRow;

export interface Group {
  title: string;
  rows: readonly Row[];
}

/**
 * The two states of a switch as options, with '1' for on and '0' for off, in the same form as
 * those of a choice.
 */
export const ON_OFF: readonly Option[] = [
  ['1', 'set.on'],
  ['0', 'set.off'],
];

/**
 * Whatever is in `more` is spread last and so wins over the fields before it. This and the helpers
 * below are constants that GROUPS calls while the module loads, so they must stand above it.
 */
const choice = (
  key: ChoiceRow['key'],
  label: string,
  options: ChoiceRow['options'],
  more?: Partial<ChoiceRow>,
): Row => ({
  kind: 'choice',
  key,
  label,
  options,
  ...more,
});

/**
 * Takes only the common fields as extras, so a call can add a note or a condition but not options.
 */
const onOff = (key: SwitchRow['key'], label: string, more?: Partial<Common>): Row => ({
  kind: 'switch',
  key,
  label,
  ...more,
});

const slider = (
  key: SliderRow['key'],
  label: string,
  step: number,
  show: SliderRow['show'],
  more?: Partial<Common>,
): Row => {
  // The limits come from the shared table of ranges, not from the call, so a row can't offer a
  // range of its own.
  const [from, to] = RANGES[key];
  return { kind: 'slider', key, label, from, to, step, show, ...more };
};

/**
 * Always two decimals: 1 is shown as 1.00x and 0.35 as 0.35x.
 */
const times = (value: number) => `${value.toFixed(2)}x`;
/**
 * Rounded, because 0.29 * 100 comes out slightly below 29. The text carries no per cent sign.
 */
const percent = (value: number) => String(Math.round(value * 100));
const SENSITIVITY = 0.05; // steps of the sliders
const VOLUME = 0.01;

/**
 * Asked each time the row is considered, not once at loading, so the rows can follow when touch
 * control is switched on or off.
 */
const byMouse = () => !touchOn();
/**
 * Needs both: a game that can be played by touch, and touch control being on at the moment.
 */
const byTouch = (game: Game) => game.touch && touchOn();

/**
 * The whole panel as data, groups and rows in their order. Titles, labels and notes are keys that
 * are not looked up here, so the table holds for every language; options may also be plain text,
 * such as 4K. Conditions are functions of the game, because this is built at loading, before there
 * is a game to ask. The row for touch itself asks only whether the game offers touch: if it
 * depended on touch being on, nobody could switch it back on here.
 */
export const GROUPS: readonly Group[] = [
  {
    title: 'set.g.general',
    rows: [
      choice('lang', 'set.lang', [
        ['auto', 'set.lang.auto'],
        ['en', 'EN'],
        ['zh', '中文'],
      ]),
      choice(
        'bulletCam',
        'set.bulletCam',
        [
          ['never', 'set.bc.never'],
          ['sometimes', 'set.bc.sometimes'],
          ['always', 'set.bc.always'],
        ],
        { note: 'set.bulletCam.d' },
      ),
    ],
  },
  {
    title: 'set.g.visual',
    rows: [
      {
        kind: 'display',
        label: 'set.display',
        note: 'set.display.d',
        // False where the browser or the embedding page doesn't allow full screen; the row would
        // then have nothing to switch.
        shown: () => document.fullscreenEnabled,
      },
      choice(
        'quality',
        'set.quality',
        [
          ['low', 'set.q.low'],
          ['medium', 'set.q.medium'],
          ['high', 'set.q.high'],
          ['ultra', 'set.q.ultra'],
          ['custom', 'set.q.custom'],
        ],
        { note: 'set.q.d', wide: true },
      ),
      slider('vRes', 'set.vRes', 0.05, times, { note: 'set.vRes.d' }),
      onOff('vDyn', 'set.vDyn', { note: 'set.vDyn.d' }),
      onOff('vSsaa', 'set.vSsaa', { note: 'set.vSsaa.d' }),
      onOff('vShadows', 'set.vShadows'),
      choice(
        'vShadowMap',
        'set.vShadowMap',
        [
          ['1024', '1K'],
          ['2048', '2K'],
          ['4096', '4K'],
        ],
        { note: 'set.vShadowMap.d' },
      ),
      slider('vShadowR', 'set.vShadowR', 2, (m) => `${Math.round(m)}m`, { note: 'set.vShadowR.d' }),
      slider('vSoft', 'set.vSoft', 0.5, (texels) => texels.toFixed(1), { note: 'set.vSoft.d' }),
      choice(
        'vAniso',
        'set.vAniso',
        ['1', '2', '4', '8', '16'].map((n): Option => [n, `${n}x`]),
        { note: 'set.vAniso.d' },
      ),
      onOff('vNpcShadows', 'set.npcShadows', { note: 'set.npcShadows.d' }),
      choice(
        'vBlood',
        'set.vBlood',
        [
          ['2048', '2K'],
          ['3072', '3K'],
        ],
        { note: 'set.vBlood.d' },
      ),
      choice(
        'scopeQ',
        'set.scopeQ',
        [
          ['low', 'set.q.low'],
          ['high', 'set.q.high'],
        ],
        { note: 'set.scopeQ.d', shown: (game) => game.mods },
      ),
      slider('fpsCap', 'set.fpsCap', 1, capText, { note: 'set.fpsCap.d' }),
    ],
  },
  {
    title: 'set.g.content',
    rows: [
      choice(
        'gore',
        'set.gore',
        [
          ['full', 'set.gore.full'],
          ['reduced', 'set.gore.reduced'],
          ['off', 'set.gore.off'],
        ],
        { note: 'set.gore.d' },
      ),
      onOff('dismember', 'set.dismember', { note: 'set.dismember.d' }),
      onOff('vomit', 'set.vomit'),
      onOff('excreta', 'set.excreta'),
      onOff('flies', 'set.flies', { note: 'set.flies.d' }),
      onOff('bloodDry', 'set.bloodDry', { note: 'set.bloodDry.d' }),
      onOff('damageFeed', 'set.damageFeed', { note: 'set.damageFeed.d' }),
      onOff('skinHoles', 'set.skinHoles', { note: 'set.skinHoles.d' }),
      onOff('xrayPulse', 'set.xrayPulse', { note: 'set.xrayPulse.d' }),
      onOff('censor', 'set.censor', { note: 'set.censor.d', shown: (game) => game.censor }),
    ],
  },
  {
    title: 'set.g.npc',
    rows: [
      choice(
        'femaleNpc',
        'set.femaleNpc',
        ['0', '25', '50', '75', '100'].map((n): Option => [n, `${n}%`]),
        { note: 'set.femaleNpc.d' },
      ),
    ],
  },
  {
    title: 'set.g.combat',
    rows: [
      onOff('buddyAid', 'set.buddyAid', { note: 'set.buddyAid.d' }),
      onOff('noQuarter', 'set.noQuarter', { note: 'set.noQuarter.d' }),
    ],
  },
  {
    title: 'set.g.audio',
    rows: [
      slider('master', 'set.master', VOLUME, percent),
      slider('sfx', 'set.sfx', VOLUME, percent),
      slider('music', 'set.music', VOLUME, percent, { note: 'set.later' }),
      slider('ui', 'set.ui', VOLUME, percent),
      onOff('screams', 'set.screams', { note: 'set.screams.d' }),
      onOff('coughs', 'set.coughs', { note: 'set.coughs.d' }),
      onOff('audioLite', 'set.audioLite', { note: 'set.audioLite.d' }),
    ],
  },
  {
    title: 'set.g.controls',
    rows: [
      slider('sens', 'set.sens', SENSITIVITY, times, { shown: byMouse }),
      slider('scroll', 'set.scroll', SENSITIVITY, times, { note: 'set.scroll.d', shown: byMouse }),
      onOff('invertScroll', 'set.invert', { shown: byMouse }),
      choice(
        'touch',
        'set.touch',
        [
          ['auto', 'set.touch.auto'],
          ['on', 'set.on'],
          ['off', 'set.off'],
        ],
        { shown: (game) => game.touch },
      ),
      slider('touchLook', 'set.touchLook', SENSITIVITY, times, { shown: (game) => game.touch }),
      onOff('touchLeftFire', 'set.touchLeftFire', { note: 'set.touchLeftFire.d', shown: byTouch }),
      choice(
        'touchDrone',
        'set.touchDrone',
        [
          ['one', 'tc.ch.one'],
          ['dual', 'tc.ch.dual'],
        ],
        { note: 'set.touchDrone.d', shown: (game) => game.drone && byTouch(game) },
      ),
      choice(
        'touchCar',
        'set.touchCar',
        [
          ['stick', 'tc.ch.stick'],
          ['pedals', 'tc.ch.pedals'],
        ],
        { note: 'set.touchCar.d', shown: (game) => game.cars.length > 0 && byTouch(game) },
      ),
    ],
  },
];

/**
 * The slider's value is a place in FPS_CAPS, not a number of frames, hence its step of 1. An entry
 * of 60 would be shown as 60, while an entry of 0, or a place outside the list, gives the text for
 * no limit. That text is looked up at each call and so follows the language. As a function
 * declaration it can be used in GROUPS although it stands below.
 */
function capText(index: number): string {
  const cap = FPS_CAPS[index];
  return cap ? String(cap) : t('set.fps.none');
}
