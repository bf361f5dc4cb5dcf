// building.ts: makes doors, panes and windows from what the map lists.

import { Box3, Matrix4, Vector3 } from 'three';
import { t } from '../core/text';
import type { DoorSpec } from '../world/course';
import type { World } from '../world/world';
import { FRAME_HELD, leafZone } from './anchors';
import { insideOf } from './car-glass';
import type { Doors } from './doors';
import { glassGeometry } from './glass';
import { edgeMat, hotUniform } from './hot-spots';
import { hashSeed, type KindSpec, liveCells, SPEC } from './kinds';
import { paintOnFaces } from './leaf-marks';
import { startClean } from './leaves/clean';
import { buildLeaf } from './leaves/leaf';
import type { GlassRect, LeafShape } from './leaves/shape';
import { place, takePaint } from './pieces';
import { type Carrier, DoorRecord, type GlassSpec, type Home } from './records';
import { BODY, GLASS } from './sheet/materials';
import { Sheet } from './sheet/sheet';

const RANGE = 1.9; // m from which the handle is reached
const AJAR = 0.15; // rad: closer to shut, F opens
const GLASS_T = 0.006; // m, in leaves
const RIM = 0.05; // m of a leaf that stay around its glass
const SWINGS_OUT = 1.5; // m that a vehicle's open door may carry its pane away

// How far a leaf opens, in steps of 2 degrees at most to 98
const STEP = Math.PI / 90;
const WIDEST = (98 * Math.PI) / 180;
const TOUCH = 0.006; // m
const ALONG = [0.22, 0.5, 0.75, 0.94]; // of its width: the rest would touch the frame

/**
 * Scratch vectors shared by the functions below. What they hold lasts only until the next use, so
 * a value worth keeping has to be copied.
 */
const at = new Vector3();
const normal = new Vector3();

export function addDoor(D: Doors, spec: DoorSpec): DoorRecord {
  // Where wood's figures stand in, the record still carries the kind that was asked for.
  const sp = SPEC[spec.kind] ?? SPEC.wood; // custom maps may ask for anything
  return spec.kind === 'pane' ? addPane(D, spec, sp) : addLeaf(D, spec, sp);
}

/**
 * The order counts: the glass rectangle decides both the material of the cells and the shape of
 * the leaf, limit needs the record's hinge, and addHandle reads the handle of the main piece.
 */
function addLeaf(D: Doors, spec: DoorSpec, sp: KindSpec): DoorRecord {
  const { kind, x, y = 0, z, w, h } = spec;
  const glass = glassRect(spec, sp);
  const sheet: Sheet = new Sheet({
    w,
    h,
    t: sp.t,
    cell: sp.cell,
    body: sp.body,
    glassT: GLASS_T,
    matAt: (u, v) => (glass && within(glass, u, v) ? GLASS : BODY),
    // Turns cell indices into the middle of the cell in metres. It reads `sheet`, which has no
    // value until the constructor returns, so Sheet must not call it while constructing. Glass
    // gets no anchor: a window in a leaf stays up only through its bonds to the body around it.
    anchor: (i, j, mat) => (mat === GLASS ? 0 : leafZone(spec, (i + 0.5) * sheet.cw, (j + 0.5) * sheet.ch)),
    seed: hashSeed(spec),
  });
  const shape = buildLeaf(spec, sp.t, glass);
  const door = new DoorRecord(
    kind,
    sp,
    spec,
    new Vector3(x, y, z),
    new Matrix4(),
    sheet,
    shape,
    heatOf(spec),
  );
  if (shape.glass.length > 0) door.glassGeo = glassGeometry(shape.glass, sheet.glassT);
  D.doors.push(door);
  limit(door, D.game.world);
  const main = D._ent(door, liveCells(sheet), { hinged: true });
  door.main = main;
  if (main.mesh && shape.geo) {
    // The leaf runs from its hinge line at x = 0 to its width, with half its thickness on either
    // side of z = 0.
    const box = new Box3(new Vector3(0, 0, -sp.t / 2), new Vector3(w, h, sp.t / 2));
    paintOnFaces(shape.geo, w, h);
    door.body = main.body = D.game.blood?.surf.addBody(main.mesh, box) ?? null;
    takePaint(main);
    startClean(main);
  }
  place(D, main);
  addHandle(D, door);
  return door;
}

