// player-target.ts: the player as somebody whom others fight: as much of a creature as their fights read.

import { Vector3 } from 'three';
import { NP, P } from '../body/skeleton/particles';
import { clamp01, setXYZ } from '../core/maths';
import type { Team } from '../factions/factions';
import type { Game } from '../game';
import { eyeOver } from '../player/view';

const SEATED_EYE = 1.05; // m over the feet, in a vehicle

const axis = new Vector3();
const off = new Vector3();

/** Stands in `factions.extra`, never among the creatures. */
export class PlayerTarget {
  readonly id = -1;
  team: Team = 'police';
  /** While it isn't, nobody fights the player, and nothing hurts. */
  active = false;
  readonly phys = { dead: false, conscious: 1, vf: 1 };
  /** The player's own, also while the picture comes from behind the vehicle or out of somebody else's head. */
  readonly eye = new Vector3();

  // The capsule that weapons meet
  readonly a = new Vector3(); // at the feet
  readonly b = new Vector3(); // at the eye
  readonly r = 0.24; // m

  // What fighters aim at, and where they think that the player is going
  readonly def = { kind: 'player', ROOT: P.PELVIS, CHEST: P.CHEST, HEAD: P.HEAD } as const;
  readonly rag = { x: new Float32Array(3 * NP) };
  readonly loco: { readonly root: Vector3; readonly vel: Vector3; heading: number; readonly mode: 'stand' };
  readonly state = 'alert';

  // What a body may have and the player hasn't
  readonly fx = null;
  readonly zombie = null;

  constructor(readonly game: Game) {
    this.loco = { root: new Vector3(), vel: game.player.velocity, heading: 0, mode: 'stand' };
  }

  /** m from a point to the capsule's surface, negative inside. */
  distTo(p: Vector3): number {
    axis.subVectors(this.b, this.a);
    const along = clamp01(off.subVectors(p, this.a).dot(axis) / (axis.lengthSq() || 1));
    return off.addScaledVector(axis, -along).length() - this.r;
  }

  /** Once a frame: follows the player. */
  update(): void {
    const { player } = this.game;
    const { x, y, z } = this.findEye();
    const feet = player.vehicle ? y - SEATED_EYE : player.position.y;
    const heading = player.yaw + Math.PI;
    const fx = Math.sin(heading); // ahead; the left is (fz, -fx)
    const fz = Math.cos(heading);
    setXYZ(this.a, x, feet + 0.25, z);
    setXYZ(this.b, x, y - 0.02, z);
    setXYZ(this.loco.root, x, feet, z);
    this.loco.heading = heading;
    for (let i = 0; i < NP; i++) this.put(i, x, y - 0.35, z);
    this.put(P.HEAD, x, y - 0.04, z);
    this.put(P.FACE, x + 0.09 * fx, y - 0.05, z + 0.09 * fz);
    this.put(P.NECK, x, y - 0.17, z);
    this.put(P.CHEST, x, y - 0.32, z);
    this.put(P.SPINE, x, y - 0.5, z);
    this.put(P.PELVIS, x, Math.max(feet + 0.4, y - 0.68), z);
    this.put(P.SHO_L, x + 0.18 * fz, y - 0.24, z - 0.18 * fx);
    this.put(P.SHO_R, x - 0.18 * fz, y - 0.24, z + 0.18 * fx);
  }

  private findEye(): Vector3 {
    const { eye, game } = this;
    const { vehicle, position, eyePos } = game.player;
    if (vehicle) return eye.set(...vehicle.spec.eye).applyMatrix4(vehicle.mat);
    if (!game.chip?.viewing) return eye.copy(eyePos);
    return eye.copy(position).setY(position.y + eyeOver(game.player));
  }

  private put(i: number, x: number, y: number, z: number): void {
    const points = this.rag.x;
    points[3 * i] = x;
    points[3 * i + 1] = y;
    points[3 * i + 2] = z;
  }
}
