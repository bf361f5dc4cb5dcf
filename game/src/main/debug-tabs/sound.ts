// sound.ts: the debug menu's tab that plays every kind of sound at a chosen distance before the camera, as the room
// there lets it be heard.

import { Vector3 } from 'three';
import { S } from '../../core/settings';
import { tr } from '../../core/text';
import type { Audio } from '../../fx/audio/audio';
import { AROUND } from '../../fx/audio/room';
import type { Game } from '../../game';
import type { DebugItem } from '../../ui/debug-menu/items';
import { GUNS } from '../../weapons/profiles';
import { RELOAD_SEQ } from '../../weapons/reloading';
import { button, header, info, range } from './entries';

/**
 * An object and not a plain number, because the slider writes to it by key. It lies outside the
 * settings and outlives a rebuilding of the rows.
 */
const SND_T = { dist: 6 }; // m before the camera
/**
 * The limit itself still counts as a wall: 90 is shown as "90", 90.1 as "-".
 */
const FAR = 90; // m: what is farther counts as open
/**
 * Goes to the flamethrower's own sound and not to the audio engine, so this trial takes no account
 * of the test distance.
 */
const FLAME = 2; // s

/** Plays at a point that stays where it was when the button was pressed. */
type Trial = readonly [label: string, play: (audio: Audio, p: Vector3) => void];

/**
 * Turns lists of trials into rows with one button each. The constants further down can be used
 * here because this runs only when the tab is built, after the module has loaded. Lists with
 * translated labels are functions, so that tr is asked again at each build; those with fixed names
 * can be constants.
 */
export function sound(game: Game): DebugItem[] {
  const { audio } = game;
  // Handed to the reverb and echo sliders, since the audio engine has to be told of a new amount.
  // The distance needs no such call: it is read at each press.
  const apply = () => audio.syncVolume();
  const fire = tr('Fire', '開槍');
  // An empty title gives no header, which lets several lists with different button words stand
  // under "Weapons". The point is worked out inside the click, so a press uses the camera and the
  // distance of that moment, not those of the build.
  const trials = (title: string, list: readonly Trial[], text = tr('Play', '播放')) => [
    ...(title ? [header(title)] : []),
    ...list.map(([label, play]) => button(label, () => play(audio, sndAt(game)), text)),
  ];
  return [
    range(tr('Reverb amount', '殘響量'), S.fx, 'reverb', [0, 2.5, 0.05], apply),
    range(tr('Echo amount', '回音量'), S.fx, 'echo', [0, 2.5, 0.05], apply),
    range(tr('Test distance (m)', '試聽距離（公尺）'), SND_T, 'dist', [0.5, 120, 0.5]),
    info(() => surroundings(audio)),
    ...trials(tr('Weapons', '武器'), SHOTS, fire),
    ...trials('', WHOLE.map(wholeReload)),
    ...trials('', OWN_SHOTS, fire),
    ...trials('', [...IN_PARTS.map(reloadInParts), [tr('Shell casings', '彈殼'), dropCases]]),
    ...trials(tr('Explosions', '爆炸'), explosions()),
    ...trials(tr('Impacts / body', '命中 / 身體'), impacts()),
    ...trials(tr('Melee / creatures', '近戰 / 生物'), melee()),
    ...trials(tr('Voice / footsteps', '尖叫 / 腳步'), [...screams(), ...coughs(), ...steps()]),
    ...trials(tr('Water / fire', '水 / 火'), waterAndFire(game)),
    ...trials(tr('Medical', '醫療'), medical()),
  ];
}

function sndAt({ camera }: Game): Vector3 {
  // The direction has length 1, so the slider's value is the distance in metres. With the camera
  // at (0, 1.6, 0), looking along -z, 6 m give (0, 1.6, -6). The vector is a new one at each
  // press, so sounds that follow later keep their place when the camera moves on.
  return camera.getWorldDirection(new Vector3()).multiplyScalar(SND_T.dist).add(camera.position);
}

/** What the engine has felt out around the listener. */
function surroundings({ env, lis, voices }: Audio): string {
  const away = (m: number) => (m > FAR ? '-' : m.toFixed(0));
  // The first AROUND distances go round the listener, and the one at index AROUND goes up.
  // Array.from makes a plain array of strings here; map on the typed array itself would force the
  // results back into numbers.
  const walls = Array.from(env.dist.subarray(0, AROUND), away).join(' ');
  const room = `room ${env.room.toFixed(2)}  hall ${env.hall.toFixed(2)}  out ${env.out.toFixed(2)}`;
  return (
    `${room}${lis.under ? '  UNDERWATER' : ''}\n` +
    `walls ${walls}  up ${away(env.dist[AROUND])}  voices ${voices.length}`
  );
}

/** Each after so many ms. */
function row<T>(list: readonly (readonly [ms: number, what: T])[], play: (what: T) => void): void {
  // Times count from the press, not from the entry before. What stands at 0 sounds within the
  // click itself. The rest waits on browser timers, which know nothing of the simulation's time
  // scale and aren't cancelled when the menu closes.
  for (const [ms, what] of list) {
    if (ms === 0) play(what);
    else setTimeout(() => play(what), ms);
  }
}

