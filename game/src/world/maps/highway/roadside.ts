// roadside.ts: the road with its markings and median, and what lies on both sides of it: guard rail, verge, fence, a path
// for those who look after it, and the sound wall.

import { DoubleSide, Mesh, MeshStandardMaterial, PlaneGeometry, RepeatWrapping, type Texture } from 'three';
import { drawnTexture } from '../../../core/drawn-texture';
import { about, block, every, fixed, post, SIDES, type Side, type Span } from '../blocks';
import {
  CONC,
  CONC_D,
  END,
  eachGate,
  FENCE_X,
  HW_WALK,
  LENGTH,
  PATH,
  RAIL_X,
  ROAD,
  runs,
  type Site,
  STEEL,
  STEEL_D,
  WALL_X,
  YEL,
} from './site';

/**
 * For boxes that only collide; where something is to be seen there, finer shapes from the kit draw
 * it.
 */
const HIDDEN = { hidden: true };
const PIECE = 24; // m: what is longer is always in view
const LINE = 0xeeeee8;
const GRAVEL = 0x8c8a82;
const THIN: Span = [0.003, 0.008]; // m: paint and gravel lie on the ground

/** In equal pieces of at most `most` m. */
function cut([from, to]: Span, most: number): Span[] {
  // Rounding up keeps each piece within the limit: 380 m in pieces of at most 24 m gives 16 of
  // 23.75 m. A span without length gives none.
  const n = Math.ceil((to - from) / most);
  const length = (to - from) / n;
  return Array.from({ length: n }, (_, i) => [from + i * length, from + (i + 1) * length]);
}

const middleOf = ([a, b]: Span): number => (a + b) / 2;

// ---- on the road

export function paintRoad({ things: k }: Site): void {
  for (const side of SIDES) {
    k.beam(about(1.2 * side, 0.15), THIN, LENGTH, YEL);
    k.beam(about(12 * side, 0.15), THIN, LENGTH, LINE);
    k.beam(about((ROAD + 0.2) * side, 0.45), THIN, LENGTH, 0x5c5e5c);
    for (const x of [4.8, 8.4]) {
      // Dashes of 3 m with 9 m between them; the two carriageways are shifted by 6 m against each
      // other.
      for (const z of every(12, side > 0 ? -182 : -188, 187))
        k.beam(about(x * side, 0.15), THIN, [z, z + 3], LINE);
    }
  }
}

/**
 * barrier compares heights with this very value to find the top points, so the last slope has to
 * use the constant itself.
 */
const MEDIAN_TOP = 0.81; // m
/** Half its width at each height: a wheel climbs the foot and slides back. */
const SLOPES = [
  [0.3, 0],
  [0.3, 0.075],
  [0.2, 0.33],
  [0.08, MEDIAN_TOP],
] as const;

/** Its outline, `more` m larger all round. */
const barrier = (more = 0): (readonly [number, number])[] => [
  ...SLOPES.map(([half, y]) => [half + more, y + (y === MEDIAN_TOP ? more : 0)] as const),
  ...SLOPES.map(([half, y]) => [-half - more, y + (y === MEDIAN_TOP ? more : 0)] as const).reverse(),
];

export function buildMedian(site: Site): void {
  const { W, things: k } = site;
  // One plain box does the colliding for the whole length; the sloped outline below is only drawn.
  block(W, about(0, 0.5), [0, MEDIAN_TOP], LENGTH, CONC, HIDDEN);
  for (const z of cut(LENGTH, PIECE)) k.prism(barrier(), z[1] - z[0], CONC, 0, 0, middleOf(z));
  // The dark joints are 2 mm larger than the barrier, as equal surfaces would flicker through each
  // other.
  for (const z of every(6, -END + 6, END)) k.prism(barrier(0.002), 0.02, 0x6f716d, 0, 0, z);
  for (const z of every(6, -END + 3, END)) {
    // Reflectors, halfway between two joints. The upper slope goes in by 0.12 m over 0.48 m, which
    // is a tilt of 0.245 rad; at a height of 0.56 m its half width is 0.1425 m, so 0.15 puts them
    // just on the surface. Whoever changes SLOPES has to work out both again.
    for (const side of SIDES) k.box(0.02, 0.07, 0.1, YEL, 0.15 * side, 0.56, z, 0, 0, side * 0.245);
  }
  for (const z of every(50, -175, END)) lamp(site, z);
}

