// seats.ts: the player sits down on any seat of the map. One interaction point serves them all: it moves
// to the best free seat near the crosshair.

import { Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import { t } from '../core/text';
import { type View, viewOf } from '../core/whose-view';
import type { Game } from '../game';
import type { MachinePort } from '../ports';
import type { Seat } from '../world/course';
import type { InteractPoint } from './interact';
import { reachTo } from './stature';

const RANGE = 1.7; // m
const PARKED = -99; // m: height of the point while nothing is offered
const FACING = 0.55; // least cosine between the view and a seat
const ABOVE = 0.15; // m over the seat, where it is looked at
const TAKING = new Set(['tochair', 'sitchair', 'getup']); // states of a person who claims a seat
const WALK_KEYS = ['KeyW', 'KeyA', 'KeyS', 'KeyD'];
const TAKES_KEYS: readonly View[] = ['drone', 'sniper', 'freecam', 'trailer', 'chip'];

const at = new Vector3();
const way = new Vector3();
const view = new Vector3();

export class SitDown implements MachinePort {
  seat: Seat | null = null; // the player's
  best: Seat | null = null; // free and looked at
  readonly I: InteractPoint;

  constructor(private readonly game: Game) {
    this.I = game.interact.add({
      pos: new Vector3(0, PARKED, 0),
      range: RANGE,
      label: () => t(this.seat ? (this.seat.fly ? 'int.stand.fly' : 'int.stand') : 'int.sit'),
      touchLabel: () => t(this.seat ? 'int.stand' : 'int.sit'),
      enabled: () => (this.seat ?? this.best) !== null,
      fn: () => (this.seat ? this.stand() : this.sit(this.best)),
    });
  }

  sit(seat: Seat | null): void {
    const { player, audio, interact } = this.game;
    if (!seat || player.vehicle || player.crane) return;
    if (this.seat) this.seat.player = false;
    this.seat = player.seat = seat;
    seat.player = true;
    player.yaw = Math.atan2(-seat.fx, -seat.fz);
    player.pitch = Math.min(player.pitch, 0.1);
    interact.raisePrompt(seat.fly ?? false);
    audio.click(0.25);
  }

  stand(): void {
    const { seat } = this;
    if (!seat) return;
    const { player, world, interact } = this.game;
    interact.raisePrompt(false);
    seat.player = false;
    this.seat = player.seat = null;
    const { ex = 0.45 * seat.fx, ez = 0.45 * seat.fz } = seat; // to the side where a desk is in front
    const x = seat.out?.x ?? seat.x + ex;
    const z = seat.out?.z ?? seat.z + ez;
    const y = world.groundAt(x, z, seat.y + 0.2);
    player.placeAt({ x, y: Number.isFinite(y) ? y : 0, z });
  }

  step(): void {}

  /** After the interaction's pick: the point is met where the last frame put it. */
  update(): void {
    if (this.seat) this.staySeated(this.seat);
    else this.offerSeat();
  }

  private staySeated(seat: Seat): void {
    const { player } = this.game;
    if (player.vehicle || player.crane || this.wantsUp(seat)) this.stand();
    else this.I.pos.set(seat.x + 0.25 * seat.fx, seat.y + 0.55, seat.z + 0.25 * seat.fz);
  }

  private wantsUp({ fly }: Seat): boolean {
    const { input, player } = this.game;
    if (!keysReachPlayer(this.game)) return false;
    return (
      (!player.noJump && input.justPressed('Space')) ||
      (!fly && WALK_KEYS.some((key) => input.justPressed(key)))
    );
  }

  private offerSeat(): void {
    const { player, drag } = this.game;
    this.best = player.vehicle || player.crane || drag?.holding ? null : this.seatInView();
    if (this.best) this.I.pos.set(this.best.x, this.best.y + ABOVE, this.best.z);
    else this.I.pos.set(0, PARKED, 0);
  }

  private seatInView(): Seat | null {
    const { camera, world, player } = this.game;
    view.set(0, 0, -1).applyQuaternion(camera.quaternion);
    let best: Seat | null = null;
    let bestFacing = FACING;
    const { seats } = world;
    for (let i = 0; i < seats.length; i++) {
      const seat = seats[i];
      at.set(seat.x, seat.y + ABOVE, seat.z);
      if (reachTo(player, at) > RANGE) continue;
      way.subVectors(at, camera.position);
      const facing = way.dot(view) / Math.max(0.001, way.length());
      if (facing < bestFacing || !this.isFree(seat)) continue;
      bestFacing = facing;
      best = seat;
    }
    return best;
  }

  private isFree(seat: Seat): boolean {
    const { creatures } = this.game;
    if (seat.by && TAKING.has(seat.by.state) && creatures.includes(seat.by)) return false;
    for (const c of creatures) if (liesOn(c, seat)) return false;
    return true;
  }
}

/** False while they steer a drone, a camera or somebody else's body instead. */
export function keysReachPlayer(game: Game): boolean {
  return game.live && !game.mainMenu?.active && !viewOf(game, TAKES_KEYS);
}

/** Somebody, dead or alive, has the pelvis on the seat. */
export function liesOn({ rag: { x } }: Creature, seat: Seat): boolean {
  const dx = x[0] - seat.x;
  const dz = x[2] - seat.z;
  return dx * dx + dz * dz < 0.12 && x[1] > seat.y - 0.3 && x[1] < seat.y + 0.9;
}
