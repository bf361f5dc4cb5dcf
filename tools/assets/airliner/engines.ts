// engines.ts: wings, engines and tail: all that is seen through the windows, or from outside.

import { BufferGeometry, Float32BufferAttribute, LatheGeometry, Vector2 } from 'three';
import { Kit } from '../../../game/src/world/kit';
import type { ModelNode } from '../model-file';
import { shaded, shadedGeometry } from '../normals';
import { loft, type Point } from '../solids';
import { AB, SIDES, type Side } from './measures';
import { finished, PAINT, painted, together } from './paint';

/**
 * Builds the wings, tail and engines in plane coordinates: X towards the nose, Y up, Z to the
 * right. engineNodes() gives one merged shape for all surfaces and their fittings, and a nacelle
 * per side that shares the pod and fan shapes made once at load. A surface goes from a list of
 * sections through section() to rings and through surface() to a loft, which painted() colours.
 * wingAt() reads the wing's own section list back, so paint, pylons and panel lines follow when
 * the sections change.
 */
const WING = { top: 0xc3c9ce, edge: 0xdfe3e6, flap: 0xaab1b7, tip: 0x1d5f74, line: 0x8d949a };
const POD = { cowl: 0xf1f3f4, lip: 0xc9ced2, duct: 0x6e757b, hot: 0x77706a, cone: 0x4a4744, ring: 0x1d5f74 };

export function engineNodes(): ModelNode[] {
  return [
    { name: 'ext__wings', shape: finished(wings()), look: PAINT },
    ...SIDES.map((side, i): ModelNode => {
      const { x, y } = AB.ENG[i];
      // 5.75 stands again in details(), where the pylon is placed; both have to move together. ENG
      // is read by the index of the side, so it must keep the order of SIDES.
      const z = side * 5.75;
      return {
        name: `nacelle__${i + 1}`,
        shape: pod,
        look: PAINT,
        at: [x, y, z],
        parts: [{ name: `fan__${i + 1}`, shape: fan, look: PAINT, at: [1.75, 0, 0] }],
      };
    }),
  ];
}

// ---- wings and tail

interface Section {
  at: Point; // leading edge
  chord: number;
  thick: number; // of the chord
}

const AROUND = 14; // corners on each side of a section

/** A rounded nose, the thickest place before the middle, a sharp end. */
function profile(t: number): number {
  // Half the thickness at share t of the chord, by the NACA four-digit polynomial. It peaks at
  // about 0.5 near t = 0.3, and the coefficients add up to 0, so it closes at t = 1.
  return 5 * (0.2969 * Math.sqrt(t) - 0.126 * t - 0.3516 * t ** 2 + 0.2843 * t ** 3 - 0.1036 * t ** 4);
}

/** `upright`: the section of a fin, which is thick along Z. */
function section({ at: [x, y, z], chord, thick }: Section, upright = false): Point[] {
  const side = (sign: number) =>
    Array.from({ length: AROUND }, (_, i): Point => {
      // Cosine spacing crowds the corners at the nose and the tail. i ends at 13, so t ends near
      // 0.987 and the back stays narrow and blunt, without two corners on one spot.
      const t = (1 - Math.cos((Math.PI * i) / AROUND)) / 2;
      // 0.004 keeps the two sides apart at the nose, where profile(0) is 0 and both would start on
      // the same point.
      const d = sign * thick * chord * (profile(t) + 0.004) * (sign < 0 ? 0.8 : 1);
      return upright ? [x - t * chord, y, z + d] : [x - t * chord, y + d, z];
    });
  return [...side(1), ...side(-1).reverse()];
}

/**
 * Mirrored sections run towards -Z while their corners keep their order, which turns the solid
 * inside out. If the first loft throws, the rings are reversed and lofted again; an error from
 * that second try reaches the caller.
 */
function surface(sections: readonly Section[], upright = false) {
  const rings = sections.map((each) => section(each, upright));
  try {
    return shadedGeometry(shaded(loft(rings)));
  } catch {
    return shadedGeometry(shaded(loft(rings.map((ring) => [...ring].reverse()))));
  }
}

/**
 * From root to tip with z rising, the order in which wingAt() searches. The last sections climb
 * from y 0.62 to 2.25 within half a metre of z: that is the upturned tip.
 */
const WING_SECTIONS: readonly Section[] = [
  { at: [2.9, -0.72, 1.2], chord: 6.6, thick: 0.14 },
  { at: [1.9, -0.62, 2.6], chord: 5.7, thick: 0.13 },
  { at: [-0.1, -0.36, 6.4], chord: 3.9, thick: 0.12 },
  { at: [-3.2, 0.06, 12], chord: 2.6, thick: 0.11 },
  { at: [-5.7, 0.42, 16.6], chord: 1.5, thick: 0.1 },
  { at: [-6.1, 0.62, 17.05], chord: 1.25, thick: 0.09 },
  { at: [-6.7, 1.35, 17.35], chord: 0.85, thick: 0.08 },
  { at: [-7.3, 2.25, 17.55], chord: 0.45, thick: 0.08 },
];

