// loft.ts: the shell of a body: sections along the car, closed at both ends, with its windows cut out, its doors split off.

import { BufferAttribute, BufferGeometry } from 'three';
import { atOnce } from '../../core/steps';
import type { CarSpec } from '../specs/spec';
import { cutWindows, drawSeams, SEAM, splitRegions } from './cutting';
import { closeGaps, fold } from './edges';
import { type Corner, Patchwork } from './patchwork';
import { END_BOTTOM, END_TOP, PROFILE, type ProfilePoint, profile, sections } from './profile';
import { seams } from './seams';

/** The shell of a kind, the same for all its cars but for their paint. */
export interface Loft {
  readonly geo: BufferGeometry; // position, normal, index; `color` is the paint's brightness alone
  readonly tag: Float32Array; // door of each vertex, 0: it stays on the body
}

export const loftBody = (spec: CarSpec): Loft => atOnce(loftSteps(spec));

/** Unless `open` it is closed, as the water in its cabin sees it, without openings and doors. */
export function* loftSteps(spec: CarSpec, open = true): Generator<void, Loft> {
  const sheet = new Patchwork();
  const zs = sections(spec);
  const halves = zs.map((z) => profile(spec, z));
  for (let s = 0; s + 1 < zs.length; s++) wrap(sheet, halves[s], halves[s + 1], zs[s], zs[s + 1]);
  close(sheet, halves[0], zs[0], true);
  close(sheet, halves[halves.length - 1], zs[zs.length - 1], false);
  yield;
  if (open) {
    const made = sheet.points.length;
    for (const frame of spec.cuts ?? spec.windows) {
      cutWindows(sheet, [frame]);
      yield;
    }
    for (const line of seams(spec)) {
      drawSeams(sheet, [line]);
      yield;
    }
    splitRegions(sheet, spec.doorRegions);
    yield;
    closeGaps(sheet, made);
    yield;
  }
  return finish(sheet);
}

type Place = (p: ProfilePoint, side: 1 | -1) => Corner;

const at =
  (z: number): Place =>
  ({ x, y, shade }, side) => ({ x: side * x, y, z, shade });

/** Two sections, one behind the other. Both sides are folded alike. */
function wrap(sheet: Patchwork, back: ProfilePoint[], front: ProfilePoint[], z0: number, z1: number): void {
  const [rear, ahead] = [at(z0), at(z1)];
  for (let k = 0; k + 1 < PROFILE; k++) {
    for (const side of [1, -1] as const) {
      const [a, b] = [rear(back[k], side), rear(back[k + 1], side)];
      const [c, e] = [ahead(front[k], side), ahead(front[k + 1], side)];
      const halves = [
        [a, b, c],
        [b, e, c],
      ];
      for (const half of halves) sheet.add(side > 0 ? half : half.reverse(), 0);
    }
  }
}

/** A grid between the sides, which bends like the rest of the body. */
function close(sheet: Patchwork, half: ProfilePoint[], z: number, rear: boolean): void {
  const low = half.slice(0, END_BOTTOM + 1);
  const high = half.slice(END_TOP).reverse();
  const rows = half.slice(END_BOTTOM, END_TOP + 1).map((edge, r, side) => {
    if (r === 0) return low;
    if (r === side.length - 1) return high;
    // The columns lean over from the floor's to the roof's
    const up = (edge.y - low[END_BOTTOM].y) / (high[END_BOTTOM].y - low[END_BOTTOM].y);
    return low.map((p, k): ProfilePoint => {
      const across = (p.x / low[END_BOTTOM].x) * (1 - up) + (high[k].x / high[END_BOTTOM].x) * up;
      return { x: across * edge.x, y: edge.y, shade: k === END_BOTTOM ? edge.shade : 1 };
    });
  });
  const place = at(z);
  for (let r = 0; r + 1 < rows.length; r++) {
    for (let k = 0; k < END_BOTTOM; k++) {
      for (const side of [1, -1] as const) {
        const quad = [rows[r][k], rows[r][k + 1], rows[r + 1][k + 1], rows[r + 1][k]].map((p) =>
          place(p, side),
        );
        sheet.add(side > 0 === rear ? quad.reverse() : quad, 0);
      }
    }
  }
}

function finish(sheet: Patchwork): Loft {
  const { points, panels, index } = fold(sheet);
  const geo = new BufferGeometry();
  const position = new Float32Array(3 * points.length);
  const color = new Float32Array(3 * points.length);
  points.forEach(({ x, y, z, shade }, i) => {
    position.set([x, y, z], 3 * i);
    color.fill(shade, 3 * i, 3 * i + 3);
  });
  geo.setAttribute('position', new BufferAttribute(position, 3));
  geo.setAttribute('color', new BufferAttribute(color, 3));
  geo.setIndex(new BufferAttribute(new Uint32Array(index), 1));
  geo.computeVertexNormals();
  return { geo, tag: Float32Array.from(panels, (panel) => (panel === SEAM ? 0 : panel)) };
}