// ---- weapons

const SHOTS: readonly Trial[] = [
  ['Glock', (a, pos) => a.gunshot(1, { kind: 'pistol', pos })],
  ['AK', (a, pos) => a.gunshot(1, { kind: 'rifle', pos })],
  ['Shotgun', (a, pos) => a.gunshot(1, { kind: 'shotgun', pos })],
  ['Barrett', (a, pos) => a.gunshot(1, { kind: 'sniper', pos })],
];

/** Of guns with recordings of their own. */
const OWN_SHOTS: readonly Trial[] = [
  ['UZI', (a, pos) => a.gunshot(1, { kind: 'pistol', snd: 'uzi', pos })],
  ['UZI suppressed', (a, pos) => a.gunshot(1, { kind: 'pistol', snd: 'uzi', suppressed: true, pos })],
  ['Revolver', (a, pos) => a.gunshot(1, { kind: 'pistol', snd: 'revolver', pos })],
  ['AR', (a, pos) => a.gunshot(1, { kind: 'rifle', snd: 'ar', pos })],
  ['MP5', (a, pos) => a.gunshot(1, { kind: 'pistol', snd: 'mp5', pos })],
  ['MP5 suppressed', (a, pos) => a.gunshot(1, { kind: 'pistol', snd: 'mp5', suppressed: true, pos })],
];

/**
 * These reloads have two fixed moments, while those of IN_PARTS follow the sequence of the gun.
 * The latter are literal types because they serve as keys of GUNS and RELOAD_SEQ.
 */
const WHOLE = ['glock', 'ak', 'shotgun', 'barrett'];
const IN_PARTS = ['uzi', 'revolver', 'mp5'] as const;
/**
 * Milliseconds and the kind of casing, half a second apart so that they can be told from each
 * other.
 */
const CASES = [
  [0, '9mm'],
  [500, '762'],
  [1000, '50'],
] as const;

/**
 * The first part comes at once, the closing one 900 ms later, whatever the gun's real reload time
 * is.
 */
const WHOLE_RELOAD = [
  [0, 'reload'],
  [900, 'done'],
] as const;

/**
 * The point is not passed on: a reload is played without a place, so the test distance changes
 * nothing here.
 */
const wholeReload = (gun: string): Trial => [
  `${gun} reload`,
  (a) => row(WHOLE_RELOAD, (part) => a.reload(gun, part)),
];

function reloadInParts(gun: (typeof IN_PARTS)[number]): Trial {
  // From seconds to milliseconds. A gun without a reload time gets 0, and then its parts sound
  // together.
  const duration = 1000 * (GUNS[gun].reloadTime ?? 0);
  // Shares of the whole become moments: with a reload of 2 s, a share of 0.25 falls at 500 ms.
  const parts = RELOAD_SEQ[gun].map(([share, part]) => [share * duration, part] as const);
  return [`${gun} reload`, (a) => row(parts, (part) => a.reload(gun, part))];
}

/**
 * One press drops the three casings at the same point, at 0, 500 and 1000 ms.
 */
const dropCases = (a: Audio, p: Vector3) => row(CASES, (kind) => a.tink(1, p, kind));

/**
 * A blast takes the distance as well as the point. Both come from SND_T.dist within the same
 * press, so they agree.
 */
const explosions = (): Trial[] => [
  [tr('Grenade', '手榴彈'), (a, p) => a.boom(SND_T.dist, p, { size: 1 })],
  ['1kg TNT', (a, p) => a.boom(SND_T.dist, p, { size: 3 })],
  [tr('Underwater blast', '水中爆炸'), (a, p) => a.boom(SND_T.dist, p, { size: 1, water: true })],
];

// ---- blows

const impacts = (): Trial[] => [
  [tr('Bullet into flesh', '子彈打進肉'), (a, p) => a.bodyHit(p, { E: 500 })],
  [tr('Through armor into flesh', '穿甲入肉'), (a, p) => a.bodyHit(p, { E: 500, armor: true })],
  [
    tr('Rifle through, bone', '步槍貫穿 + 骨頭'),
    (a, p) => a.bodyHit(p, { E: 2000, bone: true, exit: p, cavity: true }),
  ],
  [tr('Headshot', '爆頭'), (a, p) => a.bodyHit(p, { E: 500, bone: true, skull: true })],
  [tr('Bone fracture', '骨折'), (a, p) => a.crack(p, true)],
  [tr('Limb torn off', '肢體斷裂'), (a, p) => a.sever(p)],
  [tr('Concrete / ricochet', '水泥 / 跳彈'), (a, p) => a.impact('hard', p)],
  [tr('Sheet metal', '鈑金'), (a, p) => a.impact('metal', p)],
  [tr('Glass', '玻璃'), (a, p) => a.impact('glass', p)],
];

/**
 * The swings and the suppressed AK are given no point, so the test distance doesn't reach them;
 * the hits and voices are placed. The last argument of the growls tells the large animal from the
 * small one.
 */