const mirror = ({ at: [x, y, z], ...rest }: Section): Section => ({ at: [x, y, -z], ...rest });

function wings() {
  const k = new Kit();
  const shapes = SIDES.flatMap((side) => {
    const placed = (all: readonly Section[]) => (side > 0 ? all : all.map(mirror));
    details(k, side);
    return [
      painted(surface(placed(WING_SECTIONS)), ([x, y, z]) => {
        if (y > 0.75) return WING.tip;
        const { lead, chord } = wingAt(Math.abs(z));
        const back = (lead - x) / chord;
        // The share of the chord behind the leading edge. At z = 6.4 the edge is at x = -0.1 and
        // the chord 3.9, so x = -3 gives 0.74: flap. The limit 0.72 is also where details() draws
        // the flaps' gap.
        return back < 0.06 ? WING.edge : back > 0.72 ? WING.flap : WING.top;
      }),
      painted(
        surface(
          placed([
            { at: [-20, 0.95, 0.4], chord: 3.4, thick: 0.1 },
            { at: [-22.9, 1.35, 6.1], chord: 1.3, thick: 0.09 },
          ]),
        ),
        () => WING.top,
      ),
    ];
  });
  const fin = surface(
    [
      { at: [-16.2, 2.3, 0], chord: 6.6, thick: 0.1 },
      { at: [-21.6, 8.4, 0], chord: 2.3, thick: 0.09 },
    ],
    true,
  );
  return together(
    ...shapes,
    painted(fin, () => WING.tip),
    k.geometry(),
  );
}

/** Leading edge and chord so far from the middle. */
function wingAt(z: number): { lead: number; chord: number; y: number } {
  // The outer one of the two sections around z, at least 1 so that an inner one exists. A z beyond
  // 17.55 finds nothing and falls back to the first pair, so callers must stay within the wing.
  const i = Math.max(
    1,
    WING_SECTIONS.findIndex(({ at }) => at[2] >= z),
  );
  const [a, b] = [WING_SECTIONS[i - 1], WING_SECTIONS[i]];
  // At z = 5.75, between the sections at 2.6 and 6.4, k is 0.83: leading edge 0.24, chord 4.21, y
  // -0.40.
  const k = (z - a.at[2]) / (b.at[2] - a.at[2]);
  const mix = (from: number, to: number) => from + k * (to - from);
  return { lead: mix(a.at[0], b.at[0]), chord: mix(a.chord, b.chord), y: mix(a.at[1], b.at[1]) };
}

/** Pylons, the fairings of the flaps' tracks, and the gaps between flaps, ailerons and spoilers. */
function details(k: Kit, side: Side): void {
  for (const z of [3.6, 7.6, 10.2]) {
    const { lead, chord, y } = wingAt(z);
    // Centred at 92% of the chord, so that it reaches past the trailing edge: at z = 3.6 that edge
    // lies at x = -3.85 and the spindle runs from about -4.48 to -2.38.
    k.add(spindle(2.1, 0.17), WING.top, lead - chord * 0.92, y - 0.2, side * z, 0, 0, 0.06);
  }
  const { lead, y } = wingAt(5.75);
  k.rbox(3.5, 0.62, 0.3, 0.13, POD.cowl, lead + 0.5, y - 0.22, side * 5.75, 0, 0, 0.06);
  for (const [from, to, share] of [
    [2.2, 11.9, 0.72],
    [12.1, 16.2, 0.74],
    [3.2, 11.6, 0.6],
  ]) {
    const [a, b] = [wingAt(from), wingAt(to)];
    // Height of the upper skin at this share of the chord, with one thickness of 0.125 for the
    // whole span. The last 0.006 lifts the line off the surface.
    const top = (w: typeof a) => w.y + 0.125 * w.chord * profile(share) + 0.006;
    const [ax, bx] = [a.lead - share * a.chord, b.lead - share * b.chord];
    k.seg(ax, top(a), side * from, bx, top(b), side * to, 0.02, WING.line);
  }
}

/** Round along X, pointed at both ends. */
function spindle(length: number, r: number) {
  const points = Array.from({ length: 9 }, (_, i) => {
    const t = i / 8;
    return new Vector2(Math.max(0.001, r * Math.sin(Math.PI * t) ** 0.7), (t - 0.5) * length);
  });
  return new LatheGeometry(points, 10).rotateZ(Math.PI / 2);
}

// ---- engines

const BLADES = 24;
const STATIONS = 6; // from a blade's root to its tip
/**
 * Made while the module loads, so BLADES and STATIONS must stand above these two lines: blades()
 * and blade() read them at once.
 */
