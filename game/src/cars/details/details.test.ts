// What lies on a car is seen from outside: nothing is sunk into a panel, nothing hangs in the air.

import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import { CAR_COLORS } from '../../world/street/car-colours';
import { shapeOf } from '../build';
import { keyAt } from '../shell/frames';
import { rayHit } from '../shell/ray';
import { SPECS } from '../specs/kinds';
import { addCar, roadHub } from '../trial';
import { shadesOf } from './repaint';

const cars = [SPECS.sedan, SPECS.ev, SPECS.bus].map((spec, i) => {
  const car = addCar(roadHub([]), spec.kind === 'moto' ? 'sedan' : spec.kind, 0, 20 * i);
  return { kind: spec.kind, car };
});
const OFF = 0.3; // m from which a part is looked at
const THICK = 0.08; // m that one stands out at most

test.each(cars)(
  'each lamp of the $kind, its plate and its handles meet the eye before any panel',
  ({ car }) => {
    const { spec, deform, lights } = car;
    // One record for all rays: firstLight fills it too, so whatever is wanted from a hit has to be
    // read before the next ray.
    const hit = rayHit();
    const firstLight = (from: Vector3, to: Vector3) => {
      const d = to.clone().sub(from);
      expect(deform.raycast(from.x, from.y, from.z, d.x, d.y, d.z, 2, hit)).toBeGreaterThan(0);
      // Read at the triangle's first corner. For a lamp the whole part is its index, and -1 means
      // that the ray met something other than a lamp.
      return deform.geo.attributes.aLight.getX(deform.I[3 * hit.tri]);
    };
    expect(lights.map(({ type, x }) => `${type}${Math.sign(x)}`)).toEqual(
      ['head', 'tail', 'ind', 'ind'].flatMap((type) => [`${type}1`, `${type}-1`]),
    );
    // Geometries and `lights` are paired by index, which is why the order was checked first.
    shapeOf(spec).surface.lights.forEach(({ geo }, lamp) => {
      let faces = 0;
      let seen = 0;
      const P = geo.attributes.position;
      const N = geo.attributes.normal;
      const out = new Vector3(lights[lamp].x, 0, 2 * lights[lamp].z).normalize();
      for (let v = 0; v < P.count; v += 3) {
        const n = new Vector3().fromBufferAttribute(N, v);
        // Keeps faces within about 53 degrees of the outward direction, in which z counts double,
        // and drops those that look down by more than 30.
        if (n.dot(out) < 0.6 || n.y < -0.5) continue; // an edge
        const to = [0, 1, 2].reduce(
          (sum, k) => sum.add(new Vector3().fromBufferAttribute(P, v + k)),
          new Vector3(),
        );
        to.divideScalar(3);
        faces++;
        if (Math.floor(firstLight(to.clone().addScaledVector(n, OFF), to)) === lamp) seen++;
      }
      // If no face was counted this is 0 / 0, and NaN fails the comparison as well.
      expect(seen / faces).toBeGreaterThan(0.95); // a neighbour may hide an edge
    });
    for (const { handle, sg } of spec.doors) {
      if (!handle) continue;
      const [, y, z] = handle;
      expect(firstLight(new Vector3(sg * 2, y, z), new Vector3(0, y, z))).toBe(-1);
      // How far out the handle reaches, kept before the second ray, 6 cm lower, finds the bare
      // panel. A car's bar is centred 12 mm out and 30 mm thick, so it stands about 27 mm proud,
      // within the limits.
      const out = hit.p.x * sg;
      deform.raycast(sg * 2, y - 0.06, z, -sg, 0, 0, 2, hit);
      expect(out - hit.p.x * sg).toBeGreaterThan(0.01);
      expect(out - hit.p.x * sg).toBeLessThan(THICK);
      expect(deform.triDoor[hit.tri]).toBeGreaterThan(0);
    }
    if (spec.car) {
      const [x, y, z] = spec.mirror;
      // Where the mirror stands on a foot, the ray passes 5 mm above the shoulder, at a height
      // that the foot has to fill.
      const root = Math.min(y, keyAt(spec.keys, z)[3] + 0.005); // no daylight between a mirror and the shoulder
      expect(firstLight(new Vector3(x + OFF, root, z), new Vector3(0, root, z))).toBe(-1);
    }
    const { plate } = shapeOf(spec).surface;
    const [x, y, z] = plate?.p ?? [0, 0, 0];
    expect(firstLight(new Vector3(x, y, z - OFF), new Vector3(x, y, z))).toBe(-1);
  },
);

test('no paint covers a number plate', () => {
  for (const { car } of cars) {
    for (const color of [...CAR_COLORS, 0xd9d6cf, 0xc4c9cc]) {
      // A fixed count from the end, so anything merged after the plate's text would push the text
      // out of this window. A shade of 0 means unpainted.
      const dots = shadesOf(car.deform.geo.clone(), color).slice(-1700); // its text comes last
      expect(
        dots.every((shade) => shade === 0),
        color.toString(16),
      ).toBe(true);
    }
  }
});