const melee = (): Trial[] => [
  [tr('Punch swing', '揮拳'), (a) => a.swing('fist')],
  [tr('Bat swing', '揮棒'), (a) => a.swing('bat')],
  [tr('Punch hit', '拳頭命中'), (a, p) => a.punch(p, 1)],
  [tr('Bat hit (body)', '球棒打人'), (a, p) => a.bat(p, true)],
  [tr('Bat hit (wall)', '球棒打牆'), (a, p) => a.bat(p, false)],
  [tr('Bite', '撕咬'), (a, p) => a.bite(p)],
  [tr('Stab (random)', '刺 / 砍（隨機）'), (a, p) => a.stab(p)],
  [tr('Axe chop (hard)', '飛斧砍進肉'), (a, p) => a.stab(p, { hard: true })],
  [tr('Rock hit', '石頭打人'), (a, p) => a.baseball(p, true)],
  [tr('Confiscate weapon', '沒收武器'), (a, p) => a.confiscate(p)],
  [tr('Bag evidence', '收證物'), (a, p) => a.evidence(p)],
  [tr('Suppressed AK', '滅音 AK'), (a) => a.gunshot(1.4, { kind: 'rifle', suppressed: true })],
  [tr('Zombie groan', '喪屍低吼'), (a, p) => a.vocal('groan', p)],
  [tr('Zombie snarl', '喪屍嘶吼'), (a, p) => a.vocal('snarl', p)],
  [tr('Zombie gurgle', '喪屍喘'), (a, p) => a.vocal('gurgle', p)],
  [tr('Big animal growl', '大型動物低吼'), (a, p) => a.vocal('growl', p, 'l')],
  [tr('Small animal snarl', '小型動物嘶叫'), (a, p) => a.vocal('growl', p, 's')],
];

// ---- people

/** Sex, its pitch and its word. */
const people = () => [['m', 0.95, tr('Male', '男')] as const, ['f', 1, tr('Female', '女')] as const];

function screams(): Trial[] {
  // Two sexes with three kinds each make six rows, named like "Male pain". Only the sex is
  // translated; the kind is the very word given to the engine.
  return people().flatMap(([sex, pitch, who]) =>
    (['pain', 'terror', 'agony'] as const).map(
      (kind): Trial => [`${who} ${kind}`, (a, p) => aloud('screams', () => a.scream(p, sex, kind, pitch))],
    ),
  );
}

function coughs(): Trial[] {
  // Whole labels by sex, so the word that comes with each entry of `people` isn't needed here.
  const labels = { m: tr('Male cough', '男 咳嗽'), f: tr('Female cough', '女 咳嗽') };
  return people().map(([sex, pitch]) => [
    labels[sex],
    (a, p) => aloud('coughs', () => a.cough(p, sex, 1, pitch)),
  ]);
}

/** Even for a player who has silenced them. */
function aloud(what: 'screams' | 'coughs', play: () => void): void {
  // The setting is on only while `play` runs, and then the player's own choice returns. This works
  // for a sound that asks for the setting before it returns; one started from a timer would find
  // the old value again.
  const before = S.fx[what];
  S.fx[what] = true;
  play();
  S.fx[what] = before;
}

function steps(): Trial[] {
  // Six moments, the first at once: 520 ms apart they end at 2600, 300 ms apart at 1500. The
  // running number only fills the place that `row` expects; the steps don't use it.
  const six = (apart: number) => Array.from({ length: 6 }, (_, n) => [n * apart, n] as const);
  return [
    [tr('Walk steps', '走路腳步'), (a, p) => row(six(520), () => a.footstep(p, false, 1))],
    [tr('Run steps', '跑步腳步'), (a, p) => row(six(300), () => a.footstep(p, true, 1))],
  ];
}

// ---- the rest

const waterAndFire = ({ flamer }: Game): Trial[] => [
  [tr('Bullet into water', '子彈入水'), (a, p) => a.splash(0.15, SND_T.dist, p)],
  [tr('Small splash', '小落水'), (a, p) => a.splash(0.4, SND_T.dist, p)],
  [tr('Body falls in', '人落水'), (a, p) => a.splash(1, SND_T.dist, p)],
  [tr('Body falls (light)', '倒地（輕）'), (a, p) => a.bodyFall(p, 2.2)],
  [tr('Body falls (heavy)', '倒地（重摔）'), (a, p) => a.bodyFall(p, 6)],
  [tr('Flamethrower 2s', '火焰噴射器 2 秒'), () => flamer.sound(FLAME)],
  [tr('Molotov ignite', '燃燒瓶點燃'), (a, pos) => a.sfx('flameIgnite', { pos, rate: 0.85, ref: 2 })],
];

/**
 * The kind is both the label and what the engine is asked for, so a changed word here would also
 * ask for another sound.
 */
const medical = (): Trial[] => [
  ...['syringe', 'bandaid', 'gauze', 'tourniquet', 'velcro', 'zipper', 'o2', 'cpr'].map(
    (kind): Trial => [kind, (a, p) => a.med(kind, p)],
  ),
  ...['beep', 'charge', 'shock'].map((kind): Trial => [`AED ${kind}`, (a, p) => a.aed(kind, p)]),
];
