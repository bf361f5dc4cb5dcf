// drawing.ts: a motorbike as it is drawn, once a frame.

import { BLINKS, brakes, indicated } from '../drawing/lamps';
import { isParked } from '../driving/parked';
import { LIGHT_ALBEDO } from '../specs/colours';
import type { Moto } from './moto';
import { fade } from './paint';
import { remember, show } from './pose';
import { isRidden } from './riding';
import type { Rig } from './rig';

const SQUASH = 0.1; // of its height, flat
const BROKEN = 0.3; // x the colour of a lens

/** `dt` is 0 while the world stands still, and after the bike was put elsewhere. */
export function update(m: Moto, dt: number, alpha: number): void {
  if (dt === 0) remember(m);
  fade(m, dt);
  const parked = isParked(m) && !isRidden(m);
  if (parked && m._drawn && dt > 0) return;
  m._drawn = parked;
  show(m, alpha);
  m.spin += (m.speed / m.spec.wr) * dt;
  if (!m.rig) return;
  const { driver, fp, down, rig } = m;
  turnWheels(m, rig);
  rig.rider.visible = driver !== null && !fp && !down;
  rig.kick.visible = !isRidden(m) && !down;
  shine(m, rig);
}

function turnWheels({ spin, dmg, spec }: Moto, { wheels }: Rig): void {
  wheels.forEach(({ hub, mesh, y }, i) => {
    const { flat } = dmg.w[2 * i];
    mesh.rotation.x = spin;
    hub.scale.y = 1 - SQUASH * flat;
    hub.position.y = y - SQUASH * flat * spec.wr;
  });
}

/** Each lens glows by itself: the number of lights never changes. */
function shine(m: Moto, { lenses }: Rig): void {
  const on = isRidden(m) && !m.down;
  const tail = on ? (brakes(m) ? 1.6 : 0.35) : 0;
  const blinks = (m.game.simTime * BLINKS) % 1 < 0.5;
  const turn = on && blinks ? indicated(m) : 0;
  m.lights.forEach(({ type, x, broken }, i) => {
    const glow = type === 'head' ? (on ? 0.9 : 0) : type === 'tail' ? tail : Math.sign(x) === turn ? 1.8 : 0;
    lenses[i].emissiveIntensity = broken ? 0 : glow;
    lenses[i].color.setHex(LIGHT_ALBEDO[type]).multiplyScalar(broken ? BROKEN : 1);
  });
}
