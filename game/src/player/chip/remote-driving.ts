// remote-driving.ts: a car that answers to the player's keys from afar, and how they see it from behind.

import { Vector3 } from 'three';
import { type Look, takeView } from '../../cars/camera';
import type { Car } from '../../cars/car';
import { hornVoice } from '../../cars/horn';
import type { Input } from '../../core/input';
import { clamp } from '../../core/maths';
import { S } from '../../core/settings';
import type { Game } from '../../game';
import { fitField } from './host-view';

const LOOK_DOWN = -0.18; // rad, from behind the car
const HONK_EVERY = 0.4; // s

const horn = new Vector3();

export class RemoteDriving {
  private taken = false; // the car has been taken over: nobody else steers it any more
  private before = false; // somebody else drove it
  private sounding = false;
  private honkT = 0; // s until people are startled again
  private readonly look: Look = {
    yaw: 0,
    pitch: LOOK_DOWN,
    _idleLook: 0,
    _fpHd: null,
    punchPitch: 0,
    punchPitchVel: 0,
  };

  constructor(private readonly game: Game) {}

  /** The player begins to watch it. */
  enter(car: Car): void {
    Object.assign(this.look, { yaw: car.rheading + Math.PI, pitch: LOOK_DOWN, _idleLook: 0 });
    takeView(car);
    this.take(car);
  }

  /** And no longer does. The arrow keys still drive it. */
  leave(car: Car): void {
    this.sound(car, false, 0);
  }

  lookAround({ mouse }: Input): void {
    const { look } = this;
    if (mouse.dx !== 0 || mouse.dy !== 0) look._idleLook = 0;
    look.yaw -= mouse.dx * S.player.sensitivity;
    look.pitch = clamp(look.pitch - mouse.dy * S.player.sensitivity, -0.9, 0.5);
  }

  /** Once a frame, before physics. `on`: the keys are the game's; `watched`: the player sees through its chip. */
  drive(car: Car, input: Input, on: boolean, watched: boolean, dt: number): void {
    if (car === this.game.player.vehicle) return; // at its wheel, the player has it anyway
    const held = (arrow: string, letter: string) =>
      Number(on && (input.down(arrow) || (watched && input.down(letter))));
    const throttle = held('ArrowUp', 'KeyW') - held('ArrowDown', 'KeyS');
    const steer = held('ArrowLeft', 'KeyA') - held('ArrowRight', 'KeyD');
    if (on && (watched || throttle !== 0 || steer !== 0)) this.take(car);
    if (!this.taken) return;
    Object.assign(car.ctl, { throttle, steer, brake: on && watched && input.down('Space') });
    car.npcDrive = true;
    this.sound(car, on && watched && input.down('KeyH'), dt);
  }

  /** From behind, whatever its driver last chose. */
  placeCamera(car: Car, dt: number): void {
    const { camera, player } = this.game;
    const { fp } = car;
    fitField(camera);
    car.fp = false;
    car.camera(camera, this.look, dt);
    car.fp = fp;
    camera.updateMatrixWorld();
    player.eyePos.copy(camera.position);
  }

  /** The link ends: whoever drove it before does so again. */
  release(car: Car): void {
    this.leave(car);
    if (!this.taken) return;
    this.taken = false;
    car.npcDrive = this.before;
    if (car !== this.game.player.vehicle) Object.assign(car.ctl, { throttle: 0, steer: 0, brake: false });
  }

  private take(car: Car): void {
    if (this.taken) return;
    this.taken = true;
    this.before = car.npcDrive;
  }

  private sound(car: Car, on: boolean, dt: number): void {
    if (on || this.sounding) this.game.audio.carHorn(on, car.hornPos(horn), hornVoice(car));
    this.sounding = on;
    if (!on) return;
    this.honkT -= dt;
    if (this.honkT > 0) return;
    this.honkT = HONK_EVERY;
    car.honk();
  }
}
