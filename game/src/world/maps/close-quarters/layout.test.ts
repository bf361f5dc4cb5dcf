import { expect, test } from 'vitest';
import { Nav } from '../../nav';
import { World } from '../../world';
import { closeQuarters } from './close-quarters';

test('joined', () => {
  let bad = 0;
  let t = 0;
  let t2 = 0;
  for (let n = 0; n < 200; n++) {
    const a = performance.now();
    const W = new World(null, null, closeQuarters);
    t += performance.now() - a;
    const b = performance.now();
    const nav = new Nav(W);
    nav._build();
    t2 += performance.now() - b;
    const { plan, rooms } = W.course.cqb!;
    const cut = rooms.filter((r) => {
      let ok = 0;
      for (let x = r.x0 + 0.5; x < r.x1 - 0.4; x += 0.5)
        for (let z = r.z0 + 0.5; z < r.z1 - 0.4; z += 0.5)
          if (!W.blocked(x, z, 0.3) && nav.joined(plan.entryX, plan.z0 - 2, x, z)) ok++;
      return ok < 8;
    });
    if (cut.length) bad++;
  }
  console.log('bad', bad, 'build ms', t / 200, 'nav', t2 / 200);
  expect(bad).toBe(0);
}, 200000);
