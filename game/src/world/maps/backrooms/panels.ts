// panels.ts: what hangs on the ceiling: lamps that shine, flicker or are dead, stained tiles, exit signs.

import { Mesh, MeshBasicMaterial, type MeshStandardMaterial } from 'three';
import { Kit } from '../../kit';
import type { World } from '../../world';
import { about, fixed, type Span } from '../blocks';
import { builtCells, builtZones, CEILING, CELL, HALF, hash, ZONE } from './hash';
import { lightAt } from './light';
import { shade } from './shade';
import { kindOfCell, underOpening, zoneKind, zoneNumber } from './zones';

/**
 * Shared with the storeys seen through the atria, so both sets of shining panels start from the
 * same look.
 */
export const GLOW = { emissive: 0xfff6d8, emissiveIntensity: 1.2 };
export const DEAD = 0x8f8a74;
const STAIN = 0xb39d62;
const SIGN = { face: 0x2fd25a, casing: 0x262626, hanger: 0x555555 };

/** Of the panels that shine, and of those that flicker: the maze dims them. */
export interface PanelLights {
  readonly lit: MeshStandardMaterial;
  readonly flick: MeshStandardMaterial;
}

type State = 'lit' | 'flick' | 'dead';

/**
 * Sorts one panel per cell into a kit by its state, so that each state ends up as a mesh with its
 * own material. Handing back the lit and flickering materials lets the caller change all panels of
 * a kind at once.
 */
export function hangPanels(W: World): PanelLights {
  const kits = { lit: new Kit(), flick: new Kit(), dead: new Kit() };
  for (const [wi, wj] of builtCells()) {
    if (underOpening(wi, wj)) continue;
    const state = stateOf(wi, wj);
    const [x, z] = [CELL * (wi + 0.5), CELL * (wj + 0.5)];
    kits[state].beam(
      about(x, 0.6),
      about(CEILING - 0.01, 0.02),
      about(z, 1.2),
      state === 'dead' ? DEAD : 0xffffff,
    );
  }
  const add = (mesh: Mesh): void => {
    W.deco.add(fixed(mesh));
  };
  const lit = kits.lit.mesh({ ...GLOW, shadow: false });
  const flick = kits.flick.mesh({ ...GLOW, shadow: false });
  for (const mesh of [lit, flick, kits.dead.mesh({ roughness: 0.9, shadow: false })]) add(mesh);
  return { lit: lit.material, flick: flick.material };
}

/**
 * A single draw decides. In the dark a tenth flicker and the rest are dead; elsewhere 6 % are
 * dead, 4 % flicker and 90 % shine. A draw of 0.08 flickers in both, one of 0.5 is dead in the
 * dark and lit outside it.
 */
function stateOf(wi: number, wj: number): State {
  const h = hash(wi, wj, 7);
  if (kindOfCell(wi, wj) === 'dark') return h < 0.1 ? 'flick' : 'dead';
  return h < 0.06 ? 'dead' : h < 0.1 ? 'flick' : 'lit';
}

/** Where water came through. */
export function stainCeiling(k: Kit, wi: number, wj: number): void {
  if (hash(wi, wj, 61) >= 0.12) return;
  // 0.5 or 3.5 m from the cell's west side, which keeps the stain clear of the lamp in the middle.
  const x = CELL * wi + (hash(wi, wj, 62) < 0.5 ? 0.5 : 3.5);
  const z = CELL * wj + 0.5 + Math.floor(4 * hash(wi, wj, 63));
  const light = lightAt(CELL * (wi + 0.5), CELL * (wj + 0.5));
  k.beam(about(x, 0.98), [CEILING - 0.004, CEILING], about(z, 0.98), shade(STAIN, light));
}

/** One in each dark zone. `k` takes what doesn't glow. */
export function hangSigns(W: World, k: Kit): Mesh {
  const faces = new Kit();
  for (const [zx, zz] of builtZones()) {
    if (zoneKind(zx, zz) !== 'dark') continue;
    const zone = zoneNumber(zx, zz);
    const x = ZONE * zx + 6 + 4 * hash(zone, 0, 95);
    const z = ZONE * zz + 6 + 4 * hash(zone, 0, 96);
    if (Math.max(Math.abs(x), Math.abs(z)) > HALF) continue;
    const y = CEILING - 0.24;
    const around = (w: number, h: number, d: number, dz = 0): [Span, Span, Span] => [
      about(x, w),
      about(y, h),
      about(z + dz, d),
    ];
    faces.beam(...around(0.36, 0.13, 0.035), SIGN.face);
    // Set 4 mm back, the casing reaches from -19 to 11 mm and the face from -17.5 to 17.5 mm, so
    // the green shows on the south side and is covered on the north.
    k.beam(...around(0.4, 0.17, 0.03, -0.004), SIGN.casing);
    for (const side of [-0.15, 0.15]) {
      k.beam(about(x + side, 0.008), [CEILING - 0.16, CEILING], about(z - 0.004, 0.008), SIGN.hanger);
    }
  }
  // Unlit material: the faces keep their full colour though they hang in dark zones.
  const signs = fixed(new Mesh(faces.geometry(), new MeshBasicMaterial({ vertexColors: true })));
  W.deco.add(signs);
  return signs;
}
