// drone.ts: the drone in the player's hand, and whose turn it is once it has left: the flight, the film of its blast, or a
// dead link. It runs on the player's time; only its bombs and wrecks fall in the world's.

import { PerspectiveCamera, Quaternion, type Scene, Vector3, type WebGLRenderer } from 'three';
import type { Car } from '../../cars/car';
import type { Input } from '../../core/input';
import { clamp, FRACTION } from '../../core/maths';
import { physicsTime } from '../../core/physics-time';
import type { Game } from '../../game';
import type { Player } from '../../player/player';
import { type CarriedModel, weaponModel } from '../carried/models';
import { enterHand } from '../enter-hand';
import type { Viewmodel } from '../viewmodel';
import { type Bomb, clearBombs, flyBombs } from './bombs';
import { enterCabin, leaveCabin } from './cabin';
import { cast } from './contacts';
import { DroneDisplay } from './display/display';
import { fly, followCabin, takeOff } from './flight';
import { type Pad, type PadBefore, readPad, restPad, type TouchPad } from './gamepad';
import { HandPose } from './hold-pose';
import {
  type Charge,
  DOWN,
  DRONE_KINDS,
  type DroneKind,
  type DroneRecord,
  isDroneKind,
  KINDS,
  MAG,
  savedKind,
  saveKind,
  WARHEAD,
} from './kinds';
import { FpvPost, TRUE, WIDE } from './lens';
import { disposeTree } from './models/dispose';
import { type DroneModel, droneModel } from './models/drone-model';
import { burst, drawView, playFilm, waitForFilm } from './replay';
import { type FpvRig, fpvRig } from './rig';
import { carryWrecks, clearWrecks, leaveWreck, tumbleWrecks, type Wreck } from './wrecks';

export type DroneState = 'hand' | 'fly' | 'nosignal' | 'replay' | 'lost';

const FIELD = 100; // deg, vertical, of its camera: 130 across
const FILM_FIELD = 62;
const COOL = 0.8; // s from its return to the next launch
const LOST = 1; // s of a dead link
const ROOM = 0.2; // m that it keeps from a wall right before the player

const ahead = new Vector3();
const left = new Vector3();

export class DroneTool {
  state: DroneState = 'hand';
  t = FRACTION; // s in this state
  cool = FRACTION; // s to the next launch
  kind: DroneKind = savedKind();
  modOpen = false; // the menu of kinds
  viewCam: PerspectiveCamera | null = null; // draws the picture while the drone is away
  readonly fpv = new PerspectiveCamera(FIELD, 16 / 9, 0.02, 900);
  readonly replayCam = new PerspectiveCamera(FILM_FIELD, 16 / 9, 0.05, 900);

  // Flight
  readonly pos = new Vector3();
  readonly vel = new Vector3(); // m/s
  readonly quat = new Quaternion();
  yaw = FRACTION; // rad
  pitch = FRACTION; // nose up
  roll = FRACTION;
  look = FRACTION; // rad, its camera above the horizon
  readonly lookDir = new Vector3(0, 0, -1);
  thr = FRACTION; // 0..1, throttle
  cabin: Car | null = null; // in which it started, until it has left it
  readonly air = new Vector3(); // m/s of the air in there
  inCarT = FRACTION; // s of flight in which touching that does no harm
  worldRate = 1; // x real time, at which vehicles and machines move

  // Sticks
  touchPad: TouchPad | null = null; // written by the fingers' controls
  touchPitch = FRACTION; // rad by which the right one tilts the view
  crouched = true; // the pilot holds C since before the launch: it doesn't sink
  autoFwd = 0; // for scripts: flies on ahead
  private readonly padBefore: PadBefore = { a: false, x: false };

  // Link
  sig = 1; // 0..1 with the distance
  glitch = FRACTION; // 0..1.3
  recallT = FRACTION; // s that the call back has been held

  // Payload
  bomb = true; // hangs under it
  ammo = MAG;
  reloadT = FRACTION; // s left
  fireCd = FRACTION; // s to the next shot
  safety = true; // until the click that launched it is over
  flashT = FRACTION; // s of muzzle flash left
  gimbal = DOWN; // rad, where the bomber's camera turns
  predT = FRACTION; // s until it is worked out anew where a bomb would land
  impactT = -1; // s that a bomb dropped now would fall; -1: it wouldn't land
  readonly impactAt = new Vector3();
  readonly bombs: Bomb[] = [];
  readonly spareBombs: Bomb['m'][] = [];
  readonly wrecks: Wreck[] = [];

