// drawing.ts: how bullets in the air are seen: a short glow at the bullet, a faint trail behind it, and the
// bullet itself. All strips are one mesh, all bullets of one look another.

import {
  BufferAttribute,
  BufferGeometry,
  DoubleSide,
  DynamicDrawUsage,
  InstancedMesh,
  Matrix4,
  Mesh,
  MeshStandardMaterial,
  type PerspectiveCamera,
  Quaternion,
  type Scene,
  ShaderMaterial,
  type Texture,
  Vector3,
} from 'three';
import { S } from '../../core/settings';
import { placeCopy } from '../../fx/instances';
import type { BulletEntry } from './bullets';
import { bulletGeo, bulletMat, PROJ } from './projectiles';

export const MAX = 96; // bullets, with the trails that fade
export const TRAIL_LIFE = 0.28; // s
const STRIPS = 2 * MAX;
const CONVERGE = 7; // m on which a bullet moves from the drawn muzzle to its true path
const FAINTEST = 0.002;
const LEAST_WIDTH = 0.0022; // of the distance, so that a far strip stays visible

type Rgb = readonly [r: number, g: number, b: number];
const GLOW: Rgb = [2.2, 1.8, 1.0];
const DRAGON_GLOW: Rgb = [2.4, 1.2, 0.35];
const TRAIL: Rgb = [0.92, 0.92, 0.95];
const DULL = new Set(['bean', 'pepper']); // they don't glow

const Z = new Vector3(0, 0, 1);
const UNIT = new Vector3(1, 1, 1);
const head = new Vector3();
const tail = new Vector3();
const point = new Vector3();
const side = new Vector3();
const toEye = new Vector3();
const turn = new Quaternion();
const matrix = new Matrix4();

export class BulletDrawing {
  private readonly models = new Map<string, InstancedMesh>();
  private readonly looks: InstancedMesh[] = []; // the same, to go through
  private readonly geo = new BufferGeometry();
  private readonly position = dynamic(3);
  private readonly across = dynamic(2); // 0 tail .. 1 head; -1 .. 1 from edge to edge
  private readonly opacity = dynamic(1);
  private readonly color = dynamic(3);
  private readonly told = [this.position, this.across, this.opacity, this.color].map((attribute) => ({
    attribute,
    range: { start: 0, count: 0 }, // the renderer only borrows it
  }));
  private readonly eye = new Vector3();
  private filled = 0; // strips
  private isShown = false; // something was drawn in the last frame

  constructor(
    private readonly scene: Scene,
    private readonly surroundings: Texture | null,
  ) {
    this.geo
      .setAttribute('position', this.position)
      .setAttribute('across', this.across)
      .setAttribute('opacity', this.opacity)
      .setAttribute('color', this.color)
      .setIndex(Array.from({ length: STRIPS }, (_, k) => [0, 1, 2, 2, 1, 3].map((i) => 4 * k + i)).flat())
      .setDrawRange(0, 0);
    const strips = new Mesh(this.geo, createStripMaterial());
    strips.frustumCulled = false;
    strips.renderOrder = 8; // over flames and smoke
    scene.add(strips);
    for (const look of PROJ) this.model(look);
  }

  draw(list: readonly BulletEntry[], camera: PerspectiveCamera): void {
    if (list.length === 0 && !this.isShown) return;
    this.isShown = list.length > 0;
    this.eye.copy(camera.position);
    this.filled = 0;
    for (let i = 0; i < this.looks.length; i++) this.looks[i].count = 0;
    for (let i = 0; i < list.length; i++) {
      const entry = list[i];
      drawnAt(entry, entry.st.o, head);
      if (entry.dead <= 0 && !entry.st.kc) {
        if (entry.st.alive) this.place(entry);
        this.glow(entry);
      }
      this.trail(entry);
    }
    this.upload();
  }

  clear(): void {
    this.filled = 0;
    for (const mesh of this.looks) mesh.count = 0;
    this.upload();
  }

  private model(look: string): InstancedMesh {
    const known = this.models.get(look);
    if (known) return known;
    const material = bulletMat(look);
    if (material instanceof MeshStandardMaterial) material.envMap = this.surroundings;
    const mesh = new InstancedMesh(bulletGeo(look), material, MAX);
    mesh.instanceMatrix.setUsage(DynamicDrawUsage);
    mesh.frustumCulled = false;
    mesh.visible = false;
    mesh.count = 0;
    this.models.set(look, mesh);
    this.looks.push(mesh);
    this.scene.add(mesh);
    return mesh;
  }

  private place({ kind, st }: BulletEntry): void {
    const mesh = this.model(kind);
    if (mesh.count >= MAX) return;
    turn.setFromUnitVectors(Z, st.dir);
    placeCopy(mesh, mesh.count++, matrix.compose(head, turn, UNIT));
  }

