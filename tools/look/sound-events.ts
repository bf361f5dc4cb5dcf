// sound-events.ts: every event of the game's sound, as the scene `sound` plays it. Those that only play recordings are silent here and left out.

import type { Audio } from '../../game/src/fx/audio/audio';
import type { Spot } from '../../game/src/fx/audio/chain';
import { AMBIENT, amb, beginHum, beginWind, plasterBreaks } from '../../game/src/fx/audio/events/maze';

/**
 * An entry may take fewer parameters than this, so a caller can pass a position to every event
 * alike; those without a place, such as `dryFire`, just ignore it.
 */
type Play = (a: Audio, pos: Spot) => void;

const GUNS: Record<string, Play> = {
  pistol: (a, pos) => a.gunshot(1, { kind: 'pistol', pos }),
  rifle: (a, pos) => a.gunshot(1.4, { kind: 'rifle', pos }),
  shotgun: (a, pos) => a.gunshot(1.7, { kind: 'shotgun', pos }),
  sniper: (a, pos) => a.gunshot(2.6, { kind: 'sniper', pos }),
  // The same call as `pistol` but for the flag, so the two can be compared directly.
  suppressed: (a, pos) => a.gunshot(1, { kind: 'pistol', suppressed: true, pos }),
  // Goes by the kind 'pistol' too; only the higher first number and `boom` set it apart.
  revolver: (a, pos) => a.gunshot(1.6, { kind: 'pistol', boom: 1, pos }),
  reload: (a) => a.reload('glock', 'reload'),
  reloadDone: (a) => a.reload('glock', 'done'),
  dryFire: (a) => a.dryFire(),
  tink: (a, pos) => a.tink(1, pos),
  tink762: (a, pos) => a.tink(1, pos, '762'),
  tink50: (a, pos) => a.tink(1, pos, '50'),
  tinkHull: (a, pos) => a.tink(1, pos, 'hull'),
  // The one `tink` here with a lower first number and the two extra arguments; the calibre has to
  // be written out to reach them.
  tinkRoll: (a, pos) => a.tink(0.5, pos, '9mm', true, 5),
  taserShot: (a, pos) => a.taserShot(pos),
  taserHit: (a, pos) => a.taserHit(pos),
  cartridge: (a, pos) => a.cartridge('in', pos),
  rocketLaunch: (a) => a.rocketLaunch('rocket'),
  stinger: (a) => a.rocketLaunch('stinger'),
  // The audio object itself serves as the first argument, where the method wants an object besides
  // the position. `spray`, `pour`, `trickle`, `flies`, `siren` and `carLoop` do the same, so
  // repeated plays hand over the same object each time.
  rocketMotor: (a, pos) => a.rocketMotor(a, pos),
  rocketIgnite: (a, pos) => a.rocketIgnite(pos),
  lockBeep: (a) => a.lockBeep(1180, 0.07, 0.09),
  itemLaunch: (a) => a.itemLaunch('vehicle', 30),
};

const BODIES: Record<string, Play> = {
  // Entry and exit are the same point, so the whole hit sounds from one place.
  bodyHit: (a, pos) => a.bodyHit(pos, { E: 500, exit: pos }),
  bodyHitRifle: (a, pos) => a.bodyHit(pos, { E: 1800, bone: true, exit: pos, cavity: true }),
  fragment: (a, pos) => a.bodyHit(pos, { frag: true }),
  bone: (a, pos) => a.bone(pos),
  crack: (a, pos) => a.crack(pos, true),
  // Leaves the second argument false and sets the third, the reverse of `crack`, which sets only
  // the second.
  skull: (a, pos) => a.crack(pos, false, true),
  sever: (a, pos) => a.sever(pos),
  impact: (a, pos) => a.impact('hard', pos),
  impactMetal: (a, pos) => a.impact('metal', pos),
  impactGlass: (a, pos) => a.impact('glass', pos),
  impactTire: (a, pos) => a.impact('tire', pos),
  impactSoft: (a, pos) => a.impact('soft', pos),
  impactWood: (a, pos) => a.impact('wood', pos),
  bat: (a, pos) => a.bat(pos),
  batWall: (a, pos) => a.bat(pos, false),
  stab: (a, pos) => a.flesh(true, true, pos),
  cut: (a, pos) => a.flesh(false, false, pos),
  swing: (a) => a.swing(),
  swingBat: (a) => a.swing('bat'),
  swish: (a) => a.swish(),
  punch: (a, pos) => a.punch(pos),
  bite: (a, pos) => a.bite(pos),
  scrape: (a, pos) => a.scrape(pos),
  bodyFall: (a, pos) => a.bodyFall(pos, 3),
  thud: (a, pos) => a.thud(8, 0, pos),
  groan: (a, pos) => a.vocal('groan', pos),
  snarl: (a, pos) => a.vocal('snarl', pos),
  gurgle: (a, pos) => a.vocal('gurgle', pos),
  growl: (a, pos) => a.vocal('growl', pos),
  footstep: (a, pos) => a.footstep(pos),
  footstepRun: (a, pos) => a.footstep(pos, true),
  // Without a position, unlike the two footsteps above, which are heard from `pos`.
  ownStep: (a) => a.footstep(),
};

