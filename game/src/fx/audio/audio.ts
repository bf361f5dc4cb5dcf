// audio.ts: the sound of the game. Everybody who makes a noise calls an event here; each is played by the file of its
// concern. Silent until the player's first gesture.

import type { Camera } from 'three';
import type { Creature } from '../../body/creature/creature';
import type { World } from '../../world/world';
import { chain, type SoundChain, type SoundOptions, type Spot, type Stages } from './chain';
import * as blasts from './events/blasts';
import * as cases from './events/cases';
import * as clicks from './events/clicks';
import * as doors from './events/doors';
import { type DroneMotor, droneMotor } from './events/drone-motor';
import * as falls from './events/falls';
import * as fires from './events/fires';
import * as firstAid from './events/first-aid';
import { footstep } from './events/footsteps';
import * as guns from './events/guns';
import * as hits from './events/hits';
import * as horns from './events/horns';
import * as launchers from './events/launchers';
import * as loops from './events/loops';
import * as melee from './events/melee';
import * as reloads from './events/reloads';
import { splash } from './events/splashes';
import * as taser from './events/taser';
import { timeStop } from './events/time-stop';
import * as vehicles from './events/vehicles';
import * as voices from './events/voices';
import type { Entrance } from './lasting';
import * as listener from './listener';
import * as loading from './loading';
import { type LoopName, loopBuffer } from './loop-buffers';
import * as mods from './mod-sounds';
import * as output from './output';
import type { Voice } from './playing';
import * as playing from './playing';
import type { EchoTap, Reverb, RoomLevel } from './reverb';
import * as room from './room';
import type { SoundCut } from './slicing';
import * as suppressor from './suppressor';
import * as variants from './variants';

export type { GunshotOptions } from './events/guns';
export type { BodyHitOptions } from './events/hits';
export type { ScreamKind } from './events/voices';

type Place = Spot | null;

/** What sound needs to know of the world. */
type HeardWorld = Pick<World, 'raycast' | 'waterDepth' | 'inHole' | 'nearestPool'>;

export class Audio {
  ctx: BaseAudioContext | null = null; // its presence means that there is sound
  world: HeardWorld | null = null; // walls and water; without it there are none
  readonly lis = { x: 0, y: 1.6, z: 0, under: false };
  readonly _head = new Float64Array(9).fill(Number.POSITIVE_INFINITY); // where the browser has it: place, ahead, up
  lite = false; // for weak devices, from the start on
  readonly voices: Voice[] = []; // the oldest first
  _hrtf = 0; // live panners with the filters of real ears
  readonly _kept: Stages[][] = []; // by kind, for the next short sounds
  _nobody: GainNode | null = null; // what sounds that have ended still turn up and down

  // Buses, from the first gesture on: master, envLP (water), freezeLP, freezeG, muffle (deafness), out, limiter
  master!: GainNode; // world sounds
  envLP!: BiquadFilterNode;
  freezeLP!: BiquadFilterNode;
  freezeG!: GainNode;
  muffle!: BiquadFilterNode;
  out!: GainNode; // volume; what nothing may muffle enters here
  limiter!: DynamicsCompressorNode;
  ui!: GainNode; // menus
  lasting!: Entrance; // for what lasts
  still = false; // the world stands still
  noise!: AudioBuffer; // half a second of white noise

  // The room
  revIn!: GainNode;
  echoIn!: GainNode;
  rvRoom!: RoomLevel;
  rvHall!: RoomLevel;
  rvOut!: RoomLevel;
  readonly reverbs: Reverb[] = [];
  readonly taps: EchoTap[] = [];
  readonly env = room.surroundings();