  /** As long as the way of the last frame and a half; none while the world stands still. */
  private glow(entry: BulletEntry): void {
    const { st, prev, prev2, kind, rifle } = entry;
    const moved = 0.75 * prev2.distanceTo(st.o) + 0.25 * prev.distanceTo(st.o);
    if (moved <= 0.02 || DULL.has(kind)) return;
    const length = Math.min(5, Math.max(0.25, moved), st.flown + 0.01);
    drawnAt(entry, point.copy(st.o).addScaledVector(st.dir, -length), tail);
    const color = kind === 'dragon' ? DRAGON_GLOW : GLOW;
    this.strip(tail, head, rifle ? 0.012 : 0.009, st.alive ? 1 : 0.6, color);
  }

  private trail(entry: BulletEntry): void {
    const { pts, st, dead, rifle, start } = entry;
    const fade = dead < 0 ? 1 : 1 - dead / TRAIL_LIFE;
    const opacity = Math.min(1, 0.32 * fade * S.fx.tracers);
    if (!pts) {
      drawnAt(entry, start, tail);
      this.strip(tail, head, rifle ? 0.006 : 0.005, opacity, TRAIL);
      return;
    }
    drawnAt(entry, pts[0], tail);
    for (let i = 1; i <= pts.length; i++) {
      if (i < pts.length) drawnAt(entry, pts[i], point);
      else point.copy(head);
      if (st.kc) this.strip(tail, point, 0.0012, 0.5 * opacity, TRAIL, true);
      else this.strip(tail, point, 0.007, opacity, TRAIL);
      tail.copy(point);
    }
  }

  /** A flat band from a to b that shows its width w, m on either side, to the camera. */
  private strip(a: Vector3, b: Vector3, w: number, opacity: number, color: Rgb, thin = false): void {
    if (this.filled >= STRIPS || opacity <= FAINTEST || a.distanceTo(b) < 1e-4) return;
    const wide = thin ? w : Math.max(w, LEAST_WIDTH * b.distanceTo(this.eye));
    side.subVectors(b, a);
    side.crossVectors(toEye.subVectors(a, this.eye), side).normalize().multiplyScalar(wide);
    const v = 4 * this.filled++;
    for (let k = 0; k < 4; k++) {
      const end = k < 2 ? a : b;
      const way = k % 2 === 0 ? -1 : 1;
      this.position.setXYZ(v + k, end.x + way * side.x, end.y + way * side.y, end.z + way * side.z);
      this.across.setXY(v + k, k < 2 ? 0 : 1, way);
      this.opacity.setX(v + k, opacity);
      this.color.setXYZ(v + k, color[0], color[1], color[2]);
    }
  }

  private upload(): void {
    for (let i = 0; i < this.looks.length; i++) {
      const mesh = this.looks[i];
      mesh.visible = mesh.count > 0;
      if (mesh.visible) mesh.instanceMatrix.needsUpdate = true;
    }
    this.geo.setDrawRange(0, 6 * this.filled);
    if (this.filled === 0) return;
    for (let i = 0; i < this.told.length; i++) {
      const { attribute, range } = this.told[i];
      range.count = 4 * this.filled * attribute.itemSize;
      attribute.updateRanges[0] = range;
      attribute.needsUpdate = true;
    }
  }
}

/** Where a point of the true path is drawn: it begins at the muzzle, not at the eye. */
function drawnAt({ start, st, off }: BulletEntry, p: Vector3, out: Vector3): void {
  const d = out.subVectors(p, start).dot(st.dir);
  const k = Math.max(0, 1 - d / CONVERGE);
  out.copy(p).addScaledVector(off, k * k);
}

function dynamic(size: number): BufferAttribute {
  return new BufferAttribute(new Float32Array(4 * STRIPS * size), size).setUsage(DynamicDrawUsage);
}

function createStripMaterial(): ShaderMaterial {
  return new ShaderMaterial({
    vertexShader: VERTEX,
    fragmentShader: FRAGMENT,
    transparent: true,
    premultipliedAlpha: true,
    depthWrite: false,
    side: DoubleSide,
    toneMapped: false,
  });
}

const VERTEX = /* glsl */ `
attribute vec2 across;
attribute float opacity;
attribute vec3 color;
varying vec2 vAcross;
varying vec4 vColor;

void main() {
  vAcross = across;
  vColor = vec4(color, opacity);
  gl_Position = projectionMatrix * modelViewMatrix * vec4(position, 1.0);
}`;

// Brightest along the middle, nothing at the tail. Colours are given as they are seen on the screen.
const FRAGMENT = /* glsl */ `
varying vec2 vAcross;
varying vec4 vColor;

void main() {
  float edge = 1.0 - vAcross.y * vAcross.y;
  float a = vColor.a * edge * edge * vAcross.x;
  vec3 seen = linearToOutputTexel(sRGBTransferEOTF(vec4(vColor.rgb, 1.0))).rgb;
  gl_FragColor = vec4(seen * a, a);
}`;
