import { test } from 'vitest';
import { addMind, standPlayer } from '../body/mind/trial';
import { addOfficer, arrestTrial } from './trial';

test('runner', () => {
  for (const speed of [0, 1.5, 2.5, 3.5])
    for (let k = 0; k < 3; k++) {
      const T = arrestTrial();
      const { game } = T;
      standPlayer(game, 8, -8, { x: 0, z: 0 });
      const { h } = addMind(game, { heading: 0 });
      const o = addOfficer(game, { z: -8 + k });
      h.script = () => {
        h.want.set(0, 0, speed);
        return true;
      };
      let last = '';
      let tz: any = null;
      T.play(30, (t) => {
        const cop = o.cop!;
        if (cop.tz && cop.tz !== tz) {
          tz = cop.tz;
          console.log(
            t.toFixed(2),
            'fires at',
            h.pelvis.z.toFixed(2),
            o.pelvis.z.toFixed(2),
            h.rag.x[14].toFixed(2),
          );
        }
        const now = `${cop.task} ${h.state} ${h._restraint} ${tz ? tz.probes.map((p: any) => p.state + (p.host?.c ? p.host.bone : '') + ' ' + p.pos.y.toFixed(2)) : ''}`;
        const key = now.replace(/-?\d\.\d\d/g, '');
        if (key === last) return;
        last = key;
        console.log(speed, t.toFixed(2), now, 'carts', o.cop?.carts);
      });
    }
});