  // Recordings, by key
  readonly _raw = new Map<string, Promise<ArrayBuffer | null>>(); // bytes on their way
  readonly _dec = new Map<string, Promise<void>>(); // done when its turn to be decoded is over
  readonly decodeFail: string[] = [];
  readonly samples = new Map<string, AudioBuffer>();
  readonly sampleStart = new Map<string, number>(); // s of silence before it
  readonly sampleEnd = new Map<string, number>(); // s, just after what is heard
  bubbleCuts: SoundCut[] = [];
  shellCuts: SoundCut[] = [];
  carDoorCuts: SoundCut[] = [];
  crackCuts: SoundCut[] = [];
  stabCuts: SoundCut[] = [];
  taserCuts: SoundCut[] = [];
  taserLoadCuts: SoundCut[] = [];
  fallCuts: SoundCut[] = [];
  fallHeavyCuts: SoundCut[] = [];
  boneCuts: SoundCut[] = [];
  hitCuts: SoundCut[] = [];

  // Generated sounds, single files and those of mods
  readonly bank = new Map<string, AudioBuffer>(); // "name#variant"
  _awaited = false; // a worker computes those that are missing
  readonly _last = new Map<string, number>(); // variant played last
  readonly _loopBuffers = new Map<LoopName, AudioBuffer>();
  readonly _files = new Map<string, mods.SingleFile>();
  readonly _modRaw = new Map<string, mods.ModFile>();

  // What events remember
  _deaf: blasts.Deafness | null = null;
  _bubT = 2; // s until the diver's next bubbles
  _uw: listener.UnderwaterBed | null = null;
  _fire: fires.FireVoice | null = null;
  _flame: fires.FlameVoice | null = null;
  _flOn = false; // the flamethrower's trigger
  _rumble: loops.Rumble | null = null;
  _horn: horns.Horn | null = null;
  _eng: vehicles.EngineSound | null = null;
  _drone: DroneMotor | null = null;
  _taser: Voice | null = null;
  _lastBone: SoundCut | null = null;
  _lastFall: SoundCut | null = null;
  _lastCrash: string | null = null;
  _screams: voices.Screams | null = null;
  _coughs: voices.Coughs | null = null;
  readonly _reversed = new Map<string, AudioBuffer>();
  readonly _chambers = new Map<string, AudioBuffer>(); // of suppressors, by kind of gun
  readonly _supNorm = new Map<string, number>(); // their loudness ratios

  // Sounds that last, by owner
  readonly _motors = new Map<object, Voice>();
  readonly _sprays = new Map<object, Voice>();
  readonly _pours = new Map<object, Voice>();
  readonly _trickles = new Map<object, Voice>();
  readonly _mops = new Map<object, Voice>();
  readonly _flies = new Map<object, Voice>();
  readonly _sirens = new Map<object, Voice>();
  readonly _carLoops = new Map<object, Voice>();
  readonly _bells = new Map<object, vehicles.Chime>();

  // ---- the engine

  /** Starts to fetch the recordings. */
  prefetch(): void {
    loading.prefetch(this);
  }

  /** From a gesture of the player. */
  unlock(): void {
    output.unlock(this);
  }
  _open(ctx: BaseAudioContext): void {
    output.open(this, ctx);
  }
  syncVolume(): void {
    output.syncVolume(this);
  }

  listen(cam: Camera | null, dt = 0.016, still = false): void {
    listener.listen(this, cam, dt, still);
  }
  _probe(): void {
    room.probe(this);
  }
  _uwBed(on: boolean): void {
    listener.underwaterBed(this, on);
  }
  _reap(t: number): void {
    listener.reap(this, t);
  }

  /** For events that wire sources of their own. None when nothing would be heard. */
  _chain(o: SoundOptions, least?: number, share?: number): SoundChain | null {
    return chain(this, o, least, share);
  }
  play(buffer: AudioBuffer | null | undefined, o: SoundOptions = {}): Voice | null {
    return playing.play(this, buffer, o);
  }
  _stop(v: Voice, fade: number): void {
    playing.stop(this, v, fade);
  }
  follow(v: Voice | null, pos: Spot): void {
    playing.follow(v, pos);
  }