const WORLD: Record<string, Play> = {
  boom: (a, pos) => a.boom(0, pos),
  boomBig: (a, pos) => a.boom(0, pos, { size: 2.4 }),
  boomWater: (a, pos) => a.boom(0, pos, { water: true }),
  deafen: (a) => a.deafen(1),
  // This and `timeRuns` are the two halves of one switch, told apart only by the flag.
  timeStop: (a) => a.timeStop(true),
  timeRuns: (a) => a.timeStop(false),
  // fireTick reads a burning fire rather than a position, so this builds the least that will do:
  // one patch of radius 1 at the spot, a game without cars, and an empty list.
  fire: (a, { x, y, z }) => a.fireTick({ patches: [{ x, y, z, r: 1 }], game: { cars: [] } }, []),
  flame: (a) => a.flame(1),
  splash: (a, pos) => a.splash(0.8, 0, pos),
  splashBullet: (a, pos) => a.splash(0.1, 0, pos),
  bubble: (a, pos) => a.bubble(pos),
  spray: (a, pos) => a.spray(a, pos),
  pour: (a, pos) => a.pour(a, pos, 1),
  trickle: (a, pos) => a.trickle(a, pos, 1),
  mop: (a, pos) => a.mop(pos, 1),
  flies: (a, pos) => a.flies(a, pos, 1),
  siren: (a, pos) => a.siren(a, pos, true),
  carLoop: (a, pos) => a.carLoop(a, pos, 12, false),
  rumble: (a) => a.rumble(1),
};

const VEHICLES: Record<string, Play> = {
  doorOpen: (a, pos) => a.door('open', pos),
  doorRattle: (a, pos) => a.door('rattle', pos),
  doorSlam: (a, pos) => a.door('slam', pos, 'steel', 3),
  doorKick: (a, pos) => a.door('kick', pos),
  doorBreak: (a, pos) => a.door('break', pos, 'steel'),
  winMotor: (a, pos) => a.winMotor(pos),
  glassCrack: (a, pos) => a.glassCrack(pos),
  carHorn: (a, pos) => a.carHorn(true, pos),
  busHorn: (a, pos) => a.carHorn(true, pos, 'bus'),
  motoHorn: (a, pos) => a.carHorn(true, pos, 'moto'),
  // Two calls in a fixed order: the 'ev' horn gets the position, and the song after it takes none.
  hornSong(a, pos) {
    a.carHorn(true, pos, 'ev');
    a.carHornSong();
  },
  horn: (a, pos) => a.horn(0, 1.6, pos),
  engine: (a) => a.engine(0.5, 1),
  engineElectric: (a) => a.engine(0.5, 1, true),
  // Differs from `droneRaces` in the number alone, so the pair lets one hear the same motor slow
  // and fast.
  droneHovers: (a) => a.droneMotor(253),
  droneRaces: (a) => a.droneMotor(417),
};

const SMALL: Record<string, Play> = {
  click: (a) => a.click(),
  flashClick: (a) => a.flashClick(true),
  breaker: (a) => a.breaker(false),
  paperBurn: (a) => a.paperBurn(),
  uiTick: (a) => a.uiTick(),
  uiHover: (a) => a.uiHover(),
  notify: (a) => a.notify(),
  radio: (a) => a.radio(),
  cuffs: (a, pos) => a.cuffs(pos),
  zip: (a, pos) => a.zip(pos),
  pin: (a) => a.pin(),
  lever: (a) => a.lever(),
  clank: (a, pos) => a.clank(1, pos),
  // From here on the entries share `med` and `aed` and differ by the kind they name. These kinds
  // are listed by hand, so a new one needs its own line here to be heard.
  syringe: (a, pos) => a.med('syringe', pos),
  bandaid: (a, pos) => a.med('bandaid', pos),
  gauze: (a, pos) => a.med('gauze', pos),
  tourniquet: (a, pos) => a.med('tourniquet', pos),
  velcro: (a, pos) => a.med('velcro', pos),
  zipper: (a, pos) => a.med('zipper', pos),
  o2: (a, pos) => a.med('o2', pos),
  cpr: (a, pos) => a.med('cpr', pos),
  aedBeep: (a, pos) => a.aed('beep', pos),
  aedCharge: (a, pos) => a.aed('charge', pos),
  aedShock: (a, pos) => a.aed('shock', pos),
};

/** Of the endless rooms. */
const MAZE: Record<string, Play> = {
  // These three are functions that take the audio object, not methods of it. The ambient kinds
  // below them are read from AMBIENT, so a kind added there turns up here by itself; one called
  // `hum`, `fallWind` or `plaster` would replace the entry of that name.
  hum: (a) => beginHum(a),
  fallWind: (a) => beginWind(a),
  plaster: (a, pos) => plasterBreaks(a, pos),
  ...Object.fromEntries(AMBIENT.map((kind) => [kind, (a: Audio) => amb(a, kind)])),
};

/**
 * Names must be unique across all the tables: on a clash the later spread wins without an error,
 * so a `click` in MAZE would hide the one in SMALL.
 */
export const EVENTS: Readonly<Record<string, Play>> = {
  ...GUNS,
  ...BODIES,
  ...WORLD,
  ...VEHICLES,
  ...SMALL,
  ...MAZE,
};
