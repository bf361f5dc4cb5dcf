// laser.ts: the laser sight on the player's guns: a beam that is rigid with the gun, and a dot on whatever it meets first.

import { type Object3D, type PerspectiveCamera, Quaternion, Vector3 } from 'three';
import { FRACTION } from '../../core/maths';
import { uniform } from '../../core/random';
import { type View, viewOf } from '../../core/whose-view';
import type { Game } from '../../game';
import { type FirstHit, firstHit } from '../../world/first-hit';
import { keepBeforeWalls, placeLamp } from './lamp-place';
import { beamStrips, dotMesh, type LaserMesh } from './laser-drawing';
import { adjust, newZero, type Zero } from './laser-zero';
import { lightWindows } from './parts/housings';

interface Colour {
  rgb: readonly [number, number, number]; // added to the picture
  glass: number;
}

const COLOURS = {
  red: { rgb: [1, 0.06, 0.03], glass: 0xff3018 },
  green: { rgb: [0.12, 1, 0.16], glass: 0x30ff40 },
  blue: { rgb: [0.16, 0.36, 1], glass: 0x3a6cff },
  rainbow: { rgb: [1, 1, 1], glass: 0xffffff },
} as const satisfies Record<string, Colour>;
export type LaserColour = keyof typeof COLOURS;

const NEXT: Readonly<Record<LaserColour, LaserColour>> = {
  red: 'green',
  green: 'blue',
  blue: 'red',
  rainbow: 'red',
};

const RANGE = 120; // m
const LEFT_BEHIND: readonly View[] = ['freecam', 'trailer']; // the gun stays with the player
const BEFORE_WALL = 0.04; // m
const DOT = 0.01; // rad across: a real one of a few millimetres would be lost at these distances
const BLOOM = 0.004; // rad more in full darkness
const SMALLEST = 0.01; // m
const ALONG = new Vector3(0, 0, 1);

const o = new Vector3();
const d = new Vector3();
const turn = new Quaternion();

export class Laser {
  on = false; // the player's switch
  color: LaserColour = 'red';
  lit = false; // it shows in this frame
  hit: 'world' | 'door' | 'creature' | 'car' | 'none' | null = null; // what the dot lies on; null while it is off
  dist = Number.POSITIVE_INFINITY; // m along the beam
  dot: LaserMesh | null = null;
  beam: LaserMesh | null = null;
  _t = FRACTION; // s
  private readonly zeros = new Map<string, Zero>(); // by gun

  constructor(readonly game: Game) {}

  has(tool: string): boolean {
    return this.game.mods.lampOf(tool, 'laser') !== null;
  }

  toggle(): boolean {
    return this.has(this.game.tool) && this.turn(!this.on);
  }

  /** On, or to the next colour. */
  cycle(): boolean {
    if (!this.has(this.game.tool)) return false;
    if (this.on) this.color = NEXT[this.color];
    return this.turn(true);
  }

  rainbow(): boolean {
    if (!this.has(this.game.tool)) return false;
    this.on = true;
    this.color = 'rainbow';
    this.game.audio.notify();
    return true;
  }

  /** Once one is mounted. It adds no light: no other material notices. */
  ensure(): void {
    if (this.dot) return;
    this.dot = dotMesh();
    this.beam = beamStrips();
    this.game.world.scene.add(this.dot, this.beam);
  }

  /** Once a frame, on real time, after the guns have been posed. `lowered`: the gun is not in the hand. */
  update(dt: number, camera: PerspectiveCamera, lowered: boolean): void {
    const { mods, tool } = this.game;
    const away = lowered || viewOf(this.game, LEFT_BEHIND);
    const housing = this.on && !away && mods.drawn(tool) ? mods.lampOf(tool, 'laser') : null;
    this.lit = housing !== null;
    lightWindows(housing && COLOURS[this.color].glass);
    this.hit = null;
    const { dot, beam } = this;
    if (!dot || !beam) return;
    dot.visible = beam.visible = this.lit;
    if (!housing) return;
    this._t += dt;
    this.takeAim(dt, camera, housing);
    const { player } = this.game;
    const met = firstHit(this.game, o, d, RANGE, true, player.vehicle);
    this.hit = kindOf(met);
    this.dist = this.hit === 'none' ? Number.POSITIVE_INFINITY : met.t;
    this.drawBeam(beam);
    dot.visible = this.hit !== 'none';
    if (dot.visible) this.drawDot(dot, camera);
  }

  private turn(on: boolean): boolean {
    this.on = on;
    this.game.audio.flashClick(on);
    return true;
  }

  /** Writes where the beam begins and where it goes. */
  private takeAim(dt: number, camera: PerspectiveCamera, housing: Object3D): void {
    const { game } = this;
    placeLamp(game, housing, camera, o, turn);
    let zero = this.zeros.get(game.tool);
    if (zero?.housing !== housing) {
      zero = newZero(housing);
      this.zeros.set(game.tool, zero);
    }
    adjust(game, zero, dt, o, turn);
    d.copy(zero.v).applyQuaternion(turn);
    keepBeforeWalls(game, camera, o, BEFORE_WALL);
  }

  private drawBeam(beam: LaserMesh): void {
    const length = Math.min(this.dist, RANGE);
    const rainbow = this.color === 'rainbow';
    const wide = rainbow ? 5 : 1;
    beam.position.copy(o);
    beam.quaternion.setFromUnitVectors(ALONG, d);
    beam.scale.set(wide, wide, length);
    this.paint(beam);
    const { uK, uLen } = beam.material.uniforms;
    uK.value = (0.22 + 0.6 * this.game.world.dark) * (rainbow ? 1.4 : 1);
    uLen.value = length;
  }

  private drawDot(dot: LaserMesh, camera: PerspectiveCamera): void {
    dot.position.copy(o).addScaledVector(d, this.dist);
    const far = dot.position.distanceTo(camera.position);
    dot.position.lerp(camera.position, Math.min(0.02, 0.004 * far) / Math.max(far, 0.02)); // out of the surface
    dot.quaternion.copy(camera.quaternion);
    const size = Math.max(SMALLEST, far * (DOT + BLOOM * this.game.world.dark));
    const speckle = uniform(0.92, 1.08);
    dot.scale.setScalar(size * speckle * (this.color === 'rainbow' ? 1.6 : 1));
    this.paint(dot);
  }

  private paint({ material }: LaserMesh): void {
    const { uCol, uRain, uT } = material.uniforms;
    uCol.value.fromArray(COLOURS[this.color].rgb);
    uRain.value = this.color === 'rainbow' ? 1 : 0;
    uT.value = this._t;
  }
}

function kindOf({ t, door, car, body }: Readonly<FirstHit>): 'world' | 'door' | 'creature' | 'car' | 'none' {
  if (t > RANGE) return 'none';
  if (body) return 'creature';
  if (car) return 'car';
  return door ? 'door' : 'world';
}
