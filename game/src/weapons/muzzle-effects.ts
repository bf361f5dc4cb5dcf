// muzzle-effects.ts: what leaves a gun besides its bullets: light, hot air, smoke, burning metal and empty cases.

import { type PerspectiveCamera, Quaternion, Vector3 } from 'three';
import { uniform } from '../core/random';
import { S } from '../core/settings';
import type { Weapon } from './weapon';

const PUMP = 0.35; // s until the pump throws the hull out
const DENSE = 1; // smoke
const THIN = 0.5;

/** To either side of 0. */
const spread = (width: number) => uniform(-width / 2, width / 2);

/**
 * A suppressor takes away the flash and the hot air, but black powder still smokes through it, so
 * that check stands outside the first.
 */
export function flashAndSmoke(w: Weapon, p: Vector3, dir: Vector3): void {
  const { pellets, scope, suppressed, blackPowder } = w.W;
  if (!suppressed) {
    w.game.effects.muzzle(p);
    w.game.haze.add(p, pellets ? 0.45 : scope ? 0.6 : 0.3, 0.55, 0.18);
  }
  if (blackPowder) blackPowderCloud(w, p, dir, Boolean(suppressed));
}

/** A few shots build a cloud that hides what lies behind it. */
function blackPowderCloud({ game }: Weapon, p: Vector3, dir: Vector3, suppressed: boolean): void {
  if (!suppressed) {
    game.effects.flash(p, 0.3);
    game.haze.add(p, 0.8, 0.8, 0.4);
  }
  const { x, y, z } = dir;
  // Suppressed, fewer and slower puffs come out. Each gets a random sideways push to either side
  // but a purely upward extra in y, so the cloud rises as it spreads.
  for (let n = suppressed ? 7 : 18; n > 0; n--) {
    const speed = uniform(1, suppressed ? 2.5 : 6);
    game.fire.smoke.spawn(
      p.x + 0.05 * x,
      p.y + 0.05 * y,
      p.z + 0.05 * z,
      speed * x + spread(0.8),
      speed * y + uniform(0.1, 0.4),
      speed * z + spread(0.8),
      uniform(0.1, 0.18),
      0.9,
      uniform(2.5, 5),
      DENSE,
    );
  }
}

/** A tongue of burning magnesium. */
export function dragonBreath({ game }: Weapon, p: Vector3, dir: Vector3): void {
  for (let n = 0; n < 26; n++) {
    const speed = uniform(10, 28);
    // The spread grows with the speed, so fast and slow flames fill the same cone: at speed 20 and
    // the widest factor, cone is 7, which is at most 3.5 to either side on each axis, about 10
    // degrees.
    const cone = uniform(0, 0.35) * speed;
    game.fire.flames.spawn(
      p.x,
      p.y,
      p.z,
      dir.x * speed + spread(cone),
      dir.y * speed + spread(cone),
      dir.z * speed + spread(cone),
      uniform(0.05, 0.12),
      0.25,
      uniform(0.25, 0.6),
      1.4,
    );
  }
  game.effects.flash(p, 0.25);
}

/** A heavy revolver's shot shakes, deafens, and blows smoke out of muzzle and cylinder gap. */
export function heavyBlast(
  { game }: Weapon,
  p: Vector3,
  dir: Vector3,
  right: Vector3,
  strength: number,
  k: number,
): void {
  // `strength` scales the flash, haze, deafening and camera movement alike, while `k` weakens or
  // strengthens only what the camera does. The number of smoke puffs depends on neither.
  const { player, audio, fire } = game;
  game.effects.flash(p, 0.45 * strength);
  game.haze.add(p, 0.6 * strength, 0.8, 0.3);
  player.addFovPunch(3.2 * strength * k);
  player.addShake(0.35 * strength * k);
  if (audio.ctx) audio.deafen(0.16 * strength);
  for (let n = 0; n < 6; n++) {
    const speed = uniform(1.5, 5);
    fire.smoke.spawn(
      p.x,
      p.y,
      p.z,
      dir.x * speed + spread(0.6),
      dir.y * speed + uniform(0.15, 0.35),
      dir.z * speed + spread(0.6),
      uniform(0.05, 0.09),
      0.5,
      uniform(0.9, 1.7),
      THIN,
    );
  }
  // The gap's two jets start 0.12 behind the muzzle, one to each side. Their upward speed is
  // fixed, so the tilt of `right` does not matter.
  for (const side of [1.6, -1.6]) {
    fire.smoke.spawn(
      p.x - 0.12 * dir.x,
      p.y - 0.12 * dir.y,
      p.z - 0.12 * dir.z,
      right.x * side,
      0.3,
      right.z * side,
      0.03,
      0.25,
      uniform(0.5, 0.9),
      THIN,
    );
  }
}

// ---- cases

export function ejectCase(w: Weapon, p: Vector3, right: Vector3, up: Vector3, dir: Vector3): void {
  const { round, noShell } = w.W;
  if (!S.fx.shells || round === 'pepper' || noShell) return;
  // A shotgun's hull waits for the pump; every other case leaves at once.
  w.game.effects.shell(p, right, up, dir, caseOf(w), {
    ap: round === 'ap',
    delay: w.soundKind === 'shotgun' ? PUMP : 0,
  });
}

function caseOf({ W, soundKind }: Weapon): string {
  const { round } = W;
  // Only a shotgun uses this. Its remaining rounds, slugs or shot alike, share the 12ga hull, and
  // a gun of no listed sound falls through to 9mm.
  const shell = round === '20ga' || round === 'bean' || round === 'dragon' ? round : '12ga';
  if (soundKind === 'shotgun') return shell;
  return soundKind === 'rifle' ? '762' : soundKind === 'sniper' ? '50' : '9mm';
}

/**
 * Scratch objects that each ejectSpent overwrites; their values mean nothing between calls.
 */
const turn = new Quaternion();
const forward = new Vector3();
const back = new Vector3();
const down = new Vector3();
const breech = new Vector3();

/** One case drops out of the swung-out cylinder, to the shooter's feet. */
export function ejectSpent(w: Weapon, camera: PerspectiveCamera): void {
  const { game, vm } = w;
  if (!S.fx.shells) return;
  game.player.aimQuat(turn);
  forward.set(0, 0, -1).applyQuaternion(turn);
  // These two take the places that ejectCase gives to right and up. Rotation keeps their lengths,
  // 0.35 and 0.3, so they are deliberately not unit vectors.
  back.set(0, 0, 0.35).applyQuaternion(turn);
  down.set(0, -0.3, 0).applyQuaternion(turn);
  // A viewmodel without a cylinder of its own drops the case from the muzzle instead.
  if (vm.getCylinderWorld) vm.getCylinderWorld(camera, breech);
  else vm.getMuzzleWorld(camera, breech);
  game.effects.shell(breech, back, down, forward, '9mm');
}
