// revolver.ts: the revolver's cylinder, its six chambers, hammer and trigger.

import { Mesh, MeshStandardMaterial } from 'three';
import { clamp01 } from '../../core/maths';
import { Kit } from '../../world/kit';
import { REV_COCK } from '../firing';
import type { HeldPose } from '../held-pose';
import { EJECT, seqAt } from '../reloading';
import type { Chamber, LongGunView } from './long-gun-view';
import type { GunModelData, MovingMesh } from './model-data';

const SIXTH = Math.PI / 3;
const OUT = 1.4; // rad that the cylinder swings out
const HINGE = { left: 0.34, below: 1.12 }; // x the cylinder's radius: the frame's lower left edge
const [COCKING, COCKED] = REV_COCK;
export const HAMMER_CYCLE = COCKED + 0.05; // s
const OPEN = seqAt('revolver', 'open');
const LOAD = seqAt('revolver', 'load1');
const CLOSE = seqAt('revolver', 'close');

// ---- the shot

export function turnCylinder(view: LongGunView): void {
  view.revT = 0;
  view.spin += SIXTH;
  view.cham[top(view)] = 'spent';
  view.revN++;
  view.roundsChanged = true;
}

/** The chamber in line with the barrel. */
const top = ({ revN }: LongGunView) => (6 - (revN % 6)) % 6;

/** Once a frame. The hammer falls, rests, and is drawn back, which turns the cylinder to the next chamber. */
export function moveCylinder(view: LongGunView, { cyl, hammer, trigger }: GunModelData): void {
  if (!cyl) return;
  if (view.roundsChanged || !cyl.userData.rounds) showRounds(cyl, view.cham);
  view.roundsChanged = false;
  const t = view.revT;
  const fired = t >= 0;
  const drawn = clamp01((t - COCKING) / (COCKED - COCKING));
  const turn = fired ? clamp01((t - COCKING) / 0.22) : 1;
  if (hammer) hammer.rotation.x = 0.55 * (fired ? (t < COCKING ? 1 - clamp01(t / 0.015) : drawn) : 1);
  if (trigger) trigger.rotation.x = fired ? -0.4 * (1 - clamp01((t - 0.04) / 0.12)) : 0;
  swing(cyl, OUT * swungOut(view.reloadT), view.spin - SIXTH * (1 - turn));
}

/** Out to the gun's left, about a hinge parallel to the barrel, and clear of the frame. */
function swing(cyl: MovingMesh, out: number, angle: number): void {
  const { home, r = 0.015 } = cyl.userData;
  const right = HINGE.left * r; // from the hinge to the closed cylinder's axis
  const up = HINGE.below * r;
  if (home) {
    cyl.position.x = home.x + right * (Math.cos(out) - 1) - up * Math.sin(out);
    cyl.position.y = home.y + up * (Math.cos(out) - 1) + right * Math.sin(out);
  }
  cyl.rotation.z = out + angle;
}

// ---- the reload

/** 0 closed .. 1 swung out. */
const swungOut = (t: number) =>
  t < 0 ? 0 : clamp01((t - OPEN - 0.02) / 0.08) * clamp01((CLOSE + 0.07 - t) / 0.05);

/** In the middle of the view, so that the cylinder's back is seen: muzzle up to drop the cases, down to load. */
export function holdOpen({ at, turn }: HeldPose, t: number, k: number): void {
  const up = clamp01((t - 0.1) / 0.06) * clamp01((LOAD - 0.04 - t) / 0.08);
  at.x -= 0.1 * k;
  at.y += 0.08 * k;
  at.z += 0.2 * k; // near enough to tell a fired case from a live one
  turn.z += 0.75 * k;
  turn.x += 0.75 * up - 0.18 * k * (1 - up);
}

export function chamberCue(view: LongGunView, cue: string): void {
  const empty = view.cham.filter((chamber) => chamber === 'empty').length;
  if (cue === EJECT) change(view, 'spent', 'empty', 1);
  else if (cue === 'load1') change(view, 'empty', 'live', Math.ceil(empty / 2));
  else if (cue === 'load2') change(view, 'empty', 'live', empty);
  else if (cue === 'done') view.cham.fill('live');
  view.roundsChanged = true;
}

/** The first n such chambers, from the one in line with the barrel on. */
function change(view: LongGunView, from: Chamber, to: Chamber, n: number): void {
  const { cham } = view;
  for (let i = 0; i < 6 && n > 0; i++) {
    const chamber = (top(view) + i) % 6;
    if (cham[chamber] !== from) continue;
    cham[chamber] = to;
    n--;
  }
}

// ---- what is seen in the chambers

const HOLE = 0x080808;
const look = new MeshStandardMaterial({ vertexColors: true, roughness: 0.35, metalness: 0.6 });

/** Rims, primers and bullets lie as thin discs on both faces of the cylinder. */
function showRounds(cyl: MovingMesh, chambers: readonly Chamber[]): void {
  if (!cyl.geometry.boundingBox) cyl.geometry.computeBoundingBox();
  const { min, max } = cyl.geometry.boundingBox!;
  const R = (max.y - min.y) / 2;
  const kit = new Kit();
  chambers.forEach((chamber, k) => {
    const angle = Math.PI / 2 + k * SIXTH;
    const x = 0.56 * R * Math.cos(angle);
    const y = 0.56 * R * Math.sin(angle);
    const disc = (r: number, thick: number, color: number, z: number, sides: number) =>
      kit.cyl(0.19 * R * r, thick, color, x, y, z, Math.PI / 2, 0, 0, sides);
    if (chamber === 'empty') disc(1, 0.0006, HOLE, max.z + 0.0003, 12);
    else {
      disc(1.1, 0.0012, 0xb8893a, max.z + 0.0006, 14);
      disc(0.38, 0.0008, 0xc8c2b2, max.z + 0.0014, 10);
    }
    if (chamber === 'spent') disc(0.15, 0.0006, 0x2e271e, max.z + 0.0019, 8); // the firing pin's dent
    disc(0.92, 0.0006, chamber === 'live' ? 0xa8643a : HOLE, min.z - 0.0003, 12);
  });
  const { rounds } = cyl.userData;
  if (rounds) {
    rounds.geometry.dispose();
    rounds.geometry = kit.geometry();
    return;
  }
  const mesh = new Mesh(kit.geometry(), look);
  mesh.frustumCulled = false;
  cyl.add(mesh);
  cyl.userData.rounds = mesh;
}
