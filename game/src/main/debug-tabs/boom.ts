// boom.ts: the debug menu's tab for explosions, fire and what they do to somebody.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { uniform } from '../../core/random';
import { S } from '../../core/settings';
import { tr } from '../../core/text';
import type { Game } from '../../game';
import type { DebugItem } from '../../ui/debug-menu/items';
import { putOutFires } from '../reset';
import { button, crossGround, target, toggle } from './entries';

/**
 * Builds the rows that set off blasts and fires at the crosshair, or harm the creature under it.
 * Rows that harm somebody go through act, which finds the target on the press and calls the given
 * function only if there is one, so those functions need no check of their own. The constants are
 * the directions, counts and times that the rows pass on.
 */
const STILL = new Vector3();
const UP = new Vector3(0, 1, 0);
/**
 * Normalized, so it gives a direction only: (0, 0.4, 1) becomes about (0, 0.37, 0.93).
 */
const LIMB_FLIES = new Vector3(0, 0.4, 1).normalize();
const TRUNK_FALLS = new Vector3(0, 0.3, 1).normalize();
/**
 * The upper bound of a random number that is then rounded down: 3.7 picks cut 3, and the last cut
 * is 7.
 */
const LIMBS = 8; // cuts through the middle of a long bone
const FUSE = 2; // s
const PATCH = 12; // of fuel
const CLOTHES = 2; // s of fuel

/**
 * Scratch vectors for severTrunk, overwritten on each call.
 */
const root = new Vector3();
const neck = new Vector3();

export function boom(game: Game): DebugItem[] {
  const ignite = tr('Ignite', '點燃');
  const cut = tr('Cut', '截');
  const blind = tr('Blind', '弄瞎');
  const act = (label: string, text: string, harm: (c: Creature) => void) =>
    button(
      label,
      () => {
        // No fallback to the first creature here, unlike anyTarget: with nobody under the
        // crosshair nothing happens.
        const c = target(game);
        if (c) harm(c);
      },
      text,
    );
  return [
    button(
      tr('Explode at crosshair', '在準星處爆炸'),
      () => game.explode(crossGround(game, 0.1)),
      tr('Boom', '引爆'),
    ),
    button(
      tr('Drop live grenade at crosshair (2 s)', '在準星處丟一顆手榴彈（2 秒）'),
      () => game.grenades.spawn(crossGround(game, 0.5), STILL, FUSE),
      tr('Drop', '丟'),
    ),
    button(tr('Fire patch at crosshair', '在準星處放一灘燃燒的燃料'), () => pourFire(game), ignite),
    act(tr('Set target on fire', '讓目標著火'), ignite, setOnFire),
    act(tr('Amputate random limb (target)', '目標隨機截肢'), cut, (c) =>
      c.sever(Math.floor(uniform(0, LIMBS)), LIMB_FLIES, 2),
    ),
    act(tr('Decapitate target', '目標斷頭'), cut, (c) => c.sever(c.def.CUT_NECK, UP, 2)),
    act(tr('Blind target: one eye', '目標瞎一眼'), blind, ({ phys }) => {
      phys.eyeL = 0;
    }),
    act(tr('Blind target: both eyes', '目標雙眼失明'), blind, blindWholly),
    act(tr('Sever target in two (torso)', '目標身體斷成兩截'), cut, severTrunk),
    toggle(tr('Infinite fuel', '無限燃料'), S.debug, 'infiniteAmmo'),
    button(tr('Extinguish all fires', '撲滅所有火'), () => putOutFires(game), tr('Clear', '撲滅')),
  ];
}

function pourFire(game: Game): void {
  const { x, y, z } = crossGround(game);
  game.fire.addPatch(x, y, z, 0, 1, 0, PATCH);
}

function setOnFire(c: Creature): void {
  const { CHEST, CORE, ROOT } = c.def;
  // The numbers of the parts come from the creature's own def, since they can differ between kinds
  // of body.
  for (const part of [CHEST, CORE, ROOT]) c.ignite(part, CLOTHES);
}

function blindWholly({ phys, brain }: Creature): void {
  phys.eyeL = phys.eyeR = 0;
  // Fear is raised to 0.9 but never lowered: 0.3 becomes 0.9, 0.95 stays, and a missing value
  // counts as 0. A creature may have no brain at all.
  if (brain) brain.fear = Math.max(brain.fear ?? 0, 0.9);
}

/** Somewhere between the hips and the shoulders. */
function severTrunk(c: Creature): void {
  const { CUT_TORSO, ROOT, NECK } = c.def;
  // Compared with undefined because 0 would be a valid number for a cut. Bodies without this cut
  // are left whole.
  if (CUT_TORSO === undefined) return;
  root.fromArray(c.rag.x, 3 * ROOT);
  neck.fromArray(c.rag.x, 3 * NECK);
  // lerp changes root itself and returns it. With the root at a height of 1.0 m and the neck at
  // 1.5 m, the cut falls between 1.04 and 1.29 m.
  c.sever(CUT_TORSO, TRUNK_FALLS, 1.5, root.lerp(neck, uniform(0.08, 0.58)));
}
