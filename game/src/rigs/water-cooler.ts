// water-cooler.ts: the big bottle on a water dispenser. Bullets and fragments hole it, and through every hole under its
// water line it leaks, the faster the higher the water stands over the hole.

import {
  type BufferGeometry,
  CircleGeometry,
  CylinderGeometry,
  DoubleSide,
  Group,
  InstancedMesh,
  Matrix4,
  Mesh,
  MeshBasicMaterial,
  MeshStandardMaterial,
  SphereGeometry,
  Vector3,
} from 'three';
import { pull } from '../core/gravity';
import { clamp, FRACTION } from '../core/maths';
import { uniform } from '../core/random';
import type { Game } from '../game';
import type { BlastTarget } from '../ports';
import type { Point } from '../world/course';

const R = 0.135; // m, of the bottle
const H = 0.42; // m, of its body: 24 litres
const NECK = 0.06; // m, below the body
const HOLE_A = Math.PI * 0.0035 ** 2; // m2
const MAXH = 24; // holes
const BRIM = 0.005; // m: no hole is nearer to the body's ends
const DRY = 0.001; // m of water over a hole that no longer run out
const FLOW = 0.6; // share of the ideal flow that passes a sharp-edged hole
const DROPS = 1.5e6; // for each m3
const MOST_DROPS = 6; // from one hole in one step
const JET = 0.12; // of the spread that a spray has
const LOUDEST = 1 / 4000; // m3/s
const FRAGMENTS = { from: 15, most: 6 }; // kPa for each hole

export interface CoolerHole {
  y: number; // m over the body's bottom
  a: number; // rad about the vertical, from +x towards +z
  nx: number; // outwards
  nz: number;
}

/** m to where a ray enters and leaves the body, as far as it does. `t` is the first of them. */
export interface CoolerRayHit {
  t0: number | null;
  t1: number | null;
  t: number;
}

const at = new Vector3();
const turn = new Matrix4();

export class WaterCooler implements BlastTarget {
  readonly c: Vector3; // middle of the body's bottom
  level = H; // m of water
  readonly holes: CoolerHole[] = [];
  readonly group = new Group();
  readonly water = waterColumn();
  readonly holeIM = holeMarks();
  _pouring = false; // one hears it
  private flow = FRACTION; // m3/s

  /** `place`: the top of the dispenser. */
  constructor(
    private readonly game: Game,
    place: Point,
  ) {
    this.c = new Vector3(place.x, place.y + NECK, place.z);
    this.group.position.copy(this.c);
    this.group.add(this.water, shell(), this.holeIM);
    game.world.scene.add(this.group);
    this.showLevel();
  }

  /** Full, and whole again. */
  refill(): void {
    this.holes.length = this.holeIM.count = 0;
    this.level = H;
    this.flow = 0;
    this.showLevel();
    this.hush();
  }

  /** The bottle's upright wall alone, along the unit vector d. */
  ray(o: Vector3, d: Vector3, maxT: number): CoolerRayHit | null {
    const a = d.x ** 2 + d.z ** 2;
    if (a < 1e-9) return null;
    const ox = o.x - this.c.x;
    const oz = o.z - this.c.z;
    const b = ox * d.x + oz * d.z;
    const disc = b * b - a * (ox * ox + oz * oz - R * R);
    if (disc <= 0) return null;
    const half = Math.sqrt(disc);
    const crossing = (t: number): number | null => {
      const y = o.y + d.y * t - this.c.y;
      return t >= 0 && t <= maxT && y > 0 && y < H ? t : null;
    };
    const t0 = crossing((-b - half) / a);
    const t1 = crossing((-b + half) / a);
    const t = t0 ?? t1;
    return t === null ? null : { t0, t1, t };
  }

  /** Holes it where the ray has met it. */
  shot(o: Vector3, d: Vector3, { t0, t1 }: CoolerRayHit): void {
    for (const t of [t0, t1]) if (t !== null) this._hole(at.copy(o).addScaledVector(d, t));
    this.game.audio.impact('soft', at);
  }

  /** Fragments. `OP`: kPa at a distance in m. */
  blast(centre: Readonly<Vector3>, OP: (d: number) => number): void {
    const n = Math.min(
      FRAGMENTS.most,
      Math.floor(OP(Math.max(0.3, this.c.distanceTo(centre))) / FRAGMENTS.from),
    );
    for (let i = 0; i < n; i++) {
      const a = uniform(0, 2 * Math.PI);
      this._hole(at.set(this.c.x + R * Math.cos(a), this.c.y + uniform(0, H), this.c.z + R * Math.sin(a)));
    }
  }

