// melted.ts: holes that were melted into a panel. Metal flows before it goes: whatever cells a hole has taken, it is
// round, with drops that have set along its upper rim. The cells around it end where it does.

import type { Sheet } from './sheet';

export interface MeltedHole {
  u: number;
  v: number;
  R: number; // m
}

/** What heat did to a cell. */
export const BURNT = 1;
export const MELTED = 2;

const DROPS = 3;
const APART = 0.6; // rad
const THIN = 0.17; // rad, half a drop's width
const HANGS = 0.2; // x R, the longest

/** m from the hole's middle to its rim, in the direction `a`. */
export function rimAt({ u, v, R }: MeltedHole, a: number): number {
  const own = 40 * u + 70 * v; // no two holes are alike
  let r = 1 + 0.025 * Math.sin(2 * a + own) + 0.015 * Math.sin(5 * a + 2.3 * own);
  for (let k = 0; k < DROPS; k++) {
    const at = Math.PI / 2 + APART * (k - 1 + 0.5 * Math.sin(own + 4 * k));
    const off = Math.atan2(Math.sin(a - at), Math.cos(a - at)) / THIN;
    r -= HANGS * (0.55 + 0.45 * Math.sin(2 * own + 3 * k)) * Math.exp(-off * off);
  }
  return r * R;
}

/** Of a hole that grows, R is all that changes. */
export function melt(S: Sheet, u: number, v: number, R: number): void {
  const known = S.holes.find((hole) => hole.u === u && hole.v === v);
  const hole = known ?? { u, v, R };
  hole.R = R;
  if (!known) S.holes.push(hole);
  takeCells(S, hole);
  if (!S.solid) {
    S.pix = S.pix.slice(); // panels that are alike share theirs
    S.solid = new Uint8Array(S.pix.length).fill(255);
  }
  cutRound(S, S.solid, hole);
  S.dirtyMask = true;
}

/** Those whose middle lies in the hole, and always the nearest. */
function takeCells(S: Sheet, { u, v, R }: MeltedHole): void {
  const away = (c: number) =>
    Math.hypot(((c % S.nu) + 0.5) * S.cw - u, (Math.floor(c / S.nu) + 0.5) * S.ch - v);
  let nearest = 0;
  for (let c = 0; c < S.mat.length; c++) {
    if (away(c) < away(nearest)) nearest = c;
    if (away(c) < R) S.lose(c, MELTED);
  }
  S.lose(nearest, MELTED);
}

const SLOPE = 4; // px from panel to hole in the mask: halfway, the shader finds a smooth rim

function cutRound(S: Sheet, solid: Uint8Array, { u, v, R }: MeltedHole): void {
  const { pix, burnt, cw, ch, TW, TH, w, h } = S;
  const px = w / TW;
  const py = h / TH;
  const reach = 1.1 * R + 1.5 * Math.max(cw, ch); // so far the cells go that it took
  const x1 = Math.min(TW - 1, Math.floor((u + reach) / px));
  const y1 = Math.min(TH - 1, Math.floor((v + reach) / py));
  for (let y = Math.max(0, Math.floor((v - reach) / py)); y <= y1; y++) {
    for (let x = Math.max(0, Math.floor((u - reach) / px)); x <= x1; x++) {
      const k = y * TW + x;
      const out = toRim(S, (x + 0.5) * px, (y + 0.5) * py) / px;
      solid[k] = Math.round(255 * Math.min(1, Math.max(0, 0.5 + out / SLOPE)));
      const inHole = out < 0;
      if (inHole === (burnt?.[pix[k]] !== MELTED))
        pix[k] = nearestCell(S, (x + 0.5) * px, (y + 0.5) * py, inHole);
    }
  }
}

/** m from the nearest rim, below 0 in a hole. */
function toRim({ holes }: Sheet, x: number, y: number): number {
  let least = 1;
  for (const hole of holes) {
    const du = x - hole.u;
    const dv = y - hole.v;
    least = Math.min(least, Math.hypot(du, dv) - rimAt(hole, Math.atan2(dv, du)));
  }
  return least;
}

const NEAR = 2; // cells to each side

/** Melted or not, as asked for; else the one whose place it is. */
function nearestCell({ nu, nv, cw, ch, burnt }: Sheet, x: number, y: number, melted: boolean): number {
  const i = Math.min(nu - 1, Math.floor(x / cw));
  const j = Math.min(nv - 1, Math.floor(y / ch));
  let nearest = j * nu + i;
  let least = Number.POSITIVE_INFINITY;
  for (let b = Math.max(0, j - NEAR); b <= Math.min(nv - 1, j + NEAR); b++) {
    for (let a = Math.max(0, i - NEAR); a <= Math.min(nu - 1, i + NEAR); a++) {
      if ((burnt?.[b * nu + a] === MELTED) !== melted) continue;
      const away = Math.hypot((a + 0.5) * cw - x, (b + 0.5) * ch - y);
      if (away >= least) continue;
      least = away;
      nearest = b * nu + a;
    }
  }
  return nearest;
}