  // ---- where sounds come from

  /** A recording, without the silence before it. None while it is not decoded. */
  smp(key: string, o: SoundOptions = {}): Voice | null {
    return loading.sample(this, key, o);
  }
  /** Any variant of a generated sound. */
  sfx(name: string, o: SoundOptions = {}): Voice | null {
    return this.ctx && this.play(this._pick(name), o);
  }
  bubble(pos?: Place, o: SoundOptions = {}): Voice | null {
    return variants.bubble(this, pos, o);
  }
  /** A file of sound/ that is not among the recordings. */
  file(name: string, pos: Place = null, o: mods.FileOptions = {}): void {
    mods.file(this, name, pos, o);
  }
  addSample(key: string, bytes: ArrayBuffer): void {
    mods.addSample(this, key, bytes);
  }
  removeSample(key: string): void {
    mods.removeSample(this, key);
  }
  /** False: play a built-in sound this time. */
  modSfx(key: string, o: SoundOptions = {}): boolean {
    return mods.modSfx(this, key, o);
  }
  _decodeMod(key: string): void {
    mods.decodeMod(this, key);
  }
  _pick(name: string): AudioBuffer | null {
    return variants.pick(this, name);
  }
  _gen(name: string, v: number): AudioBuffer | null {
    return variants.generate(this, name, v);
  }
  _loopBuffer(name: LoopName): AudioBuffer | null {
    return loopBuffer(this, name);
  }

  // ---- guns

  gunshot(loud = 1, o: guns.GunshotOptions = {}): void {
    guns.gunshot(this, loud, o);
  }
  reload(gun: string, part: string, sample?: string, pos?: Place): void {
    reloads.reload(this, gun, part, sample, pos);
  }
  /** s of what is heard of a gun's closing reload sound. */
  doneLen(gun: string, sample?: string): number {
    return reloads.doneLength(this, gun, sample);
  }
  dryFire(): void {
    reloads.dryFire(this);
  }
  tink(v = 1, pos: Place = null, kind = '9mm', roll = false, bounce = 0): void {
    cases.tink(this, v, pos, kind, roll, bounce);
  }
  _measure(kind: string, shot: AudioBuffer): void {
    suppressor.measure(this, kind, shot);
  }
  _suppress(v: Voice, kind: string): void {
    suppressor.suppress(this, v, kind);
  }

  taser(on: boolean, pos?: Place): Voice | null {
    return taser.taser(this, on, pos);
  }
  taserNpc(pos: Spot, dur = 2): Voice | null {
    return taser.taserNpc(this, pos, dur);
  }
  taserShot(pos?: Place): void {
    taser.taserShot(this, pos);
  }
  taserHit(pos: Spot): void {
    taser.taserHit(this, pos);
  }
  cartridge(kind: string, pos?: Place): void {
    taser.cartridge(this, kind, pos);
  }

  rocketLaunch(kind: string): void {
    launchers.rocketLaunch(this, kind);
  }
  rocketMotor(owner: object, pos?: Place): void {
    launchers.rocketMotor(this, owner, pos);
  }
  rocketIgnite(pos: Spot): void {
    launchers.rocketIgnite(this, pos);
  }
  rocketReload(kind: string): void {
    launchers.rocketReload(this, kind);
  }
  glLaunch(): void {
    launchers.glLaunch(this);
  }
  glBreech(kind: string): void {
    launchers.glBreech(this, kind);
  }
  lockBeep(freq: number, dur = 0.06, vol = 0.1): void {
    launchers.lockBeep(this, freq, dur, vol);
  }
  itemLaunch(kind: string, v: number): void {
    launchers.itemLaunch(this, kind, v);
  }

  // ---- bodies and blows

