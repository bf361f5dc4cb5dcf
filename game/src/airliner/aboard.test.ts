/*
 * Plays scenes aboard one airliner, opened once while the module loads, and checks what the
 * simulation has made of them. Tests set a scene up with script lines for `play` or by writing
 * straight into people, seats and engines; then `until` lets time pass to a condition or a limit,
 * and the state is read back. Game and plane are shared, and the hook before each test only
 * fetches the plane, so a test that needs a known start has to make it by a script line, a reset
 * or by removing people. Several limits are also measurements: something must not have happened
 * yet after one wait, and must have happened within the next.
 */
import { beforeEach, expect, test } from 'vitest';
import type { Human } from '../body/human/human';
import { isPerson } from '../body/human/person';
import { LONG } from '../body/skeleton/particles';
import { openGame } from '../main/scene';
import type { Seat } from '../world/course';
import type { Airbus } from './airliner';

const scene = await openGame('?test=scenes&npc=0&map=airbus');
const { game, play, until, lookAt } = scene;
/**
 * Imported after the game has opened. A static import would be hoisted above the await and load
 * first.
 */
const { visit } = await import('../aid/crew/trial');
const { infect } = await import('../body/zombie/infection');

let plane: Airbus;
beforeEach(() => {
  if (!game.plane) throw new Error('The airliner did not open.');
  plane = game.plane;
});

/**
 * Looks afresh at each call and returns a new array, so a loop over it may remove people from the
 * game.
 */
const people = () => game.creatures.filter(isPerson);

/** Somebody new in the aisle, who belongs in that seat. */
function late(seat: Seat, x: number): Human {
  // Whoever sits there goes first. A test that wants the seat taken must therefore put the other
  // person in after this call.
  if (seat.by) game.remove(seat.by);
  const h = game.spawn(x, 0, Math.PI / 2);
  // Only the home is set, not `brain.seat`: finding the way and claiming the seat is left to the
  // simulation under test.
  h._abHome = seat;
  return h;
}

test('everybody who boards has a place of their own, and a second call adds only who is missing', () => {
  play('people; wait 0.5');
  const passengers = people().filter(({ noFlee }) => noFlee);
  expect(passengers).toHaveLength(26);
  // A set counts the missing home of the cabin crew once, hence the 1 beside 26 passengers and 2
  // pilots. Two passengers with the same seat would make it 28.
  expect(new Set(people().map(({ _abHome }) => _abHome)).size).toBe(26 + 2 + 1); // the cabin's crew has none yet
  for (const h of people()) if (h._abHome) expect(h.state).toBe('sitchair');

  const [gone] = passengers;
  game.remove(gone);
  plane.populate();
  expect(people().filter(({ noFlee }) => noFlee)).toHaveLength(26);
  expect(people().filter(({ pilot }) => pilot === 1)).toHaveLength(1);
  expect(people().filter(({ crew }) => crew)).toHaveLength(4);
});

test('beyond the skin there is nothing to stand on, and no water anywhere', () => {
  const { world } = game;
  // Pairs of x and z. Together with those outside they close in on the edges: z between 1.7 and
  // 1.99, the tail between -12.7 and -12.81.
  const inside = [
    [0, 0],
    [-12.7, 0],
    [0, 1.7],
  ];
  const outside = [
    [0, 1.99],
    [0, -5.75],
    [-12.81, 0],
    [14.5, 0],
  ];
  const ground = ([x, z]: number[]) => world.groundAt(x, z, 0.1);
  expect([...inside, ...outside].map(ground)).toEqual([0, 0, 0, -1000, -1000, -1000, -1000]);
  expect(world.waterDepth(2, -50, 5)).toBe(-1);
});

