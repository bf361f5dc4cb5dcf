// previews.ts: shows the chosen gear: see-through pieces on the ghost, and a line from the part of the body to the piece
// itself, which turns beside it.

import {
  BufferAttribute,
  BufferGeometry,
  Group,
  Line,
  LineBasicMaterial,
  Mesh,
  MeshBasicMaterial,
  OctahedronGeometry,
  type PerspectiveCamera,
  Vector3,
} from 'three';
import { armorMaterial } from '../../body/armor/materials';
import { armorPiece, pieceKey } from '../../body/armor/pieces';
import type { BodyDef } from '../../body/shape/body-def';
import type { Game } from '../../game';
import type { GearSlot, SpawnGear } from './gear';
import type { Ghosts } from './ghosts';
import { GRIP, HandPreviews } from './hand-previews';
import type { Place } from './placing';

/** On the standard body at rest. */
const PART: Readonly<Record<GearSlot, Vector3>> = {
  head: new Vector3(0, 1.665, 0),
  body: new Vector3(0, 1.26, 0.06),
  hand: GRIP,
};
const RAISED: Readonly<Record<GearSlot, number>> = { head: 0.18, body: 0.25, hand: 0.3 }; // m
const ASIDE = 0.75; // m, to the camera's right
/**
 * A standing ghost faces the player, so its right hand at x -0.215 is on the camera's left, and
 * going further that way leads out from the body.
 */
const HAND_ASIDE = -0.7; // the other way: the line must not cross the body
const ANIMAL_ASIDE = 0.55;
const LARGER = 1.7; // x
const ON_TOP = 8; // after everything else
const PALE = 0xf2f2f2;
const RED = 0xc8141e;

/**
 * Call `show` in each frame while the tool is open, and `hide` when it closes. `show` dresses the
 * ghost, then draws either the warning of a fierce animal or the line for the chosen slot. The
 * line, its markers and the turning pieces hang in `extra`, in world coordinates; what is worn
 * hangs on the ghost's shape and moves with it.
 */
export class GearPreviews {
  readonly extra = new Group();
  private readonly ends = new BufferAttribute(new Float32Array(6), 3);
  private readonly start = marker(0.018);
  private readonly end = marker(0.035);
  private readonly turning = new Group();
  private readonly pieces = new Map<string, Group>();
  private readonly onGhost = new Map<string, Group>();
  private readonly hands: HandPreviews;
  private inHand: Group | null = null; // shown now
  private _t = 0; // s of real time that the tool has been open

  constructor(
    private readonly game: Game,
    private readonly ghosts: Ghosts,
  ) {
    this.hands = new HandPreviews(game, ghosts);
    const line = new Line(
      new BufferGeometry().setAttribute('position', this.ends),
      new LineBasicMaterial({ color: PALE, opacity: 0.85, transparent: true, depthTest: false }),
    );
    // Its bounds would be computed once, from the first ends, while `lineFrom` keeps moving them,
    // and the line would vanish whenever that old spot is out of view.
    line.frustumCulled = false;
    line.renderOrder = ON_TOP;
    this.extra.add(line, this.start, this.end, this.turning);
    this.extra.visible = false;
    game.world.scene.add(this.extra);
  }

  hide(): void {
    this.extra.visible = false;
    this.undress();
  }

  /** Once a frame, after the ghost has been placed. */
  show(dt: number, def: BodyDef, gear: SpawnGear, place: Place, camera: PerspectiveCamera): void {
    this._t += dt;
    const { slot } = gear;
    const person = def.kind === 'human';
    const fierce = gear.isFierce(def.kind);
    // Worn pieces have the form of the rest pose, so a seated ghost goes without them.
    this.dressGhost(def, gear, person && !place.seat && !place.ride);
    this.extra.visible = slot !== null || fierce;
    // The warning wins over a slot that is still chosen, since both use the same line and end
    // marker.
    if (fierce) this.warn(def, place, camera);
    else if (slot) this.point(slot, gear, place, def.scale ?? 1, camera);
  }

  private undress(): void {
    for (const ghost of this.onGhost.values()) ghost.visible = false;
    if (this.inHand) this.inHand.visible = false;
  }

  private dressGhost(def: BodyDef, gear: SpawnGear, stands: boolean): void {
    this.undress();
    if (!stands) return;
    const body = this.ghosts.shape(def, 'stands');
    if (gear.hand !== 'none') {
      this.inHand = this.hands.inHand(gear.hand);
      // A group has one parent: adding it here takes it from the body that held it before. The
      // check spares doing so in each frame.
      if (this.inHand.parent !== body) body.add(this.inHand);
      this.inHand.visible = true;
    }
    for (const id of gear.worn) {
      const ghost = this.ghostOf(id);
      if (ghost.parent !== body) body.add(ghost);
      ghost.visible = true;
    }
  }

