// creature.ts: one simulated body, of a person or an animal: its ragdoll, physiology, skin and wounds. It takes
// in every kind of harm; subclasses decide how it moves. The work lies in the concern files beside this one.

import type { Bone, BufferGeometry, Color, Material, Matrix4, Mesh, Object3D } from 'three';
import { Vector3 } from 'three';
import type { Mask } from '../../airliner/records';
import type { PullOut, Ride } from '../../cars/aboard/records';
import type { Car } from '../../cars/car';
import { FRACTION } from '../../core/maths';
import { uniform } from '../../core/random';
import { S } from '../../core/settings';
import type { Team } from '../../factions/factions';
import type { Fighter } from '../../factions/fighter';
import type { Steps } from '../../fx/blood/prints';
import type { Game } from '../../game';
import type { PossessInput } from '../../player/chip/host-keys';
import type { CuffSet } from '../../police/cuff-models';
import type * as ports from '../../ports';
import type { MenuActor } from '../../ui/main-menu/actors';
import type { NpcWeapon } from '../../weapons/carried/record';
import type { NavPlan } from '../../world/nav';
import type { Out3, World } from '../../world/world';
import type { AnatomyStruct } from '../anatomy/structures';
import { wearFur } from '../animal/quadruped/coat';
import type { ArmorState } from '../armor/wear';
import type { VRMSkin } from '../avatar/vrm-skin';
import type { AttackState } from '../biting/attack';
import type { YoxiData } from '../design/tables';
import type { ShotTrace, SkinHit, StructHit } from '../health/ballistics';
import { Excretion } from '../health/excretion';
import type { OrganReact } from '../health/organs';
import { type InjuryType, Physiology } from '../health/physiology';
import type { Caps } from '../human/human';
import type { CavityView } from '../insides/cavity-view';
import type { CharredView } from '../insides/charred-view';
import type { Viscera } from '../insides/viscera';
import type { ReflexState } from '../motion/fall-reflexes';
import type { GripState } from '../motion/grips';
import { Swimmer } from '../motion/swimming/swimmer';
import { Ragdoll } from '../ragdoll/ragdoll';
import type { BodyDef, Particle, SkinBone } from '../shape/body-def';
import { createSkinnedMesh, type MeshBody, type SkinMesh } from '../shape/mesh-builder';
import { SurfaceMarks } from '../skin/marks';
import { type CreatureMaterials, createCreatureMaterials } from '../skin/materials';
import { shadeBody } from '../skin/own-shade';
import { setHalves } from '../skin/twist';
import { setRestOrigins } from '../skin/volume';
import type { Infection, Zombie } from '../zombie/record';
import * as amputation from './amputation';
import * as blades from './blades';
import { nearestBone } from './bone-space';
import type { BrainStimuli } from './brain-stimuli';
import * as burning from './burning';
import { dispose } from './dispose';
import * as drawnShape from './drawn-shape';
import * as impacts from './impacts';
import * as landing from './landing';
import * as limbDamage from './limb-damage';
import * as picking from './picking';
import * as postPhysics from './post-physics';
import { preStep } from './pre-step';
import type { Turning } from './roll-over';
import * as shots from './shots';
import * as structs from './struct-damage';
import * as taser from './taser-current';
import { waterTick } from './water-tick';
import * as wounds from './wounds';

export interface CreatureOptions {
  y?: number; // m, ground under the feet; 0
  volume?: number; // ml, normal blood volume; that of the body definition
  mass?: number; // kg; 70
  clothFuel?: number; // s that clothes or fur burn on each particle; 0.35
}

/** Wounds per body region. A region without a wound may be missing. */
export type WoundCount = Partial<Record<string, number>>;

export abstract class Creature {
  readonly world: World;
  readonly rag: Ragdoll;
  readonly phys: Physiology;
  readonly mats: CreatureMaterials;
  readonly mesh: SkinMesh;
  readonly marks: SurfaceMarks;

  // Clock and behaviour. The subclass's update advances both times.
  state = 'calm';
  stateT = 0; // s in this state
  time = 0; // s, stamps everything that happens to the body

