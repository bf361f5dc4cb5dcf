// ev-tech.ts: the electronics of an electric car: the screen on its dashboard, its reversing camera and its emergency
// brake.

import {
  type CanvasTexture,
  type Group,
  Mesh,
  MeshBasicMaterial,
  type MeshBasicMaterialParameters,
  PlaneGeometry,
  type Scene,
  Vector3,
  type WebGLRenderer,
} from 'three';
import { blankCanvas, type Pen, textureOf } from '../../core/drawn-texture';
import { FRACTION } from '../../core/maths';
import { uniform } from '../../core/random';
import { getLang, t } from '../../core/text';
import type { Car } from '../car';
import { highlight } from '../doors/handles';
import type { Controls } from '../parts';
import { drawBurnt } from './burnt-look';
import { drawPrediction, type PredictionView } from './debug-view';
import { control, type Intervention, toggleAeb } from './emergency-braking';
import { drawClock, drawDriving, OFF, PICTURE, SWITCH } from './picture';
import { Obstacles } from './prediction';
import { FOLDED, ReversingCamera } from './reversing-camera';
import { HIGH, LAYERS, mountScreen, rayScreen, screenPoint, WIDE } from './screen';
import { drawDamage, isMarked, LAYER, strikeScreen, unharmed } from './screen-damage';

const REVERSED = 0.8; // s that the camera's picture stays
const REDRAWS = 0.2; // s of world time
const NEAR = 7; // m within which the screen can be read
const DRAINS = 2e-6; // of the charge for each metre
const LEAST = 0.02;
const BURNT = { from: 0.12, by: 0.6, dead: 0.35 }; // of the car's charring

const at = new Vector3();

/** A picture that is drawn by hand, on a layer of the screen. */
interface Shown {
  readonly pen: Pen;
  readonly map: CanvasTexture;
  readonly mesh: Mesh;
}

export class EvTech {
  // Emergency braking
  aeb = false;
  act: Intervention | null = null; // it drives
  evalT = FRACTION; // s until it looks again
  readonly out: Controls = { throttle: 0, steer: 0, brake: false };
  readonly obstacles = new Obstacles();
  dbg: PredictionView | null = null;

  // The screen. `_hu`, `_hv`: where it was last hit
  batt = uniform(0.6, 0.95);
  dmg = unharmed();
  camOn = false;
  _hu = FRACTION;
  _hv = FRACTION;
  private rev = FRACTION; // s that the camera is still shown
  private drawT = FRACTION; // s until the next picture
  private key = ''; // what the last one showed
  private deadDrawn = false; // what the damage was last drawn for
  private readonly picture: Shown | null;
  private readonly over: Shown | null;
  private readonly camera: ReversingCamera;

  constructor(readonly car: Car) {
    const group = mountScreen(car);
    const layer = (size: { w: number; h: number }, z: number, look: MeshBasicMaterialParameters = {}) => {
      const shown = layerOf(size, look);
      if (!shown) return null;
      shown.mesh.position.z = z;
      group.add(shown.mesh);
      return shown;
    };
    this.picture = layer(PICTURE, LAYERS.picture);
    this.camera = new ReversingCamera(car);
    this.camera.panel.position.z = LAYERS.camera;
    group.add(this.camera.panel);
    this.over = layer(LAYER, LAYERS.damage, { transparent: true, depthWrite: false });
    if (this.over) this.over.mesh.renderOrder = 3;
    this.addButton(group);
    this.drawOver();
    this.redraw();
  }

  // ---- emergency braking

  /** What the car obeys in a substep of h s. */
  control(h: number): Readonly<Controls> {
    return control(this, h);
  }
  /** False: the screen is dead. */
  toggleAeb(): boolean {
    return toggleAeb(this);
  }

  // ---- the screen

  /** Once a frame of dt s of world time. */
  update(dt: number): void {
    drawPrediction(this);
    const { car } = this;
    const { player } = car.game;
    const mine = player?.vehicle === car;
    const dead = this._lcdDead();
    if (dead !== this.deadDrawn) this.drawOver();
    this.showCamera(dt, mine && !dead);
    if (dead) {
      this.showDead();
      return;
    }
    if (mine && Math.abs(car.speed) > 0.5) {
      this.batt = Math.max(LEAST, this.batt - dt * Math.abs(car.speed) * DRAINS);
    }
    this.drawT -= dt;
    if (this.drawT > 0 || !(mine || this.isNear())) return;
    this.drawT = REDRAWS;
    this.redraw();
  }

  /** Before the world is drawn, which shows it. */
  render(renderer: WebGLRenderer, scene: Scene): void {
    if (this.camOn && this.picture) this.camera.render(renderer, scene, this.picture.mesh);
  }

