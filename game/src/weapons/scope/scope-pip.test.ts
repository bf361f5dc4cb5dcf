/*
 * Tests the magnified picture without drawing: the renderer is a stub that counts passes, and the
 * lens is a plain disc with the uniforms that `render` fills. One test sways the gun and works out
 * from those uniforms where the lens reads the target, then compares this with where the second
 * camera projects the same far point. The other follows which lens is clear, how many passes are
 * spent and when the target shrinks.
 */
import {
  CircleGeometry,
  Mesh,
  PerspectiveCamera,
  Scene,
  ShaderMaterial,
  Vector2,
  Vector3,
  Vector4,
  type WebGLRenderer,
  type WebGLRenderTarget,
} from 'three';
import { expect, test, vi } from 'vitest';
import type { Lens } from '../long-guns/model-data';
import { ScopePip } from './scope-pip';

const ZOOM = 4;
const RADIUS = 0.016; // m, of the eyepiece
const SCREEN = { x: 1600, y: 900 };

/** Counts passes; nothing is drawn. */
function view(screen = { ...SCREEN }) {
  const draw = vi.fn();
  const renderer = {
    outputColorSpace: 'srgb',
    shadowMap: { autoUpdate: true },
    // Reads the object that `view` returns, so a test can resize the screen by changing that
    // object in place.
    getDrawingBufferSize: (out: Vector2) => out.copy(screen),
    getRenderTarget: () => null,
    setRenderTarget() {},
    clear() {},
    render: draw,
  } as unknown as WebGLRenderer;
  const aspect = screen.x / screen.y;
  const camera = new PerspectiveCamera(48, aspect, 0.03, 200);
  camera.position.set(3, 1.6, -2);
  camera.rotation.set(0.1, 2, 0, 'YXZ');
  const vmCam = new PerspectiveCamera(58, aspect, 0.01, 24);
  const pip = new ScopePip();
  const look = (at: Lens | null, out: WebGLRenderTarget | null = null) =>
    pip.render(renderer, new Scene(), camera, vmCam, at, ZOOM, out, null);
  return { pip, look, draw, camera, vmCam, screen };
}

function lens(): Lens {
  const uniforms = {
    uFwd: { value: new Vector3(0, 0, -1) },
    uPip: { value: 0 },
    uTex: { value: null },
    uOff: { value: new Vector2() },
    uRes: { value: new Vector2() },
    uWin: { value: new Vector4(1, 1, 0, 0) },
  };
  const mesh = new Mesh(new CircleGeometry(RADIUS, 24), new ShaderMaterial({ uniforms }));
  return hold(mesh, 0, 0);
}

/** Turns the gun aside by so many rad, and the eyepiece goes with it. */
function hold(eyepiece: Lens, yaw: number, pitch: number): Lens {
  eyepiece.material.uniforms.uFwd.value.set(-Math.sin(yaw), Math.sin(pitch), -1).normalize();
  eyepiece.position.set(-0.1 * yaw, 0.1 * pitch, -0.1);
  // `findEyepiece` takes matrixWorld as it stands, and this mesh has no parent whose update would
  // refresh it.
  eyepiece.updateMatrixWorld();
  return eyepiece;
}

test('while the gun sways, the lens shows in its line of aim what the barrel points at, at the same size', () => {
  const { pip, look, camera, vmCam, draw } = view();
  const eyepiece = lens();
  const resize = vi.fn();
  for (let i = 0; i < 200; i++) {
    hold(eyepiece, 0.05 * Math.sin(i / 9), 0.03 * Math.sin(i / 7));
    look(eyepiece);
    // setSize disposes of the target when the size differs; listening from after the first frame
    // leaves the first sizing out of the count.
    if (i === 0) pip.rt?.addEventListener('dispose', resize); // what a new size begins with
    const { uFwd, uOff, uWin, uPip } = eyepiece.material.uniforms;
    expect(uPip.value).toBe(1);

    /** Where in the target the lens takes what it shows at a place in the eye's frame. */
    const sample = (at: Vector3) => {
      // project() overwrites its argument, hence the clones passed in.
      const { x, y } = at.project(vmCam);
      const { x: w, y: h, z: x0, w: y0 } = uWin.value;
      return { x: (0.5 + 0.5 * (x + uOff.value.x)) * w + x0, y: (0.5 + 0.5 * (y + uOff.value.y)) * h + y0 };
    };
    const sampled = sample(uFwd.value.clone());

    const far = uFwd.value.clone().multiplyScalar(50).applyQuaternion(camera.quaternion).add(camera.position);
    // `magnify` moves the camera but leaves its matrices stale, and project() needs them.
    pip.cam.updateMatrixWorld();
    const drawn = far.project(pip.cam);
    const { width, height, viewport } = pip.rt!;
    expect(sampled.x).toBeCloseTo(((drawn.x + 1) * viewport.z) / 2 / width, 5);
    expect(sampled.y).toBeCloseTo(((drawn.y + 1) * viewport.w) / 2 / height, 5);
    for (const side of [-RADIUS, RADIUS]) {
      const rim = sample(eyepiece.position.clone().add({ x: side, y: 0, z: 0 }));
      // Negative only while 0 < rim.x < the drawn share of the width.
      expect(rim.x * (rim.x - viewport.z / width)).toBeLessThan(0); // within what is drawn
    }
  }
  expect(resize.mock.calls.length).toBeLessThan(2);
  expect(draw).toHaveBeenCalledTimes(200);
  // Held straight, the eyepiece with its margin takes 300 x 300 px; 1.2 x 300 = 360 rounds up to
  // 384 in steps of 64, about a tenth of the screen's pixels.
  expect(pip.rt!.width * pip.rt!.height).toBeLessThan(0.2 * SCREEN.x * SCREEN.y);
});

test('a lens that nobody looks through, or that is off the screen, is clear glass and costs no pass', () => {
  const { pip, look, draw, screen } = view();
  const [one, other] = [lens(), lens()];
  const clear = (at: Lens) => at.material.uniforms.uPip.value === 0;
  look(one);
  look(other);
  expect([clear(one), clear(other)]).toEqual([true, false]);
  look(null);
  expect(clear(other)).toBe(true);
  // At 12 rad the eyepiece is 1.2 m to the left, where half the picture is only about 0.1 m wide,
  // so `part.w` comes out negative and no pass is drawn.
  look(hold(one, 12, 0));
  expect(clear(one)).toBe(true);
  expect(draw).toHaveBeenCalledTimes(2);

  // Through the body camera the gun is drawn into a smaller picture, but the world still as for the screen
  const { rt } = pip;
  look(hold(one, 0, 0), { width: 800, height: 450 } as WebGLRenderTarget);
  expect(one.material.uniforms.uRes.value.toArray()).toEqual([800, 450]);
  expect(pip.rt).toBe(rt);

  const before = pip.rt!.width;
  // The size no longer equals `fitted`, the one case in which the target may shrink: the eyepiece
  // now needs 76 px, and 1.2 x 76 rounds up to 128 instead of 384.
  Object.assign(screen, { x: 400, y: 225 });
  look(hold(one, 0, 0));
  expect(pip.rt!.width).toBeLessThan(before); // the window has become smaller
});
