// bomber-marks.ts: what the bomber's pilot aims with: height and speed, the grenade, and where it would burst, drawn where
// the bent picture shows that place.

import { Vector3 } from 'three';
import { across } from '../../../core/mirrored';
import type { DroneTool } from '../drone';
import { blastR, GRENADE, RELOAD_BOMB } from '../kinds';
import { Mark, markLayer, place, Readout } from './drawing';

const BOMB_R = 0.8 * blastR(GRENADE.tnt); // m within which it is deadly
const CORNERS = 28;
const SIGHT = 200; // m
const MARGIN = 30; // units to the frame's edge
const ON_EDGE = 460; // units from the middle

const point = new Vector3();
const normal = new Vector3();
const spot = { x: 0, y: 0 };

export class BomberMarks {
  private readonly line = new Mark('', '6 6');
  private readonly ring = new Mark();
  private readonly centre = new Mark(); // a cross, or an arrow at the frame's edge
  private readonly alt = new Readout('ALT 0.0m');
  private readonly gs = new Readout('GS 0km/h');
  private readonly bomb = new Readout('BOMB x1');
  private readonly tti = new Readout('IMP --');

  constructor(root: HTMLElement) {
    root.append(
      markLayer(this.line, this.ring, this.centre),
      place(this.alt.el, 6.6, 58),
      place(this.gs.el, 6.6, 63),
      place(this.bomb.el, 95.8, 50, 'right'),
      place(this.tti.el, 95.8, 55, 'right'),
    );
  }

  /** Once a frame. `foreseen`: where a grenade would land has just been worked out anew. */
  update(d: DroneTool, foreseen: boolean): void {
    const { pos, vel, game } = d;
    const high = game.world.rayInFlight(pos.x, pos.y, pos.z, 0, -1, 0, SIGHT, normal);
    this.alt.write(`ALT ${Math.min(199, high).toFixed(1)}m`);
    this.gs.write(`GS ${Math.round(3.6 * Math.hypot(vel.x, vel.z))}km/h`);
    this.bomb.write(loadText(d));
    if (foreseen) this.draw(d);
  }

  private draw(d: DroneTool): void {
    const { impactT, impactAt } = d;
    if (impactT < 0 || !(d.bomb || d.reloadT > 0)) {
      this.tti.write('IMP --');
      for (const mark of [this.line, this.ring, this.centre]) mark.draw('');
      return;
    }
    this.tti.write(`IMP ${impactT.toFixed(1)}s`);
    this.ring.draw(ringPath(d));
    if (toScreen(d, impactAt)) {
      const inside = Math.max(Math.abs(spot.x - 500), Math.abs(spot.y - 500)) < 500 - MARGIN;
      this.line.draw(inside ? `M500 500L${at(spot.x, spot.y)}` : '');
      this.centre.draw(inside ? cross(spot.x, spot.y) : arrow(spot.x - 500, spot.y - 500));
    } else {
      this.line.draw('');
      this.centre.draw('');
    }
  }
}

function loadText({ reloadT, bomb }: DroneTool): string {
  if (reloadT > 0) return `RELOAD ${Math.round(100 * (1 - reloadT / RELOAD_BOMB))}%`;
  return bomb ? 'BOMB x1' : 'BOMB x0  [R]';
}

const at = (x: number, y: number) => `${x.toFixed(1)} ${y.toFixed(1)}`;

/** On the ground around the place. */
function ringPath(d: DroneTool): string {
  const { x, y, z } = d.impactAt;
  const points: string[] = [];
  for (let i = 0; i <= CORNERS; i++) {
    const a = (i / CORNERS) * 2 * Math.PI;
    point.set(x + BOMB_R * Math.cos(a), y + 0.05, z + BOMB_R * Math.sin(a));
    if (toScreen(d, point)) points.push(at(spot.x, spot.y));
  }
  return points.length > 1 ? `M${points.join('L')}` : '';
}

const cross = (x: number, y: number) =>
  `M${at(x - 14, y)}L${at(x + 14, y)}M${at(x, y - 22.4)}L${at(x, y + 22.4)}`;

function arrow(dx: number, dy: number): string {
  const k = ON_EDGE / Math.max(Math.abs(dx), Math.abs(dy), 1);
  const [x, y] = [500 + k * dx, 500 + k * dy];
  const a = Math.atan2(dy, dx);
  const [cos, sin] = [Math.cos(a), Math.sin(a)];
  const one = at(x - (26 * cos + 14 * sin), y - (26 * sin - 22.4 * cos));
  const other = at(x - (26 * cos - 14 * sin), y - (26 * sin + 22.4 * cos));
  return `M${one}L${at(x, y)}L${other}`;
}

const INVERSIONS = 4; // steps in which the lens is undone

/** Where the bent picture shows a point of the world: `spot`, 0..1000. False for what lies beside its depth. */
function toScreen({ fpv, post: { k } }: DroneTool, p: Vector3): boolean {
  const { x, y, z } = point.copy(p).project(fpv);
  if (z > 1 || z < -1) return false;
  const sx = x * fpv.aspect;
  let [ox, oy] = [sx, y];
  for (let i = 0; i < INVERSIONS; i++) {
    const back = (1 + 1.6 * k) / (1 + k * (ox * ox + oy * oy));
    ox = sx * back;
    oy = y * back;
  }
  spot.x = ((across() * ox) / fpv.aspect + 1) * 500;
  spot.y = (1 - oy) * 500;
  return true;
}
