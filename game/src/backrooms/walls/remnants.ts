// remnants.ts: the ragged edge that a broken block leaves on what stood beside it: white plaster with torn wallpaper on it.

import {
  BoxGeometry,
  Color,
  Euler,
  InstancedMesh,
  Matrix4,
  MeshStandardMaterial,
  Quaternion,
  type Scene,
  Vector3,
} from 'three';
import { congruential } from '../../core/random';
import { dimByPlace } from '../../world/maps/backrooms/light';
import { BLOCK, PILLAR_EDGE, THICK } from '../../world/maps/backrooms/walls';
import { type Block, type Blocks, type Holder, neighbours } from './blocks';

const MAXF = 4000;
const GYPSUM = new Color(0xe9e4d2);
const ALONG = 4; // parts of the hole along the wall,
const UP = 3; // and up
const PART = { along: 1 / ALONG, up: BLOCK / UP }; // m
const KEPT = { corner: 0.8, edge: 0.55 };

/** One piece, seen from the middle of the block that broke: along the wall, up and through it. */
interface Shape {
  readonly own: Holder;
  readonly along: number; // m
  readonly up: number;
  readonly size: readonly [along: number, up: number, thick: number];
  readonly twist: number; // rad, in the wall's plane
  readonly tilt: number; // out of it
  readonly paper: boolean;
}

export interface Fragment {
  readonly own: Holder; // holds it up
  readonly p: Vector3;
  readonly size: Vector3; // m
  readonly long: number; // m, along the wall or through it
  readonly matrix: Matrix4;
  readonly color: Color;
}

export class Remnants {
  readonly mesh: InstancedMesh;
  private list: Fragment[] = []; // the oldest first
  private changed = false;

  constructor(scene: Scene) {
    this.mesh = new InstancedMesh(
      new BoxGeometry(1, 1, 1),
      dimByPlace(new MeshStandardMaterial({ roughness: 0.95 })),
      MAXF,
    );
    this.mesh.setColorAt(0, GYPSUM); // colours that came later would need another shader
    this.mesh.count = 0;
    this.mesh.frustumCulled = false;
    scene.add(this.mesh);
  }

  get fragments(): readonly Fragment[] {
    return this.list;
  }

  /** Where all copies of a block stood. */
  leave(blocks: Blocks, copies: readonly Block[]): void {
    const [first] = copies;
    if (!first || first.edge === PILLAR_EDGE) return;
    const shapes = shapesOf(blocks, first);
    for (const copy of copies) this.list.push(...shapes.map((shape) => place(shape, copy)));
    this.list = this.list.slice(-MAXF);
    this.changed = true;
  }

  /** Takes away, and returns, those that a block held. */
  drop(key: string): Fragment[] {
    const fallen = this.list.filter(({ own }) => own === key);
    if (fallen.length === 0) return fallen;
    this.list = this.list.filter(({ own }) => own !== key);
    this.changed = true;
    return fallen;
  }

  /** Once a frame. */
  upload(): void {
    const { mesh, list } = this;
    if (!this.changed) return;
    this.changed = false;
    list.forEach(({ matrix, color }, i) => {
      mesh.setMatrixAt(i, matrix);
      mesh.setColorAt(i, color);
    });
    mesh.count = list.length;
    mesh.instanceMatrix.needsUpdate = true;
    if (mesh.instanceColor) mesh.instanceColor.needsUpdate = true;
  }
}

/** The same for every copy, and after every load. */
function shapesOf(blocks: Blocks, block: Block): Shape[] {
  const draw = congruential(seedOf(block.key));
  const { left, right, below, above } = neighbours(block);
  const holds = (who: Holder) => who === 'floor' || who === 'ceiling' || blocks.stands(who);
  const shapes: Shape[] = [];
  for (let a = 0; a < ALONG; a++) {
    for (let v = 0; v < UP; v++) {
      const sides: Side[] = [];
      if (a === 0 && holds(left)) sides.push({ own: left, dir: -1, upright: false });
      if (a === ALONG - 1 && holds(right)) sides.push({ own: right, dir: 1, upright: false });
      if (v === 0 && holds(below)) sides.push({ own: below, dir: -1, upright: true });
      if (v === UP - 1 && holds(above)) sides.push({ own: above, dir: 1, upright: true });
      const corner = (a === 0 || a === ALONG - 1) && (v === 0 || v === UP - 1);
      const kept = draw() < (corner ? KEPT.corner : KEPT.edge);
      const pick = draw();
      if (sides.length > 0 && kept)
        shapes.push(...pieces(sides[Math.floor(pick * sides.length)], a, v, draw));
    }
  }
  return shapes;
}

function seedOf(key: string): number {
  let s = 0;
  for (let i = 0; i < key.length; i++) s = Math.imul(s ^ key.charCodeAt(i), 16777619);
  return s >>> 0;
}

/** From where a piece grows into the hole. */
interface Side {
  readonly own: Holder;
  readonly dir: -1 | 1; // left and below, or right and above
  readonly upright: boolean; // it stands or hangs
}

/** The core, and the paper on it, which is smaller: so the white shows. */
function pieces(side: Side, a: number, v: number, draw: () => number): Shape[] {
  const twist = 0.3 * (draw() - 0.5);
  const tilt = 0.08 * (draw() - 0.5);
  const grown = 0.3 + 0.7 * draw();
  const core = piece(side, a, v, grown, 0.8 + 0.2 * draw(), 0.8);
  const paper = piece(side, a, v, grown * (0.6 + 0.3 * draw()), 0.75 + 0.2 * draw(), 0.97);
  return [
    { ...core, twist, tilt, paper: false },
    { ...paper, twist, tilt, paper: true },
  ];
}

function piece(
  { own, dir, upright }: Side,
  a: number,
  v: number,
  grown: number,
  wide: number,
  thick: number,
): Pick<Shape, 'own' | 'along' | 'up' | 'size'> {
  const length = grown * (upright ? PART.up : PART.along);
  const middle = { along: PART.along * (a + 0.5) - 0.5, up: PART.up * (v + 0.5) - BLOCK / 2 };
  if (upright) {
    const up = dir * (BLOCK / 2 - length / 2);
    return { own, along: middle.along, up, size: [wide * PART.along, length, thick * THICK] };
  }
  return {
    own,
    along: dir * (0.5 - length / 2),
    up: middle.up,
    size: [length, wide * PART.up, thick * THICK],
  };
}

const turn = new Quaternion();
const angles = new Euler();

function place({ own, along, up, size, twist, tilt, paper }: Shape, { ref, edge }: Block): Fragment {
  const [x, y, z] = ref.min.map((min, axis) => (min + ref.max[axis]) / 2);
  const alongZ = edge === 0;
  const p = new Vector3(x + (alongZ ? 0 : along), y + up, z + (alongZ ? along : 0));
  const [length, high, thick] = size;
  const box = alongZ ? new Vector3(thick, high, length) : new Vector3(length, high, thick);
  turn.setFromEuler(alongZ ? angles.set(twist, 0, tilt) : angles.set(tilt, 0, twist));
  return {
    own,
    p,
    size: box,
    long: Math.max(length, thick),
    matrix: new Matrix4().compose(p, turn, box),
    color: (paper ? ref.color : GYPSUM).clone(),
  };
}
