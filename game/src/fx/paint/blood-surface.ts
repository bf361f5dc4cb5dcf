// blood-surface.ts: the layer of paint over the world and everything that moves in it: blood, soot, holes, powder. The
// materials of what is painted read it themselves. A decal would hang out over corners, and dry all at once.
//
// Every face is cut into tiles of half a metre (faces.ts). With its first mark a tile gets a slot in one of two pictures
// (slots.ts, atlas.ts), and the page table (page-table.ts) says which. Marks are queued as brushes (painting.ts) and
// drawn once a frame (passes.ts).

import { type Box3, type DataTexture, type Material, type Mesh, Vector3, type WebGLRenderer } from 'three';
import { FRACTION, setXYZ } from '../../core/maths';
import { BLOOD_U } from '../../core/shown-blood';
import type { Point } from '../../world/course';
import type { World } from '../../world/world';
import { createSurroundings, type Surroundings } from '../surroundings';
import { NSLOT, NSLOT_C } from './atlas';
import { addBody, type BloodBody, clearBody, shareBody } from './bodies';
import { buildFaces, faceAt, faceSide, type Shelf, type SurfaceFace } from './faces';
import { type FadeEntry, fadeStep } from './fading';
import { hookWorld, patchBody } from './hooks';
import { MOST_MARKS, markAll, markTile, openPageTable } from './page-table';
import { asked, paint, wipe } from './painting';
import {
  type Compile,
  coarseAtlas,
  flush,
  forgetQueue,
  mainAtlas,
  type Passes,
  queueCopy,
  warmPasses,
} from './passes';
import { alloc, allocC, demote, freeAll, giveUp, openSlots, promote, release } from './slots';

const OFF = 0.04; // m that a point may lie off its face

const point = new Vector3();
const normal = new Vector3();

export class BloodSurface {
  time = FRACTION; // s of the blood clock: set before anything is painted in a frame
  dry = 1; // how fast blood dries; 0: never
  missed = 0; // tiles that found no slot

  readonly faces: SurfaceFace[] = []; // floor, then six of each box, then six of each body
  readonly bodies: BloodBody[] = [];
  _poses = 1; // frame of which the bodies' poses are
  readonly _bodyShelf: Shelf = { x: 0, y: 0, height: 0 }; // below the world's rows; only ever advances

  // Page table, one entry a tile. These arrays wait for the first mark where nothing is drawn
  PT_W = 0; // tiles
  ptH = 0;
  pt = new Float32Array(0); // slot, -1: none
  ptF = new Float32Array(0); // s of the blood clock since which it fades, 0: it does not
  ptData = new Float32Array(0); // both, as the graphics card has them
  ptTex: DataTexture | null = null;
  readonly _ptMarks = new Int32Array(MOST_MARKS); // tiles that have changed ...
  _ptMarked = 0; // ... and how many; more than fit: all
  _ptFull = false; // all of it is on its way

  // Slots, those of the main atlas first
  slotOwner = new Int32Array(0); // its tile, -1: none
  slotT = new Float32Array(0); // s of the blood clock when it was painted last
  slotW = new Float32Array(0); // how much was painted
  slotQ = new Uint32Array(0); // flush for which work was queued last
  slotE = new Float32Array(0); // share that the mop has left
  slotX = new Float32Array(0); // m, where it was painted last; NaN: on a thing that moves
  slotZ = new Float32Array(0);
  free: number[] = [];
  freeC: number[] = [];
  used = 0;
  usedC = 0;
  readonly clears: number[] = []; // to be emptied before they are painted
  readonly clearsC: number[] = [];
  readonly relC: number[] = []; // free after the next flush: their tile has moved to the main atlas
  readonly relE: number[] = []; // the same: their tile was given up
  readonly fading: FadeEntry[] = [];
  _evT = FRACTION; // s until old paint may give way again

  // The atlases. Their memory is taken when they are first drawn into
  readonly rt = mainAtlas();
  readonly rtC = coarseAtlas();
  passes: Passes | null = null;
  _flushN = 1;
  _needClearAll = false;
  isNear = false; // some of what waits to be drawn lies around the player's feet, or on a thing that moves
  _held = 0; // s that paint may still wait until it can be drawn without holding play up
  _mipDirty = false;
  _mipT = FRACTION; // s until the main atlas's smaller copies may be rebuilt

  /** Shared by all materials that show the paint. */
  readonly uniforms = {
    uBlood: { value: this.rt.texture },
    uBloodC: { value: this.rtC.texture },
    uPageT: { value: this.ptTex },
    uBTime: { value: 0 },
    uBDry: { value: 1 },
    uRain: { value: 0 },
    ...BLOOD_U,
  };
  readonly envRT: Surroundings | null = null; // the bare world's reflections

  /** Before anything but the world is in its scene. Without a renderer all but the drawing works. */
  constructor(
    readonly renderer: WebGLRenderer | null,
    readonly world: World,
  ) {
    buildFaces(this);
    if (!renderer) return;
    this._open();
    this.envRT = createSurroundings(world.scene, renderer, world.mirroredFrom);
    hookWorld(this, renderer);
  }

  _open(): void {
    openPageTable(this);
    openSlots(this);
    this.uniforms.uPageT.value = this.ptTex;
  }

  /** Slots in use. */
  get slotsUsed(): number {
    return this.used + this.usedC;
  }

  /** A mop's stroke waits to be drawn. */
  get isWiped(): boolean {
    const { passes } = this;
    return passes !== null && passes.passErase.n + passes.passEraseC.n > 0;
  }

