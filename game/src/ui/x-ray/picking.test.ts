import { Group, Mesh, PerspectiveCamera, Vector3 } from 'three';
import { beforeAll, expect, test } from 'vitest';
import { createAnatomyMaterials } from '../../body/anatomy/materials';
import { type AnatomyGeometry, buildAnatomyGeometry } from '../../body/anatomy/shapes/geometry';
import type { ShotChannel } from '../../body/creature/shots';
import { HUMAN } from '../../body/shape/human-def';
import { createTubes } from '../../fx/x-ray/tracks';
import { FOV } from './figure';
import { MASK, type MaskBar } from './masks';
import type { XRayPanel } from './panel';
import { pick } from './picking';

let geometry: AnatomyGeometry;
beforeAll(() => {
  geometry = buildAnatomyGeometry(HUMAN);
});

/**
 * Left and top differ from zero, so a pick that forgot to subtract the view's own corner would
 * miss.
 */
const VIEW = { left: 100, top: 50, width: 600, height: 600 };

/** The eye is 4 m before a standing body. */
function panelOf(): XRayPanel {
  const mats = createAnatomyMaterials();
  const camera = new PerspectiveCamera(FOV, 1, 0.1, 10);
  camera.position.set(0, 0.9, 4);
  // No frame is drawn here, so the camera's world matrix and its inverse must be brought up to
  // date by hand; `project` and `unproject` rely on them.
  camera.updateMatrixWorld();
  const rig = new Group();
  const anat = new Mesh(geometry.opaque, mats.opaque);
  const shell = new Mesh(geometry.shell, mats.shell);
  const chan = createTubes(1);
  rig.add(anat, shell, chan);
  // With f at 0 a bar hides nothing, since no place within the view lies left of it.
  const masks = Array.from({ length: 5 }, () => ({ f: 0 }) as MaskBar);
  const bigView = { getBoundingClientRect: () => VIEW } as HTMLElement;
  const found = { sel: -1, selS: -1, hover: -1, hoverS: -1 };
  return {
    ...found,
    camera,
    masks,
    chan,
    tracks: [],
    bigView,
    built: { anat, shell, mats },
  } as unknown as XRayPanel;
}

/** What a click finds at a place of the standing body, m: a structure, or the number of a track. */
function at(panel: XRayPanel, x: number, y: number): string | number | undefined {
  // At 4 m the view is 2 * 4 * tan(FOV / 2) metres high; dividing by 360 instead of 180 halves the
  // angle. This scale is exact at z = 0, where the view's middle, 300 px in and down, is the point
  // (0, 0.9).
  const perMetre = VIEW.height / (2 * 4 * Math.tan((FOV * Math.PI) / 360));
  pick(panel, VIEW.left + 300 + x * perMetre, VIEW.top + 300 - (y - 0.9) * perMetre, true);
  return panel.sel >= 0 ? panel.sel : HUMAN.STRUCTS[panel.selS]?.id;
}

const BREASTBONE = [0, 1.33] as const;
const FOREHEAD = [0.03, 1.7] as const;

test('a click finds what is drawn nearest, and the skull only where nothing is inside it', () => {
  const panel = panelOf();
  expect(at(panel, ...BREASTBONE)).toBe('sternum');
  expect(at(panel, ...FOREHEAD)).toMatch(/brain|cerebrum/);
  // Half a metre aside there is no body: both numbers stay -1, and STRUCTS[-1] has no id.
  expect(at(panel, 0.5, 1.3)).toBeUndefined();
});

test('of two tracks a click finds the nearer one, unless they are wiped away', () => {
  const panel = panelOf();
  for (const x of [-0.03, 0.03]) {
    const [a, b] = [0.1, -0.1].map((z) => new Vector3(x, BREASTBONE[1], z));
    panel.tracks.push({ a, b, track: { b0: 0, b1: 0 } as ShotChannel });
  }
  expect([at(panel, -0.025, BREASTBONE[1]), at(panel, 0.025, BREASTBONE[1])]).toEqual([0, 1]);
  // The bar now stands at 0.6 * 600 = 360 px, and the middle of the body at 300 px lies left of
  // it.
  panel.masks[MASK.TRACKS].f = 0.6;
  expect(at(panel, ...BREASTBONE)).toBe('sternum');
});

test('what is switched off, wiped away or gone with a limb lets the click through', () => {
  const cases: [what: string, hide: (panel: XRayPanel) => void][] = [
    ['switched off', ({ built }) => built?.mats.u.uShow.value.setX(0)],
    ['behind the bar of the bones', ({ masks }) => Object.assign(masks[MASK.BONE], { f: 0.6 })],
    [
      'gone',
      ({ built }) => {
        // A second value below -0.5 marks a structure as gone.
        for (const { index, id } of HUMAN.STRUCTS)
          if (id === 'sternum') built?.mats.data.set([0, -1, 0, 0], 4 * index);
      },
    ],
  ];
  for (const [what, hide] of cases) {
    const panel = panelOf();
    hide(panel);
    expect(at(panel, ...BREASTBONE), what).not.toBe('sternum');
    // Something behind the breastbone must be found instead, not merely nothing.
    expect(panel.selS, what).toBeGreaterThanOrEqual(0);
  }
  const panel = panelOf();
  panel.masks[MASK.INTACT].f = 0.6;
  expect(at(panel, ...BREASTBONE)).toBeUndefined();
  const heart = HUMAN.STRUCTS.find(({ organ }) => organ === 'heart');
  // One value of 0.5 exceeds the 0.02 that still counts as none, so the heart is seen through the
  // unhurt breastbone.
  panel.built?.mats.data.set([0.5, 0, 0, 0], 4 * (heart?.index ?? 0));
  expect(at(panel, 0.02, 1.3)).toBe(heart?.id); // the only thing that is hurt
});
