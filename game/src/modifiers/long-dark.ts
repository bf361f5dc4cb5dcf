// long-dark.ts: the map's lamps are out and it is night; two lights stand in for the headlights of the nearest cars.

import { Color, type Light, SpotLight, Vector3 } from 'three';
import type { Car } from '../cars/car';
import { compileSafe } from '../fx/compile-safe';
import type { Game } from '../game';
import { darken } from '../world/daylight';
import type { World } from '../world/world';

const BEAM = { color: 0xfff1d6, range: 45, angle: 0.5, penumbra: 0.45 }; // m, rad
const POWER = 160; // cd, of both headlights of a car
const SEEN = 60; // m from the eye
const AHEAD = 12; // m to the spot at which they aim,
const DOWN = 1.4; // and how much lower it is

// On a map that knows no night
const NIGHT = { hemi: 0.12, sun: 0.1, moon: 0x9fb4ff, sky: 0x05070c, dark: 0.85 };

interface Daylight {
  hemi: number;
  sun: number;
  colour: Color; // of the sun
  background: Color | null;
  fog: Color | null;
  dark: number;
}

export class LongDark {
  private readonly lamps: readonly { light: Light; intensity: number }[];
  private readonly glowing: readonly { look: { emissiveIntensity: number }; strength: number }[];
  private readonly beams = [headlights(), headlights()] as const;
  private readonly day: Daylight | null; // on a map that knows no night
  private readonly wasNight: boolean;

  constructor(private readonly game: Game) {
    const { world } = game;
    this.lamps = world.lamps.map((light) => ({ light, intensity: light.intensity }));
    this.glowing = (world.course.glowing ?? []).map((look) => ({ look, strength: look.emissiveIntensity }));
    for (const { look } of this.glowing) look.emissiveIntensity = 0;
    this.wasNight = world.night;
    this.day = world.setNight(true) ? null : turnDark(world);
    for (const beam of this.beams) world.scene.add(beam, beam.target);
    void this.prepare();
  }

  /** Two lights more are another program for everything that is lit. They count from when all are ready. */
  private async prepare(): Promise<void> {
    const { renderer, world, camera } = this.game;
    const compiled = compileSafe(renderer, world.scene, camera);
    for (const beam of this.beams) beam.visible = false;
    await compiled;
    for (const beam of this.beams) beam.visible = true;
  }

  /** Once a frame: whoever flickers a lamp has lit it again. */
  update(): void {
    for (const { light } of this.lamps) light.intensity = 0;
    const { cars, camera } = this.game;
    findNearest(cars, camera.position);
    aim(this.beams[0], nearest[0]);
    aim(this.beams[1], nearest[1]);
  }

  end(): void {
    const { world } = this.game;
    for (const { light, intensity } of this.lamps) light.intensity = intensity;
    for (const { look, strength } of this.glowing) look.emissiveIntensity = strength;
    for (const beam of this.beams) {
      world.scene.remove(beam, beam.target);
      beam.dispose();
    }
    if (this.day) turnBack(world, this.day);
    else world.setNight(this.wasNight);
  }
}

// ---- headlights

function headlights(): SpotLight {
  return new SpotLight(BEAM.color, 0, BEAM.range, BEAM.angle, BEAM.penumbra, 2);
}

const nearest: [Car | null, Car | null] = [null, null];

function findNearest(cars: readonly Car[], eye: Vector3): void {
  let first = SEEN ** 2;
  let second = first;
  nearest[0] = nearest[1] = null;
  for (const car of cars) {
    if (car.shorted || !(car.driver || car.npcDrive || car.npcLights)) continue;
    const away = car.pos.distanceToSquared(eye);
    if (away < first) {
      second = first;
      nearest[1] = nearest[0];
      first = away;
      nearest[0] = car;
    } else if (away < second) {
      second = away;
      nearest[1] = car;
    }
  }
}

const middle = new Vector3();

/** From between the lamps that still burn. */
function aim(beam: SpotLight, car: Car | null): void {
  let all = 0;
  let whole = 0;
  middle.set(0, 0, 0);
  for (const lamp of car?.lights ?? []) {
    if (lamp.type !== 'head') continue;
    all++;
    if (lamp.broken) continue;
    whole++;
    middle.add(lamp.c);
  }
  beam.intensity = whole > 0 ? (POWER * whole) / all : 0;
  if (!car || whole === 0) return;
  beam.position.copy(middle.divideScalar(whole)).applyMatrix4(car.mat);
  const { elements: m } = car.mat; // its third column looks ahead
  const { x, y, z } = beam.position;
  beam.target.position.set(x + AHEAD * m[8], y - DOWN, z + AHEAD * m[10]);
}

// ---- a night of its own

function turnDark(world: World): Daylight {
  const { hemi, sun, scene, dark } = world;
  const background = scene.background instanceof Color ? scene.background : null;
  const day = {
    hemi: hemi.intensity,
    sun: sun.intensity,
    colour: sun.color.clone(),
    background: background?.clone() ?? null,
    fog: scene.fog?.color.clone() ?? null,
    dark,
  };
  hemi.intensity *= NIGHT.hemi;
  sun.intensity *= NIGHT.sun;
  sun.color.set(NIGHT.moon);
  background?.set(NIGHT.sky);
  scene.fog?.color.set(NIGHT.sky);
  setDark(world, NIGHT.dark);
  return day;
}

function turnBack(world: World, day: Daylight): void {
  const { hemi, sun, scene } = world;
  hemi.intensity = day.hemi;
  sun.intensity = day.sun;
  sun.color.copy(day.colour);
  if (day.background && scene.background instanceof Color) scene.background.copy(day.background);
  if (day.fog) scene.fog?.color.copy(day.fog);
  setDark(world, day.dark);
}

function setDark(world: World, dark: number): void {
  world.dark = dark;
  darken(dark);
}
