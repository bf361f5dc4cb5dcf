// iron.ts: people and animals of steel. Bullets bounce off, and where they strike again and again it melts.

import { Mesh, MeshStandardMaterial, type Object3D, Vector3 } from 'three';
import { reflections } from '../body/armor/wear';
import type { Creature } from '../body/creature/creature';
import { headOf } from '../body/creature/points';
import type { ShotTrace } from '../body/health/ballistics';
import { CharredView } from '../body/insides/charred-view';
import type { Particle } from '../body/shape/body-def';
import { bareSkin, sampleSkins } from '../body/skin/warm-up';
import { uniform } from '../core/random';
import { S } from '../core/settings';
import { compileSafe } from '../fx/compile-safe';
import type { Game } from '../game';
import { type Nearest, nearerPart } from './nearest-surface';

const SHINE = 1.4; // x what it mirrors
const PUSH = 0.6; // share of its momentum that a bullet leaves
const HEATS = 9000; // J that make a part glow
const MELTS_AT = 0.92; // of that
const MELTS = 12_000; // J that melt a part away
const BURNT_OPEN = 0.04; // from which one sees inside
const DEADLY = 2.2; // parts melted, all together
const DEADLY_PART = 0.85; // of head, neck or chest

/**
 * Skin that mirrors something is drawn by other programs, the longest of all. They are made ready here; until then
 * everybody looks as before, and play goes on.
 */
export async function prepareSteel(game: Game): Promise<void> {
  const { renderer, world, camera, creatures } = game;
  const [model] = creatures;
  const skins: Object3D[] = [bareSkin(), ...(model ? sampleSkins(model) : [])];
  const compiled = skins.map((skin) => {
    if (skin instanceof Mesh && skin.material instanceof MeshStandardMaterial) {
      skin.material.envMap = game.blood.surf.envRT?.texture ?? null;
    }
    return compileSafe(renderer, skin, camera, undefined, world.scene);
  });
  await Promise.all(compiled);
}

export function lookIron(c: Creature, on: boolean): void {
  if (c.invuln) return;
  const { normal, u } = c.mats;
  u.uIron.value = on ? 1 : 0;
  const mirrored = on ? reflections(c) : null; // with nothing to mirror, metal is black
  if (normal.envMap === mirrored) return;
  normal.envMap = mirrored;
  normal.envMapIntensity = on ? SHINE : 1;
}

const at = new Vector3();
const nearest: Nearest = { i: 0, gap: 0 };

/** True when the body stops the bullet. `o`: where the trace began; `by`: who fired it, but the player. */
export function ironHit(
  c: Creature,
  { t0 }: Pick<ShotTrace, 't0'>,
  o: Vector3,
  dir: Vector3,
  speed: number,
  mass: number,
  by?: Creature,
): boolean {
  if (c.invuln) return false;
  const { game, rag } = c;
  at.copy(o).addScaledVector(dir, t0);
  nearest.gap = Number.POSITIVE_INFINITY;
  nearerPart(c, at, nearest, false);
  const { i } = nearest;
  const J = PUSH * mass * speed; // N s
  rag.impulse(i, J * dir.x, J * dir.y, J * dir.z, 1 / S.sim.physicsHz);
  rag.wake();
  heat(c, i, 0.5 * mass * speed ** 2);
  throwSparks(game, dir);
  game.audio.impact('metal', at);
  c.brain?.onHit(by ? headOf(by, at) : game.camera.position, false, by);
  c.lastHitT = c.time;
  return true;
}

function heat(c: Creature, i: Particle, E: number): void {
  const { marks, phys, def } = c;
  const { cons } = marks;
  marks.addHeat(i, E / HEATS);
  if (marks.heat[i] <= MELTS_AT || cons[i] >= 1) return;
  cons[i] = Math.min(1, cons[i] + E / MELTS);
  marks.dirty = true;
  if (cons[i] > BURNT_OPEN) c.charView ??= new CharredView(c);
  if (phys.dead) return;
  const vital = i === def.HEAD || i === def.CHEST || i === def.NECK;
  const melted = cons.reduce((sum, share) => sum + share, 0);
  if (melted > DEADLY || (vital && cons[i] > DEADLY_PART)) phys.kill('burns');
}

function throwSparks({ fire }: Game, { x, z }: Vector3): void {
  for (let n = 0; n < 3; n++) {
    const vx = -2 * x + uniform(-1.5, 1.5);
    const vz = -2 * z + uniform(-1.5, 1.5);
    fire?.flames.spawn(
      at.x,
      at.y,
      at.z,
      vx,
      uniform(0, 2),
      vz,
      uniform(0.01, 0.02),
      0,
      uniform(0.12, 0.27),
      1.6,
    );
  }
}