  // The blast and its film
  readonly blast = new Vector3();
  readonly middle = new Vector3(); // of its film: in the open air next to it
  roof = FRACTION; // m free above that
  charge: Charge = WARHEAD;
  boomed = true; // it has gone off
  orbitA = FRACTION; // rad
  orbitV = FRACTION; // rad/s
  orbitD = FRACTION; // m
  warp = 1; // x world time

  // What is drawn
  readonly post = new FpvPost();
  readonly display = new DroneDisplay();
  mesh!: DroneModel; // in the world
  rig!: FpvRig; // before its own camera
  handDrone!: DroneModel;
  readonly hand: HandPose;
  private akFile: unknown = null; // out of which the rifle was made

  constructor(
    readonly game: Game,
    readonly vm: Pick<Viewmodel, 'scene'>,
  ) {
    game.world.scene.add(this.fpv); // or what hangs on it would not be drawn
    this.hand = new HandPose(vm.scene);
    this.build();
  }

  get K(): DroneRecord {
    return KINDS[this.kind];
  }

  /** It is away, and has the player's eyes. */
  get busy(): boolean {
    return this.state !== 'hand';
  }

  /** x world time: 0 while the link has just died in a blast, then slow motion. */
  get timeWarp(): number {
    return this.warp;
  }

  get canRecall(): boolean {
    return this.state === 'fly' && this.K.recall;
  }

  get hintKey(): string {
    return this.state === 'fly' ? `hint.drone.${this.kind}` : '';
  }

  /** It is in the hand and drawn there. */
  get visible(): boolean {
    return this.handDrone.visible;
  }

  /** Hz of its propellers; 0 while they stand. A larger frame sounds lower. */
  get motorHz(): number {
    if (this.state !== 'fly') return 0;
    return (170 + 260 * this.thr + 2 * this.vel.length()) / Math.sqrt(this.K.fs);
  }

  /** Once a frame while play runs. True when it took the player's keys and mouse. */
  update(dt: number, input: Input, camera: PerspectiveCamera, active: boolean, simDt = dt): boolean {
    this.cool = Math.max(0, this.cool - dt);
    this.worldRate = dt > 0 ? physicsTime(simDt) / dt : 1;
    flyBombs(this, simDt);
    tumbleWrecks(this, simDt);
    // Only now: one of its own bombs may have ended the flight
    if (!this.busy && !active) {
      this.putAway();
      return false;
    }
    const pad = readPad(this.touchPad, this.padBefore); // in every state, or it would miss releases
    if (this.state === 'hand') return this.inHand(input, pad, camera);
    if (this.state === 'fly') fly(this, dt, input, pad);
    else if (this.state === 'nosignal') waitForFilm(this, dt);
    else if (this.state === 'replay') playFilm(this, dt, input, pad);
    else this.waitForEnd(dt);
    return true;
  }

  updateView(dt: number, held: string, player: Player, mouseDX = 0, mouseDY = 0): void {
    followCabin(this);
    carryWrecks(this);
    const inHand = held === 'drone' && !this.busy;
    if (inHand && this.kind === 'rifle' && this.rifleFile() !== this.akFile) this.build();
    this.hand.update(dt, this, inHand, player, mouseDX, mouseDY);
  }

  /** What its camera sees, in place of the usual picture. */
  render(renderer: WebGLRenderer, scene: Scene): void {
    drawView(this, renderer, scene);
  }

  /** Where shadows must be sharp; null while the drone is in the hand. */
  shadowFocus(out: Vector3): Vector3 | null {
    if (!this.busy) return null;
    if (this.state === 'replay') return out.copy(this.blast);
    return out.copy(this.pos).addScaledVector(this.lookDir, 10); // most of what is seen lies ahead
  }

  /** An empty scene: what was about to go off never does. */
  clear(): void {
    if (this.busy) this.end();
    this.modOpen = false;
    this.display.closeMenu();
    clearBombs(this);
    clearWrecks(this);
  }

  // ---- kinds

  setKind(kind: string): void {
    if (!isDroneKind(kind) || kind === this.kind || this.busy) return;
    this.kind = kind;
    saveKind(kind);
    this.build();
  }

  /** The real rifle, for the drone that carries it, once its file is there. */
  rifle(): CarriedModel | null {
    return this.kind === 'rifle' && this.akFile ? weaponModel(this.game, 'ak') : null;
  }

  private rifleFile(): unknown {
    const ak = this.game.longGuns?.pristine.get('ak'); // built after the drone
    return ak?.userData.glb ? ak : null;
  }

