// cab-glass.ts: the five panes of the crane's cab. Bullets and blasts crack them, and in the end they fall out in pieces.

import {
  type CanvasTexture,
  DoubleSide,
  Matrix4,
  Mesh,
  MeshStandardMaterial,
  PlaneGeometry,
  Vector3,
} from 'three';
import { blankCanvas, type Pen, textureOf } from '../../core/drawn-texture';
import { uniform } from '../../core/random';
import { glassCracks } from '../../doors/sheet/cracks';
import type { Game } from '../../game';
import type { Crane } from './crane';

const PX = 256; // of each pane's picture
const CLEAR = 'rgba(150, 185, 196, 0.2)';
const TOUGH = 2500; // J that a pane takes,
const MOST = 0.9; // and the share that it loses to one hit at most
const PIECES = { perM2: 50, most: 60, color: 0xbfd8de, long: 0.055 }; // m
const FAR = 8; // m from where the crane turns to its farthest pane
const BREAKS = 7; // kPa
const CRACKS = 3; // kPa
const SWEPT = 8; // m around the cab

export interface CabPane {
  readonly m: Mesh; // of the house's group
  readonly w: number; // m
  readonly h: number;
  readonly pen: Pen | null; // null without a page
  readonly tex: CanvasTexture | null;
  hp: number; // 1 whole
  broken: boolean;
}

export interface GlassHit {
  P: CabPane;
  t: number; // m
  u: number; // 0..1, to the right
  v: number; // and downwards
}

const QUARTER = Math.PI / 2;

/** Sizes and middle, m, and how it is turned. */
interface Place {
  readonly w: number;
  readonly h: number;
  readonly at: readonly [x: number, y: number, z: number];
  readonly rx?: number;
  readonly ry?: number;
}

const PLACES: readonly Place[] = [
  { w: 1.5, h: 1.75, at: [2.93, 3.295, -2.05], ry: QUARTER }, // ahead
  { w: 1.5, h: 0.38, at: [2.93, 2.16, -2.05], ry: QUARTER }, // ahead and down
  { w: 1.6, h: 1.35, at: [2.1, 3.495, -2.83], ry: Math.PI }, // over the door
  { w: 1.15, h: 1.75, at: [2.32, 3.295, -1.27], ry: 0 }, // towards the boom
  { w: 1.1, h: 1.3, at: [2.3, 4.315, -2.05], rx: -QUARTER }, // up to the hook
];

const o = new Vector3();
const d = new Vector3();
const at = new Vector3();
const way = new Vector3();
const inverse = new Matrix4();

export class CabGlass {
  readonly panes: readonly CabPane[] = PLACES.map(makePane);

  constructor(private readonly game: Game) {}

  /** The nearest pane that a ray meets within maxT m. */
  ray({ axis }: Crane, from: Readonly<Vector3>, dir: Readonly<Vector3>, maxT: number): GlassHit | null {
    if (maxT < 1000 && from.distanceTo(axis) > maxT + FAR) return null;
    let hit: GlassHit | null = null;
    for (const P of this.panes) {
      if (P.broken) continue;
      inverse.copy(P.m.matrixWorld).invert();
      o.copy(from).applyMatrix4(inverse);
      d.copy(dir).transformDirection(inverse);
      if (Math.abs(d.z) < 1e-6) continue;
      const t = -o.z / d.z;
      if (t < 0 || t >= (hit?.t ?? maxT)) continue;
      const u = (o.x + t * d.x) / P.w + 0.5;
      const v = 0.5 - (o.y + t * d.y) / P.h;
      if (u >= 0 && u <= 1 && v >= 0 && v <= 1) hit = { P, t, u, v };
    }
    return hit;
  }

  /** A pane takes E J. */
  hit({ P, u, v }: Pick<GlassHit, 'P' | 'u' | 'v'>, E: number, dir: Readonly<Vector3> | null): void {
    P.hp -= Math.min(MOST, E / TOUGH);
    drawCracks(P, u, v, E);
    at.set((u - 0.5) * P.w, (0.5 - v) * P.h, 0).applyMatrix4(P.m.matrixWorld);
    this.game.audio.glassCrack(at.clone(), 0.5);
    if (P.hp <= 1e-9) this.shatter(P, dir);
  }

