/*
 * Checks how the body is framed, drawn and crossed by bullet tracks, with a renderer that draws
 * nothing. A partial panel is filled by buildFigure, which has to come before drawFigure, since
 * that returns early when nothing is built. The results are then read from the camera, the mask
 * uniforms, the recorded viewports and the placed tracks.
 */
import { Group, PerspectiveCamera, Scene, Vector3, type WebGLRenderer } from 'three';
import { beforeAll, expect, test } from 'vitest';
import { buildAnatomyGeometry } from '../../body/anatomy/shapes/geometry';
import { TrialCreature, trialGame } from '../../body/creature/trial';
import { HUMAN } from '../../body/shape/human-def';
import { humanScaled } from '../../body/shape/scaled-def';
import { createTubes } from '../../fx/x-ray/tracks';
import { XRay } from '../../fx/x-ray/x-ray';
import { buildFigure, drawFigure, FOV, placeTracks } from './figure';
import type { XRayPanel } from './panel';

beforeAll(() => {
  buildAnatomyGeometry(HUMAN);
});

const box = (width: number, height: number, left = 0, top = 0) =>
  ({ getBoundingClientRect: () => ({ left, top, width, height }) }) as HTMLElement;

/** A panel that shows `c` on a page of 1200 x 800 px with two device pixels each way for one of its own. */
function panelFor(c: TrialCreature) {
  const viewports: number[][] = [];
  const renderer = {
    domElement: { ...box(1200, 800), width: 2400 },
    // drawFigure calls this twice: first for the view, then to restore the whole picture.
    setViewport: (...area: number[]) => viewports.push(area),
    getClearAlpha: () => 1,
  };
  const silent = new Proxy(renderer, {
    // Whatever the stub lacks becomes a function that does nothing, so drawFigure can run through
    // all its calls.
    get: (own, name) => Reflect.get(own, name) ?? (() => {}),
  }) as unknown as WebGLRenderer;
  const panel = {
    renderer: silent,
    scene: new Scene(),
    camera: new PerspectiveCamera(FOV, 1),
    rig: new Group(),
    chan: createTubes(80),
    chanMask: { value: 0 },
    tracks: [],
    masks: [0.5, 0.1, 0.2, 0, 0.25].map((f) => ({ f })),
    pitch: 0,
    zoom: 1,
    panX: 0,
    panY: 0,
  } as unknown as XRayPanel;
  const entry = new XRay(c.world.scene).soloPrep(c);
  if (!entry) throw new Error('no anatomy');
  buildFigure(panel, c, entry);
  return { panel, viewports };
}

test.each([
  { what: 'a narrow view', size: 1, width: 200, height: 500 },
  { what: 'a wide view', size: 1, width: 900, height: 400 },
  { what: 'somebody tall', size: 1.4, width: 260, height: 360 },
])('$what is filled by the whole body, however it turns', ({ size, width, height }) => {
  // The camera's distance is the larger of what height and width ask for. At 200 x 500 the aspect
  // is 0.4 and the width asks for about 9.7 times `around`; at 900 x 400 it is only about 2.55
  // times.
  const c = new TrialCreature(trialGame(), 0, 0, 0, 0, humanScaled(size));
  const { panel } = panelFor(c);
  drawFigure(panel, box(width, height));
  const position = panel.built?.anat.geometry.attributes.position;
  const at = new Vector3();
  let widest = 0;
  let highest = 0;
  for (let turn = 0; turn < 8; turn++) {
    panel.rig.rotation.y = (turn * Math.PI) / 4;
    // The stub's render updates no matrices, so each turn has to be carried to the meshes here.
    panel.rig.updateMatrixWorld(true);
    // Every seventh vertex is enough of a sample. Without positions the loop is skipped, and the
    // lower bound below fails.
    for (let i = 0; position && i < position.count; i += 7) {
      at.fromBufferAttribute(position, i)
        .applyMatrix4(panel.built?.anat.matrixWorld ?? panel.rig.matrixWorld)
        .project(panel.camera);
      widest = Math.max(widest, Math.abs(at.x));
      highest = Math.max(highest, Math.abs(at.y));
      if (at.z < -1 || at.z > 1) throw new Error('cut off by the depth of the view');
    }
  }
  expect(Math.max(widest, highest)).toBeLessThan(1);
  // After projection 1 is the edge of the view. The upper bound proves that nothing sampled leaves
  // it, this one that the camera does not stand needlessly far away.
  expect(Math.max(widest, highest)).toBeGreaterThan(0.75);
});

test('it is drawn where its element lies, as near as one has come, and the bars count device pixels', () => {
  const { panel, viewports } = panelFor(new TrialCreature(trialGame()));
  Object.assign(panel, { inspected: true, zoom: 2 });
  drawFigure(panel, box(800, 600, 100, 50));
  expect(panel.camera.position.z).toBeCloseTo(panel.fitted / 2);
  // The height is 800 - (50 + 600) = 150.
  expect(viewports[0]).toEqual([100, 150, 800, 600]); // from the lower left corner
  // Two device pixels for each px of the page: bone (100 + 0.5 * 800) * 2 = 1000, organ 360,
  // vessel 520. The bar at 0 hides nothing and sends -1.
  expect(panel.built?.mats.mask?.uMaskA.value.toArray()).toEqual([1000, 360, 520, -1]);
  expect(panel.chanMask.value).toBe(600);
});

test('a shot stays in its place in the standing body while the real one lies elsewhere', () => {
  const c = new TrialCreature(trialGame(), 3, 2, 1);
  const { panel } = panelFor(c);
  const b = c.def.CHEST_BONE;
  const info = { speed: 1, E: 1, exited: true, hits: [], t: 0 };
  const [p0, p1] = [new Float32Array([0, 0, 0.1]), new Float32Array([0, 0, -0.1])];
  c.channels.push({ b0: b, p0, b1: b, p1, frag: false, info });
  // Moves x alone, the first of each particle's three coordinates. Tracks placed by the live pose
  // would move along.
  for (let i = 0; i < c.rag.x.length; i += 3) c.rag.x[i] += 5;
  c.syncPose();
  placeTracks(panel, c);
  // Each bone has 16 numbers, with its origin from the 12th on. The ends lie 0.1 to either side of
  // that origin, so their middle must meet it however the bone is turned.
  const chest = new Vector3().fromArray(c.def.REST_FRAMES, 16 * b + 12);
  const middle = panel.tracks[0].a.clone().lerp(panel.tracks[0].b, 0.5);
  expect(middle.distanceTo(chest)).toBeLessThan(1e-6);
  expect(panel.chan.count).toBe(1);
});
