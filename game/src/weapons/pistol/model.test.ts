/*
 * Checks how a model file's named parts become a pistol: which mesh they join, what colour they
 * get and which points they mark. Each test builds a scene of cubes with file(), passes it to the
 * model and reads the result back by position. The module keeps its first scene for good, so it is
 * imported afresh before each test.
 */
import { BoxGeometry, type BufferGeometry, Color, Group, Mesh } from 'three';
import { beforeEach, expect, test, vi } from 'vitest';

let model: typeof import('./model');
beforeEach(async () => {
  vi.resetModules(); // the model is read once a page
  model = await import('./model');
});

function file(...names: string[]): Group {
  const scene = new Group();
  names.forEach((name, i) => {
    const part = new Mesh(new BoxGeometry(2, 2, 2));
    part.name = name;
    // Cubes reach 1 to each side and stand 10 apart, so a vertex at 9 or 11 still rounds to part
    // 1, and every top lies at y = 1.
    part.position.x = i * 10;
    scene.add(part);
  });
  return scene;
}

/** The colour of each part, by its place in the file. */
function colors(geometry: BufferGeometry): Record<number, string> {
  const [position, color] = [geometry.getAttribute('position'), geometry.getAttribute('color')];
  const found: Record<number, string> = {};
  for (let i = 0; i < position.count; i++) {
    found[Math.round(position.getX(i) / 10)] = new Color().fromBufferAttribute(color, i).getHexString();
  }
  return found;
}

test.each([
  ['bj.001', 'bj'],
  ['Varnuet_btm', 'varnet_btm'],
  ['sight_2_10', 'sight'],
  ['sight_far', 'sight_far'],
  ['001', '001'],
  [undefined, ''],
])('the part "%s" is known as "%s"', (name, base) => {
  // Number endings go one after another, so "sight_2_10" loses two, but "001" stays because
  // nothing would be left of it.
  expect(model.baseName(name)).toBe(base);
});

test('parts get their colours, and what belongs to the slide moves with it', () => {
  // "sights" takes the dark colour by its beginning, yet stays on the lower mesh, since the slide
  // wants whole names.
  const parts = model.createGunModel(
    file('Varnuet_btm', 'Varnet_top', 'sight.003', 'sight_far', 'sights', 'dec', 'bj.001', 'shot_point', ''),
  );
  expect(colors(parts.slide.geometry)).toEqual({ 1: '565b63', 2: '202226', 3: '202226' });
  expect(colors(parts.lower.geometry)).toEqual({
    0: '3a3d42',
    4: '202226',
    5: '60646b',
    6: '202226',
    7: '202226',
    8: '3a3d42',
  });
  expect(parts.sightRear.toArray()).toEqual([20, 1, 0]);
  expect(parts.sightFront.toArray()).toEqual([30, 1, 0]);
  expect(parts.muzzle.toArray()).toEqual([70, 0, 0]);
});

test('a file without marked points still gives a pistol', () => {
  const { muzzle, sightRear, sightFront } = model.createGunModel(file('Varnet_btm'));
  expect([muzzle, sightRear, sightFront].map((point) => point.toArray())).toEqual([
    [1.4, 0.89, 0],
    [-1.24, 1.12, 0],
    [1.3, 1.12, 0],
  ]);
});

test('paint goes on the frame of one pistol and comes off without a trace', () => {
  const scene = file('Varnet_btm', 'dec', '');
  const [painted, other] = [model.createGunModel(scene), model.createGunModel(scene)];
  const factory = colors(other.lower.geometry);
  model.tintLower(painted, 0x2255cc);
  // Only vertices of the factory frame colour take paint, so the accent part keeps its own.
  expect(colors(painted.lower.geometry)).toEqual({ 0: '2255cc', 1: '60646b', 2: '2255cc' });
  expect(colors(other.lower.geometry)).toEqual(factory);
  // Painting twice before the reset shows that null restores the stored factory colours, not the
  // previous paint.
  model.tintLower(painted, 0x00ff00);
  model.tintLower(painted, null);
  expect(painted.lower.geometry.getAttribute('color').array).toEqual(
    other.lower.geometry.getAttribute('color').array,
  );
});
