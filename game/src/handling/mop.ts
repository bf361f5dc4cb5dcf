// mop.ts: cleans up after the player: a corpse or a loose limb goes at a click, and whatever lies on floors and walls at
// a stroke.

import { DoubleSide, Mesh, MeshBasicMaterial, type PerspectiveCamera, RingGeometry, Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import { nearestBody } from '../body/creature/picking';
import { DROP } from '../body/health/fluids';
import type { Input } from '../core/input';
import { clamp } from '../core/maths';
import type { Game } from '../game';

const MOP_R = [0.25, 0.45, 0.7, 1.1]; // m

const REACH = 8; // m
const BEHIND = 0.3; // m: a body that lies on the floor is found from any side
const SCRUB = 14; // 1/s: one slow pass leaves a hundredth of the paint
const SWEEP = 3.5; // 1/s, of puddles and splinters
const SPOTS = 16; // far outside, where erased pieces are put in turn

const ahead = new Vector3();
const normal = new Vector3();
const moverNormal = new Vector3();
const point = new Vector3();
const way = new Vector3();
const UP = new Vector3(0, 1, 0);
const FRONT = new Vector3(0, 0, 1);

export class Mop {
  size = 1; // place in MOP_R
  hold = false; // wipes now
  private onMover = false; // it is on a door, a vehicle or the like
  private block = false; // this press has erased something
  private seed = 0; // the bristles' streaks join up through a whole press
  private readonly last = new Vector3();
  private hasLast = false;
  private readonly dir = new Vector3(1, 0, 0);
  private erased = 0;
  private readonly ring: Mesh;

  constructor(private readonly game: Game) {
    const look = new MeshBasicMaterial({
      color: 0xe8e8e8,
      transparent: true,
      opacity: 0.45,
      depthWrite: false,
      side: DoubleSide,
      forceSinglePass: true, // or it needs a program for each side
      polygonOffset: true, // lies on the surface without a flicker
      polygonOffsetFactor: -4,
      polygonOffsetUnits: -4,
    });
    this.ring = new Mesh(new RingGeometry(0.95, 1, 48), look);
    this.ring.renderOrder = 2;
    this.ring.frustumCulled = false;
    this.ring.visible = false;
    game.world.scene.add(this.ring);
  }

  get radius(): number {
    return MOP_R[this.size];
  }

  get label(): string {
    return `${(2 * this.radius).toFixed(1)} m`;
  }

  /** Once a frame, on real time: it also wipes while the world stands still. */
  update(
    dt: number,
    input: Input,
    camera: PerspectiveCamera,
    creatures: readonly Creature[],
    active: boolean,
  ): void {
    if (!active) {
      this.putAway();
      return;
    }
    this.changeSize(Math.sign(input.wheel));
    camera.getWorldDirection(ahead);
    const { x, y, z } = camera.position;
    let t = this.game.world.raycast(x, y, z, ahead.x, ahead.y, ahead.z, REACH, normal);
    const onMover = this.game.blood.moverAhead(camera.position, ahead, Math.min(t, REACH), moverNormal);
    this.onMover = onMover < t;
    if (this.onMover) {
      t = onMover;
      normal.copy(moverNormal);
    }
    const found = t < REACH;
    if (input.mouseJustPressed(0)) {
      this.block = this.erase(camera.position, creatures, found ? t + BEHIND : REACH);
      this.seed = 100 * Math.random();
      this.hasLast = false;
    }
    const down = input.mouseDown(0);
    if (!down) this.block = false;
    this.hold = down && !this.block;
    point.copy(camera.position).addScaledVector(ahead, t);
    this.showRing(found);
    if (this.hold && found) this.wipe(dt);
    else this.endStroke();
  }

  clear(): void {
    this.putAway();
  }

  private putAway(): void {
    this.ring.visible = false;
    if (this.hold || this.hasLast) this.endStroke();
    this.hold = this.block = false;
  }

  private changeSize(step: number): void {
    const size = clamp(this.size + step, 0, MOP_R.length - 1);
    if (size === this.size) return;
    this.size = size;
    this.game.audio.click(0.25);
  }

  private showRing(on: boolean): void {
    const { ring } = this;
    ring.visible = on;
    if (!on) return;
    ring.position.copy(point).addScaledVector(normal, 0.004);
    ring.quaternion.setFromUnitVectors(FRONT, normal);
    ring.scale.setScalar(this.radius);
  }

  private wipe(dt: number): void {
    const { game, dir, radius, seed } = this;
    const speed = this.stroke(dt);
    const { x, y, z } = point;
    if (this.onMover) {
      game.blood.wipeMover(point, radius, SCRUB * dt, dir, seed);
      game.audio.mop(point, Math.min(1, 0.35 + 0.5 * speed));
      return;
    }
    game.blood.wipe(x, y, z, normal.x, normal.y, normal.z, radius, SCRUB * dt, dir.x, dir.y, dir.z, seed);
    const share = 1 - Math.exp(-SWEEP * dt);
    if (normal.y > 0.5) {
      game.excreta.wipe(x, y, z, radius, share);
      game.fuel?.wipe(x, y, z, radius, share);
    }
    game.shards.wipe(x, y, z, radius, share);
    game.audio.mop(point, Math.min(1, 0.35 + 0.5 * speed));
  }

  /** Follows the hand; returns its speed, m/s. */
  private stroke(dt: number): number {
    const moved = this.hasLast ? way.subVectors(point, this.last).length() : 0;
    if (moved > 1e-4) this.dir.copy(way).divideScalar(moved);
    this.last.copy(point);
    this.hasLast = true;
    return moved > 1e-4 ? moved / Math.max(dt, 0.001) : 0;
  }

  private endStroke(): void {
    if (this.hasLast) this.game.audio.mop(null, 0);
    this.hasLast = false;
  }

  /** The piece that is pointed at: never what still lives. True when something went. */
  private erase(eye: Vector3, creatures: readonly Creature[], limit: number): boolean {
    const found = nearestBody(creatures, eye, ahead, limit);
    if (!found) return false;
    const { c: nearest, particle } = found;
    const piece = nearest.rag.detached[particle];
    if (piece === 0 && nearest.alive) return false;
    const at = new Vector3().fromArray(nearest.rag.x, 3 * particle);
    const far = this.game.world.half + 60 + 2 * (this.erased++ % SPOTS);
    const allGone = nearest.erasePiece(piece, -far, 0.3, far);
    if (allGone === null) return false;
    if (allGone) this.game.remove(nearest);
    this.game.blood.spray(at, UP, 14, 0.4, 1.6, 0.9, 0.012, 0.03, 0, DROP.DUST);
    this.game.audio.thud(5, undefined, at);
    return true;
  }
}
