// passes.ts: draws what was painted since the last frame into the atlases: one draw for all brushes that blend alike,
// one for all tiles that move from one atlas to the other.

import {
  AddEquation,
  type BlendingEquation,
  BufferAttribute,
  type Camera,
  Color,
  CustomBlending,
  DynamicDrawUsage,
  HalfFloatType,
  InstancedBufferGeometry,
  InstancedInterleavedBuffer,
  InterleavedBufferAttribute,
  LinearFilter,
  LinearMipmapLinearFilter,
  MaxEquation,
  Mesh,
  NoBlending,
  OneFactor,
  OrthographicCamera,
  Scene,
  ShaderMaterial,
  type ShaderMaterialParameters,
  SrcColorFactor,
  type Texture,
  Vector4,
  type WebGLRenderer,
  WebGLRenderTarget,
  ZeroFactor,
} from 'three';
import { S } from '../../core/settings';
import type { Game } from '../../game';
import { compileSafe } from '../compile-safe';
import { ATLAS, ATLAS_C, INNER, INNER_C, NSLOT, slotRect } from './atlas';
import type { BloodSurface } from './blood-surface';
import { fadeInTime } from './fading';
import { syncPageTable } from './page-table';
import { COPY_FS, COPY_VS, PAINT_FS, PAINT_VS } from './shaders/brush';
import { releaseDrawn } from './slots';
import { makeStamps } from './stamps';

const MAXI = 6000; // brushes in one draw
const CMAX = 1024; // tiles in one draw
const MIP_EVERY = 0.25; // s between two rebuilds of the main atlas's smaller copies

/** The texels are data: no colour space. */
export const mainAtlas = () =>
  atlas(ATLAS, { generateMipmaps: true, minFilter: LinearMipmapLinearFilter, mipmapsAutoUpdate: false });
export const coarseAtlas = () => atlas(ATLAS_C, { generateMipmaps: false, minFilter: LinearFilter });

function atlas(side: number, filter: Partial<Texture>): WebGLRenderTarget {
  const target = new WebGLRenderTarget(side, side, { type: HalfFloatType, depthBuffer: false });
  Object.assign(target.texture, filter);
  return target;
}

// ---- the passes

/** One draw of many squares, each with values of its own. */
export class InstancedPass {
  n = 0; // queued
  readonly data: Float32Array;
  readonly squares: Mesh;
  private readonly geometry = new InstancedBufferGeometry();
  private readonly buffer: InstancedInterleavedBuffer;

  /** `groups` names the instance's attributes, of four values each. Passes may share a scene, and one draw. */
  constructor(
    readonly material: ShaderMaterial,
    groups: readonly string[],
    private readonly most: number,
    readonly scene = new Scene(),
  ) {
    this.data = new Float32Array(4 * groups.length * most);
    this.buffer = new InstancedInterleavedBuffer(this.data, 4 * groups.length).setUsage(DynamicDrawUsage);
    const corners = new Float32Array([-1, -1, 0, 1, -1, 0, 1, 1, 0, -1, 1, 0]);
    this.geometry.setAttribute('position', new BufferAttribute(corners, 3));
    this.geometry.setIndex([0, 1, 2, 0, 2, 3]);
    groups.forEach((name, i) => {
      this.geometry.setAttribute(name, new InterleavedBufferAttribute(this.buffer, 4, 4 * i));
    });
    this.squares = new Mesh(this.geometry, material);
    this.squares.frustumCulled = false;
    this.squares.renderOrder = scene.children.length;
    scene.matrixWorldAutoUpdate = false; // nothing in it ever moves
    scene.add(this.squares);
  }

  get full(): boolean {
    return this.n === this.most;
  }

  /** Makes room for one more; returns where in `data` its values belong. */
  next(): number {
    return this.n++ * this.buffer.stride;
  }

  /** Readies what is queued for the next draw of the scene. */
  load(): void {
    this.squares.visible = this.n > 0;
    if (this.n === 0) return;
    this.buffer.clearUpdateRanges();
    this.buffer.addUpdateRange(0, this.n * this.buffer.stride);
    this.buffer.needsUpdate = true;
    this.geometry.instanceCount = this.n;
  }