  // Damage
  readonly wounds: wounds.Wound[] = []; // oldest first
  readonly channels: shots.ShotChannel[] = []; // bullet paths, for the x-ray
  readonly hitStructs = new Set<number>(); // indices of the anatomical structures ever hit
  structVer = 0; // goes up when those, cuts or abrasions change: the x-ray redraws
  readonly woundCount: WoundCount = {
    legL: 0,
    legR: 0,
    armL: 0,
    armR: 0,
    torso: 0,
    head: 0,
    legFL: 0,
    legFR: 0,
    legHL: 0,
    legHR: 0,
  };
  flinch = 0; // s of reflex flinch left
  flinchRegion = ''; // where the last shot or blade struck; 'abdomen' below the ribs
  lastHitT = -10; // s, of the last blow: bumps count, too
  cutMask = 0; // bit c: cut c is severed
  BD: MeshBody | null = null; // its own skin, from the first cut on: rays meet it where it is drawn
  readonly viscera: Viscera[] = []; // loops of intestine that hang out
  cavView: CavityView | null = null; // from the first hole that shows the inside
  charView: CharredView | null = null; // from the first flesh burnt through
  readonly _limbDmg: limbDamage.LimbDamage[] = [];
  readonly _torsoDmg: limbDamage.TorsoDamage[] = [];
  readonly _pneumo: ('lungL' | 'lungR')[] = []; // one entry for each hole that lets a lung collapse
  _crackT = -1; // s, when a bone last cracked
  _sndPart = -1; // particle where the next crack sounds; the root when -1
  dmgLog: impacts.ImpactEntry[] = []; // newest last, for the damage feed
  _impactZone: string | null = null; // what the next impact comes from: 'bumper', 'crush' ...
  _armorPenT = -1; // s, when a bullet last went through worn armour
  invuln = false; // nothing harms it

  // Fire
  readonly fuel: Float32Array; // s of flame left on each particle
  readonly fat: Float32Array; // s of body fat that can feed it once the skin is open
  burning = 0; // particles aflame
  cloth: number = FRACTION; // s of fuel in the clothes or fur of a particle
  _burnT = 0; // s until the burns are next charged to the physiology
  _consPrev: Float32Array | null = null; // burn-through charged so far

  // Water
  inWater = false;
  readonly swimmer: Swimmer;
  clothAir: number = FRACTION; // l of air in clothes or fur
  readonly _wside: Uint8Array; // 1 = the particle was above the surface, or on land
  _leak = 0; // bubbles due
  readonly _rollF = new Float32Array(3); // N, turns a floating corpse face down
  _rollOn = false;
  _turning: Turning | null = null; // by hands
  _burpT = uniform(2, 7); // s
  _siltT = 0; // s
  _onBed = false;
  _bedT = 0; // s
  _splT = 0; // s

  // Handling
  grabbed = false; // by the drag tool or a rope
  pinned: ports.Pin | null = null;
  exitGraceT = -1; // s: impacts and scrapes before it are the vehicle's door, not an accident
  tz: taser.TaserState | null = null;
  eu: ReflexState | null = null;
  grip: GripState | null = null;
  _gripCD = 0; // s of game time before which no new grip starts
  _spreadOn = false; // the crawl keeps the legs apart

  // Landing and scraping
  _scr: landing.ScrapeState | null = null;
  _fs: landing.LandTracker | null = null; // torso
  readonly _fsP: landing.LandTracker[] = []; // by piece
  _fallT = 0; // s of physics since both were last updated

  // Parts that only some bodies have
  readonly brain?: BrainStimuli;
  readonly organs?: OrganReact;
  readonly loco?: Steps;
  readonly caps?: Partial<Caps>;
  readonly excr: Excretion;
  vrm?: VRMSkin | null;
  vrmBinding?: boolean; // an avatar is being fitted

  // What others put on a body. Worn and bound to its skeleton:
  armor?: ArmorState | null;
  readonly yoxiData?: YoxiData | null; // who was designed
  yoxiHair?: Mesh | null;
  yoxiBald?: boolean; // its hair has burnt away
  yoxiMask?: Mesh | null; // a photo taped to the face,
  yoxiMaskMat?: Material | null; // its material,
  yoxiMaskGone?: boolean; // burnt, or the skull has burst
  _mask0?: Material | null; // its own, while it wears another
  band?: Mesh | null; // team
  _bandGeo?: BufferGeometry | null;
  _cuffs?: CuffSet | null;
  shards?: { mesh: Mesh; li: number }[]; // of open fractures, li the long bone
  _shW: Object3D | null = null; // the held weapon whose shadow was last set ...
  _shOn: boolean | null = null; // ... and to what

