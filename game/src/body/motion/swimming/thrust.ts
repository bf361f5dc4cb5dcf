// thrust.ts: the forces of swimming, in N. Worked out once a frame and replayed in every substep. They act on the trunk;
// their ceiling is the ability and beats with the stroke, so that a weak swimmer bobs and a strong one holds the head up.

import { clamp, flat } from '../../../core/maths';
import { physicsTime } from '../../../core/physics-time';
import { S } from '../../../core/settings';
import { P } from '../../skeleton/particles';
import { climbEdge } from './edge-climb';
import { ladderApply, ladderStep } from './ladder';
import { goAlong } from './pose';
import type { Swimmer } from './swimmer';
import { motion, spread } from './trunk';

const { abs, cos, max, min, sin, sqrt } = Math;

const MOUTH_OVER = { human: 0.07, animal_s: 0.05, animal_l: 0.2 }; // m over the water: a large one's back shows, too
const FULL_EFFORT = 3.2; // N/kg

export function thrust(s: Swimmer, dt: number, surface: number): void {
  const { c, F, style } = s;
  F.fill(0);
  s.effort = 0;
  const human = c.def.kind === 'human';
  const ladder = human && s.ladder !== null;
  if (style === 'cling') {
    s.effort = 0.15;
    if (ladder) ladderStep(s, dt, false, 1);
    else holdHead(s, surface);
  } else if (style === 'climb') {
    s.climbT += physicsTime(dt);
    if (ladder) {
      s.climbB = false;
      s.effort = 0.85;
      ladderStep(s, dt, true, min(1, 0.35 + s.ability));
    } else {
      s.effort = 1;
      climbEdge(s, massOf(s));
    }
  } else stroke(s, surface, human);
}

/** kg, of all that is not cut off. */
function massOf({ c: { rag, def } }: Swimmer): number {
  let M = 0;
  for (let i = 0; i < def.NP; i++) if (!rag.detached[i]) M += def.MASS[i];
  return M;
}

const CHIN_OVER = 0.15; // m of the mouth over the water, for who rests at an edge

/** The forearms on the edge carry what water doesn't. */
function holdHead(s: Swimmer, surface: number): void {
  const { c } = s;
  const [left, right] = c.caps?.arm ?? [0, 0];
  const arms = Math.min(1, (left + right) / 2);
  const M = massOf(s);
  const low = surface + CHIN_OVER - c.rag.x[3 * c.def.MOUTH + 1];
  spread(s, 0, clamp(M * (30 * low - 6 * motion(s).y), 0, 2.5 * M * arms), 0);
}

function stroke(s: Swimmer, surface: number, human: boolean): void {
  const { c, style, phase, ability } = s;
  const M = massOf(s);
  const mouth = c.rag.x[3 * c.def.MOUTH + 1];
  const wanted = surface + MOUTH_OVER[c.def.kind];
  const demand = M * (30 * (wanted - mouth) - 6 * motion(s).y);
  const lift = clamp(demand, 0, ceiling(s, M, surface - mouth));

  let hx = 0;
  let hz = 0;
  if (style === 'thrash') {
    hx = 0.8 * M * sin(0.9 * phase);
    hz = 0.8 * M * cos(1.3 * phase);
  } else if (s.hasGoal && (style === 'swim' || style === 'paddle')) {
    const root = 3 * c.def.ROOT;
    const dx = s.goal.x - c.rag.x[root];
    const dz = s.goal.z - c.rag.x[root + 2];
    const d = flat(dx, dz);
    const push = min(2.6 * M, ability * (human ? 1.55 : 1.6) * s.urgency * M * drive(s));
    if (d > 1e-6) {
      hx = (dx / d) * push;
      hz = (dz / d) * push;
    }
  }
  s.effort = min(1, (lift + flat(hx, hz)) / (FULL_EFFORT * M));
  if (style === 'idr' || style === 'under' || style === 'thrash') s.effort = max(0.75, s.effort);
  spread(s, hx, lift, hz);
}