  /** `OP`: kPa at d m from the centre. */
  blast(centre: Readonly<Vector3>, OP: (d: number) => number): void {
    for (const P of this.panes) {
      if (P.broken) continue;
      way.setFromMatrixPosition(P.m.matrixWorld).sub(centre);
      const p = OP(Math.max(0.3, way.length()));
      if (p > BREAKS) this.shatter(P, way.normalize());
      else if (p > CRACKS) this.hit({ P, u: Math.random(), v: Math.random() }, 300 * p, null);
    }
  }

  /** New panes, and the pieces of the old ones are swept up. */
  repair(): void {
    for (const P of this.panes) {
      if (P.hp === 1 && !P.broken) continue;
      P.hp = 1;
      P.broken = false;
      P.m.visible = true;
      clean(P);
    }
    at.setFromMatrixPosition(this.panes[0].m.matrixWorld);
    this.game.shards.wipe(at.x, at.y, at.z, SWEPT, 1);
  }

  private shatter(P: CabPane, dir: Readonly<Vector3> | null): void {
    P.broken = true;
    P.m.visible = false;
    const { matrixWorld } = P.m;
    const pieces = Math.min(PIECES.most, Math.round(P.w * P.h * PIECES.perM2));
    for (let i = 0; i < pieces; i++) {
      at.set(uniform(-0.5, 0.5) * P.w, uniform(-0.5, 0.5) * P.h, 0).applyMatrix4(matrixWorld);
      way.set(uniform(-0.75, 0.75), uniform(0, 1.2), uniform(-0.75, 0.75));
      if (dir) way.addScaledVector(dir, uniform(1.5, 3.5));
      const long = PIECES.long * uniform(0.6, 1.8);
      this.game.shards.spawn(at.x, at.y, at.z, way.x, way.y, way.z, long, PIECES.color, true);
    }
    this.game.audio.impact('glass', at.setFromMatrixPosition(matrixWorld).clone());
  }
}

function makePane({ w, h, at: middle, rx = 0, ry = 0 }: Place): CabPane {
  const pen = blankCanvas(PX, PX);
  const tex = pen && textureOf(pen);
  const look = new MeshStandardMaterial({
    map: tex,
    transparent: true,
    roughness: 0.06,
    metalness: 0.1,
    side: DoubleSide,
    forceSinglePass: true,
    depthWrite: false,
  });
  const m = new Mesh(new PlaneGeometry(w, h), look);
  m.position.set(...middle);
  m.rotation.set(rx, ry, 0);
  m.renderOrder = 4;
  const P = { m, w, h, pen, tex, hp: 1, broken: false };
  clean(P);
  return P;
}

function clean({ pen, tex }: CabPane): void {
  if (!pen || !tex) return;
  pen.clearRect(0, 0, PX, PX);
  pen.fillStyle = CLEAR;
  pen.fillRect(0, 0, PX, PX);
  tex.needsUpdate = true;
}

function drawCracks({ pen, tex }: CabPane, u: number, v: number, E: number): void {
  if (!pen || !tex) return;
  const { rays, rings } = glassCracks(
    u,
    v,
    0.6 * Math.min(1, 0.4 + E / 2000),
    7 + Math.floor(5 * Math.random()),
  );
  pen.strokeStyle = 'rgba(235, 242, 245, 0.85)';
  pen.lineWidth = 1.1;
  for (const line of [...rays, ...rings]) {
    pen.beginPath();
    for (let i = 0; i + 1 < line.length; i += 2) pen.lineTo(line[i] * PX, line[i + 1] * PX);
    pen.stroke();
  }
  pen.fillStyle = 'rgba(240, 246, 248, 0.9)';
  pen.beginPath();
  pen.arc(u * PX, v * PX, 2.5, 0, 2 * Math.PI);
  pen.fill();
  tex.needsUpdate = true;
}