function addPane(D: Doors, spec: DoorSpec, sp: KindSpec): DoorRecord {
  const { x, y = 0, z, yaw = 0, hold = 'lrbt' } = spec;
  const M0 = new Matrix4().makeRotationY(yaw).setPosition(x, y, z);
  // Only the outermost row or column on a held side is anchored. The record gets no hinge, so once
  // the pane breaks, a part without one of these cells falls.
  const sheet: Sheet = glassSheet(spec, sp, (i, j) => {
    const held =
      (i === 0 && hold.includes('l')) ||
      (i === sheet.nu - 1 && hold.includes('r')) ||
      (j === 0 && hold.includes('b')) ||
      (j === sheet.nv - 1 && hold.includes('t'));
    return held ? FRAME_HELD : 0;
  });
  return finishPane(D, new DoorRecord('pane', sp, spec, null, M0, sheet, paneShape(spec), null));
}

export function glaze(D: Doors, car: Carrier, specs: readonly GlassSpec[]): DoorRecord[] {
  const panes = specs.map((spec) => addCarPane(D, car, spec));
  // From the car's origin to the pane's corner, plus the diagonal, which covers the pane however
  // it is turned. A window of 1.2 by 0.6 m placed 1 m up gives 1 + 1.34, and with SWINGS_OUT r is
  // 3.84 m.
  const far = panes.map(
    ({ local, home: { w, h } }) => at.setFromMatrixPosition(local).length() + Math.hypot(w, h),
  );
  D.glazed.push({ car, panes, r: Math.max(...far) + SWINGS_OUT });
  return panes;
}

/** It covers its opening in the body by a little. */
function addCarPane(D: Doors, car: Carrier, { local, w, h, cell, poly }: GlassSpec): DoorRecord {
  const sp = SPEC.carglass;
  // x and z stay 0 because the place comes from `local` and the matrix of the car.
  const home: Home = { kind: 'carglass', x: 0, z: 0, w, h, cell };
  // Cells of 0.05 m grow the outline by 0.2 * 0.05 + 0.002 = 0.012 m.
  const grown = 0.2 * (cell ?? sp.cell) + 0.002;
  const sheet: Sheet = glassSheet(
    home,
    sp,
    (i, j) => (sheet.held[j * sheet.nu + i] ? FRAME_HELD : 0),
    insideOf(poly, grown),
  );
  const M0 = new Matrix4().multiplyMatrices(car.mat, local);
  const door = new DoorRecord('carglass', sp, home, null, M0, sheet, paneShape(home), null);
  // These are set before finishPane, which already makes and places the main piece. `local`
  // remains the caller's own matrix, while local0 is a copy that later changes to it do not reach.
  door.attach = car;
  door.local = local;
  door.local0 = local.clone();
  return finishPane(D, door);
}

function glassSheet(
  home: Home,
  sp: KindSpec,
  anchor: (i: number, j: number) => number,
  shape?: (u: number, v: number) => boolean,
): Sheet {
  const { w, h, cell = sp.cell } = home;
  return new Sheet({
    ...{ w, h, cell, anchor, shape },
    t: sp.t,
    body: sp.body,
    glassT: sp.t,
    matAt: () => GLASS,
    seed: hashSeed(home),
  });
}

/**
 * One rectangle over the full width and height, even for a car window with slanted sides: its
 * outline goes to the Sheet alone.
 */
const paneShape = ({ w, h }: Home): LeafShape => ({ glass: [[0, 0, w, h]] });

function finishPane(D: Doors, door: DoorRecord): DoorRecord {
  door.glassGeo = glassGeometry(door.shape.glass, door.sheet.glassT);
  D.doors.push(door);
  door.main = D._ent(door, liveCells(door.sheet), { fixed: true });
  place(D, door.main);
  return door;
}

// ---- leaves