  private ghostOf(id: string): Group {
    const key = pieceKey(id);
    const known = this.onGhost.get(key);
    if (known) return known;
    const ghost = new Group();
    const piece = armorPiece(id);
    for (const part of [piece, piece?.extra]) if (part) ghost.add(...this.ghosts.meshesOf(part.geo));
    this.onGhost.set(key, ghost);
    return ghost;
  }

  private point(
    slot: GearSlot,
    gear: SpawnGear,
    place: Place,
    scale: number,
    camera: PerspectiveCamera,
  ): void {
    const id = gear[slot];
    from.copy(PART[slot]).multiplyScalar(scale);
    this.lineFrom(place, camera, slot === 'hand' ? HAND_ASIDE : ASIDE, RAISED[slot]);
    // With nothing chosen, the marker stands where the piece would turn.
    this.end.visible = id === 'none';
    this.end.material.color.setHex(PALE);
    this.turning.position.copy(to);
    this.turning.rotation.y = 0.8 * this._t;
    for (const piece of this.turning.children) piece.visible = false;
    if (id === 'none') return;
    const shown = slot === 'hand' ? this.hands.alone(gear.hand) : this.pieceOf(id, slot);
    // `hands` gives a new group once the model's data has changed, and takes the old one out, so
    // this may run again for the same item. `pieceOf` has already added its own.
    if (!shown.parent) this.turning.add(shown);
    shown.visible = true;
  }

  /** Of an animal that attacks. */
  private warn({ REST, HEAD }: BodyDef, place: Place, camera: PerspectiveCamera): void {
    from.fromArray(REST, 3 * HEAD);
    this.lineFrom(place, camera, ANIMAL_ASIDE, RAISED.head);
    this.end.visible = true;
    this.end.material.color.setHex(RED);
    for (const piece of this.turning.children) piece.visible = false;
  }

  /** From the point `from` of the ghost to one beside it. */
  private lineFrom({ p, heading }: Place, camera: PerspectiveCamera, aside: number, raised: number): void {
    // Turned first, about the ghost's origin, and then moved; the other way round it would swing
    // about the world's origin.
    from.applyAxisAngle(UP, heading).add(p);
    side.subVectors(from, camera.position).setY(0).normalize();
    // The level direction of view, turned a quarter to the right: looking along -Z, (0, 0, -1)
    // becomes (1, 0, 0). With the camera straight above the point it is zero, and the line just
    // rises.
    side.set(-side.z, 0, side.x);
    to.copy(from).addScaledVector(side, aside);
    to.y += raised;
    from.toArray(this.ends.array, 0);
    to.toArray(this.ends.array, 3);
    this.ends.needsUpdate = true;
    this.start.position.copy(from);
    this.end.position.copy(to);
    this.end.rotation.y = 2 * this._t;
  }

  /** In its real colours, around the middle of its part of the body. */
  private pieceOf(id: string, slot: 'head' | 'body'): Group {
    const key = pieceKey(id);
    const known = this.pieces.get(key);
    if (known) return known;
    const shown = new Group();
    const reflections = this.game.blood.surf.envRT?.texture ?? null;
    const piece = armorPiece(id);
    for (const part of [piece, piece?.extra]) {
      if (!part) continue;
      const mesh = new Mesh(part.geo, armorMaterial(part.mat, reflections));
      mesh.frustumCulled = false;
      shown.add(mesh);
    }
    shown.scale.setScalar(LARGER);
    // A point v lands at 1.7 * (v - part): the head's middle, at height 1.665, comes to 0 and a
    // point 10 cm above it to 0.17, so the piece turns about itself.
    shown.position.copy(PART[slot]).multiplyScalar(-LARGER);
    this.turning.add(shown);
    this.pieces.set(key, shown);
    return shown;
  }
}

const UP = new Vector3(0, 1, 0);
/**
 * Scratch vectors shared by the methods: `from` must be filled before `lineFrom` is called, which
 * leaves `to` for `point`.
 */
const from = new Vector3();
const to = new Vector3();
const side = new Vector3();

function marker(r: number): Mesh<BufferGeometry, MeshBasicMaterial> {
  // Each marker has a material of its own, so turning the end red leaves the start pale.
  const mesh = new Mesh(
    new OctahedronGeometry(r),
    new MeshBasicMaterial({ color: PALE, depthTest: false, transparent: true }),
  );
  mesh.renderOrder = ON_TOP;
  return mesh;
}