test('a reset flies on with everything whole and in its place', () => {
  game.resetScene(); // as play begins
  const { boxes } = game.world;
  const [window] = plane.windows;
  const glass = plane.panesList.find(({ id }) => id === 'FL')!;
  // A box is six numbers in a row, and box `bi` starts at 6 * bi. `slice` copies them, so the
  // overwriting below leaves this record alone.
  const closed = boxes.slice(6 * window.bi, 6 * window.bi + 6);
  const bags = plane.bins.map((bin) => bin.bags.length);
  // With empty bins the comparison after the reset would prove nothing.
  expect(Math.max(...bags)).toBeGreaterThan(0);

  boxes.fill(1e5, 6 * window.bi, 6 * window.bi + 6);
  Object.assign(window, { broken: true, layers: 0 });
  glass.node.visible = false;
  Object.assign(plane, { alt: 0, crashT: 3, ap: false });
  plane.eng[1].state = 'destroyed';
  plane.levers[0].ang = 0;
  // Empties the bin's own array in place, as taking out its bags would; the reset has to fill it
  // again.
  plane.bins[0].bags.length = 0;
  plane.loose.remove(plane.cart!);
  game.resetScene();

  expect(boxes.slice(6 * window.bi, 6 * window.bi + 6)).toEqual(closed);
  expect([window.broken, window.layers, glass.node.visible]).toEqual([false, 3, true]);
  expect([plane.alt, plane.crashT, plane.ap, plane.eng[1].state]).toEqual([10670, -1, true, 'run']);
  expect(plane.levers[0].ang).toBe(0.32);
  expect(plane.bins.map((bin) => bin.bags.length)).toEqual(bags);
  expect(plane.loose.list).toContain(plane.cart);
});

test("from 3 m up the aisle each of a row's six seats is reached in time, on foot", () => {
  const row = plane.seats.filter((seat) => seat.row === 12);
  expect(row).toHaveLength(6);
  for (const seat of row) {
    // Whoever sat down in the round before would otherwise be in the way.
    game.clearHumans();
    const h = game.spawn(seat.x + 3, 0, -Math.PI / 2);
    play('wait 0.1');
    // Claims the seat and starts the walk by hand, so this tests the way to a given seat and not
    // the choice of one.
    seat.by = h;
    Object.assign(h.brain, { seat, seatT: 0 });
    h.setState('tochair');
    let highest = 0;
    // Ends as soon as the walk does, however it ends; the state checked below tells sitting down
    // from giving up. The highest point is taken at each call, since a climb would no longer show
    // at the end.
    until(() => {
      highest = Math.max(highest, h.loco.root.y);
      return h.state !== 'tochair';
    }, 6);
    // The id stands on both sides so that a failure names the seat.
    expect([seat.id, h.state]).toEqual([seat.id, 'sitchair']);
    expect(highest).toBeLessThan(0.1); // over no cushions
  }
});

test('whoever stands in the aisle goes to their seat, past the neighbour, or to another when it is taken', () => {
  play('people; wait 0.5');
  // Sorted from the aisle outwards; the middle seat is skipped and stays empty.
  const [aisle, , window] = plane.seats
    .filter(({ row, side }) => row === 12 && side === 1)
    .sort((a, b) => a.col - b.col);
  const neighbour = late(aisle, 0);
  neighbour.sitAt(aisle);
  const h = late(window, window.x + 2);
  expect(until(() => h.state === 'sitchair', 8)).toBe(true);
  expect([h.brain.seat, neighbour.state]).toEqual([window, 'sitchair']);
  game.remove(h);

  const second = late(window, window.x + 2);
  // Has to come after `late`, which would have removed this person from the seat.
  game.spawn(0, 0, 0).sitAt(window);
  expect(until(() => second.state === 'sitchair', 8)).toBe(true);
  expect(second.brain.seat).not.toBe(window);
  second.brain.seatT = 1000;
  play('wait 1');
  expect(second.state).toBe('sitchair'); // for good
});