function lamp({ W, things: k }: Site, z: number): void {
  post(W, 0, z, 0.26, [0, 11], STEEL);
  // The post starts on the ground inside the barrier; this collar, from 0.76 to 1.06 m, covers the
  // place where it comes out of the top.
  k.rbox(0.34, 0.3, 0.34, 0.04, STEEL_D, 0, MEDIAN_TOP + 0.1, z);
  k.box(0.3, 0.06, 0.3, STEEL_D, 0, 11.02, z);
  for (const side of SIDES) {
    k.seg(0.1 * side, 10.75, z, 2.4 * side, 10.95, z, 0.09, STEEL);
    k.rbox(0.75, 0.14, 0.32, 0.05, 0x7c8287, 2.45 * side, 10.94, z);
    // The pale panel reaches 1.5 cm below the lamp's head, whose underside is at 10.87 m; flush
    // with it, it would not show properly.
    k.box(0.56, 0.02, 0.24, 0xe9ecdf, 2.45 * side, 10.865, z);
  }
}

// ---- beside it

export function buildRoadside(site: Site): void {
  const { W, things: k } = site;
  const wire = new MeshStandardMaterial({
    ...{ map: meshTex(), color: 0xb9bec2, alphaTest: 0.5, side: DoubleSide, roughness: 0.5, metalness: 0.4 },
  });
  for (const side of SIDES) {
    // The rail leaves more room than the fence because its bent ends reach 0.44 m into each gate:
    // of 4.4 m, about 3.5 m stay open.
    for (const run of runs(4.4)) guardRail(site, side, run);
    for (const run of runs(3)) fence(site, side, run, wire);
    k.beam([PATH[0] * side, PATH[1] * side], THIN, LENGTH, GRAVEL);
    eachGate((z) => {
      k.beam([(RAIL_X + 0.11) * side, PATH[0] * side], THIN, about(z, 2.6), GRAVEL);
      // These posts stand where the fence runs end, 1.5 m from the middle of the gate, so they go
      // with the 3 m given to runs above.
      for (const end of [-1.5, 1.5]) k.cyl(0.06, 2.65, STEEL_D, FENCE_X * side, 1.325, z + end);
      k.box(0.07, 0.07, 3, STEEL_D, FENCE_X * side, 2.6, z);
    });
    soundWall(site, side);
    for (const end of SIDES) {
      // Nobody walks into the fog along the paths
      block(W, [FENCE_X * side, WALL_X * side], [0, 4], about(151 * end, 1), 0, HIDDEN);
    }
  }
  // Closes the road from wall to wall shortly before its end at 190 m, well behind the place where
  // cars are taken back.
  for (const end of SIDES) block(W, [-30, 30], [0, 6], about(188.5 * end, 1), 0, HIDDEN);
}

/** How far each height of its front stands out towards the road, m. */
const WAVES = [
  [0.03, 0.425],
  [0.08, 0.45],
  [0.08, 0.51],
  [0.03, 0.545],
  [0.03, 0.615],
  [0.08, 0.65],
  [0.08, 0.71],
  [0.03, 0.735],
] as const;
const SHEET = 0.012; // m thick

function guardRail({ W, things: k }: Site, side: Side, run: Span): void {
  block(W, about(RAIL_X * side, 0.22), [0, 0.76], run, STEEL, HIDDEN);
  // Turns a distance from the rail towards the road into x, for either side; negative values lie
  // behind the sheet. In the east, 0.08 gives 15.34.
  const at = (out: number) => (RAIL_X - 0.03 - out) * side;
  // Up along the front and down along the back, one sheet's thickness behind it; without the
  // reversal the outline would cross itself.
  const beam = [
    ...WAVES.map(([out, y]) => [at(out), y] as const),
    ...WAVES.map(([out, y]) => [at(out - SHEET), y] as const).reverse(),
  ];
  for (const z of cut(run, PIECE)) k.prism(beam, z[1] - z[0], STEEL, 0, 0, middleOf(z));
  for (const z of every(2, run[0] + 0.3, run[1])) {
    k.beam([at(0.02), at(-0.05)], [0.42, 0.74], about(z, 0.1), STEEL_D);
    k.beam([at(-0.05), at(-0.13)], [0, 0.76], about(z, 0.12), STEEL_D);
  }
  for (const [z, way] of [
    [run[0], -1],
    [run[1], 1],
  ]) {
    // The outer ends of the road have no gate, hence no bent piece. The exact comparison works
    // because runs passes END on unchanged.
    if (Math.abs(z) === END) continue;
    // The bent piece is 0.5 m long and turned by 0.5 rad, so its middle lies 0.12 m further from
    // the road and 0.22 m past the end of the run.
    const x = at(0.05) + side * 0.25 * Math.sin(0.5);
    k.box(0.03, 0.3, 0.5, STEEL, x, 0.58, z + way * 0.25 * Math.cos(0.5), 0, 0.5 * side * way);
  }
}