  /** For a pass that has its scene to itself. */
  draw(renderer: WebGLRenderer, camera: Camera): void {
    if (this.n === 0) return;
    this.load();
    renderer.render(this.scene, camera);
  }

  /** Without those that share its scene. */
  drawAlone(renderer: WebGLRenderer, camera: Camera): void {
    if (this.n === 0) return;
    this.load();
    renderer.render(this.squares, camera);
  }

  /** A square without a size: everything is then ready for the first real one. */
  drawNothing(renderer: WebGLRenderer, camera: Camera): void {
    const { n, data } = this;
    const first = data.slice(0, this.buffer.stride);
    data.fill(0, 0, first.length);
    this.n = 1;
    this.drawAlone(renderer, camera);
    data.set(first);
    this.n = n;
  }
}

export type Passes = ReturnType<typeof createPasses>;

/** Made with the first brush, or before: drawing the prints takes 60 ms, and the very first time much longer. */
export function passesOf(surf: BloodSurface): Passes {
  surf.passes ??= createPasses(surf);
  return surf.passes;
}

function createPasses({ renderer, rt, rtC }: BloodSurface) {
  const uStamp = { value: renderer ? makeStamps() : null };
  // All that goes into one atlas is drawn at once: the renderer's own part of a draw costs as much as 100 drops in the air
  const main = new Scene();
  const coarse = new Scene();
  const brushes = (scene: Scene, blending: Blending) => {
    const uniforms = { uStamp, uAtl: { value: scene === main ? ATLAS : ATLAS_C } };
    const material = flat({ vertexShader: PAINT_VS, fragmentShader: PAINT_FS, uniforms, ...blending });
    return new InstancedPass(material, ['iRect', 'iC', 'iS', 'iP', 'iQ'], MAXI, scene);
  };
  const copies = (scene: Scene, from: Texture, side: number, taps: number) => {
    const uniforms = { uSrc: { value: from }, uAtl: { value: side }, uTaps: { value: taps } };
    const material = flat({ vertexShader: COPY_VS, fragmentShader: COPY_FS, uniforms, blending: NoBlending });
    return new InstancedPass(material, ['iDst', 'iDI', 'iSrc'], CMAX, scene);
  };
  // In this order, so that a drop of the same flush is wiped too
  const passes = {
    cpUp: copies(main, rtC.texture, ATLAS, 1),
    passAdd: brushes(main, ADD),
    passMax: brushes(main, MAX),
    passErase: brushes(main, ERASE),
    cpDown: copies(coarse, rt.texture, ATLAS_C, 2),
    passAddC: brushes(coarse, ADD),
    passMaxC: brushes(coarse, MAX),
    passEraseC: brushes(coarse, ERASE),
  };
  return { ...passes, all: Object.values(passes), main, coarse };
}

type Blending = Partial<ShaderMaterialParameters>;

// The latest time of wetting wins
const sum = (blendEquation: BlendingEquation): Blending => ({
  blending: CustomBlending,
  blendEquation,
  blendSrc: OneFactor,
  blendDst: OneFactor,
  blendEquationAlpha: MaxEquation,
});
const ADD = sum(AddEquation);
const MAX = sum(MaxEquation);
/** What is there, times the brush; the time stays. */
const ERASE: Blending = {
  blending: CustomBlending,
  blendEquation: AddEquation,
  blendSrc: ZeroFactor,
  blendDst: SrcColorFactor,
  blendSrcAlpha: ZeroFactor,
  blendDstAlpha: OneFactor,
};

const flat = (parameters: ShaderMaterialParameters) =>
  new ShaderMaterial({ ...parameters, depthTest: false, depthWrite: false });

// ---- tiles that change the atlas

const source = [0, 0, 0, 0];
const target = [0, 0, 0, 0];

