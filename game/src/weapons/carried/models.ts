// models.ts: how weapons look in other people's hands. One model a kind, whose copies share all but their place.

import { type BufferGeometry, Group, type Material, Matrix4, Mesh, Object3D, Vector3 } from 'three';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';
import type { Game } from '../../game';
import { batModel, knifeModel } from '../melee/models';
import type { PistolParts } from '../pistol/model';
import { type CarriedTaser, taserStandIn } from '../taser/carried';
import { throwableModel } from '../thrown/models/throwable-model';
import { isGun } from './gun-table';
import { pistolModel } from './pistol-stand-in';
import type { ArmKind, HandItem } from './record';

/** Shared by all copies of one model, which are told apart from an older model's by it. */
export interface CarriedData {
  readonly muzzle: Vector3 | null; // m, in the model's frame
  readonly support: Vector3 | null; // where the left hand holds it
  readonly muzzle2?: Vector3; // a taser's lower port
}

/** Nobody reads the angles, which three.js would work out anew for each gun in each frame. */
const nobody = () => {};

/** The barrel or blade along -Z; a bat's knob at the origin, its barrel up. */
export class CarriedModel extends Group {
  declare userData: CarriedData;

  constructor(data: CarriedData, parts: readonly Mesh[]) {
    super();
    this.quaternion._onChange(nobody);
    this.userData = data;
    if (parts.length > 0) this.add(...parts);
  }
}

interface Template {
  readonly source: unknown;
  readonly model: CarriedModel;
}

const templates = new Map<ArmKind, Template>();

/** The model of a kind as it is now: files arrive while people already carry their weapons. */
export function templateOf(game: Game, kind: ArmKind): CarriedModel | null {
  if (kind === 'fists' || kind === 'thrown') return null;
  const source = sourceOf(game, kind);
  const known = templates.get(kind);
  if (known?.source === source) return known.model;
  const model = build(kind, source);
  templates.set(kind, { source, model });
  return model;
}

type Source = PistolParts | CarriedTaser | Object3D | null;

function sourceOf({ vm, longGuns, taser }: Game, kind: ArmKind): Source {
  if (kind === 'glock') return vm?.parts ?? null;
  if (kind === 'taser') return taser?.view.carried ?? null;
  return isGun(kind) ? (longGuns?.pristine.get(kind) ?? null) : null;
}

function build(kind: ArmKind, source: Source): CarriedModel {
  if (kind === 'knife') return still(knifeModel(), null, kind);
  if (kind === 'bat') return still(batModel(), null, kind);
  if (kind === 'taser') return taserFrom(source && 'ports' in source ? source : taserStandIn());
  if (source && 'lower' in source) return glockFrom(source);
  if (kind === 'glock') return still(pistolModel(), new Vector3(0, 0.032, -0.142), kind);
  const model = source instanceof Object3D ? source : new Group();
  const { muzzle }: { muzzle?: unknown } = model.userData;
  return still(model, muzzle instanceof Vector3 ? muzzle.clone() : null, kind);
}

/** Held in the right hand alone. */
const ONE_HAND: ReadonlySet<ArmKind> = new Set(['glock', 'revolver', 'uzi', 'taser']);

interface Alike {
  readonly look: Material;
  readonly shapes: BufferGeometry[];
}

/** Nothing moves on it: all that shares a material is drawn in one call. */
function still(
  model: Object3D,
  muzzle: Vector3 | null,
  kind: ArmKind,
  more: Partial<CarriedData> = {},
): CarriedModel {
  model.updateMatrixWorld(true);
  const toModel = new Matrix4().copy(model.matrixWorld).invert();
  const alike = new Map<string, Alike>();
  model.traverseVisible((part) => {
    if (!(part instanceof Mesh) || Array.isArray(part.material)) return;
    const shape: BufferGeometry = part.geometry.clone();
    shape.applyMatrix4(new Matrix4().multiplyMatrices(toModel, part.matrixWorld));
    const { attributes, index } = shape;
    const key = [part.material.uuid, index !== null, ...Object.keys(attributes).sort()].join();
    const group: Alike = alike.get(key) ?? { look: part.material, shapes: [] };
    alike.set(key, group);
    group.shapes.push(shape);
  });
  const parts = [...alike.values()].map(
    ({ look, shapes }) => new Mesh(shapes.length > 1 ? mergeGeometries(shapes) : shapes[0], look),
  );
  const long = muzzle && !ONE_HAND.has(kind);
  const support = long ? new Vector3(0, 0.42 * muzzle.y - 0.02, 0.42 * muzzle.z) : null;
  return new CarriedModel({ muzzle, support, ...more }, parts);
}

/** The player's pistol in metres, its grip at the origin. */
const PISTOL = { s: 0.0595, gx: -0.95, gy: 0.15, mx: 1.38, my: 0.89 }; // m a unit; then its own units

function glockFrom({ lower, slide }: PistolParts): CarriedModel {
  const { s, gx, gy, mx, my } = PISTOL;
  const pistol = new Group();
  for (const { geometry, material } of [lower, slide])
    pistol.add(new Mesh(factoryColours(geometry), material));
  pistol.scale.setScalar(s);
  pistol.rotation.y = Math.PI / 2;
  pistol.position.set(0, -gy * s, gx * s);
  return still(new Group().add(pistol), new Vector3(0, (my - gy) * s, (gx - mx) * s), 'glock');
}

function taserFrom({ model, ports: [muzzle, muzzle2] }: CarriedTaser): CarriedModel {
  return still(model, muzzle, 'taser', { muzzle2 });
}

/** The player's frame may be painted. */
function factoryColours(painted: BufferGeometry): BufferGeometry {
  const { col0 } = painted.userData;
  if (!col0 || !painted.hasAttribute('color')) return painted;
  const bare = painted.clone();
  bare.userData = {};
  bare.getAttribute('color').array.set(col0);
  return bare;
}

export function copyOf({ userData, children }: CarriedModel): CarriedModel {
  const parts: Mesh[] = [];
  for (const part of children) {
    if (!(part instanceof Mesh)) continue;
    const copy = new Mesh(part.geometry, part.material);
    copy.castShadow = copy.receiveShadow = true;
    parts.push(copy);
  }
  return new CarriedModel(userData, parts); // not clone(), which sends the data through JSON
}

export function weaponModel(game: Game, kind: ArmKind): CarriedModel | null {
  const template = templateOf(game, kind);
  return template && copyOf(template);
}

/** For the preview of what people get when they are placed. */
export function armPreview(game: Game, item: HandItem): Object3D | null {
  if (item === 'none') return null;
  return item === 'frag' || item === 'molotov' ? throwableModel(item) : weaponModel(game, item);
}
