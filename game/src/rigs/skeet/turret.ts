// turret.ts: the skeet launcher's turret: a barrel that leans out of a turntable, and slides back when it throws.

import { CylinderGeometry, DoubleSide, Group, type Texture, TorusGeometry } from 'three';
import { clamp } from '../../core/maths';
import type { FloorPoint } from '../../world/course';
import { Kit } from '../../world/kit';

const LEAN = 0.6; // rad from upright
const PIVOT = 0.95; // m over the ground
const MOUTH = 1.7; // m along the barrel
const TURNS = 1.5; // rad/s
const AIMED = 0.03; // rad
const KICK = 0.25; // m
const RECOVERS = 4; // 1/s

/** Where bodies leave it: m from its middle, and over the ground. */
export const MUZZLE = { ahead: MOUTH * Math.sin(LEAN), y: PIVOT + MOUTH * Math.cos(LEAN) };

export const METAL = { roughness: 0.45, metalness: 0.6 };
const DARK = { roughness: 0.8, metalness: 0.2, side: DoubleSide };
export const GREY = 0x6f7880;
const BLACK = 0x1c1c1e;
const RED = 0xc8141e;

export class Turret {
  readonly group = new Group();
  yawT = 0; // rad, where it is to aim: its +X then lies along the shot
  yawNow = 0;
  recoil = 0; // 0..1
  private readonly table = new Group();
  private readonly barrel = new Group();

  constructor({ x, z }: FloorPoint, envMap: Texture | null) {
    const metal = { ...METAL, envMap };
    const base = new Kit()
      .box(1.4, 0.5, 1.4, GREY, 0, 0.25)
      .cone(0.6, 0.55, 0.25, GREY, 0, 0.62, 0, 0, 0, 0, 24);
    const band = new Kit().box(1.42, 0.08, 1.42, RED, 0, 0.42);
    const cheeks = new Kit();
    for (const side of [-1, 1]) cheeks.box(0.5, 0.6, 0.1, GREY, 0, -0.05, 0.42 * side);
    const tube = new Kit()
      .add(new CylinderGeometry(0.34, 0.38, 2, 24, 1, true), GREY, 0, 0.7)
      .add(new TorusGeometry(0.32, 0.04, 10, 24), GREY, 0, MOUTH, 0, Math.PI / 2);
    const liner = new Kit()
      .add(new CylinderGeometry(0.3, 0.3, 1.96, 24, 1, true), BLACK, 0, 0.7)
      .cyl(0.3, 0.01, BLACK, 0, -0.25, 0, 0, 0, 0, 24);
    this.barrel.add(tube.mesh(metal), liner.mesh(DARK));
    const leaning = new Group().add(this.barrel);
    leaning.rotation.z = -LEAN;
    this.table.position.y = PIVOT;
    this.table.add(cheeks.mesh(metal), leaning);
    this.group.position.set(x, 0, z);
    this.group.add(base.mesh(metal), band.mesh({ roughness: 0.5, metalness: 0 }), this.table);
  }

  isAimed(): boolean {
    return Math.abs(this.yawT - this.yawNow) <= AIMED;
  }

  update(dt: number): void {
    this.recoil = Math.max(0, this.recoil - RECOVERS * dt);
    this.yawNow += clamp(this.yawT - this.yawNow, -TURNS * dt, TURNS * dt);
    this.table.rotation.y = this.yawNow;
    this.barrel.position.y = -KICK * this.recoil;
  }
}