test.each([
  { who: 'a man', from: 'a window seat on the left', n: 20, woman: false, threat: 4 },
  { who: 'a woman', from: 'a window seat on the right', n: 80, woman: true, threat: 4 },
  { who: 'a woman', from: 'a window seat, forwards', n: 38, woman: true, threat: -4 },
])('$who who takes fright in $from runs out along the aisle, not into the wall', ({ n, woman, threat }) => {
  const seat = plane.seats[n];
  // The player stands on the side of the threat but twice as far away: 8 m from the seat for a
  // threat at 4 m.
  play(`player ${seat.x + 2 * threat},0; person 9.5,0${woman ? ' woman' : ''}`);
  const [h] = people();
  h.sitAt(seat);
  play('wait 0.3');
  h.setState('getup');
  const { brain, pelvis } = h;
  const runsOff = () => {
    // Set again at each call, so that the fright can't fade and end the run before the distance is
    // reached.
    Object.assign(brain, { fear: 0.9, knowsThreat: true });
    brain.threat.set(seat.x + threat, 1.2, 0);
    expect(['getup', 'flee']).toContain(h.state);
    return Math.abs(pelvis.x - seat.x) > 2.5;
  };
  expect(until(runsOff, 6)).toBe(true);
  // The aisle runs along z = 0, so this rules out somebody who ran along the wall or across the
  // seats.
  expect(Math.abs(pelvis.z)).toBeLessThan(0.3);
});

test('ten who want past each other in the aisle all find a seat', () => {
  play('people; wait 0.1');
  const passengers = people().filter(({ noFlee }) => noFlee);
  // Ordered from tail to nose, and noted before the passengers are removed.
  const homes = passengers.map(({ _abHome }) => _abHome!).sort((a, b) => a.x - b.x);
  for (const h of passengers) game.remove(h);
  // Even numbers start further aft and get seats 25, 23, 21, 19 and 17 near the nose; odd ones get
  // 1, 3, 5, 7 and 9 near the tail. So they must cross, and no home is given twice, which would
  // make `late` remove somebody already placed.
  const all = Array.from({ length: 10 }, (_, i) => late(homes[i % 2 ? i : 25 - i], -4 + 0.9 * i));
  const seated = () => all.filter(({ state }) => state === 'sitchair');
  until(() => seated().length === all.length, 70);
  // Fails in both cases: who found no seat is missing from the set, and two in one seat count
  // once.
  expect(new Set(seated().map(({ brain }) => brain.seat)).size).toBe(all.length);
});

test.each([
  { how: 'walks', x: -2 },
  { how: 'crawls with broken thighs', x: 9 },
])('a captain in the cabin $how back through the locked door, past everybody in the aisle seats', (on) => {
  play('people; wait 0.5');
  const [seat] = plane.pilotSeats;
  const captain = Object.assign(late(seat, on.x), { pilot: 1, duty: true });
  // The end of `fill` is exclusive: this breaks two bones, FEMUR_L and the one after it.
  if (on.how !== 'walks') captain.rag.fractured.fill(1, LONG.FEMUR_L, LONG.FEMUR_L + 2);
  const doors = game.doors!;
  const leaf = doors.doors.find(({ home }) => home.cockpit)!.main!;
  // Without a door locked at the start, an open one at the end would say nothing about the
  // captain.
  expect([doors._lockedShut(leaf), plane._ckDoorOpen()]).toEqual([true, false]);
  expect(until(() => captain.state === 'sitchair', 16)).toBe(true);
  expect([captain.brain.seat, plane._ckDoorOpen()]).toEqual([seat, true]);
});

test('pilots who turn get out of their seats, and through the open door', () => {
  play('people; wait 0.5');
  for (const h of people()) if (h.noFlee) game.remove(h); // the crew is enough to go for
  const doors = game.doors!;
  const leaf = doors.doors.find(({ home }) => home.cockpit)!.main!;
  // Opened by hand, so that the lock plays no part in whether they get through.
  doors._unlatch(leaf, true);
  leaf.target = leaf.door.hi;
  const pilots = people().filter(({ pilot }) => pilot);
  for (const h of pilots) infect(h, true);
  expect(until(() => pilots.every(({ pelvis }) => pelvis.x < 11.3), 20)).toBe(true); // the first may bite in the door
});