  unseen = false; // in no picture of this frame, nor is its shadow
  distant = false; // too small in each for anybody to see how it takes its steps
  _behind = false; // was so in the last frame of world time, which left some of its look as it was
  _shapes = 0; // frames in which it took its shape ...
  _still = 0; // ... and how many of the last brought nothing new
  _flows = 0; // wounds and injuries whose outflow is summed up ...
  _flowT = FRACTION; // ... and s since then
  readonly _over = new Float64Array(3).fill(Number.POSITIVE_INFINITY); // m, where the ground was last asked for

  // Drawn otherwise than it is:
  squash?: { bone: SkinBone; M: Matrix4; k: number }[]; // crushed flat
  sharkEaten?: Uint8Array; // particles that are gone
  sharkBones?: Map<SkinBone, SkinBone>; // hidden bones, and where each collapses to
  sharkTorso?: number; // times that sharks have torn at the trunk
  fpHide?: boolean; // the player looks out of this head
  menu?: MenuActor; // stands in the main menu
  noCensor?: boolean;

  // Vehicles:
  ride?: Ride | null;
  inCab?: Car | null; // lies in its cabin
  extractPull?: PullOut | null;
  _carHitT?: number; // s of game time before which car contacts are one and the same
  _carGlassT?: number;
  _massTot?: number; // kg
  _crushT?: Float32Array; // s of game time, per particle
  _tireT?: Float32Array; // per wheel
  _spikeT?: Float32Array; // per particle

  // The airliner:
  _abOut?: boolean; // has left it through a hole
  _abMask?: Mask | null; // worn
  _abOx?: boolean; // and gives the oxygen
  _abDizzy?: number; // 0..1, for lack of it

  // Fights, tools and other minds:
  team?: Team | null;
  fx?: Fighter | null; // in a fight of teams
  wpn?: NpcWeapon | null;
  zInf?: Infection | null; // from the first bite or serum on
  zombie?: Zombie | null; // has risen from it
  grabbedBy?: Creature | null; // who has pounced on it
  readonly hunt?: AttackState; // of an animal
  possessed?: PossessInput | null;
  puppet?: boolean; // pinned with its mind switched off
  playerHitT?: number; // s, when the player last hurt it
  _nav?: NavPlan | null;

  // Rules bent for fun:
  _fun?: boolean; // has been given what is on
  _steve0?: { head: string; body: string } | null; // worn before, while it is dressed up
  _creep?: number; // s of game time when the corpse explodes; -1 once it has

  constructor(
    readonly game: Game,
    readonly id: number,
    readonly def: BodyDef,
    x: number,
    z: number,
    heading: number,
    colors: readonly Color[],
    opts: CreatureOptions = {},
  ) {
    const { NP, NB, RADIUS, REST_FRAMES } = def;
    this.world = game.world;
    this.rag = new Ragdoll(this.world, def);
    this.rag.reset(x, opts.y ?? 0, z, heading);
    this.rag.owner = this;
    this.phys = new Physiology(opts.volume ?? def.bloodVolume, opts.mass ?? 70);
    this.phys.onFracture = (type, key) => soundFracture(this, type, key);

    this.mats = createCreatureMaterials();
    setRestOrigins(this.mats.u, REST_FRAMES, NB);
    setHalves(this.mats.u, def);
    if (def.BODY.eye) this.mats.u.uEye.value.fromArray(def.BODY.eye);
    wearFur(this.mats.u, def, id);
    shadeBody(def);
    this.mesh = createSkinnedMesh(def.BODY, colors, this.mats, REST_FRAMES, NB);
    // A body made after the frame's updates is drawn before its first post(): it needs its place and its shadow now.
    this.syncPose();
    this._shadowSync();
    this.world.scene.add(this.mesh);
    this.marks = new SurfaceMarks(this);

    this.swimmer = new Swimmer(this);
    this.excr = new Excretion(this, (opts.mass ?? 70) / 70);
    this.fuel = new Float32Array(NP);
    this.fat = RADIUS.map((r) => 45 + 260 * r);
    this.cloth = opts.clothFuel ?? 0.35;
    this._wside = new Uint8Array(NP).fill(1);
    this.clothAir = def.kind === 'human' ? uniform(0.5, 1.8) : uniform(0.3, 0.8);
  }