  private build(): void {
    for (const model of [this.mesh, this.rig, this.handDrone]) {
      if (!model) continue;
      model.removeFromParent();
      disposeTree(model);
    }
    this.akFile = this.rifleFile();
    this.mesh = droneModel(this.kind, this.rifle());
    this.mesh.visible = false;
    this.game.world.scene.add(this.mesh);
    this.rig = fpvRig(this.kind, this.rifle());
    this.rig.visible = false;
    this.fpv.add(this.rig);
    this.handDrone = enterHand(this.vm.scene, droneModel(this.kind, this.rifle()));
    this.handDrone.userData.hand = 'left'; // the right one has its remote control
    this.hand.fit(this.handDrone, this.kind);
  }

  // ---- in the hand

  private putAway(): void {
    restPad(this.padBefore);
    this.modOpen = false;
    this.syncMenu();
  }

  private inHand(input: Input, pad: Readonly<Pad>, camera: PerspectiveCamera): boolean {
    const { audio, player } = this.game;
    if (input.justPressed('KeyL') && !player.vehicle) {
      this.modOpen = !this.modOpen; // in a car that key belongs to the car
      audio.click(0.3);
    }
    const pressed = input.mouseJustPressed(0) || pad.a;
    if (this.modOpen) {
      if (input.mouseJustPressed(2)) {
        this.setKind(DRONE_KINDS[(DRONE_KINDS.indexOf(this.kind) + 1) % DRONE_KINDS.length]);
        audio.click(0.4);
      }
      if (pressed) this.modOpen = false;
      this.syncMenu();
      return true;
    }
    this.syncMenu();
    if (this.cool <= 0 && pressed) this.launch(camera);
    return false;
  }

  private syncMenu(): void {
    if (this.modOpen) this.display.openMenu(this.kind);
    else this.display.closeMenu();
  }

  private launch(camera: PerspectiveCamera): void {
    const { vehicle } = this.game.player;
    this.enter('fly');
    this.modOpen = false;
    this.display.closeMenu();
    camera.getWorldDirection(ahead);
    this.yaw = Math.atan2(-ahead.x, -ahead.z);
    this.pitch = this.roll = this.thr = this.touchPitch = 0;
    this.quat.setFromAxisAngle(left.set(0, 1, 0), this.yaw);
    if (vehicle) enterCabin(this, vehicle, ahead);
    else this.leaveHand(camera);
    const bomber = this.kind === 'bomber';
    this.look = bomber ? DOWN : Math.asin(clamp(ahead.y, -1, 1));
    this.gimbal = DOWN;
    this.bomb = true;
    this.ammo = MAG;
    this.reloadT = this.fireCd = this.flashT = this.glitch = this.recallT = 0;
    this.predT = 0;
    this.safety = this.crouched = true;
    this.showBomb(true);
    this.post.k = bomber ? TRUE : WIDE;
    this.mesh.visible = false; // its camera sits inside
    this.viewCam = this.fpv;
    this.rig.visible = true;
    this.display.launch(this.kind);
    takeOff(this);
  }

  /** Out of the left hand, unless a wall is there. */
  private leaveHand({ position, quaternion }: PerspectiveCamera): void {
    const { game, pos, vel } = this;
    left.set(-1, 0, 0).applyQuaternion(quaternion);
    pos.copy(position).addScaledVector(ahead, 0.5).addScaledVector(left, 0.25);
    pos.y -= 0.15;
    const wall = cast(game, position, pos);
    if (wall) pos.lerpVectors(position, wall.p, Math.max(0, 1 - ROOM / Math.max(ROOM, wall.d)));
    vel.copy(game.player.velocity).addScaledVector(ahead, 3).setY(0.5);
    leaveCabin(this);
  }

  // ---- away

  enter(state: DroneState): void {
    this.state = state;
    this.t = 0;
  }

  /** Its grenade is seen, or gone, from outside and by its own camera. */
  showBomb(hangs: boolean): void {
    if (this.mesh.payload) this.mesh.payload.visible = hangs;
    if (this.rig.bomb) this.rig.bomb.visible = hangs;
  }

  /** The link is dead, and the world goes on. `wreck`: something of it stays behind at p. */
  lose(p: Vector3, wreck = true): void {
    this.enter('lost');
    if (wreck) leaveWreck(this, p);
    this.display.noSignal();
    this.rig.visible = false;
  }

  private waitForEnd(dt: number): void {
    this.t += dt;
    if (this.t > LOST) this.end();
  }

  recall(): void {
    this.game.audio.click(0.4);
    this.end();
  }

  /** Back in the hand. `boom`: a blast that its film has not come to yet still happens. */
  end(boom = false): void {
    if (boom && !this.boomed) burst(this);
    this.boomed = true;
    this.enter('hand');
    this.viewCam = null;
    this.warp = 1;
    this.mesh.visible = this.rig.visible = false;
    if (this.rig.flash) this.rig.flash.visible = false;
    this.display.hide();
    this.recallT = this.glitch = 0;
    this.cool = COOL;
  }
}
