// slices.ts: puts the cabin into a car, cut across into pieces that each take their own blood.

import { BufferAttribute, BufferGeometry, DoubleSide, Group, Mesh, MeshStandardMaterial } from 'three';
import { clamp, smoothstep } from '../../core/maths';
import { atOnce } from '../../core/steps';
import type { Kit } from '../../world/kit';
import { cabinRay } from '../aboard/rays';
import type { Car } from '../car';
import { DeformBody } from '../shell/deform-body';
import { doorAt } from '../specs/doors';
import type { CarSpec } from '../specs/spec';
import { coatSlice } from './blood';
import { busInterior } from './bus';
import { carInterior } from './car';
import { cabinLight } from './light';
import { type Gauge, mountNeedles } from './needles';
import { steeringWheel } from './steering-wheel';

interface Slice {
  readonly geo: BufferGeometry;
  readonly z0: number; // m; the first and the last reach on without end
  readonly z1: number;
}

/**
 * Cars with the same spec object get these very geometries, so a write to one of them shows in the
 * others' cabins, too.
 */
interface Cabin {
  readonly whole: BufferGeometry; // for rays
  readonly slices: readonly Slice[];
  readonly wheel: BufferGeometry;
  readonly gauges: readonly Gauge[];
  readonly marks: BufferGeometry | null; // on them
}

const LONG = 0.9; // m of a slice
const BUS_LONG = 0.8;
const ENDLESS = 1e9;

const cabins = new WeakMap<CarSpec, Cabin>();

/**
 * Needs the car's `body`, `deform`, `doorU` and `charU` beforehand. The steps run in one go here;
 * if they have been run to their end for this spec before, only a lookup is left.
 */
export function buildInterior(car: Car): void {
  const { spec, body, doorU, charU } = car;
  const { whole, slices, wheel, gauges, marks } = atOnce(cabinSteps(spec));
  const inside = new Group();
  car.interior = inside;
  body.add(inside);
  car.ideform = new DeformBody(whole);
  car.ideform.doorOpen = car.deform.doorOpen;
  const ray = cabinRay(car);
  car.cabinSlices = slices.map(({ geo, z0, z1 }) => {
    // The geometry is shared between cars but the uniforms of doors and charring are this car's,
    // hence new materials for each car.
    const cloth = new MeshStandardMaterial({
      vertexColors: true,
      roughness: 0.82,
      metalness: 0.04,
      side: DoubleSide,
    });
    const mesh = new Mesh(geo, cabinLight(cloth, doorU, charU));
    mesh.receiveShadow = true; // the body casts it already
    inside.add(mesh);
    return { mesh, z0, z1, ...coatSlice(car, mesh, z0, z1, ray) };
  });
  mountWheel(car, wheel);
  // Without gauges there are no marks and `car.needles` is not set here; `turnNeedles` returns
  // early when it is missing.
  if (marks) mountNeedles(car, gauges, marks);
}

/**
 * The mount holds place and tilt, and the mesh in it is left free to spin: about its own Z it
 * stays in the plane of the rim at whatever tilt.
 */
function mountWheel(car: Car, geometry: BufferGeometry): void {
  const { wheelS, wheelTilt } = car.spec;
  const mount = new Group();
  mount.position.set(...wheelS);
  mount.rotation.x = wheelTilt;
  const leather = new MeshStandardMaterial({ vertexColors: true, roughness: 0.6, metalness: 0.05 });
  car.steerSpin = new Mesh(geometry, cabinLight(leather));
  mount.add(car.steerSpin);
  car.body.add(mount);
}

/** Built once a kind: no cabin changes its shape. */
export function* cabinSteps(spec: CarSpec): Generator<void, Cabin> {
  const known = cabins.get(spec);
  if (known) return known;
  const kit = spec.bus ? busInterior(spec) : carInterior(spec);
  yield;
  const whole = kit.geometry();
  yield;
  // Doors and shade must be on the whole before it is sliced, as `pick` copies both into the
  // slices. The ids are in the order of the kit's parts, which has to be that of the merged
  // corners.
  whole.setAttribute('aDoor', new BufferAttribute(doorsOf(spec, kit), 1));
  darken(spec, whole);
  yield;
  const slices = slice(whole, spec.bus ? BUS_LONG : LONG);
  yield;
  const { gauges, marks } = kit;
  const cabin = {
    ...{ whole, slices, gauges },
    wheel: steeringWheel(spec).geometry(),
    marks: gauges.length > 0 ? marks.geometry() : null,
  };
  spec.solids = kit.solids;
  // Stored only when complete, so a run that is given up halfway leaves no partial cabin to be
  // found.
  cabins.set(spec, cabin);
  return cabin;
}