  bodyHit(pos: Spot, o: hits.BodyHitOptions = {}): void {
    hits.bodyHit(this, pos, o);
  }
  bone(pos: Place, o: hits.BoneOptions = {}): void {
    hits.bone(this, pos, o);
  }
  crack(pos: Spot, big = false, skull = false): void {
    this.bone(pos, { big, skull, gain: 0.85 });
  }
  sever(pos: Spot): void {
    hits.sever(this, pos);
  }
  /** hard, metal, glass, tire, soft, wood */
  impact(kind: string, pos: Spot): void {
    hits.impact(this, kind, pos);
  }
  bat(pos: Spot, flesh = true, bone = false): void {
    melee.bat(this, pos, flesh, bone);
  }
  flesh(stab = false, bone = false, pos: Place = null): void {
    melee.flesh(this, stab, bone, pos);
  }
  stab(pos?: Place, o: { gain?: number; hard?: boolean } = {}): Voice | null {
    return melee.stab(this, pos, o);
  }
  baseball(pos?: Place, small = false): Voice | null {
    return melee.baseball(this, pos, small);
  }
  confiscate(pos?: Place): Voice | null {
    return melee.confiscate(this, pos);
  }
  evidence(pos?: Place): Voice | null {
    return melee.evidence(this, pos);
  }
  swing(kind = 'fist', pos: Place = null): void {
    melee.swing(this, kind, pos);
  }
  swish(): void {
    this.swing('blade');
  }
  punch(pos: Spot, v = 1): void {
    melee.punch(this, pos, v);
  }
  bite(pos: Spot, big = false): void {
    melee.bite(this, pos, big);
  }
  scrape(pos?: Place): void {
    melee.scrape(this, pos);
  }
  bodyFall(pos: Spot, v: number, size = 1): void {
    falls.bodyFall(this, pos, v, size);
  }
  thud(v: number, dist = 5, pos?: Place): void {
    falls.thud(this, v, dist, pos);
  }

  // ---- voices and steps

  scream(pos: Spot, voice: voices.Sex = 'm', kind: voices.ScreamKind = 'pain', pitch = 1): Voice | null {
    return voices.scream(this, pos, voice, kind, pitch);
  }
  cough(pos: Spot, voice: voices.Sex = 'm', k = 1, pitch = 1): Voice | null {
    return voices.cough(this, pos, voice, k, pitch);
  }
  _voiceLoad(): void {
    voices.loadScreams(this);
  }
  _coughLoad(): void {
    voices.loadCoughs(this);
  }
  vocal(kind: string, pos?: Place, size: voices.Size = 'm', dist = 0): void {
    voices.vocal(this, kind, pos, size, dist);
  }
  groan(dist = 5, pitch = 1, pos?: Place): void {
    voices.groan(this, dist, pitch, pos);
  }
  footstep(pos?: Place, run = false, k = 1): void {
    footstep(this, pos, run, k);
  }

  // ---- blasts, fire, water, and the stopping of time

  boom(dist: number, pos?: Place, o: blasts.BoomOptions = {}): void {
    blasts.boom(this, dist, pos, o);
  }
  deafen(k: number): void {
    blasts.deafen(this, k);
  }
  timeStop(on: boolean): void {
    timeStop(this, on);
  }
  fireTick(fire: fires.Flames | null, creatures: readonly Creature[]): void {
    fires.fireTick(this, fire, creatures);
  }
  flame(on: number): void {
    fires.flame(this, on);
  }
  splash(k = 0.5, dist = 5, pos?: Place): void {
    splash(this, k, dist, pos);
  }

  // ---- sounds that last as long as their owner calls

