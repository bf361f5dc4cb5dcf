// animal-acts.ts: what the scene `animal` can make an animal do. Speeds grow with the root of its height.

import type { Animal } from '../../game/src/body/animal/animal';
import { putBand } from '../../game/src/factions/team-marks';

export type Act = (a: Animal, t: number) => void;

const ahead =
  (speed: number, state = 'calm'): Act =>
  (a) => {
    if (a.loco.mode === 'stand' && a.state !== state) a.setState(state === 'flee' ? 'flee' : 'calm');
    a.want.set(0, 0, speed * Math.sqrt(a.size.H));
  };

const breakLegs = (a: Animal, bones: readonly number[]) => {
  for (const bone of bones) a.rag.fracture(bone, 0.5);
};

/** Falls, and pulls itself along. */
function drags(bones: readonly number[]): Act {
  return (a, t) => {
    if (t < 0.02) {
      breakLegs(a, bones);
      a.setState('fallen');
    } else if (t > 1 && a.state === 'fallen') a.setState('drag');
    if (a.state === 'drag') a.want.set(0, 0, (bones[0] === 4 ? 0.5 : 0.3) * Math.sqrt(a.size.H));
  };
}

export const ACTS: Record<string, Act> = {
  stand: () => {},
  walk: ahead(0.9),
  stroll: ahead(0.6),
  trot: ahead(2.6, 'flee'),
  gallop: ahead(7, 'flee'),
  sprint: ahead(10, 'flee'),
  // Walks, stops, turns round on the spot, and runs back in a bend.
  turn(a, t) {
    if (t < 1.2) a.want.set(0, 0, 0.8);
    else if (t < 3.5) a.face = Math.PI;
    else a.want.set(Math.sin(0.8 * (t - 3.5)), 0, Math.cos(0.8 * (t - 3.5))).multiplyScalar(2);
  },
  graze(a, t) {
    a.loco.headDown = t > 0.5 && t < 6 ? 0.85 : 0;
  },
  look({ loco }, t) {
    loco.lookActive = true;
    loco.look.set(t < 1.5 ? 3 : -3, 1.5, t < 1.5 ? 1 : 3);
  },
  crouch({ loco }) {
    loco.crouch = 1;
  },
  // As it stands over a victim.
  feed({ loco }) {
    loco.crouch = loco.headDown = 1;
  },
  // Thrown on its side, it rolls onto its chest and gets up.
  rise(a, t) {
    if (t < 0.02) {
      a.setState('fallen');
      const { rag, def } = a;
      for (const i of [def.CHEST, def.NECK, 0, 1, 2]) rag.impulse(i, 3.2 * def.MASS[i], 0, 0, 1 / 120);
    } else if (t > 1.6 && a.state === 'fallen') a.setState('getup');
  },
  // Falls at a gallop, slides on its flank, and gets up.
  fall(a, t) {
    if (t < 1.4) ACTS.gallop(a, t);
    else if (t < 1.42) a.setState('fallen');
    else if (t > 3.4 && a.state === 'fallen') a.setState('getup');
  },
  // With two broken legs: the hind legs, the forelegs, or one of each.
  drag: drags([4, 5]),
  push: drags([0, 1]),
  crawl: drags([0, 5]),
  // In its team's collar.
  red(a) {
    if (!a.band) putBand(a, 'red');
  },
  // Shot in the brain while it trots.
  die(a, t) {
    a.want.set(0, 0, 2 * Math.sqrt(a.size.H));
    if (t > 1 && a.alive) a.phys.kill('trauma');
  },
  // On three legs.
  lame(a, t) {
    if (t < 0.02) breakLegs(a, [4]);
    a.loco.carry[2] = 1;
    a.want.set(0, 0, Math.sqrt(a.size.H));
  },
  // A sore foreleg.
  limp(a) {
    a.woundCount.legFL = 3;
    a.want.set(0, 0, 0.9 * Math.sqrt(a.size.H));
  },
};