/** N that the style can lift at this moment of the stroke. `deep`: m of water over the mouth. */
function ceiling(s: Swimmer, M: number, deep: number): number {
  const { style, phase, ability: a, sprint, stamina, urgency } = s;
  switch (style) {
    case 'tread':
      return 2.6 * a * M * (0.8 + 0.2 * sin(2 * phase));
    case 'swim': {
      const breast = 0.45 + 0.55 * max(0, sin(phase));
      const crawl = 0.8 + 0.2 * abs(sin(2 * phase)); // the face is not pushed under between strokes
      return 2.6 * a * M * (breast * (1 - sprint) + crawl * sprint);
    }
    case 'paddle':
      return 3.8 * a * M * (0.7 + 0.3 * sin(2 * phase));
    case 'idr':
      return 2.6 * (0.5 + 0.6 * a) * M * sqrt(stamina) * max(0, sin(1.2 * phase));
    case 'under': {
      const kick = 0.5 + 0.5 * max(0, sin(phase));
      const despair = (1 + min(1.6, 0.45 * max(0, deep))) * urgency;
      return 2.4 * (0.35 + a) * M * (0.3 + 0.7 * sqrt(stamina)) * kick * despair;
    }
    case 'thrash':
      return 2.2 * (0.3 + 0.5 * a) * M * max(0, sin(1.7 * phase));
    default:
      return 0;
  }
}

/** How hard the stroke drives forward now: the breaststroke in pulses, the crawl steadily and harder. */
function drive({ style, phase, sprint }: Swimmer): number {
  if (style === 'paddle') return 0.8;
  const breast = 0.35 + 0.65 * max(0, sin(phase));
  return breast * (1 - sprint) + 1.5 * (0.75 + 0.25 * abs(sin(2 * phase))) * sprint;
}

// ---- each substep

const FOOTING = 60; // steps after a climb until the feet must stand on something

export function apply(s: Swimmer): void {
  const { c, F, style } = s;
  if (c.phys.dead || c.phys.conscious < 0.2) return; // the hands open
  if (style === 'climb') c.rag._climbs = FOOTING;
  goAlong(s);
  for (let i = 0, o = 0; i < c.def.NP; i++, o += 3) {
    if (F[o] !== 0 || F[o + 1] !== 0 || F[o + 2] !== 0) c.rag.force(i, F[o], F[o + 1], F[o + 2]);
  }
  if (c.def.kind !== 'human' || (style !== 'cling' && style !== 'climb')) return;
  if (s.ladder) ladderApply(s);
  // Over the edge the hands let go: they would pull the body back.
  const over = style === 'climb' && !s.ladder && c.rag.x[3 * P.CHEST + 1] > c.world.pool.lip + 0.12;
  if (s.holds && !over) for (let side = 0; side < 2; side++) hold(s, side);
}

/** A spring from the wrist to what the hand holds. */
function hold({ c, hands }: Swimmer, side: number): void {
  const arm = c.caps?.arm?.[side] ?? 0;
  if (arm < 0.2) return;
  const { x, px } = c.rag;
  const o = 3 * (P.WRI_L + side);
  const hz = S.sim.physicsHz;
  const h = hands[side];
  let fx = 12 * (60 * (h.x - x[o]) - 8 * hz * (x[o] - px[o]));
  let fy = 12 * (60 * (h.y + 0.03 - x[o + 1]) - 8 * hz * (x[o + 1] - px[o + 1]));
  let fz = 12 * (60 * (h.z - x[o + 2]) - 8 * hz * (x[o + 2] - px[o + 2]));
  const most = 250 * (c.caps?.hand?.[side] ?? 0) + 50;
  const size = sqrt(fx * fx + fy * fy + fz * fz);
  if (size > most) {
    fx *= most / size;
    fy *= most / size;
    fz *= most / size;
  }
  c.rag.force(P.WRI_L + side, fx, fy, fz);
}
