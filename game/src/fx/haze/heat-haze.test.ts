import {
  InstancedBufferGeometry,
  Mesh,
  type Object3D,
  PerspectiveCamera,
  type Scene,
  ShaderMaterial,
  Vector2,
  Vector3,
  type WebGLRenderer,
} from 'three';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { addMind, mindHub } from '../../body/mind/trial';
import { parkedCar } from '../../body/mind/trial-car';
import type { Game } from '../../game';
import { HeatHaze } from './heat-haze';

const FRAME = 1 / 60; // s

/** Counts copies of the picture; what would be drawn is kept. The eye is at the origin and looks north, to -z. */
function view() {
  // Handed out afresh at every call, so a test that sets it changes the resolution from the next
  // look on.
  const screen = new Vector2(1600, 900);
  const copy = vi.fn<(texture: { image: { width: number } }) => void>();
  const draw = vi.fn<(scene: Scene) => void>();
  const renderer = {
    getDrawingBufferSize: (out: Vector2) => out.copy(screen),
    getRenderTarget: () => null,
    copyFramebufferToTexture: copy,
    render: draw,
  } as unknown as WebGLRenderer;
  const game = mindHub([]);
  const haze = new HeatHaze(game);
  const look = () => {
    // Without this, a frame that draws nothing would return the discs of an earlier one. Copies
    // are not cleared and add up over the test.
    draw.mockClear();
    haze.render(renderer, new PerspectiveCamera());
    return draw.mock.lastCall ? discs(draw.mock.lastCall[0].children[0]) : [];
  };
  return { game, haze, look, copy, screen, draw };
}

function discs(mesh: Object3D) {
  if (!(mesh instanceof Mesh && mesh.geometry instanceof InstancedBufferGeometry))
    throw new Error('no discs');
  const { geometry } = mesh;
  const { aPlace, aLook } = geometry.attributes;
  // instanceCount, not the length of the attributes, says how many discs are drawn.
  return Array.from({ length: geometry.instanceCount }, (_, i) => ({
    x: aPlace.getX(i),
    y: aPlace.getY(i),
    z: aPlace.getZ(i),
    r: aPlace.getW(i),
    k: aLook.getX(i),
    seed: aLook.getY(i),
  }));
}

let now = 0; // ms
beforeEach(() => {
  // Each test starts from the same time, even after one that has moved the clock.
  now = 1000;
  vi.spyOn(performance, 'now').mockImplementation(() => now);
});
afterEach(() => {
  vi.restoreAllMocks();
});

test('air shimmers only where it is hot and seen, and then the picture is copied once, at its size', () => {
  const { haze, look, copy, screen } = view();
  const at = (z: number) => {
    // Leaves one puff at a time, so that each distance is judged by itself.
    haze.clear();
    haze.add(new Vector3(0, 0, z), 1);
    return look().length;
  };
  expect(look()).toEqual([]);
  expect([at(61), at(-61), at(2)]).toEqual([0, 0, 0]); // metres south, too far north, behind the back
  expect(copy).not.toHaveBeenCalled();
  expect(haze.active).toBe(false);
  // At 0.5 m behind the eye, a puff of 1 m radius still reaches in front of it; at 2 m it does
  // not.
  expect([at(-59), at(0.5)]).toEqual([1, 1]);
  expect(haze.active).toBe(true);
  screen.set(800, 450); // the resolution went down
  look();
  // One copy for each of the three looks that drew something, none for the four empty ones.
  expect(copy.mock.calls.map(([{ image }]) => image.width)).toEqual([1600, 1600, 800]);
});

test('of many sources the twenty nearest are drawn, and of 33 puffs the oldest is forgotten', () => {
  const { haze, look } = view();
  // 7 and 33 share no factor, so every distance from 1 to 33 m comes up once, out of order. The
  // nearest goes in first and is the one forgotten, which leaves 2 to 21 m as the nearest twenty.
  for (let i = 0; i < 33; i++) haze.add(new Vector3(0, 0, -1 - ((7 * i) % 33)), 0.1);
  expect(look().map(({ z }) => z)).toEqual(Array.from({ length: 20 }, (_, i) => -2 - i)); // the first was at -1
});