const SEEN = 48; // m: the longest panel

function fence({ W, things: k }: Site, side: Side, run: Span, wire: MeshStandardMaterial): void {
  const x = FENCE_X * side;
  const reach = HW_WALK + 5; // beyond it nobody comes on foot
  // Only the collision box is cut short, at 155 m; posts, bars and wire go on to the end of the
  // run.
  const stops: Span = [Math.max(run[0], -reach), Math.min(run[1], reach)];
  block(W, about(x, 0.06), [0, 2.4], stops, STEEL, HIDDEN);
  // Rounding keeps the posts about 3 m apart and puts one on each end: 33 m between the inner
  // gates gives 11 gaps and 12 posts. At least one gap avoids a division by zero.
  const gaps = Math.max(1, Math.round((run[1] - run[0]) / 3));
  for (let i = 0; i <= gaps; i++) {
    k.cyl(0.035, 2.45, STEEL, x, 1.225, run[0] + ((run[1] - run[0]) * i) / gaps, 0, 0, 0, 6);
  }
  for (const y of [0.08, 2.4]) k.beam(about(x, 0.04), about(y, 0.04), run, STEEL);
  for (const part of cut(run, SEEN)) W.deco.add(fixed(panel(x, part, wire)));
}

const HIGH = 2.3; // m
const DIAMOND = 0.3; // m

function panel(x: number, z: Span, wire: MeshStandardMaterial): Mesh {
  const long = z[1] - z[0];
  const shape = new PlaneGeometry(long, HIGH);
  const { uv } = shape.attributes;
  // Counts the texture in diamonds instead of panels, so the wire keeps its size at any length: 33
  // m takes 110 of them.
  for (let i = 0; i < uv.count; i++)
    uv.setXY(i, (uv.getX(i) * long) / DIAMOND, (uv.getY(i) * HIGH) / DIAMOND);
  // Turns the plane's width from x to z and moves the corners themselves, so the mesh can stay at
  // the origin. The wire then reaches from 0.08 to 2.38 m, between the two bars.
  shape.rotateY(Math.PI / 2).translate(x, 1.23, middleOf(z));
  const mesh = new Mesh(shape, wire);
  mesh.receiveShadow = true;
  return mesh;
}

/** One diamond of wire. */
function meshTex(): Texture | null {
  const texture = drawnTexture(64, 64, (pen) => {
    pen.strokeStyle = '#c9cdd0';
    pen.lineWidth = 3;
    pen.beginPath();
    // The corners touch the middle of each edge, so that repeated tiles join into a net.
    pen.moveTo(0, 32);
    for (const [x, y] of [
      [32, 0],
      [64, 32],
      [32, 64],
    ]) {
      pen.lineTo(x, y);
    }
    pen.closePath();
    pen.stroke();
  });
  // The panels' coordinates run far beyond 1; without repeating, the last pixels would be drawn
  // out along the fence.
  if (texture) texture.wrapS = texture.wrapT = RepeatWrapping;
  return texture;
}

function soundWall({ W, things: k }: Site, side: Side): void {
  block(W, [WALL_X * side, (WALL_X + 0.3) * side], [0, 4.5], LENGTH, 0xa9aca4);
  const face = (out: number) => (WALL_X - out) * side;
  // The posts stand 0.1 m out from the wall and 0.2 m above it, which breaks up the long surface.
  for (const z of every(4, -END + 2, END)) k.beam([face(0), face(0.1)], [0, 4.7], about(z, 0.22), CONC_D);
  k.beam([face(0), face(0.012)], [0, 0.3], LENGTH, 0x7d7f78);
}