test('the pilots switch the autopilot on again, push out of a stall and put out a fire', () => {
  play('people');
  for (const h of people()) if (!h.pilot) game.remove(h); // the scene lasts a while
  plane.apOff();
  // Pins the reaction between two bounds: not yet after 2.5 s, but within 4 more.
  play('wait 2.5');
  expect(plane.ap).toBe(false);
  expect(until(() => plane.ap, 4)).toBe(true);

  plane.eng[1].fire = 0.5;
  // The same for the fire: the button is still untouched after 5.5 s and pressed by 9.5 s at the
  // latest.
  play('wait 5.5');
  expect(plane.eng[1].pushed).toBe(false);
  expect(until(() => plane.eng[1].pushed, 4)).toBe(true);
  expect([plane.levers[1].ang, plane.ap]).toEqual([-0.1, true]);
  expect(until(() => plane.eng[1].bottles[0] === 0, 11)).toBe(true);

  plane.stall = true;
  // With the autopilot off, the pilot has to push by the stick, which is what the next check
  // reads.
  plane.apOff();
  play('wait 0.1');
  expect(plane.sticks[0]).toMatchObject({ held: true, pilot: true, iy: -0.7 });
  expect(until(() => !plane.stall, 20)).toBe(true);
  play('wait 1');
  expect(plane.sticks[0]).toMatchObject({ held: false, iy: expect.closeTo(0, 1) });

  for (const h of people()) if (h.pilot) game.remove(h);
  plane.apOff();
  // Longer than the 6.5 s within which a pilot acted above, so the autopilot would be on again if
  // anything else did it.
  play('wait 8');
  expect(plane.ap).toBe(false); // nobody is left who could
});

test('a window bursts: the cabin fills with mist and stays dim, its floor shows the way, masks hang on their tubes', () => {
  const { spec, tubes } = plane;
  const fog = game.world.scene.fog;
  const light = () => spec.lamps.map(({ intensity }) => intensity);
  play('wait 0.1');
  const path = spec.pathMat.color.getHex();
  expect([Math.min(...light()), tubes?.visible]).toEqual([6, false]);
  play('plane win; wait 2');
  expect(Math.max(...light())).toBeCloseTo(2.1);
  expect(spec.pathMat.color.getHex()).toBeGreaterThan(path);
  expect(fog).toMatchObject({ near: 0.5 });
  play('wait 18');
  expect(fog).toMatchObject({ near: 4000 });
  expect(tubes?.visible).toBe(true);
  // Line segments take two vertices each, one segment for a tube. The pilots' quick masks are left
  // out.
  expect(tubes?.geometry.drawRange.count).toBe(2 * plane.maskList.filter(({ quick }) => !quick).length);
  game.resetScene();
  play('wait 0.1');
  expect([Math.min(...light()), spec.pathMat.color.getHex(), tubes?.visible]).toEqual([6, path, false]);

  const sun = game.world.sun.intensity;
  play('fun longDark true; wait 0.1');
  const glow = spec.glowMats.map(({ emissiveIntensity }) => emissiveIntensity);
  expect(Math.max(...light(), ...glow)).toBe(0);
  expect([game.world.sun.intensity / sun, spec.sky.u.uDay.value]).toEqual([expect.closeTo(0.1), 0.1]);
  play('fun longDark false; wait 0.1');
  expect([Math.min(...light()), spec.sky.u.uDay.value]).toEqual([6, 1]);
});

