// build.ts: puts a car together: first what the game reckons with, then what is seen of it.

import { BufferGeometry, Group, Mesh, Vector3 } from 'three';
import { FRACTION } from '../core/maths';
import { atOnce } from '../core/steps';
import type { CarEntry } from '../world/course';
import { addAirbags } from './airbags/bags';
import { coatBody, coatBumpers, coatWheels } from './blood-layers';
import { bodyMaterial, bodyShadow, bumperMaterial, lampUniforms } from './body-material';
import type { Car } from './car';
import { addColliders } from './colliders';
import { details } from './details/details';
import { lampPart, lampsOf } from './details/lamps';
import { plateOf, plateText, writePlate } from './details/number-plate';
import { surfaceParts } from './details/surface-parts';
import { shutDoors } from './doors/shader';
import { EvTech } from './electric/ev-tech';
import { innerMirror, mirrorRoot } from './interior/mirror';
import { buildInterior, cabinSteps } from './interior/slices';
import { DeformBody } from './shell/deform-body';
import { type Loft, loftSteps } from './shell/loft';
import { type DoorAt, mergeLoft, type SurfaceParts } from './shell/merge';
import { doorAt } from './specs/doors';
import type { CarSpec } from './specs/spec';
import { addUsePoints } from './use';
import { hullOf, hullSteps } from './water/hull';
import { wheelMaterial } from './wheels/looks';

/** All that the game reckons with. */
export function build(car: Car, color: number, button: CarEntry['button'] | null): void {
  const { spec, group } = car;
  // One record for paint and shadow alike, so both follow the same door pose. It and the two below
  // must exist before the materials that take them.
  car.doorU = shutDoors();
  car.charU = { uChar: { value: 0 } };
  car.lightU = lampUniforms();
  const paint = bodyMaterial(spec.linerY, car.lightU, car.doorU, car.charU);
  // Empty until `addBody` puts the merged geometry in; bumpers can hang on the mesh from the
  // start.
  car.body = solid(new Mesh(new BufferGeometry(), paint));
  car.body.customDepthMaterial = bodyShadow(car.doorU);
  group.add(car.body);
  addWheels(car);
  const [front, rear] = ([1, -1] as const).map((end) => addBumper(car, color, end));
  addColliders(car, front, rear);
  car._initDoors();
  addUsePoints(car, button);
}

/** Runs `then` at once, or as soon as the car has its body and its panes, before its shaders are asked for. */
export function whenDressed(car: Car, then: () => void): void {
  if (car.bare) car._onDressed.push(then);
  else then();
}

/** In this frame, which for the first car of a kind takes a second. */
export function dressNow(car: Car): void {
  // The loop has no work of its own: running the generator to its end does it all. Only then does
  // the group enter the scene.
  for (const _ of car._dress());
  car.game.world.scene.add(car.group);
  endBareness(car);
}

/**
 * `bare` falls before the callbacks run, so a `whenDressed` inside one of them runs at once.
 * `splice` empties the list first, so each is called a single time, in the order they came.
 */
export function endBareness(car: Car): void {
  car.bare = false;
  car._drawn = false;
  for (const then of car._onDressed.splice(0)) then();
}

/** What is the same for all cars of its kind is made with the first of them. */
export function* dress(car: Car): Generator<void> {
  // The shape comes first because `addBody` fetches it with `shapeOf`, which would otherwise cut
  // it in one go. Each yield lets the caller stop until another frame.
  yield* shapeSteps(car.spec);
  yield;
  yield* hullSteps(car.spec);
  yield;
  yield* addBody(car);
  yield;
  glaze(car);
}