  gear(): 'P' | 'R' | 'N' | 'D' {
    const { driver, speed, ctl } = this.car;
    if (!driver) return 'P';
    if (speed < -0.3 || (ctl.throttle < 0 && speed < 0.6)) return 'R';
    return Math.abs(speed) < 0.05 && ctl.throttle === 0 ? 'N' : 'D';
  }

  get kmh(): number {
    return Math.round(3.6 * Math.abs(this.car.speed));
  }

  _lcdDead(): boolean {
    const { char, flood, shorted } = this.car;
    return char > BURNT.dead || flood > 0.5 || shorted || this.dmg.dead;
  }

  /** m along a ray of the car's frame, with `_hu` and `_hv` written; -1 where it passes by. */
  rayScreen(lo: Vector3, ld: Vector3, maxT: number): number {
    return rayScreen(lo, ld, maxT, this);
  }

  /** A blow at (u, v). `s`: how hard a blunt one is; of a bullet it says nothing. */
  hit(u: number, v: number, kind: 'bullet' | 'blunt', s = 1): void {
    const bullet = kind === 'bullet';
    strikeScreen(this.dmg, u, v, bullet, s, this._lcdDead());
    this.key = '';
    this.drawOver();
    const { game, mat } = this.car;
    game.audio.glassCrack(screenPoint(u, v, at).applyMatrix4(mat), bullet ? 0.35 : 0.25);
  }

  repair(): void {
    this.dmg = unharmed();
    this.key = '';
    this.drawOver();
  }

  /** The next picture that is due is drawn, whatever it shows. */
  forget(): void {
    this.key = '';
  }

  private isNear(): boolean {
    const { game, pos } = this.car;
    return game.player !== undefined && pos.distanceToSquared(game.player.position) < NEAR ** 2;
  }

  private showCamera(dt: number, shows: boolean): void {
    const { car, camera } = this;
    this.rev = this.gear() === 'R' ? REVERSED : Math.max(0, this.rev - dt);
    const on = shows && this.rev > 0 && this.dmg.lines.length === 0;
    if (on !== this.camOn) camera.show(on);
    this.camOn = on;
    camera.steer(car.steer / (car.spec.maxSteer || 0.6));
  }

  private redraw(): void {
    const { car, picture, aeb, act, batt } = this;
    const driven = car.driver !== null || car.game.player?.vehicle === car;
    const doors = car.doorSt.map(({ off, latched }) => Number(!off && !latched)).join('');
    const charge = Math.round(100 * batt);
    const key = [driven, this.gear(), this.kmh, aeb, act !== null, doors, charge, getLang()].join();
    if (key === this.key) return;
    this.key = key;
    if (!picture) return;
    if (driven) drawDriving(picture.pen, this);
    else drawClock(picture.pen);
    picture.map.needsUpdate = true;
  }

  private showDead(): void {
    const { picture } = this;
    const { char } = this.car;
    const key = `dead${Math.round(12 * char)}`;
    if (key === this.key) return;
    this.key = key;
    if (!picture) return;
    picture.pen.fillStyle = OFF;
    picture.pen.fillRect(0, 0, PICTURE.w, PICTURE.h);
    if (char > BURNT.from) drawBurnt(picture.pen, Math.min(1, (char - BURNT.from) / BURNT.by));
    picture.map.needsUpdate = true;
  }

  private drawOver(): void {
    const { over, dmg } = this;
    this.deadDrawn = this._lcdDead();
    if (!over) return;
    drawDamage(over.pen, dmg, this.deadDrawn);
    over.map.needsUpdate = true;
    over.mesh.scale.setScalar(isMarked(dmg) ? 1 : FOLDED);
  }

  /** Over the switch on the picture. */
  private addButton(screen: Group): void {
    const { car } = this;
    const { x, y, w, h } = SWITCH;
    const [u, v] = [(x + w / 2) / PICTURE.w - 0.5, 0.5 - (y + h / 2) / PICTURE.h];
    const hl = highlight(car, (WIDE * w) / PICTURE.w, (HIGH * h) / PICTURE.h, 0.001);
    hl.position.set(u * WIDE, v * HIGH, LAYERS.mark);
    screen.add(hl);
    car.buttons.push({
      local: screenPoint(u, v, new Vector3()),
      hl,
      label: () => t(`int.ev.aeb.${this.aeb ? 'off' : 'on'}`),
      fn: () => {
        this.toggleAeb();
      },
      off: () => this._lcdDead(),
    });
  }
}

/** Null without a page. */
function layerOf({ w, h }: { w: number; h: number }, look: MeshBasicMaterialParameters): Shown | null {
  const pen = blankCanvas(w, h);
  if (!pen) return null;
  const map = textureOf(pen);
  const material = new MeshBasicMaterial({ map, toneMapped: false, ...look });
  return { pen, map, mesh: new Mesh(new PlaneGeometry(WIDE, HIGH), material) };
}