  get alive(): boolean {
    return !this.phys.dead;
  }

  // ---- the frame: update, then preStep before each physics substep, then post

  abstract update(dt: number): void;

  abstract post(dt: number): void;

  abstract setState(name: string): void;

  preStep(): void {
    preStep(this);
  }

  postCommon(dt: number): void {
    postPhysics.postCommon(this, dt);
  }

  _shadowSync(): void {
    postPhysics.shadowSync(this);
  }

  _flimbrot(bones: readonly Bone[]): void {
    drawnShape.flimbrot(this, bones);
  }

  /** Draws the body where it is now, without waiting for physics. */
  syncPose(): void {
    drawnShape.syncPose(this);
  }

  waterTick(dt: number): void {
    waterTick(this, dt);
  }

  /** Each hole in the chest makes its lung collapse a little further. */
  tickPneumo(dt: number): void {
    if (this._pneumo.length === 0) return;
    const loss = 0.006 * dt * S.sim.physiologyScale;
    for (let n = 0; n < this._pneumo.length; n++) {
      if (this._pneumo[n] === 'lungL') this.phys.lungL = Math.max(0.05, this.phys.lungL - loss);
      else this.phys.lungR = Math.max(0.05, this.phys.lungR - loss);
    }
  }

  // ---- wounds

  /** A wound at the world point p with the outward normal n. `hole`: radius of the opening, m. */
  addWound(
    bone: SkinBone,
    px: number,
    py: number,
    pz: number,
    nx: number,
    ny: number,
    nz: number,
    kind: wounds.WoundKind,
    hole: number,
    extra?: Partial<wounds.Wound>,
  ): wounds.Wound {
    return wounds.addWound(this, bone, px, py, pz, nx, ny, nz, kind, hole, extra);
  }

  /** A slit along the world direction axisW; `gape`: its half width, m. */
  gash(
    bone: SkinBone,
    px: number,
    py: number,
    pz: number,
    nx: number,
    ny: number,
    nz: number,
    axisW: Vector3,
    halfLen: number,
    gape: number,
  ): wounds.Wound {
    return blades.gash(this, bone, px, py, pz, nx, ny, nz, axisW, halfLen, gape);
  }

  woundWorld<V extends Out3>(w: wounds.Wound, out: V): V {
    return wounds.woundWorld(this, w, out);
  }

  woundNormal<V extends Out3>(w: wounds.Wound, out: V): V {
    return wounds.woundNormal(this, w, out);
  }

  addLost(w: wounds.Wound, ml: number): void {
    wounds.addLost(this, w, ml);
  }

  addCavity(w: wounds.Wound, head: boolean, rad: number): void {
    wounds.addCavity(this, w, head, rad);
  }

  eviscerate(w: wounds.Wound, maxLen: number): boolean {
    return wounds.eviscerate(this, w, maxLen);
  }

  /** The skin bone whose origin lies nearest to a world point. */
  nearestBone(x: number, y: number, z: number): SkinBone {
    return nearestBone(this, x, y, z);
  }

  // ---- shots and blades

  applyShot(
    res: ShotTrace,
    o: Vector3,
    d: Vector3,
    speed: number,
    opts: shots.ShotOptions = {},
  ): { fx: shots.ShotFx; vOut: number } {
    return shots.applyShot(this, res, o, d, speed, opts);
  }

  applyBlade(
    list: readonly blades.BladeRay[],
    opts: blades.BladeOptions,
  ): { fx: shots.ShotFx; w: wounds.Wound } {
    return blades.applyBlade(this, list, opts);
  }

  _structHits(
    hits: readonly StructHit[],
    pickWound: (t: number) => wounds.Wound,
    sevK: number,
    frag: boolean,
    blade: boolean,
    fx: shots.ShotFx,
    seen: Set<string>,
  ): void {
    structs.structHits(this, hits, pickWound, sevK, frag, blade, fx, seen);
  }

  _boneHit(s: AnatomyStruct, h: StructHit, sev: number, frag: boolean): void {
    structs.boneHit(this, s, h, sev, frag);
  }

