// reset.ts: makes the airliner whole again.

import type { Airbus } from './airliner';
import { AirlinerState, CL_DETENT } from './state';

/**
 * Restores an airliner in place, so references to it stay valid. The player goes back to the spawn
 * point if a.fall is set, and flyers are ended one by one before their list is emptied; both steps
 * come before a._initState(), while the old state can still be read. initState copies a fresh
 * AirlinerState over the airliner, then puts controls, openings, fittings and screens back.
 */
export function reset(a: Airbus): void {
  if (a.fall) backAboard(a);
  for (const flyer of a.flyers) a._flyerEnd(flyer);
  a.flyers.length = 0;
  a.loose.clear();
  a._initState();
  a._placeLoose();
  for (const pool of [a.flame, a.smoke, a.gore, a.mist]) pool.clear();
}

function backAboard({ game: { player, world } }: Airbus): void {
  if (world.course.spawn) player.placeAt(world.course.spawn);
}

export function initState(a: Airbus): void {
  Object.assign(a, new AirlinerState());
  for (const stick of a.sticks) Object.assign(stick, { ix: 0, iy: 0, vx: 0, vy: 0, held: false });
  for (const lever of a.levers) lever.ang = CL_DETENT;
  closeOpenings(a);
  closeFittings(a);
  a.screens.reset();
  for (const { group } of a.spec.ext.nacelles) group.rotation.set(0, 0, 0);
}

function closeOpenings(a: Airbus): void {
  const { boxes } = a.game.world;
  for (const o of a.openings) {
    Object.assign(o, { layers: 3, hits: 0, broken: false, crackIdx: [] });
    // Boxes lie six numbers apart, so an opening with bi 4 is written from index 24 on.
    boxes.set(o.box0, 6 * o.bi);
    if (o.kind === 'ws') o.node.visible = true;
  }
  a._ncrack = 0;
  if (a.cracks) a.cracks.count = 0;
  a._paneSync();
  for (const panel of a.doorPanels) {
    panel.gone = false;
    panel.g.visible = true;
    // Copied, not assigned, so that moving the panel later leaves home as it is.
    panel.g.position.copy(panel.home);
    panel.g.quaternion.copy(panel.rest);
  }
}

function closeFittings(a: Airbus): void {
  const { boxes } = a.game.world;
  for (const b of a.bins) {
    Object.assign(b, { open: 0, latch: 1, vel: 0, hp: 3, bent: 0, bags: [], solid: true });
    boxes.set(b.box0, 6 * b.bi);
  }
  for (const unit of a.spec.psu) unit.open = 0;
  for (const mask of a.maskList) {
    mask.drop = mask.quick ? 1 : 0;
    mask.worn = null;
    mask.p.copy(mask.anchor);
    mask.v.set(0, 0, 0);
  }
}