test('six screens draw what has changed, and no more; shots leave holes in them and put them out', () => {
  play('wait 0.5');
  const { list } = plane.screens;
  // three.js raises a texture's version each time it is marked for upload, so comparing versions
  // counts redraws.
  const uploads = () => new Map(list.map(({ id, map }) => [id, map!.version]));
  const first = uploads();
  expect([...first.keys()].sort()).toEqual(['ewd', 'nd1', 'nd2', 'pfd1', 'pfd2', 'sd']);
  expect(Math.min(...first.values())).toBeGreaterThan(0);
  const { uOff } = plane.spec.sky.u;
  const { x } = uOff.value;
  play('wait 1');
  // A precision of -1 allows a difference of up to 5, as one second of play needn't be exact.
  expect(uOff.value.x - x).toBeCloseTo(plane.V, -1); // the ground passes, astern
  expect(uploads().get('nd1')).toBe(first.get('nd1')); // straight on
  plane.apOff();
  plane.phi = 0.5;
  play('wait 1');
  expect(uploads().get('nd1')).toBeGreaterThan(first.get('nd1')! + 5);

  const [screen] = list;
  const eye = game.camera.position.clone().set(screen.x - 0.6, screen.y + 0.2, screen.z);
  const way = eye.clone().set(screen.x, screen.y, screen.z).sub(eye).normalize();
  // The eye is √(0.6² + 0.2²) = 0.63 m from the screen's centre: a reach of 1 hits in the middle,
  // one of 0.5 falls short.
  const hit = plane.screens.ray(eye, way, 1)!;
  expect([hit.s.id, hit.u, hit.v]).toEqual([screen.id, expect.closeTo(0.5, 1), expect.closeTo(0.5, 1)]);
  expect(plane.screens.ray(eye, way, 0.5)).toBeNull();
  play('player 12.1,-0.1,90; wait 0.3');
  lookAt(screen.x, screen.y, screen.z);
  play('wait 0.2; click 0.05; wait 0.3');
  expect(screen.dmg.cracks).toHaveLength(1); // nothing unseen lies before it
  for (let n = 0; n < 4; n++) plane.screens.hit(hit.s, hit.u, hit.v, 'bullet');
  expect(screen.dmg.dead).toBe(true);
  // Lets the screen draw its dark state first; only then must the version stand still.
  play('wait 0.1');
  const dead = screen.map!.version;
  play('wait 1');
  expect(screen.map!.version).toBe(dead);
  game.resetScene();
  play('wait 0.5');
  expect(screen.dmg.dead).toBe(false);
  expect(screen.map!.version).toBeGreaterThan(dead);
});

test('glass shows its latest 160 cracks, and loses them when it breaks', () => {
  const [first, second] = plane.windows;
  const cracks = plane.cracks!;
  // The length of the matrix's first column is the scale. Multiplied by its last element, a matrix
  // filled with zeros also counts as no crack.
  const sizeOf = (i: number) =>
    cracks.instanceMatrix.array[16 * i + 15] *
    Math.hypot(...cracks.instanceMatrix.array.slice(16 * i, 16 * i + 3));
  for (let i = 0; i < 160; i++) plane._crack(first, 0, first.pc, 0.1);
  expect([cracks.count, sizeOf(0)]).toEqual([160, expect.closeTo(0.1)]);
  // The 161st crack takes the oldest slot, 0, so the count stays at 160 and the slot now belongs
  // to the second window.
  plane._crack(second, 2, second.pc, 0.2);
  expect([cracks.count, sizeOf(0), second.crackIdx]).toEqual([160, expect.closeTo(0.2), [0]]);
  expect(Math.abs(cracks.instanceMatrix.array[14])).toBeCloseTo(1.967); // on the outer layer, towards the cabin
  // Slot 0 was the first window's once. Clearing that window must spare it and wipe slot 1, which
  // is still its own.
  plane._clearCracks(first);
  expect([sizeOf(0), sizeOf(1)]).toEqual([expect.closeTo(0.2), 0]);
  plane._clearCracks(second);
  expect(sizeOf(0)).toBe(0);
});

test('who has died at the window is carried off along the aisle', () => {
  const seat = plane.seats.filter(({ z }) => z > 1)[7];
  const h = game.spawn(seat.x, seat.z, Math.PI / 2);
  h.sitAt(seat);
  play('wait 0.5');
  h.phys.kill('brain');
  play('wait 3');
  expect(visit(scene, h)).toEqual({ end: 'carried off', crowded: false, left: true });
});