  _organHit(s: AnatomyStruct, h: StructHit, sev: number, w: wounds.Wound, frag: boolean): void {
    structs.organHit(this, s, h, sev, w, frag);
  }

  /** Adds `dep` J to the limb that w is on; returns how much of what parts it is reached, 0..1. */
  _limbHit(w: wounds.Wound, dep: number, dir: Vector3, through: boolean): number {
    return limbDamage.limbHit(this, w, dep, dir, through);
  }

  _torsoHit(w: wounds.Wound, dep: number, dir: Vector3, through = true): void {
    limbDamage.torsoHit(this, w, dep, dir, through);
  }

  _torsoRing(w: wounds.Wound): void {
    limbDamage.torsoRing(this, w);
  }

  /** After every bullet or blade; J in N s. */
  onShot(_p0: SkinHit, _fx: shots.ShotFx, _d: Vector3, _J: number, _region: string): void {}

  /** The air of an explosion has pushed it at `s` m/s along `way`, a unit vector on the ground. */
  onBlast(_way: Vector3, _s: number): void {}

  // ---- amputation

  sever(ci: number, dir: Vector3 | null, speed = 0, at: Vector3 | null = null): boolean {
    return amputation.sever(this, ci, dir, speed, at);
  }

  onSevered(_ci: number): void {}

  /** Takes piece d (-1: everything) out of the world. True: nothing is left; null: there was nothing to take. */
  erasePiece(d: number, ox: number, oy: number, oz: number): boolean | null {
    return amputation.erasePiece(this, d, ox, oy, oz);
  }

  launchPiece(ci: number, vx: number, vy: number, vz: number, spin: number): void {
    amputation.launchPiece(this, ci, vx, vy, vz, spin);
  }

  _onPiece(bone: SkinBone): boolean {
    return amputation.onPiece(this, bone);
  }

  // ---- fire

  ignite(i: Particle, fuel = 0): void {
    burning.ignite(this, i, fuel);
  }

  tickBurn(dt: number): void {
    burning.tickBurn(this, dt);
  }

  _burnPhysio(): void {
    burning.burnPhysio(this);
  }

  _deepBurn(tot: number): void {
    burning.deepBurn(this, tot);
  }

  // ---- impacts and falls, m/s

  _applyImpact(v: number, part: Particle): void {
    impacts.applyImpact(this, v, part);
  }

  _wallHit(v: number, part: Particle): void {
    impacts.wallHit(this, v, part);
  }

  _applyFallDamage(v: number): void {
    impacts.applyFallDamage(this, v);
  }

  _openSkull(part: Particle, v: number): void {
    impacts.openSkull(this, part, v);
  }

  _scrape(h: number): void {
    landing.scrape(this, h);
  }

  _fallSound(): void {
    landing.fallSound(this);
  }

  // ---- taser

  /** Current of strength k 0..1 flows through the body in this frame. */
  taze(dt: number, k: number, at: Vector3 | null = null, from: Vector3 | null = null): void {
    taser.taze(this, dt, k, at, from);
  }

  _tazeTick(dt: number): void {
    taser.tazeTick(this, dt);
  }

  get tazed(): number {
    return taser.tazed(this);
  }

  // ---- the rest

  /** Where a ray first meets the body: d a unit vector, t in m. */
  pick(o: Vector3, d: Vector3, maxT: number): picking.Pick | null {
    return picking.pick(this, o, d, maxT);
  }

  /** Keeps the legs of a crawling person apart, once per substep. */
  _legSpread(): void {}

  /** Frees everything that the body has in the scene. The hub has taken it off its list. */
  dispose(): void {
    dispose(this);
  }
}

const SMALL_BONES = /ribs|spine|fall/;
const at = new Vector3();

/** One crack a frame, none while the body is being made, none beside a shot, whose own sound carries the bone. */
function soundFracture(c: Creature, type: InjuryType, key: string): void {
  if (c._crackT === c.time || c.time < 0.1) return;
  c._crackT = c.time;
  at.fromArray(c.rag.x, 3 * (c._sndPart < 0 ? c.def.ROOT : c._sndPart));
  c.game.audio.crack(at, type === 'comminuted' || !SMALL_BONES.test(key), key === 'a.skull');
}
