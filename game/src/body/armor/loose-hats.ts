// loose-hats.ts: helmets that are shaken or knocked off, and how they fall, bounce, roll and come to rest. Every blow
// reaches a helmet through one measure: how hard it jerks the head.

import { Group, type Material, Matrix4, Mesh, Quaternion, Vector3 } from 'three';
import { G } from '../../core/gravity';
import { chance, uniform } from '../../core/random';
import { S } from '../../core/settings';
import type { Game } from '../../game';
import type { Creature } from '../creature/creature';
import { yoxiHairOn } from '../design/wear-hair';
import { B } from '../skeleton/bones';
import { takeOff, type WornPiece } from './wear';

/** m/s2 above which each may come off. Diamonds never do. */
const HAT_G: ReadonlyMap<string, number> = new Map([
  ['hardhat', 45],
  ['steel', 90],
  ['medieval', 110],
  ['combat', 220],
  ['moto', 320],
]);

const FASTENED = 5; // x
const FRAME = 1 / 60; // s, for which the chance to come off is given

const headV = new Vector3();
const jerk = new Vector3();

/** Looks at the head's jerk over the physics time since the last look: frames may be shorter or longer. */
export function hatCheck(c: Creature): void {
  const { armor: worn } = c;
  const holds = worn && HAT_G.get(worn.head);
  if (!holds || worn.physT <= 0) return;
  const dt = worn.physT;
  worn.physT = 0;
  headVelocity(c, headV);
  if (!worn.headV) {
    worn.headV = headV.clone();
    return;
  }
  jerk.subVectors(headV, worn.headV).divideScalar(dt);
  worn.headV.copy(headV);
  const a = jerk.length();
  const threshold = holds * (worn.strap ? FASTENED : 1);
  if (a < threshold) return;
  const inFrame = Math.min(0.95, (a - threshold) / threshold) / 3;
  if (!chance(1 - (1 - inFrame) ** (dt / FRAME))) return;
  c.game.hats.knock(c, jerk.divideScalar(a), Math.min(6, 0.012 * a));
}

function headVelocity({ rag, def }: Creature, out: Vector3): Vector3 {
  const o = 3 * def.HEAD;
  const { x, px } = rag;
  return out.set(x[o] - px[o], x[o + 1] - px[o + 1], x[o + 2] - px[o + 2]).multiplyScalar(S.sim.physicsHz);
}

const MOST = 24;
const R = 0.11; // m
const SUBSTEPS = 3;
const BOUNCE = 0.35; // of the speed
const SETTLED = 0.6; // s nearly still

interface LooseHat {
  readonly group: Group;
  readonly own: { dispose(): void }[];
  readonly v: Vector3; // m/s
  readonly w: Vector3; // rad/s, about world axes
  rest: number; // s nearly still
}

const normal = new Vector3();
const part = new Vector3();
const turn = new Quaternion();

export class LooseHats {
  readonly hats: LooseHat[] = []; // oldest first

  constructor(private readonly game: Game) {}

  /** Takes a helmet off the head, `kick` m/s along a unit direction. False when none is worn that can come off. */
  knock(c: Creature, dir: Readonly<Vector3>, kick: number): boolean {
    const { armor: worn } = c;
    if (!worn || !HAT_G.has(worn.head)) return false;
    const hat: LooseHat = {
      group: new Group(),
      own: [],
      v: headVelocity(c, new Vector3())
        .addScaledVector(dir, kick)
        .add(part.set(0, uniform(0.8, 1.8), 0)),
      w: new Vector3(uniform(-7, 7), uniform(-4, 4), uniform(-7, 7)),
      rest: 0,
    };
    placeAtHead(hat.group, c);
    for (const piece of worn.pieces.filter(({ id }) => id === worn.head)) {
      const mesh = standAlone(c, piece);
      hat.group.add(mesh);
      hat.own.push(mesh.geometry);
      if (piece.burn) hat.own.push(piece.burn.material);
      piece.burn = null; // the loose helmet keeps its soot
      takeOff(c, worn, piece);
    }
    worn.head = 'none';
    worn.headV = null;
    yoxiHairOn(c);
    this.game.world.scene.add(hat.group);
    this.hats.push(hat);
    if (this.hats.length > MOST) this.forget(this.hats[0]);
    this.game.audio.clank(0.5, hat.group.position);
    return true;
  }

  step(dt: number): void {
    if (dt <= 0) return;
    for (const hat of this.hats) if (hat.rest <= SETTLED) this.move(hat, dt);
  }

  clear(): void {
    while (this.hats.length > 0) this.forget(this.hats[0]);
  }

  private forget(hat: LooseHat): void {
    this.hats.splice(this.hats.indexOf(hat), 1);
    this.game.world.scene.remove(hat.group);
    for (const thing of hat.own) thing.dispose();
  }

  private move(hat: LooseHat, dt: number): void {
    const { group, v, w } = hat;
    const h = dt / SUBSTEPS;
    for (let i = 0; i < SUBSTEPS; i++) {
      v.y -= G * h;
      group.position.addScaledVector(v, h);
      this.touch(hat, h);
    }
    const spin = w.length();
    if (spin > 0.001) {
      group.quaternion.premultiply(turn.setFromAxisAngle(part.copy(w).divideScalar(spin), spin * dt));
    }
    hat.rest = v.lengthSq() < 0.02 && spin < 0.3 ? hat.rest + dt : 0;
  }

  private touch({ group, v, w }: LooseHat, h: number): void {
    const { x, y, z } = group.position;
    const depth = this.game.world.sphere(x, y, z, R, normal);
    if (depth <= 0) return;
    group.position.addScaledVector(normal, depth);
    const into = v.dot(normal);
    if (into < 0) {
      v.addScaledVector(normal, -(1 + BOUNCE) * into);
      if (into < -2) this.game.audio.clank(Math.min(0.6, -into / 10), group.position);
    }
    part.copy(normal).multiplyScalar(v.dot(normal));
    v.sub(part)
      .multiplyScalar(1 - Math.min(1, 6 * h))
      .add(part);
    w.multiplyScalar(Math.exp(-5 * h));
  }
}

function placeAtHead({ position, quaternion, scale }: Group, { rag }: Creature): void {
  new Matrix4().fromArray(rag.frames, 16 * B.HEAD).decompose(position, quaternion, scale);
}

/** The same shape without bones, around the head bone's origin. */
function standAlone({ def }: Creature, { mesh }: WornPiece): Mesh {
  const shape = mesh.geometry.clone();
  shape.deleteAttribute('skinIndex');
  shape.deleteAttribute('skinWeight');
  shape.applyMatrix4(new Matrix4().fromArray(def.REST_INV, 16 * B.HEAD));
  shape.computeBoundingSphere();
  const material: Material | Material[] = mesh.material;
  const loose = new Mesh(shape, material);
  loose.castShadow = mesh.castShadow;
  loose.receiveShadow = true;
  loose.renderOrder = mesh.renderOrder;
  return loose;
}
