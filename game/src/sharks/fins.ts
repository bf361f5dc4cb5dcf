// fins.ts: a shark's fins: thin wings with two faces, which close by themselves where they run out.

import { type Color, Vector3 } from 'three';
import { smoothstep } from '../core/maths';
import { BACK, BELLY, DARK, mix, TIP } from './colors';
import type { HideBuilder } from './hide-builder';
import { prof, surf, zOf } from './profile';

type Face = 1 | -1;
type Side = 1 | -1; // +X or -X
/** At the share v of the span, from the root to the tip. */
type Along = (v: number) => number;

interface Fin {
  root: Vector3; // its foremost point on the body
  chord: Vector3; // towards its rear edge
  span: Vector3; // outward and back
  length: number; // m, of the span
  width: Along; // m
  lead?: Along; // m that its front edge lies further back
  thick: number; // m, at the root
  paint: (v: number, face: Face) => Color;
}

const SPANS = 10; // corners from the root to the tip
const CHORDS = 8; // and from the front edge to the rear one

const dark = (v: number): Color => mix(DARK, TIP, 1.6 * Math.max(0, v - 0.75));
const greyTip = (v: number): Color => mix(BACK, TIP, 2 * Math.max(0, v - 0.8));
const whiteTip = (v: number): Color => mix(BELLY, TIP, smoothstep(0.72, 0.9, v));
const grey = (): Color => BACK;

const REAR = new Vector3(0, 0, -1);
const TAIL = 0.075; // station of the tail fin
const tailHeight = prof(0.03).y;

export function addFins(hide: HideBuilder): void {
  for (const fin of MIDDLE) addFin(hide, fin);
  for (const side of [1, -1] as const) for (const fin of pair(side)) addFin(hide, fin);
}

const MIDDLE: readonly Fin[] = [
  {
    root: lifted(surf(0.585, Math.PI / 2), -0.03),
    chord: REAR,
    span: new Vector3(0, 1, -0.42),
    length: 0.6,
    width: (v) => 0.05 + 0.6 * (1 - v) ** 1.35,
    lead: (v) => -0.05 * Math.sin(Math.PI * v) + 0.02 * v,
    thick: 0.08,
    paint: dark,
  },
  {
    root: lifted(surf(0.205, Math.PI / 2), -0.01),
    chord: REAR,
    span: new Vector3(0, 1, -0.5),
    length: 0.1,
    width: (v) => 0.03 + 0.12 * (1 - v),
    thick: 0.022,
    paint: dark,
  },
  {
    root: lifted(surf(0.19, -Math.PI / 2), 0.01),
    chord: REAR,
    span: new Vector3(0, -1, -0.5),
    length: 0.085,
    width: (v) => 0.03 + 0.1 * (1 - v),
    thick: 0.02,
    paint: grey,
  },
  {
    root: new Vector3(0, tailHeight + 0.05, zOf(TAIL)),
    chord: REAR,
    span: new Vector3(0, 1, -0.8),
    length: 1.1,
    width: (v) => 0.05 + 0.36 * (1 - v) ** 0.95,
    lead: (v) => 0.04 * v,
    thick: 0.07,
    paint: dark,
  },
  {
    root: new Vector3(0, tailHeight - 0.04, zOf(TAIL)),
    chord: REAR,
    span: new Vector3(0, -1, -0.62),
    length: 0.86,
    width: (v) => 0.05 + 0.32 * (1 - v) ** 0.95,
    lead: (v) => 0.04 * v,
    thick: 0.065,
    paint: dark,
  },
];

function lifted(p: Vector3, up: number): Vector3 {
  p.y += up;
  return p;
}

function pair(side: Side): readonly Fin[] {
  /** On that side of the body, a little inside of its skin. */
  const root = (t: number, angle: number, inside: number) => {
    const p = surf(t, angle);
    return p.setX(side * (p.x - inside));
  };
  const isUpper = (face: Face) => face * side < 0;
  return [
    {
      root: root(0.705, -0.42, 0.03),
      chord: new Vector3(0, -0.08, -1),
      span: new Vector3(0.95 * side, -0.32, -0.48),
      length: 0.9,
      width: (v) => 0.06 + 0.52 * (1 - v) ** 1.05,
      lead: (v) => 0.08 * v * v,
      thick: 0.07,
      paint: (v, face) => (isUpper(face) ? greyTip(v) : whiteTip(v)),
    },
    {
      root: root(0.36, -1.15, 0.015),
      chord: REAR,
      span: new Vector3(0.55 * side, -0.7, -0.45),
      length: 0.24,
      width: (v) => 0.04 + 0.18 * (1 - v),
      thick: 0.03,
      paint: (v, face) => (isUpper(face) ? greyTip(v) : BELLY),
    },
    {
      root: root(0.15, 0, 0.01), // a keel on the tail stock
      chord: REAR,
      span: new Vector3(side, 0, -0.1),
      length: 0.055,
      width: (v) => 0.05 + 0.5 * (1 - v),
      lead: (v) => 0.1 * v,
      thick: 0.025,
      paint: grey,
    },
  ];
}

function addFin(hide: HideBuilder, fin: Fin): void {
  const { root, length, width, lead, thick, paint } = fin;
  const chord = fin.chord.clone().normalize();
  const span = fin.span.clone().normalize();
  const across = chord.clone().cross(span).normalize();
  for (const face of [1, -1] as const) {
    const rows = range(SPANS).map((v) =>
      range(CHORDS).map((u) => {
        const bulge = 0.5 * thick * (1 - v) ** 0.7 * Math.max(0, Math.sin(Math.PI * u)) ** 0.6;
        const p = root
          .clone()
          .addScaledVector(chord, (lead?.(v) ?? 0) + u * width(v))
          .addScaledVector(span, v * length)
          .addScaledVector(across, face * bulge);
        return hide.add(p, paint(v, face));
      }),
    );
    hide.sheet(rows);
  }
}

/** n numbers from 0 to 1. */
const range = (n: number): number[] => Array.from({ length: n }, (_, i) => i / (n - 1));
