import { Vector3 } from 'three';
import { describe, expect, test } from 'vitest';
import { rayHit } from '../shell/ray';
import { addCar, driven, roadHub } from '../trial';

const eye = new Vector3();
const way = new Vector3();

describe.each([
  {
    kind: 'sedan' as const,
    solids: 9,
    seen: {
      'left gauge': [0.28, 0.988, 0.616],
      'right gauge': [0.46, 0.988, 0.616],
      screen: [0, 0.79, 0.644],
      'left vent': [0.62, 0.877, 0.625],
      mirror: [0, 1.349, 0.404],
    },
  },
  { kind: 'ev' as const, solids: 9, seen: { vents: [0, 0.912, 0.7] } },
  {
    kind: 'bus' as const,
    solids: 23,
    seen: { 'left gauge': [0.72, 1.29, 5.54], 'front door button': [0.21, 1.19, 5.37] },
  },
])('in a $kind', ({ kind, solids, seen }) => {
  const car = addCar(roadHub([]), kind);

  test.each(Object.entries(seen))('the driver sees the %s', (_, [x, y, z]) => {
    eye.set(...car.spec.eye);
    way.set(x, y, z).sub(eye);
    const far = way.length();
    const t = car.ideform?.raycast(
      eye.x,
      eye.y,
      eye.z,
      way.x / far,
      way.y / far,
      way.z / far,
      far + 0.2,
      rayHit(),
    );
    expect(Math.abs((t ?? 0) - far)).toBeLessThan(0.03);
  });

  test('seats and consoles stand in the way, and the trim moves with its door', () => {
    expect(car.spec.solids).toHaveLength(solids);
    const doors = new Set(car.cabinSlices.flatMap(({ mesh }) => [...mesh.geometry.attributes.aDoor.array]));
    expect([...doors].filter((id) => id > 0 && id < 5)).toHaveLength(kind === 'bus' ? 0 : 4);
  });

  test('another car of the kind shares its cabin', () => {
    const twin = addCar(car.game, kind, 20);
    expect(twin.cabinSlices[0].mesh.geometry).toBe(car.cabinSlices[0].mesh.geometry);
    expect(twin.cabinSlices[0].mesh.material).not.toBe(car.cabinSlices[0].mesh.material);
  });
});

test.each(['sedan', 'bus'] as const)('a %s shows its driver how fast it goes', (kind) => {
  const car = driven(roadHub([]), kind);
  const speedometer = car.needles?.children[0];
  const read = (speed: number) => {
    car.speed = speed;
    for (let n = 0; n < 60; n++) car.update(1 / 60);
    return speedometer?.rotation.z ?? 0;
  };
  read(0);
  expect(car.needles?.visible).toBe(false); // the view is from behind
  car.fp = true;
  const rest = read(0);
  const half = read(car.spec.vmax / 2);
  expect(half).toBeGreaterThan(rest + 1);
  expect(read(car.spec.vmax)).toBeCloseTo(2 * half - rest, 1);
});