  get tilesText(): string {
    return `${this.used}/${NSLOT} low ${this.usedC}/${NSLOT_C} miss ${this.missed}`;
  }

  /** The face of the world on which a point with this normal lies, up to `tol` m off; -1: none. */
  faceAt(x: number, y: number, z: number, nx: number, ny: number, nz: number, tol = OFF): number {
    setXYZ(point, x, y, z);
    setXYZ(normal, nx, ny, nz);
    return faceAt(this, point, normal, tol);
  }

  /** The same for a point and a normal that are at hand: hundreds of drops a second ask for theirs. */
  faceOf(p: Point, n: Point): number {
    return faceAt(this, p, n, OFF);
  }

  /**
   * Paints one mark around a point with the normal n; false where there is nothing to paint on. `type` is a BR code;
   * sx and sy are half its size along d and across, m; without a direction it lies anyhow.
   *
   * On a moving body point, normal and direction are in its coordinates, and `face` comes from `bodyFace`. -1 paints
   * nothing, below that the face is looked for.
   *
   *          amt                  p0                         p1, p2, p3
   * DROP     mm at its middle     spikes                     tail: length in sx, half width in sy; > 0.5: throws a drop
   * MIST     density
   * SMEAR    mm at its start      m from where it began      load at its end (share), pressure or TREAD, m over neighbours
   * STAMP    mm                                              STAMP code, > 0.5: the other hand
   * POOL     mm
   * RUN      mm                   m that it has run
   * SOOT     blackness            rays
   * HOLE     blackness
   * POWDER   whiteness
   */
  paint(
    x: number,
    y: number,
    z: number,
    nx: number,
    ny: number,
    nz: number,
    type: number,
    sx: number,
    sy: number,
    dx: number,
    dy: number,
    dz: number,
    amt: number,
    seed: number,
    p0 = 0,
    p1 = 0,
    p2 = 0,
    p3 = 0,
    face = -2,
  ): boolean {
    const on = face >= -1 ? face : this.faceAt(x, y, z, nx, ny, nz);
    asked.x = x;
    asked.y = y;
    asked.z = z;
    asked.sx = sx;
    asked.sy = sy;
    asked.dx = dx;
    asked.dy = dy;
    asked.dz = dz;
    asked.amt = amt;
    asked.seed = seed;
    asked.p0 = p0;
    asked.p1 = p1;
    asked.p2 = p2;
    asked.p3 = p3;
    return paint(this, type, on);
  }

  /**
   * A mop of radius R strokes along d, leaving exp(-k) of the paint; false where there was none. The seed stays the
   * same for as long as it is pressed.
   */
  wipe(
    x: number,
    y: number,
    z: number,
    nx: number,
    ny: number,
    nz: number,
    R: number,
    k: number,
    dx: number,
    dy: number,
    dz: number,
    seed: number,
  ): boolean {
    return wipe(this, x, y, z, R, k, dx, dy, dz, seed, this.faceAt(x, y, z, nx, ny, nz, 0.08));
  }

  /** Draws what was painted since the last call, before the world is drawn; dtReal in s. */
  flush(dtReal: number): void {
    flush(this, dtReal);
  }

  /** Forgets all paint. */
  clear(): void {
    this.pt.fill(-1);
    this.ptF.fill(0);
    markAll(this);
    this.fading.length = 0;
    freeAll(this);
    forgetQueue(this);
    this._needClearAll = this.passes !== null;
  }

  /** Makes the atlases, and gets the programs ready that paint into them. */
  warmPasses(compile: Compile): Promise<void> {
    return warmPasses(this, compile);
  }

  // ---- moving bodies

  /**
   * Lets a moving thing take paint; null when there is no room for it. `box` encloses it in its own coordinates. Its
   * material must be its own.
   */
  addBody(mesh: Mesh, box: Box3 | null = null): BloodBody | null {
    return addBody(this, mesh, box);
  }

  /** Shows the body's paint on one more material. */
  _patchBody(material: Material, body: BloodBody): void {
    patchBody(this, material, body);
  }

  clearBody(body: BloodBody | null | undefined): void {
    if (body) clearBody(this, body);
  }

  /** The bodies have moved: once a frame, before anything is painted. */
  syncBodies(): void {
    this._poses++;
  }

  /** Another mesh shows and takes the same paint: a piece of a broken door. */
  shareBody(body: BloodBody, mesh: Mesh): BloodBody {
    return shareBody(this, body, mesh);
  }

  dropBody(shared: BloodBody): void {
    const i = this.bodies.indexOf(shared);
    if (i >= 0) this.bodies.splice(i, 1);
  }

  /** The face of a body for a normal in its coordinates. */
  bodyFace(body: BloodBody, nx: number, ny: number, nz: number): number {
    return body.face0 + faceSide(nx, ny, nz);
  }

  // ---- tiles and their slots

  _alloc(pi: number, low: boolean): number {
    return alloc(this, pi, low);
  }

  _allocC(): number {
    return allocC(this);
  }

  _demote(s: number): boolean {
    return demote(this, s);
  }

  _promote(c: number): number {
    return promote(this, c);
  }

  _release(s: number): void {
    release(this, s);
  }

  _giveUp(s: number): void {
    giveUp(this, s);
  }

  _queueCopy(from: number, to: number): void {
    queueCopy(this, from, to);
  }

  _fadeStep(): void {
    fadeStep(this);
  }

  _ptMark(pi: number): void {
    markTile(this, pi);
  }
}