  spray(owner: object, pos: Spot): void {
    loops.spray(this, owner, pos);
  }
  sprayTick(): void {
    loops.sprayTick(this);
  }
  pour(owner: object, pos: Place, k: number): void {
    loops.pour(this, owner, pos, k);
  }
  trickle(owner: object, pos: Place, k: number): void {
    loops.trickle(this, owner, pos, k);
  }
  mop(pos: Place, k: number): void {
    loops.mop(this, pos, k);
  }
  flies(owner: object, pos: Place, k: number): void {
    loops.flies(this, owner, pos, k);
  }
  siren(owner: object, pos: Spot, on: boolean): void {
    loops.siren(this, owner, pos, on);
  }
  carLoop(owner: object, pos: Spot, speed: number, ev: boolean, on = true): void {
    loops.carLoop(this, owner, pos, speed, ev, on);
  }
  carLoopsClear(): void {
    loops.carLoopsClear(this);
  }
  rumble(level: number): void {
    loops.rumble(this, level);
  }
  _loopLevel(v: Voice, pos: Spot, ref: number, roll: number): number {
    return loops.loopLevel(this, v, pos, ref, roll);
  }

  // ---- doors and vehicles

  door(type: string, pos: Spot, kind = 'wood', v = 1): void {
    doors.door(this, type, pos, kind, v);
  }
  carDoor(type: string, pos: Spot, v = 1): boolean {
    return doors.carDoor(this, type, pos, v);
  }
  winMotor(pos: Spot, dur = 1.6): void {
    doors.winMotor(this, pos, dur);
  }
  glassCrack(pos: Spot, gain = 0.5): void {
    doors.glassCrack(this, pos, gain);
  }
  carBell(owner: object, on: boolean, pos: Spot, o: vehicles.ChimeOptions = {}): void {
    vehicles.carBell(this, owner, on, pos, o);
  }
  carHorn(on: boolean, pos?: Place, kind = 'car'): void {
    horns.carHorn(this, on, pos, kind);
  }
  /** s until the tune ends. */
  carHornSong(): number {
    return horns.carHornSong(this);
  }
  _hornSongStop(t: number): void {
    horns.stopSong(this, t);
  }
  /** Of a train. */
  horn(dist: number, dur = 1.6, pos?: Place): void {
    horns.trainHorn(this, dist, dur, pos);
  }
  engine(rpm: number, vol: number, ev = false): void {
    vehicles.engine(this, rpm, vol, ev);
  }
  crash(v: number, pos?: Place): boolean {
    return vehicles.crash(this, v, pos);
  }
  /** Each frame; 0 ends it. */
  droneMotor(hz: number): void {
    droneMotor(this, hz);
  }
  aebSwitch(): void {
    vehicles.aebSwitch(this);
  }
  aebAlert(): void {
    vehicles.aebAlert(this);
  }

  // ---- switches, menus, first aid, police

  _tick(freq: number, dur: number, vol: number, pos?: Place): void {
    clicks.tick(this, freq, dur, vol, pos);
  }
  click(vol = 1): void {
    clicks.click(this, vol);
  }
  flashClick(on: boolean): void {
    clicks.flashClick(this, on);
  }
  breaker(night: boolean): void {
    clicks.breaker(this, night);
  }
  paperBurn(dur = 2.6): void {
    clicks.paperBurn(this, dur);
  }
  uiTick(freq = 2400, vol = 0.12): void {
    clicks.uiTick(this, freq, vol);
  }
  uiHover(): void {
    clicks.uiHover(this);
  }
  notify(): void {
    clicks.notify(this);
  }
  med(kind: string, pos?: Place): void {
    firstAid.med(this, kind, pos);
  }
  aed(kind: string, pos?: Place, dur = 3): void {
    firstAid.aed(this, kind, pos, dur);
  }
  radio(vol = 0.35): void {
    clicks.radio(this, vol);
  }
  panic(): void {
    clicks.panic(this);
  }
  cuffs(pos: Spot): void {
    clicks.cuffs(this, pos);
  }
  zip(pos: Spot): void {
    clicks.zip(this, pos);
  }
  pin(): void {
    clicks.pin(this);
  }
  lever(): void {
    clicks.lever(this);
  }
  clank(v: number, pos?: Place): void {
    clicks.clank(this, v, pos);
  }
}
