import { Matrix4, Object3D, Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import type { Car } from '../../cars/car';
import { carSurfaceHit } from '../../cars/damage/ray';
import type { VehicleHit } from '../../cars/ray-vehicles';
import type { Doors } from '../../doors/doors';
import type { DoorHit, Panel } from '../../doors/records';
import type { Game } from '../../game';
import { burn, fireHub } from './trial';

const GLASS = 1;
const WOOD = 2;

/** Fuel flies along Z against something whose face stands at z = 1. */
function splash(game: Game, fuel = 1): void {
  // One step is enough: 17 / 60 is about 0.28 m, and the face is 0.2 m away.
  game.fire.fuelDrop(0, 1, 0.8, 0, 0, 17, fuel);
  burn(game, 1 / 60);
}

/**
 * Only the start and length of a ray count, not its direction; one that starts behind the face
 * finds nothing.
 */
const reaches = (o: Vector3, maxT: number) => o.z <= 1 && 1 - o.z <= maxT;

function withCar(part: VehicleHit['part'], normal: Vector3): { game: Game; car: Car } {
  const game = fireHub();
  const mat = new Matrix4();
  const car = {
    pos: new Vector3(0, 0.1, 2),
    mat,
    inv: mat,
    // The same matrix for pose and inverse holds only while it is the identity, as it is when the
    // fuel lands.
    poseOf: () => mat,
    flameHeat: 0,
    burn: null,
    spec: {},
  } as unknown as Car;
  game.cars = [car];
  game.rayVehicles = (_cars, o, _d, maxT) =>
    reaches(o, maxT) ? { ...carSurfaceHit(), car, t: 1 - o.z, part, wn: normal } : null;
  game.vehFlame = vi.fn();
  return { game, car };
}

test('what strikes a tyre burns on the ground below it', () => {
  const { game, car } = withCar('wheel', new Vector3(0, 0, -1));
  splash(game);
  expect(car.flameHeat).toBeCloseTo(0.6);
  expect(game.fire.patches).toMatchObject([{ y: expect.closeTo(0.12), host: null }]);
  expect(game.vehFlame).not.toHaveBeenCalled();
});

// Three calls in 2.1 s mean that the first comes at once, not after a second. Fuel of 5 outlasts
// this, as a patch of r = 0.12 burns 0.9 + 0.8 * 0.12, about 1 a second.
test('what lands on a roof rides along, and heats the car each second', () => {
  const { game, car } = withCar('body', new Vector3(0, 1, 0));
  splash(game, 5);
  expect(game.fire.patches).toMatchObject([{ host: car, r: 0.12 }]);
  car.mat.makeTranslation(7, 0, 0);
  burn(game, 2.1);
  expect(game.fire.patches[0].x).toBeCloseTo(7);
  expect(game.vehFlame).toHaveBeenCalledTimes(3);
  game.world.waterDepth = () => 0.1;
  burn(game, 0.1);
  expect(game.fire.patches).toEqual([]); // put out
});

// The top is at y = 2. Only the drawn object is moved while pos stays, so the patch must follow
// what is seen; hiding it ends the fire.
test('what lands on a train leaves with it', () => {
  const game = fireHub();
  const train = game.world.movers.add({ half: [6, 1, 1], machine: true });
  train.pos.set(0, 1, 0);
  train.drawn = new Object3D();
  game.fire.fuelDrop(0, 2.1, 0, 0, -9, 0, 5);
  burn(game, 0.05);
  train.drawn.position.x = 7;
  burn(game, 0.05);
  expect(game.fire.patches).toMatchObject([{ x: expect.closeTo(7), y: expect.closeTo(2) }]);
  train.drawn.visible = false;
  burn(game, 0.05);
  expect(game.fire.patches).toEqual([]);
});

// Clearing after each splash keeps patches[0] the newest one, and stops earlier fuel from counting
// again.
test('of what strikes the side of a car, six in ten run down', () => {
  const { game } = withCar('body', new Vector3(0, 0, -1));
  let down = 0;
  for (let n = 0; n < 300; n++) {
    splash(game);
    if (game.fire.patches[0].host === null) down++;
    game.fire.clear();
  }
  // One decimal lets the share be off by less than 0.05.
  expect(down / 300).toBeCloseTo(0.6, 1);
});

/**
 * The place in the glass list tells a windscreen, which is its first entry, from a side window,
 * here the second.
 */
function withDoor(
  mat: number,
  kind = 'wood',
  windscreen = false,
): { game: Game; piece: Panel; doors: Doors } {
  const game = fireHub();
  const door: { attach?: { glass: object[] } } = {};
  if (kind === 'carglass') door.attach = { glass: windscreen ? [door] : [{}, door] };
  const piece = {
    kind,
    door,
    M: new Matrix4(),
    sheet: { alive: [1], owner: [7], mat: [mat], bodyKind: 'wood' },
    pid: 7,
  } as unknown as Panel;
  // The local x of 0.2 differs from the world's 0 on purpose, which shows that glass is heated at
  // the local point.
  const hit = (o: Vector3): DoorHit => ({
    t: 1 - o.z,
    t1: 1.05 - o.z,
    door: piece,
    cell: 0,
    mat,
    lp: new Vector3(0.2, 1, 1),
    ln: new Vector3(0, 0, -1),
    wn: new Vector3(0, 0, -1),
  });
  const doors = {
    GLASS_MAT: GLASS,
    list: [piece],
    raycast: (o: Vector3, _d: Vector3, maxT: number) => (reaches(o, maxT) ? hit(o) : null),
    heatGlass: vi.fn(),
    burnWood: vi.fn(),
    touchFire: () => false,
  } as unknown as Doors;
  game.doors = doors;
  return { game, piece, doors };
}

// About 1.57 s pass in all, which holds three half-second beats; glass gets one call more than
// wood.
test.each([
  { what: 'a wooden door', mat: WOOD, kind: 'wood', glass: 0, wood: 3 },
  { what: 'its pane', mat: GLASS, kind: 'wood', glass: 4, wood: 0 },
  { what: 'a side window', mat: GLASS, kind: 'carglass', glass: 4, wood: 0 },
  { what: 'a windscreen', mat: GLASS, kind: 'carglass', glass: 4, wood: 0, laminated: true },
])('fuel on $what heats it twice a second', ({ mat, kind, glass, wood, laminated = false }) => {
  const { game, piece, doors } = withDoor(mat, kind, laminated);
  splash(game, 5);
  burn(game, 1.55);
  expect(doors.heatGlass).toHaveBeenCalledTimes(glass);
  expect(doors.burnWood).toHaveBeenCalledTimes(wood);
  if (glass) expect(doors.heatGlass).toHaveBeenLastCalledWith(piece, 0.2, 1, 0.45, { laminated });
});

// A patch holds on while its cell is alive and still owned by pid 7; each case breaks one of the
// two.
test.each([
  { what: 'breaks under it', now: { alive: [0] } },
  { what: 'falls out whole', now: { owner: [8] } },
])('it falls with the pane that $what, and burns on below', ({ now }) => {
  // The patch turns back into a drop. The doors are then removed, so that it cannot strike the
  // same face again, and 0.7 s is ample for the fall of 1 m.
  const { game, piece } = withDoor(GLASS);
  splash(game, 10);
  Object.assign(piece.sheet ?? {}, now);
  burn(game, 1 / 60);
  expect([game.fire.patches.length, game.fire.dn]).toEqual([0, 1]);
  expect(game.fire.dFuel[0]).toBeCloseTo(0.7, 1);
  game.doors = null;
  burn(game, 0.7);
  expect(game.fire.patches).toMatchObject([{ y: 0, host: null }]);
});