export function queueCopy(surf: BloodSurface, from: number, to: number): void {
  const { cpUp, cpDown } = passesOf(surf);
  const up = to < NSLOT;
  const pass = up ? cpUp : cpDown;
  if (pass.full) surf.flush(0);
  slotRect(from, source);
  slotRect(to, target);
  const x = target[0];
  const y = target[1];
  const side = target[2];
  const pad = target[3];
  const atlasSide = up ? ATLAS_C : ATLAS;
  const { data } = pass;
  const o = pass.next();
  data[o] = x;
  data[o + 1] = y;
  data[o + 2] = x + side;
  data[o + 3] = y + side;
  data[o + 4] = x + pad;
  data[o + 5] = y + pad;
  data[o + 6] = up ? INNER : INNER_C;
  data[o + 7] = 0;
  data[o + 8] = (source[0] + source[3]) / atlasSide;
  data[o + 9] = (source[1] + source[3]) / atlasSide;
  data[o + 10] = (up ? INNER_C : INNER) / atlasSide;
  data[o + 11] = 1 / atlasSide;
  surf.slotQ[from] = surf.slotQ[to] = surf._flushN;
}

// ---- the flush

export function flush(surf: BloodSurface, dtReal: number): void {
  const { uniforms, passes } = surf;
  uniforms.uBTime.value = surf.time;
  uniforms.uBDry.value = surf.dry;
  uniforms.uRain.value = S.debug.rainBlood ? 1 : 0;
  surf._mipT = Math.max(0, surf._mipT - dtReal);
  fadeInTime(surf, dtReal);
  syncPageTable(surf);
  if (!passes) return;
  const queued = passes.all.some(isQueued);
  if (!queued && !surf._needClearAll && !mipsDue(surf)) return;
  if (surf._held > 0 && !passes.all.some(({ full }) => full)) {
    surf._held -= dtReal;
    return;
  }
  if (surf.renderer) draw(surf, surf.renderer, passes);
  surf.isNear = false;
  forgetQueue(surf);
  if (queued) surf._flushN++;
  releaseDrawn(surf);
}

const isQueued = ({ n }: InstancedPass) => n > 0;

const mipsDue = ({ _mipDirty, _mipT }: BloodSurface) => _mipDirty && _mipT === 0;

export function forgetQueue({ passes, clears, clearsC }: BloodSurface): void {
  for (const pass of passes?.all ?? []) pass.n = 0;
  clears.length = 0;
  clearsC.length = 0;
}

const camera = new OrthographicCamera();
camera.matrixWorldAutoUpdate = false; // it stays where it is
const clearColor = new Color();

/** The renderer clears a target and rebuilds its smaller copies with every draw unless it is told not to. */
function draw(surf: BloodSurface, renderer: WebGLRenderer, passes: Passes): void {
  const before = renderer.getRenderTarget();
  const { autoClear } = renderer;
  const clearAlpha = renderer.getClearAlpha();
  renderer.getClearColor(clearColor);
  renderer.autoClear = false;
  renderer.setClearColor(0, 0);
  try {
    if (surf._needClearAll) clearAll(surf, renderer);
    drawCoarse(surf, renderer, passes);
    drawMain(surf, renderer, passes);
  } finally {
    renderer.setClearColor(clearColor, clearAlpha);
    renderer.autoClear = autoClear;
    renderer.setRenderTarget(before);
  }
}

function clearAll(surf: BloodSurface, renderer: WebGLRenderer): void {
  surf._needClearAll = false;
  for (const whole of [surf.rt, surf.rtC]) {
    renderer.setRenderTarget(whole);
    renderer.clear(true, false, false);
  }
  surf._mipDirty = true;
}

/** Takes in what leaves the main atlas before anything changes there. */
function drawCoarse({ rtC, clearsC }: BloodSurface, renderer: WebGLRenderer, passes: Passes): void {
  const { cpDown, passAddC, passMaxC, passEraseC, coarse } = passes;
  if (clearsC.length + cpDown.n + passAddC.n + passMaxC.n + passEraseC.n === 0) return;
  clearSlots(renderer, rtC, clearsC);
  cpDown.load();
  passAddC.load();
  passMaxC.load();
  passEraseC.load();
  renderer.render(coarse, camera);
}

/** Takes over what the coarse atlas has just got. */
function drawMain(surf: BloodSurface, renderer: WebGLRenderer, passes: Passes): void {
  const { rt, clears } = surf;
  const { cpUp, passAdd, passMax, passErase, main } = passes;
  const queued = cpUp.n + passAdd.n + passMax.n + passErase.n > 0;
  if (queued) surf._mipDirty = true;
  if (clears.length === 0 && !surf._mipDirty) return;
  clearSlots(renderer, rt, clears);
  const renews = mipsDue(surf);
  if (queued || renews) {
    cpUp.load();
    passAdd.load();
    passMax.load();
    passErase.load();
    if (renews) rebuildMips(surf, renderer, main);
    else renderer.render(main, camera);
  }
  if (!renews && clears.length + cpUp.n > 0) {
    // From afar a slot would show what it held before until they are rebuilt
    clearSlots(renderer, rt, clears, 1);
    cpUp.drawAlone(renderer, camera);
    bind(renderer, rt, 0);
  }
}

