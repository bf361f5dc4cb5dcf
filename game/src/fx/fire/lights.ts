// lights.ts: two lights for all fires. There are always two, so that no material is compiled again when something burns.

import { PointLight, type Scene, Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { clamp, FRACTION } from '../../core/maths';
import { uniform } from '../../core/random';
import { S } from '../../core/settings';
import type { FireFX } from './fire-fx';

const COLOR = 0xff8a3a;
const RANGE = 9; // m
const BRIGHTEST = 40;
const OFF_WALL = 1; // m: right on a wall, a light would only burn a white spot into it
const RISE = 0.3; // m
const DAZZLED = 0.8; // for each unit of daylight, to which eyes are used: a fire then lights little

const FADE = 50; // cd/s
const GLIDE = 0.15; // s in which a light comes 63 % closer to its fire
const SAME = 1; // m: what burns as close as this to where the fire was in the last frame is still that fire,
const FASTEST = 25; // m/s, and as far again as it may have come since: burning cars drive on
const KEPT = 1.5; // x the score of a fire that has a light: two that flare by turns would pass it to and fro

/** A fire, as bright as it deserves one of the lights. */
interface Spot {
  x: number;
  y: number;
  z: number;
  score: number;
  rank: number; // by which it gets one
}

const none = (): Spot => ({ x: 0, y: 0, z: 0, score: 0, rank: 0 });
const first = none();
const second = none();

/** Belongs to one fire. It goes dark before it moves to another: a jump would be seen on every wall. */
export class FireLight extends PointLight {
  readonly fire = new Vector3(); // where its fire was last
  reach = FRACTION; // m from there in which it is looked for; the light never stays behind by more
  glow = FRACTION; // cd by night, without the flicker

  constructor() {
    super(COLOR, 0, RANGE, 2);
  }

  isAt(x: number, y: number, z: number): boolean {
    const { fire, glow, reach } = this;
    return glow > 0 && (fire.x - x) ** 2 + (fire.y - y) ** 2 + (fire.z - z) ** 2 < reach * reach;
  }

  putOut(): void {
    this.glow = 0;
    this.intensity = 0;
  }
}

export function createLights(scene: Scene): FireLight[] {
  const lights = [new FireLight(), new FireLight()];
  scene.add(...lights);
  return lights;
}

/** To the two biggest fires of the moment. */
export function placeLights(fire: FireFX, dt: number, creatures: readonly Creature[]): void {
  const { game, lights } = fire;
  for (let n = 0; n < lights.length; n++) lights[n].reach = SAME + FASTEST * dt;
  findBiggest(fire, creatures);
  const { sun, hemi } = game.world;
  const seen = 1 / (1 + DAZZLED * (sun.intensity + hemi.intensity));
  const [a, b] = lights;
  const crossed = suits(a, second) + suits(b, first) > suits(a, first) + suits(b, second);
  shine(a, crossed ? second : first, dt, seen);
  shine(b, crossed ? first : second, dt, seen);
}

function findBiggest({ game, patches, lights }: FireFX, creatures: readonly Creature[]): void {
  first.score = first.rank = second.score = second.rank = 0;
  for (let i = 0; i < patches.length; i++) {
    const { x, y, z, nx, ny, nz, r, fuel } = patches[i];
    const up = RISE + OFF_WALL * Math.max(0, ny);
    offer(lights, x + OFF_WALL * nx, y + up, z + OFF_WALL * nz, r * Math.min(1, fuel));
  }
  const { lightPts } = game.oil;
  for (let i = 0; i < lightPts.length; i++) {
    const { x, y, z, score } = lightPts[i];
    offer(lights, x, y, z, score);
  }
  const { cars } = game;
  for (let i = 0; i < cars.length; i++) {
    const { burn, pos, spec } = cars[i];
    if (burn) offer(lights, pos.x, pos.y + spec.y1, pos.z, 1.6 * burn.level);
  }
  for (let i = 0; i < creatures.length; i++) {
    const c = creatures[i];
    if (c.burning === 0) continue;
    const { x } = c.rag;
    const o = 3 * c.def.CORE;
    offer(lights, x[o], x[o + 1] + 0.2, x[o + 2], 0.08 * c.burning);
  }
}

/** Among equals the earlier one stays. */
function offer([a, b]: readonly FireLight[], x: number, y: number, z: number, score: number): void {
  const rank = a.isAt(x, y, z) || b.isAt(x, y, z) ? KEPT * score : score;
  if (rank <= second.rank) return;
  const spot = rank > first.rank ? first : second;
  if (spot === first) Object.assign(second, first);
  spot.x = x;
  spot.y = y;
  spot.z = z;
  spot.score = score;
  spot.rank = rank;
}

/** 2: it shines there already; 1: it is dark, and free to go there; 0: it must fade first, or nothing burns. */
function suits(light: FireLight, { x, y, z, score }: Spot): number {
  if (score === 0) return 0;
  return light.isAt(x, y, z) ? 2 : light.glow === 0 ? 1 : 0;
}

function shine(light: FireLight, spot: Spot, dt: number, seen: number): void {
  if (!S.fx.muzzleLight) {
    light.putOut();
    return;
  }
  const { x, y, z, score } = spot;
  const dark = light.glow === 0;
  const stays = score > 0 && (dark || light.isAt(x, y, z));
  if (stays) {
    light.fire.set(x, y, z);
    const behind = light.position.sub(light.fire).multiplyScalar(dark ? 0 : Math.exp(-dt / GLIDE));
    behind.clampLength(0, light.reach).add(light.fire);
  }
  const wanted = stays ? Math.min(BRIGHTEST, 8 + 30 * score) : 0;
  light.glow += clamp(wanted - light.glow, -FADE * dt, FADE * dt);
  light.intensity = seen * light.glow * uniform(0.75, 1);
}