const pod = finished(nacelle());
const fan = finished(blades());

/** Turned about X, from the front to the back. */
function turned(profile: readonly (readonly [x: number, r: number])[], facets = 40): LatheGeometry {
  // A lathe turns about Y. The quarter turn sends Y to -X, and the minus sign before x cancels
  // that. An outline with falling x faces outwards, one with rising x faces the axis, as the duct
  // does.
  const outline = profile.map(([x, r]) => new Vector2(r, -x));
  return new LatheGeometry(outline, facets).rotateZ(Math.PI / 2);
}

function nacelle(): Kit {
  const k = new Kit();
  const R = AB.ENG_R;
  // Neighbouring outlines share their end points, such as [2.2, 0.935], so that no gap opens
  // between them. Change both when one moves.
  k.add(
    turned([
      [1.95, 0.86],
      [2.1, 0.87],
      [2.17, 0.9],
      [2.2, 0.935],
    ]),
    POD.lip,
  );
  k.add(
    turned([
      [2.2, 0.935],
      [2.15, 0.96],
      [2, 0.972],
    ]),
    POD.lip,
  );
  k.add(
    turned([
      [2, 0.972],
      [1.4, R],
      [0.4, R],
      [-0.6, 0.93],
      [-1.1, 0.82],
    ]),
    POD.cowl,
  );
  k.add(
    turned([
      [0.9, 0.86],
      [1.95, 0.86],
    ]),
    POD.duct,
  );
  k.add(
    turned([
      [-1.1, 0.82],
      [-1.08, 0.76],
      [-0.6, 0.74],
    ]),
    POD.duct,
  );
  k.add(
    turned([
      [-0.6, 0.56],
      [-1.2, 0.52],
      [-1.75, 0.4],
      [-1.72, 0.35],
      [-1.3, 0.33],
    ]),
    POD.hot,
  );
  k.add(
    turned([
      [-1.3, 0.26],
      [-1.8, 0.17],
      [-2.2, 0.005],
    ]),
    POD.cone,
  );
  k.add(
    turned([
      [0.1, R + 0.002],
      [-0.12, R - 0.006],
    ]),
    POD.ring,
  );
  // Dark discs that block the view through the pod: one across the nozzle, one at the rear end of
  // the intake duct, with its radius of 0.86.
  k.cyl(0.8, 0.03, 0x1d1f22, -0.62, 0, 0, 0, 0, Math.PI / 2, 32);
  k.cyl(0.86, 0.03, 0x1d1f22, 0.9, 0, 0, 0, 0, Math.PI / 2, 32);
  return k;
}

function blades(): Kit {
  const k = new Kit();
  for (let i = 0; i < BLADES; i++) {
    // The two faces of a blade have corners of their own; on shared corners their opposite normals
    // would cancel out.
    for (const back of [false, true]) k.add(blade(back), 0x5d646b, 0, 0, 0, (2 * Math.PI * i) / BLADES, 0, 0);
  }
  k.add(
    turned(
      [
        [0.42, 0.003],
        [0.3, 0.11],
        [0.12, 0.21],
        [-0.08, 0.27],
      ],
      20,
    ),
    0x2a2d31,
  );
  for (let i = 0; i < 22; i++) {
    const t = i / 21;
    const a = 5 * t;
    const r = 0.06 + 0.16 * t;
    k.box(0.02, 0.03, 0.03, 0xf2f2ee, 0.375 - 0.27 * t ** 1.4, r * Math.cos(a), r * Math.sin(a), a, 0, 0);
  }
  return k;
}

/** One face of a blade that stands up: nearly along the axis at its root, nearly across it at its tip. */
function blade(back: boolean): BufferGeometry {
  const places = Array.from({ length: STATIONS }, (_, i) => {
    const t = i / (STATIONS - 1);
    const half = 0.07 + 0.035 * t;
    const pitch = 0.35 + 0.8 * t;
    // The tip stands at 0.22 + 0.63 = 0.85, just inside the duct's 0.86. The root at 0.22 is
    // hidden by the spinner.
    const [x, y, z] = [half * Math.cos(pitch), 0.22 + 0.63 * t, half * Math.sin(pitch)];
    return [x, y, z, -x, y, -z];
  });
  const index = places.slice(1).flatMap((_, i) => {
    // Two corners per station, so the first quad joins 0, 1, 3 and 2. The back takes them in the
    // other order, which also turns its computed normals round.
    const [a, b, c, d] = [2 * i, 2 * i + 1, 2 * i + 3, 2 * i + 2];
    return back ? [a, c, b, a, d, c] : [a, b, c, a, c, d];
  });
  const face = new BufferGeometry();
  face.setAttribute('position', new Float32BufferAttribute(places.flat(), 3));
  face.setIndex(index).computeVertexNormals();
  return face;
}