  /** Through the wall beside the point p. */
  _hole(p: Vector3): void {
    if (this.holes.length >= MAXH) return;
    const a = Math.atan2(p.z - this.c.z, p.x - this.c.x);
    const hole = { y: clamp(p.y - this.c.y, BRIM, H - BRIM), a, nx: Math.cos(a), nz: Math.sin(a) };
    const { y, nx, nz } = hole;
    const out = R + 0.001;
    turn.makeRotationY(Math.PI / 2 - a).setPosition(out * nx, y, out * nz);
    this.holeIM.setMatrixAt(this.holes.length, turn);
    this.holeIM.instanceMatrix.needsUpdate = true;
    this.holeIM.count = this.holes.push(hole);
  }

  /** One substep of h seconds: Torricelli's law, v = sqrt(2 g head), at every hole under water. */
  step(h: number): void {
    if (h <= 0 || this.holes.length === 0) return;
    this.flow = 0;
    for (const hole of this.holes) {
      const head = this.level - hole.y;
      if (head <= DRY) continue;
      const v = Math.sqrt(2 * pull() * head);
      const q = FLOW * HOLE_A * v;
      this.flow += q;
      this.spurt(hole, v, Math.min(MOST_DROPS, Math.floor(q * DROPS * h + Math.random())));
    }
    if (this.flow <= 0) return;
    this.level = Math.max(0, this.level - (this.flow * h) / (Math.PI * R * R));
    this.showLevel();
  }

  private spurt({ y, nx, nz }: CoolerHole, v: number, drops: number): void {
    const { c, game } = this;
    const out = R + 0.004;
    if (drops <= 0) return;
    game.water?.spit(c.x + out * nx, c.y + y, c.z + out * nz, nx, 0.02, nz, drops, 0.9 * v, JET);
  }

  /** Once a frame. While the world stands still, no water is heard. */
  update(simDt: number): void {
    const k = simDt > 0 ? Math.min(1, this.flow / LOUDEST) : 0;
    if (k <= 0) {
      if (this._pouring) this.hush();
      return;
    }
    this._pouring = true;
    this.game.audio.trickle(this, at.copy(this.c).setY(this.c.y + 0.1), k);
  }

  private hush(): void {
    this._pouring = false;
    this.game.audio.trickle(this, null, 0);
  }

  private showLevel(): void {
    const { water, level } = this;
    water.visible = level > 0.001;
    water.scale.y = Math.max(0.0005, level);
    water.position.y = level / 2;
  }
}

// ---- how it looks, from the middle of the body's bottom

const SIDES = 28;
const PLASTIC = { roughness: 0.15, metalness: 0, opacity: 0.28 };

function shell(): Group {
  const look = new MeshStandardMaterial({
    color: 0x9fd0e6,
    ...PLASTIC,
    transparent: true,
    depthWrite: false,
    side: DoubleSide,
  });
  const parts = [
    new CylinderGeometry(R, R, H, SIDES, 1, true).translate(0, H / 2, 0),
    new SphereGeometry(R, SIDES, 8, 0, 2 * Math.PI, 0, Math.PI / 2).scale(1, 0.35, 1).translate(0, H, 0),
    new CylinderGeometry(0.9 * R, 0.035, NECK, 20, 1, true).translate(0, -NECK / 2, 0), // it stands on its head
  ];
  const group = new Group();
  for (const part of parts) {
    const mesh = new Mesh(part, look);
    mesh.renderOrder = 6;
    group.add(mesh);
  }
  return group;
}

function waterColumn(): Mesh<BufferGeometry, MeshStandardMaterial> {
  const look = { color: 0x5aa8cf, roughness: 0.05, transparent: true, opacity: 0.45, depthWrite: false };
  const mesh = new Mesh<BufferGeometry, MeshStandardMaterial>(
    new CylinderGeometry(R - 0.004, R - 0.004, 1, SIDES),
    new MeshStandardMaterial(look),
  );
  mesh.renderOrder = 5;
  return mesh;
}

function holeMarks(): InstancedMesh {
  const look = new MeshBasicMaterial({ color: 0x0c1a22, side: DoubleSide });
  const marks = new InstancedMesh(new CircleGeometry(0.005, 8), look, MAXH);
  marks.frustumCulled = false;
  marks.count = 0;
  return marks;
}
