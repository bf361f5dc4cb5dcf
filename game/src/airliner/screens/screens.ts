// screens.ts: the six screens of the cockpit. One after the other they look whether their page has changed.

import { Mesh, MeshBasicMaterial, PlaneGeometry, type Scene, Vector3 } from 'three';
import { blankCanvas, type Pen, textureOf } from '../../core/drawn-texture';
import type { ScreenRecord } from '../../world/maps/airliner/model/records';
import type { CockpitScreen, FlightData, ScreenHit } from '../records';
import { cabinDisplay } from './cabin-display';
import { compass } from './compass';
import { drawDamage, drawGlow, strike, whole } from './damage';
import { engineDisplay } from './engine-display';
import { flightDisplay } from './flight-display';
import { type Page, SIZE } from './page';

const TURN = 0.016; // s between two screens
const DARK = '#020304';

const from = new Vector3();
const way = new Vector3();

export class Screens {
  readonly list: readonly CockpitScreen[];
  private readonly glass = tubeGlass();
  private st: FlightData | null = null; // the airliner's own, and alive
  private waited = 0; // s
  private next = 0; // whose turn it is

  constructor(scene: Scene, screens: readonly ScreenRecord[]) {
    this.list = screens.map((record) => lit(scene, record));
  }

  /** Once a frame of dt s. */
  update(dt: number, st: FlightData): void {
    this.st = st;
    this.waited += dt;
    if (this.waited < TURN || !this.list.length) return;
    this.waited = 0;
    this.refresh(this.list[this.next], st);
    this.next = (this.next + 1) % this.list.length;
  }

  /** Draws it if it shows something else than before. */
  private refresh(s: CockpitScreen, st: FlightData): void {
    const { pen, map, dmg } = s;
    const live = !dmg.dead && st.power;
    const view = live ? pageOf(s)(st) : null;
    const shown = `${dmg.dead} ${dmg.hits} ${view?.key}`;
    if (!pen || !map || shown === s.shown) return;
    s.shown = shown;
    pen.fillStyle = DARK;
    pen.fillRect(0, 0, SIZE, SIZE);
    view?.draw(pen);
    if (view && this.glass) pen.drawImage(this.glass, 0, 0);
    if (dmg.dead) drawGlow(pen);
    drawDamage(pen, dmg);
    map.needsUpdate = true;
  }

  /** The nearest screen within maxT m, from either side. */
  ray(o: Vector3, d: Vector3, maxT: number, out?: ScreenHit): ScreenHit | null {
    let hit: ScreenHit | null = null;
    let nearest = maxT;
    for (const s of this.list) {
      from.copy(o).applyMatrix4(s.inv);
      way.copy(d).transformDirection(s.inv);
      const t = -from.z / way.z;
      if (!(t >= 0 && t <= nearest)) continue;
      const u = 0.5 + (from.x + t * way.x) / s.w;
      const v = 0.5 - (from.y + t * way.y) / s.h;
      if (Math.min(u, v) < 0 || Math.max(u, v) > 1) continue;
      nearest = t;
      hit = Object.assign(hit ?? out ?? {}, { s, t, u, v });
    }
    return hit;
  }

  /** At (u, v) from the left and the top, 0..1. `k`: strength of a blow. */
  hit(s: CockpitScreen, u: number, v: number, kind: 'bullet' | 'blunt', k = 1): void {
    strike(s.dmg, u * SIZE, v * SIZE, kind === 'bullet', k);
    s.shown = '';
    if (this.st) this.refresh(s, this.st);
  }

  reset(): void {
    for (const { dmg } of this.list) Object.assign(dmg, whole());
  }
}

/** Lies just before the model's own. */
function lit(scene: Scene, record: ScreenRecord): CockpitScreen {
  const pen = blankCanvas(SIZE, SIZE);
  const map = pen && textureOf(pen);
  const material = new MeshBasicMaterial({ map, toneMapped: false });
  const mesh = new Mesh(new PlaneGeometry(record.w, record.h), material);
  mesh.applyMatrix4(record.mat);
  scene.add(mesh);
  return { ...record, dmg: whole(), pen, map, inv: record.mat.clone().invert(), shown: '' };
}

function pageOf({ id }: CockpitScreen): Page {
  if (id.startsWith('pfd')) return flightDisplay;
  if (id.startsWith('nd')) return compass;
  return id === 'ewd' ? engineDisplay : cabinDisplay;
}

/** What a picture tube lays over every page: dark rows, and darker edges. */
function tubeGlass(): HTMLCanvasElement | null {
  const pen: Pen | null = blankCanvas(SIZE, SIZE);
  if (!pen) return null;
  pen.fillStyle = 'rgba(0, 0, 0, 0.22)';
  for (let y = 0; y < SIZE; y += 3) pen.fillRect(0, y, SIZE, 1);
  const middle = SIZE / 2;
  const edges = pen.createRadialGradient(middle, middle, 90, middle, middle, 190);
  edges.addColorStop(0, 'rgba(0, 0, 0, 0)');
  edges.addColorStop(1, 'rgba(0, 0, 0, 0.6)');
  pen.fillStyle = edges;
  pen.fillRect(0, 0, SIZE, SIZE);
  return pen.canvas;
}