test('a puff fades over the second half of its life, in world time', () => {
  const { haze, look } = view();
  haze.add(new Vector3(0, 0, -3), 0.4, 0.8, 1);
  const after = (simDt: number) => {
    haze.update(simDt);
    return look()[0]?.k;
  };
  expect(look()).toMatchObject([{ y: expect.closeTo(0.1), r: expect.closeTo(0.4) }]);
  expect(after(0.45)).toBeCloseTo(0.8);
  // 0.75 s into a life of 1 s, half of the fading is done: 0.8 * 0.25 / 0.5 = 0.4.
  expect(after(0.3)).toBeCloseTo(0.4);
  expect(after(0)).toBeCloseTo(0.4);
  // At 1.05 s the puff is gone and there is no disc to read.
  expect(after(0.3)).toBeUndefined();
});

test('the wave stops with the world, and the picture goes on changing', () => {
  const { haze, look, draw } = view();
  // One real second in 60 frames, however little world time each of them brings.
  const run = (simDt: number) => {
    for (let i = 0; i < 60; i++) {
      now += 1000 * FRAME;
      haze.update(simDt);
      look();
    }
    const mesh = draw.mock.lastCall?.[0].children[0];
    if (!(mesh instanceof Mesh && mesh.material instanceof ShaderMaterial)) throw new Error('no waves');
    const { uFlow, uHalted, uReal } = mesh.material.uniforms;
    return { flow: uFlow.value, halted: uHalted.value, real: uReal.value };
  };
  haze.add(new Vector3(0, 0, -3), 0.4, 1, 60);
  const slow = run(FRAME / 20);
  // 60 frames have 59 steps between them; the first has nothing to measure from.
  expect(slow.flow).toBeCloseTo(59 / 60); // ripples keep their pace in slow motion
  expect(slow.halted).toBe(0);
  const still = run(0);
  expect(still.flow).toBe(slow.flow);
  expect(still.halted).toBeCloseTo(1, 1);
  // This run follows on from a frame of the last one, so all 60 steps count.
  expect(still.real).toBeCloseTo(slow.real + 1);
  expect(haze.active).toBe(true);
});

test.each<{ what: string; burns(game: Game): void; over: object[] }>([
  {
    what: 'burning ground',
    burns: ({ fire }) => fire.addPatch(0, 0, -5, 0, 1, 0, 4, { r: 0.5 }),
    over: [{ x: 0, y: 0.65, z: -5, r: 1.45, k: 0.75 }],
  },
  {
    what: 'a burning car that has driven off to the side',
    burns({ cars }) {
      const car = parkedCar(0, 0, 0, { burn: { level: 0.5 } });
      car.group.position.set(-3, 0, -10);
      car.group.rotation.y = Math.PI / 2;
      car.group.updateMatrixWorld();
      cars.push(car, parkedCar(3, -10, 0, { burn: { level: 0 } })); // the other has been put out
    },
    over: [
      { x: -2, z: -10, y: 1.4625, r: 1.2, k: 0.55 },
      { x: -4, z: -10, y: 1.4625, r: 1.2, k: 0.55 },
    ],
  },
])('over $what', ({ burns, over }) => {
  const { game, look } = view();
  burns(game);
  const near = (disc: object) =>
    expect.objectContaining(
      Object.fromEntries(Object.entries(disc).map(([k, v]) => [k, expect.closeTo(v, 3)])),
    );
  expect(look()).toEqual(expect.arrayContaining(over.map(near)));
  // arrayContaining lets extra discs pass; the count rules them out, such as one over the car that
  // was put out.
  expect(look()).toHaveLength(over.length);
});

test('the ripples over a patch keep their time while it rides on a car', () => {
  const { game, look } = view();
  const patch = game.fire.addPatch(0, 0, -5, 0, 1, 0, 4);
  const [{ seed }] = look();
  patch.x += 0.3;
  // The same seed after a move of 0.3 m: if it came from the position, the ripples would jump as
  // the car drives.
  expect(look()).toMatchObject([{ x: expect.closeTo(0.3), seed }]);
});

test('over somebody who burns, where the fire is strongest', () => {
  const { game, look } = view();
  const { h } = addMind(game, { z: -5 });
  const { ROOT, HEAD } = h.def;
  h.fuel[ROOT] = 2;
  h.fuel[HEAD] = 5;
  h.burning = 2;
  // Positions lie flat, three numbers to a point, so the head's begin at 3 * HEAD. It holds more
  // fuel than the root, 5 against 2, and gets the disc.
  const [x, y, z] = h.rag.x.subarray(3 * HEAD);
  expect(look()).toMatchObject([{ x, y: expect.closeTo(y + 0.35), z }]);
});