/** On the edges of cells. */
function glassRect({ kind, w, h, glass }: DoorSpec, { cell }: KindSpec): GlassRect | null {
  // The true cell size, stretched so that a whole number fits. A leaf 0.93 m wide with cells of
  // 0.05 m gets 19 of 0.0489 m, and a left edge wanted at 0.251 m snaps to 5 cells, 0.245 m.
  const cw = w / Math.round(w / cell);
  const ch = h / Math.round(h / cell);
  const snap = (x0: number, y0: number, x1: number, y1: number): GlassRect => [
    Math.round(x0 / cw) * cw,
    Math.round(y0 / ch) * ch,
    Math.round(x1 / cw) * cw,
    Math.round(y1 / ch) * ch,
  ];
  // Other kinds get no window, even if their spec lists one.
  if (kind !== 'class' && kind !== 'glass') return null;
  if (glass) {
    const [x0, y0, x1, y1] = glass;
    // The rim is kept before snapping, so rounding may still shift an edge by up to half a cell.
    return snap(Math.max(RIM, x0), Math.max(RIM, y0), Math.min(w - RIM, x1), Math.min(h - RIM, y1));
  }
  return kind === 'class' ? snap(0.27 * w, 1.12, 0.73 * w, 1.8) : snap(0.075, 0.17, w - 0.075, h - 0.075);
}

const within = ([x0, y0, x1, y1]: GlassRect, u: number, v: number): boolean =>
  u > x0 && u < x1 && v > y0 && v < y1;

/** Glass doors have frames that neither burn nor glow. */
function heatOf({ kind }: DoorSpec): ConstructorParameters<typeof DoorRecord>[7] {
  if (kind === 'glass') return null;
  const hotU = hotUniform();
  return { hot: [], hotU, edgeMat: edgeMat(hotU) };
}

/** Opens it to both sides until it would touch the world. */
function limit(door: DoorRecord, world: World): void {
  const [negative, positive] = door.home.open ?? [98, 98];
  // The sign in the spec does not matter. The tiny surplus absorbs the rounding error of adding
  // STEP up to 49 times, which could otherwise cost the last step.
  const cap = (degrees: number) => Math.min(WIDEST, (Math.abs(degrees) * Math.PI) / 180) + 1e-9;
  const free = (angle: number) => !touches(door, world, door.a0 + angle);
  // Stops at the first step that touches, even if the leaf would be free again beyond it. A limit
  // of 91 degrees ends at 90, as only whole steps count.
  while (door.hi + STEP <= cap(positive) && free(door.hi + STEP)) door.hi += STEP;
  while (door.lo - STEP >= -cap(negative) && free(door.lo - STEP)) door.lo -= STEP;
}

/**
 * Probes 24 points, four along the width at three heights on both faces, at this one angle and not
 * on the way to it. The lowest and highest keep 0.08 m off the ends of the leaf.
 */
function touches({ hinge, home: { w, h }, sp }: DoorRecord, world: World, a: number): boolean {
  if (!hinge) return false;
  const cos = Math.cos(a);
  const sin = Math.sin(a);
  for (const share of ALONG) {
    for (const height of [0.08, 1, h - 0.08]) {
      for (const z of [-sp.t / 2, sp.t / 2]) {
        // A turn about the vertical axis through the hinge: at 90 degrees the middle of a leaf 0.9
        // m wide lies 0.45 m towards -z.
        at.set(cos * share * w + sin * z, height, -sin * share * w + cos * z).add(hinge);
        if (world.sphere(at.x, at.y, at.z, TOUCH, normal) > 0) return true;
      }
    }
  }
  return false;
}

function addHandle(D: Doors, door: DoorRecord): void {
  // Looked up anew at each call, since breaking can change which piece has the handle or leave
  // none. A piece kept from here could be one that is gone.
  const piece = () => D._handleEnt(door);
  door.point =
    D.game.interact?.add({
      pos: new Vector3().copy(door.main?.handle ?? at),
      range: RANGE,
      enabled: () => piece() !== null,
      label() {
        const e = piece();
        if (D._lockedShut(e)) return t('int.door.locked');
        // th counts in both directions, so a leaf open more than 0.15 rad, about 8.6 degrees, to
        // either side offers to close.
        return t(e && Math.abs(e.th) > AJAR ? 'int.door.close' : 'int.door.open');
      },
      fn: () => D.toggle(piece()),
      hold: (camera) => D.kick(door, camera),
    }) ?? null;
}
