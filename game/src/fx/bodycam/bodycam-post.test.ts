/*
 * Runs the bodycam's passes against a fake renderer and checks what they were given, without
 * drawing a pixel. One picture goes through `begin`, perhaps `beginGun`, then `end`; the fake
 * notes clears, the current target and the uniforms of the latest pass. Aim, facing and exposure
 * state carry over between pictures of one recorder, so the order of calls within a test matters.
 */
import {
  type Color,
  type Mesh,
  PerspectiveCamera,
  type Scene,
  type ShaderMaterial,
  Vector2,
  type WebGLRenderer,
  type WebGLRenderTarget,
} from 'three';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { BodycamPost } from './bodycam-post';

const FRAME = 1 / 60; // s

beforeEach(() => {
  vi.stubGlobal('document', { createElement: () => ({ getContext: () => null }) }); // a lens without dirt
});
afterEach(() => {
  vi.unstubAllGlobals();
});

/** Nothing is drawn; what would be is kept. */
function recorder() {
  // `begin` reads this anew for each picture, so changing it acts as a resized window.
  const screen = new Vector2(1600, 900);
  const cleared: { target: WebGLRenderTarget | null; alpha: number }[] = [];
  let target: WebGLRenderTarget | null = null;
  let alpha = 1;
  let last: ShaderMaterial['uniforms'] = {};
  const renderer = {
    outputColorSpace: 'srgb',
    getDrawingBufferSize: (out: Vector2) => out.copy(screen),
    setRenderTarget(to: WebGLRenderTarget | null) {
      target = to;
    },
    getClearColor: (out: Color) => out.set(0x102030),
    getClearAlpha: () => alpha,
    setClearColor(_: Color, a: number) {
      alpha = a;
    },
    clear: () => cleared.push({ target, alpha }),
    render(scene: Scene) {
      const [quad] = scene.children as Mesh<Mesh['geometry'], ShaderMaterial>[];
      // A live reference, not a copy: later pictures overwrite the same uniforms, so tests must
      // take out numbers before filming again.
      last = quad.material.uniforms;
      if (last.uAnew) anew.push(last.uAnew.value);
    },
  } as unknown as WebGLRenderer;
  // Declared after `render`, which is fine as long as nothing renders before this line has run.
  const anew: boolean[] = [];
  const camera = new PerspectiveCamera(60, 16 / 9);
  const post = new BodycamPost(renderer);
  /** One picture with empty hands, or with a gun. Returns what the last pass was given. */
  const film = (ads = 0, gun = false) => {
    cleared.length = 0;
    post.begin(renderer);
    if (gun) post.beginGun(renderer);
    post.end(renderer, camera, FRAME, ads);
    return last;
  };
  return { screen, cleared, camera, post, film, anew, where: () => ({ target, alpha }) };
}

test('world and gun are drawn at half the size, also after the window has changed', () => {
  const { film, screen, post } = recorder();
  const sizes = () => {
    const { uWorld, uHeld, uSoftWorld, uSoftHeld } = film();
    return [uWorld, uHeld, uSoftWorld, uSoftHeld].map(({ value }) => [value.width, value.height]);
  };
  const [half, quarter] = [
    [800, 450],
    [200, 112],
  ];
  // 1600 x 900 halves to 800 x 450; a quarter of that is 200 x 112.5, rounded down.
  expect(sizes()).toEqual([half, half, quarter, quarter]);
  screen.set(5, 3);
  // Halves of 5 x 3 round to 3 x 2 and are raised to the minimum of 4; their quarters, 1, are
  // raised to 2.
  expect(sizes()).toEqual([
    [4, 4],
    [4, 4],
    [2, 2],
    [2, 2],
  ]);
  expect(post.gunRt.width).toBe(4);
});

test('with empty hands the layer of the gun is transparent, and the screen is left as it was', () => {
  const { film, cleared, post, where } = recorder();
  for (const gun of [false, true]) {
    film(0, gun);
    // The world is cleared first with the renderer's own alpha, then the gun's layer with 0. With
    // empty hands `end` makes that second clear itself.
    expect(cleared.map(({ alpha }) => alpha)).toEqual([1, 0]);
    expect(cleared[1].target).toBe(post.gunRt);
    expect(where()).toEqual({ target: null, alpha: 1 });
  }
});

test('aiming moves the focus within half a second', () => {
  const { film } = recorder();
  const after = (ads: number) => {
    let aim = 0;
    // 30 pictures of 1/60 s make the half second.
    for (let n = 0; n < 30; n++) aim = film(ads).uAim.value;
    return aim;
  };
  expect(after(1)).toBeGreaterThan(0.9);
  expect(after(0)).toBeLessThan(0.1);
});

test('switched on it is used to the light at once; a turn smears the picture, a cut does not', () => {
  const { film, camera, post, anew } = recorder();
  const turn = (pitch: number, yaw: number) => {
    camera.rotation.set(camera.rotation.x + pitch, camera.rotation.y + yaw, 0, 'YXZ');
    const { x, y } = film().uTurn.value;
    return { x, y };
  };
  // Multiplying quaternions leaves rounding errors, so exact zeros can't be expected.
  const STILL = { x: expect.closeTo(0), y: expect.closeTo(0) };
  camera.rotation.set(0, 2, 0, 'YXZ');
  post.reset(camera);
  expect(turn(0, 0)).toEqual(STILL);
  expect(turn(0, 0)).toEqual(STILL);
  expect(anew).toEqual([true, false]);
  // To the upper left: everything moves to the lower right, and has come from the upper left.
  const { x, y } = turn(0.1, 0.1);
  // The lens is about 1.6 rad wide and 1.05 high: 0.8 * 0.1 / 1.6 gives -0.05 here, 0.8 * 0.1 /
  // 1.05 gives 0.076 below.
  expect(x).toBeLessThan(-0.03);
  expect(y).toBeGreaterThan(0.06);
  // About 0.6 rad is over the limit of 0.5, so this axis is set to exactly 0.
  expect(turn(0, 0.6).x).toBe(0);
});