/** The door with which each triangle moves, for each of its corners. */
function doorsOf(spec: CarSpec, { parts }: Kit): Float32Array {
  const ids: number[] = [];
  for (const { g, door } of parts) {
    const { array } = g.attributes.position;
    // Nine numbers are one triangle, three corners of x, y and z. Its middle decides for all three
    // corners, or a door that opens would stretch the triangles at its edge. A part's own `door`
    // goes first, even if it is 0.
    for (let i = 0; i < array.length; i += 9) {
      const middle = (k: number) => (array[i + k] + array[i + k + 3] + array[i + k + 6]) / 3;
      const id = door ?? doorOf(spec, middle(0), middle(1), middle(2));
      ids.push(id, id, id);
    }
  }
  return Float32Array.from(ids);
}

/** The electric car's doors have trim of their own, but pieces of its roof rise with them. */
function doorOf(spec: CarSpec, x: number, y: number, z: number): number {
  if (!spec.ev) return doorAt(spec, x, y, z, true);
  return spec.doors.find(({ zone2 }) => zone2?.(x, y, z))?.id2 ?? 0;
}

/** Little light comes into footwells, under seats and under the dashboard. */
function darken({ cab, bus }: CarSpec, { attributes }: BufferGeometry): void {
  if (!cab) return;
  const { position, color, normal } = attributes;
  const waist = cab.floor + (bus ? 0.9 : 0.55);
  for (let i = 0; i < position.count; i++) {
    const low = smoothstep(waist, cab.floor - 0.1, position.getY(i));
    const ahead = bus ? 0 : smoothstep(0.45, 0.85, position.getZ(i));
    const below = smoothstep(0.2, -0.8, normal.getY(i));
    // From 1 down to 0.15: on the floor a car's colour is halved, far ahead it falls to 1 - 0.5 *
    // 1.5 = 0.25, and on a face that looks down 0.6 of that is left.
    const k = (1 - 0.5 * low * (1 + 0.5 * ahead)) * (1 - 0.4 * below);
    color.setXYZ(i, color.getX(i) * k, color.getY(i) * k, color.getZ(i) * k);
  }
}

function slice(whole: BufferGeometry, long: number): Slice[] {
  whole.computeBoundingBox();
  const { min, max } = whole.boundingBox!;
  // The length is rounded to whole slices: a cabin of 4 m gives 4.44, so 4 slices of 1 m each. A
  // very short one still gets one.
  const n = Math.max(1, Math.round((max.z - min.z) / long));
  const step = (max.z - min.z) / n;
  const corners: number[][] = Array.from({ length: n }, () => []);
  const { position } = whole.attributes;
  for (let i = 0; i < position.count; i += 3) {
    const z = (position.getZ(i) + position.getZ(i + 1) + position.getZ(i + 2)) / 3;
    // Triangles go whole to the slice where their middle lies, so they may reach over its ends.
    // The clamp catches a middle right at `max.z`, which would give index n.
    corners[clamp(Math.floor((z - min.z) / step), 0, n - 1)].push(i, i + 1, i + 2);
  }
  return corners.flatMap((of, i) => {
    // Slices without triangles are left out; the others keep the bounds of their own index.
    if (of.length === 0) return [];
    const z0 = i === 0 ? -ENDLESS : min.z + i * step;
    const z1 = i === n - 1 ? ENDLESS : min.z + (i + 1) * step;
    return { geo: pick(whole, of), z0, z1 };
  });
}

function pick({ attributes }: BufferGeometry, corners: readonly number[]): BufferGeometry {
  const geo = new BufferGeometry();
  for (const name of ['position', 'normal', 'color', 'aDoor']) {
    const { array, itemSize } = attributes[name];
    const own = new Float32Array(corners.length * itemSize);
    corners.forEach((from, to) => {
      for (let k = 0; k < itemSize; k++) own[to * itemSize + k] = array[from * itemSize + k];
    });
    geo.setAttribute(name, new BufferAttribute(own, itemSize));
  }
  geo.computeBoundingSphere();
  // Rest and current shape are the same attribute objects, not copies: writing to the positions of
  // a slice would move its rest shape as well.
  return geo.setAttribute('aRest', geo.attributes.position).setAttribute('aRestN', geo.attributes.normal);
}