/** Until its last piece nobody sees a part of it. */
function* addBody(car: Car): Generator<void> {
  const { spec, body, baseColor, bumpers } = car;
  const { loft, surface } = shapeOf(spec);
  const small = details(spec, baseColor, surface).geometry();
  yield;
  const tagFn: DoorAt = (x, y, z) => doorAt(spec, x, y, z);
  const merged = mergeLoft(loft, baseColor, [
    { geo: small, tagFn },
    ...surface.lights.map(lampPart),
    { geo: plateText(surface.plate), tagFn },
  ]);
  writePlate(merged.geo, plateOf(car.home.x, car.home.z));
  yield;
  const deform = new DeformBody(merged.geo, merged);
  yield;
  yield* cabinSteps(spec);
  yield;
  // Nothing yields from here to the end: the slow work above went into locals, and the car gets
  // all of it in one step. A yield in between would leave it half fitted.
  car.lights = lampsOf(surface);
  car.deform = deform;
  body.geometry = merged.geo;
  // The cached surface belongs to all cars of this spec, so a dent in it would show on each of
  // them.
  bumpers.forEach(({ part }, i) => {
    part.mesh.geometry = surface.bumpers[i].clone(); // its own: it bends
  });
  buildInterior(car);
  car.hull = hullOf(spec);
  if (spec.ev) {
    hangMirror(car);
    car.tech = new EvTech(car);
  }
  addAirbags(car);
  car._wheelGeo();
  coatBody(car, body);
  coatBumpers(car);
  coatWheels(car);
  // Paint and gear chosen while the car was bare are only remembered; they are applied again now
  // that there is something to wear them. Null means none was chosen.
  if (car.paintHex !== null) car.paint(car.paintHex);
  if (car.gearEq) car.setGear(car.gearType);
}

function hangMirror(car: Car): void {
  // The mesh must hang on the body before `addLoose` takes it on.
  const mesh = innerMirror(car.spec);
  car.body.add(mesh);
  car.mirror = { part: car.addLoose(mesh, 0.04), root: mirrorRoot(car.spec), wait: FRACTION };
}

/** Its windows are panes like any other. */
export function glaze(car: Car): void {
  // A game without `doors` gives a car with no panes. The pose is set afterwards so that new panes
  // take the place of their doors.
  car.glass = car.game.doors?.addAttached(car, car.glassSpecs()) ?? [];
  car._doorPose();
}

interface Shape {
  readonly loft: Loft;
  readonly surface: SurfaceParts;
}

/**
 * Keyed by the spec object, not by the name of its kind: a car built from a spec of its own gets
 * its own entry, which goes when the spec does.
 */
const shapes = new WeakMap<CarSpec, Shape>();

export const shapeOf = (spec: CarSpec): Shape => atOnce(shapeSteps(spec));

/** Cut once a kind, which takes a while. */
function* shapeSteps(spec: CarSpec): Generator<void, Shape> {
  const known = shapes.get(spec);
  if (known) return known;
  const loft = yield* loftSteps(spec);
  yield;
  const shape = { loft, surface: surfaceParts(spec, loft) };
  // Stored only when complete, so a run that is dropped halfway leaves nothing behind.
  shapes.set(spec, shape);
  return shape;
}

function addBumper({ spec, charU, body }: Car, color: number, end: 1 | -1): Mesh {
  const { bumperDim, bumperY, bumperOut, len } = spec;
  // With a length of 4 m, a depth of 0.2 and 0.05 out, the front one's middle is at z = 2 - 0.1 +
  // 0.05 = 1.95, the rear one's at -1.95.
  const middle = new Vector3(0, bumperY, end * (len / 2 - bumperDim[2] / 2 + bumperOut));
  const mesh = solid(new Mesh(new BufferGeometry(), bumperMaterial(color, charU, middle)));
  body.add(mesh);
  return mesh;
}

function addWheels(car: Car): void {
  const { wid, tw, W } = car.spec;
  car.wheels = W.map(([wx, z], i) => {
    const pivot = new Group();
    const spin = solid(new Mesh(new BufferGeometry(), wheelMaterial()));
    pivot.add(spin);
    // On the group, not the body, so that wheels stay upright when the body leans.
    car.group.add(pivot);
    // Only the sign of `wx` counts. At a width of 1.8 m and tyres of 0.2, x is 0.9 - 0.1 + 0.01 =
    // 0.81, which puts the outer face 1 cm past the side; a `wx` of 0 stays in the middle.
    const x = Math.sign(wx) * (wid / 2 - tw / 2 + 0.01);
    // `W` has to list the front wheels first, as `front` goes by index.
    return { x, z, pivot, spin, front: i < 2, blood: null, wet: 0, last: null, sl: 0, joltT: 0 };
  });
}

function solid<T extends Mesh>(mesh: T): T {
  mesh.castShadow = mesh.receiveShadow = true;
  return mesh;
}