/** At the end of a draw, also where there is nothing to draw. */
function rebuildMips(surf: BloodSurface, renderer: WebGLRenderer, drawn: Scene): void {
  const { texture } = surf.rt;
  texture.mipmapsAutoUpdate = true;
  renderer.render(drawn, camera);
  texture.mipmapsAutoUpdate = false;
  surf._mipDirty = false;
  surf._mipT = MIP_EVERY;
}

const rect = new Vector4();

/** Binds the atlas, or its copy of half the size, and empties slots that begin anew. */
function clearSlots(
  renderer: WebGLRenderer,
  whole: WebGLRenderTarget,
  slots: readonly number[],
  level: 0 | 1 = 0,
): void {
  if (slots.length > 0) {
    whole.scissorTest = true;
    bind(renderer, whole, level);
    for (const s of slots) {
      slotRect(s, target);
      const side = target[2] >> level;
      renderer.state.scissor(rect.set(target[0] >> level, target[1] >> level, side, side));
      renderer.clear(true, false, false);
    }
    whole.scissorTest = false;
  }
  bind(renderer, whole, level);
}

function bind(renderer: WebGLRenderer, whole: WebGLRenderTarget, level: 0 | 1): void {
  const side = whole.width >> level;
  whole.viewport.set(0, 0, side, side);
  whole.scissor.set(0, 0, side, side);
  renderer.setRenderTarget(whole, 0, level);
}

// ---- before the first mark

/** Drivers take 130 MB, and empty them, at the first stroke. One pixel in the border of a slot does for that. */
export function* takeMemory({ blood }: Game): Generator<undefined> {
  const { renderer, rt, rtC } = blood.surf;
  if (!renderer) return;
  for (const atlas of [rtC, rt]) {
    atlas.scissorTest = true;
    atlas.scissor.set(0, 0, 1, 1);
    drawInto(renderer, atlas, () => renderer.clear(true, false, false));
    atlas.scissorTest = false;
    yield;
  }
}

export function* warmUpPaint({ blood }: Game): Generator<Promise<unknown> | undefined> {
  const { surf } = blood;
  const { renderer, rt, rtC } = surf;
  if (!renderer) return;
  try {
    const passes = passesOf(surf);
    yield surf.warmPasses(compileSafe);
    // Where the processor draws, each takes some 200 ms the first time
    for (const pass of [passes.passAdd, passes.passMax, passes.passErase, passes.cpUp]) {
      drawInto(renderer, rt, () => pass.drawNothing(renderer, camera));
      yield;
    }
    for (const pass of [passes.passAddC, passes.passMaxC, passes.passEraseC, passes.cpDown]) {
      drawInto(renderer, rtC, () => pass.drawNothing(renderer, camera));
      yield;
    }
    drawInto(renderer, rt, () => rebuildMips(surf, renderer, new Scene()));
    yield;
  } finally {
    surf._held = 0;
  }
}

function drawInto(renderer: WebGLRenderer, atlas: WebGLRenderTarget, work: () => void): void {
  const before = renderer.getRenderTarget();
  renderer.setRenderTarget(atlas);
  work();
  renderer.setRenderTarget(before);
}

export type Compile = (renderer: WebGLRenderer, scene: Scene, camera: Camera) => Promise<unknown>;

export async function warmPasses(surf: BloodSurface, compile: Compile): Promise<void> {
  const { renderer, rt, rtC } = surf;
  if (!renderer) return;
  const { main, coarse } = passesOf(surf);
  const before = renderer.getRenderTarget();
  renderer.initRenderTarget(rtC);
  renderer.setRenderTarget(rt); // programs for the screen would convert colours
  const done = [main, coarse].map((scene) => compile(renderer, scene, camera));
  renderer.setRenderTarget(before); // which programs they are is settled
  await Promise.all(done);
}
