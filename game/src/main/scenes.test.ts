// The whole game plays: what each part of it owes to whoever walks, shoots, drives, heals or throws something.

import { Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import { openGame } from './scene';

const { game, play, until, lookAt, press, heard, painted, faults, screen } = await openGame();
const { WOUND } = await import('../body/creature/wound-kind');
const { Moto } = await import('../cars/moto/moto');
const { OPTIONS } = await import('../cars/mods/choices');

/** Pixels with a crack, on a door or pane. */
const cracks = (door = game.doors?.doors[0]) =>
  Array.from(door?.sheet.cv.tex?.image.data ?? [], Number).filter((red) => red > 0).length;

test('the player looks round and walks where the eyes look, until a pillar is in the way', () => {
  const { position, velocity } = game.player;
  play('key KeyD 3; wait 3'); // they look north: the right hand is west
  expect(position.x).toBeCloseTo(-5.4, 2);
  expect(velocity.length()).toBeLessThan(0.001);
  const from = position.clone();
  play('turn -400,0; key KeyW 1; wait 1');
  const { yaw } = game.player;
  expect(yaw).toBeGreaterThan(Math.PI + 0.5);
  expect(Math.atan2(from.x - position.x, from.z - position.z)).toBeCloseTo(yaw - 2 * Math.PI, 1);
});

test('who stands behind the player is in no picture of a frame; who comes into view is, in the same frame', () => {
  play('player 0,-9,0,-4; person 0,-4; person 0,-16; wait 0.1');
  const [ahead, behind] = game.creatures;
  expect([ahead.unseen, behind.unseen]).toEqual([false, true]);
  const { yaw } = game.player;
  play('turn -1500,0; wait 0.02');
  expect(Math.abs(game.player.yaw - yaw)).toBeGreaterThan(2);
  expect([ahead.unseen, behind.unseen]).toEqual([true, false]);
});

test('the crosshair finds who stands in its way, and nobody beside it; who is walked into gives way', () => {
  play('player 0,-9,0,-4; person 0,-7; person 3,-7; wait 0.3');
  const [ahead] = game.creatures;
  expect(game.player.aimTarget).toBe(ahead);
  const z = ahead.rag.x[2];
  play('key KeyW 0.8; wait 0.8');
  expect(ahead.rag.x[2]).toBeGreaterThan(z + 0.2);
  play('turn 800,0; wait 0.1');
  expect(game.player.aimTarget).toBeNull();
});

test('what throws in a frame is told once, and the game goes on', () => {
  play('person 3,0; person -3,0');
  const [broken, sound] = game.creatures;
  broken.update = () => {
    throw new Error('no mind');
  };
  play('key KeyW 0.5; wait 0.5');
  expect(sound.time).toBeGreaterThan(0.4);
  expect(game.player.position.z).toBeGreaterThan(-8);
  expect(faults.splice(0)).toEqual(['Error: no mind']);
});

test('the AK kicks back and bleeds a man 6 m away; the other runs, a case lies there, R fills up', () => {
  play('player 0,-9,0,-4; tool ak; aim; person 0,-3; person 3,-3; wait 0.6');
  const atRest = game.longGuns.models.get('ak')?.position.z;
  play('click 0.05; wait 0.05');
  expect(game.longGuns.models.get('ak')?.position.z).toBeGreaterThan((atRest ?? 0) + 0.003);
  play('wait 2');
  const [hit, other] = game.creatures;
  expect(hit.phys.blood).toBeLessThan(4998); // ml
  expect(other.state).toBe('flee');
  expect(game.effects.cases.count).toBe(1);
  expect([...heard]).toEqual(expect.arrayContaining(['gunshot', 'bodyHit', 'tink 762']));
  expect(screen()).toMatch(/AK Rifle 29 +\/ 30/);
  play('key KeyR; wait 3');
  expect(screen()).toMatch(/AK Rifle 30 +\/ 30/);
});

test('in slow motion a bullet is seen on its way; then it wounds, and who stands by takes fright', () => {
  play('player 0,-9,0,-4; aim; wait 0.5; person 0,-4,0; person 4,-7,90; key ShiftLeft; key KeyM; wait 0.1');
  expect(screen()).toContain('SLOW MOTION 0.50x');
  play('slow 0.05; click; wait 0.1');
  const [struck, witness] = game.creatures;
  const [bullet] = game.bullets.list;
  expect(bullet.st.o.z).toBeGreaterThan(-8.5);
  expect(bullet.st.o.z).toBeLessThan(-4.2);
  expect(struck.wounds).toHaveLength(0);
  const [, , z] = struck.rag.x; // of the pelvis, m
  play('wait 0.4; slow 0.5; wait 0.2');
  expect(struck.wounds.length).toBeGreaterThan(0);
  expect(struck.rag.x[2]).toBeGreaterThan(z); // it pushes, too
  expect(struck.state).not.toBe('calm');
  expect(witness.state).not.toBe('calm');
});

test('a knife cuts who stands within reach, and comes back bloody; out of reach it cuts air', () => {
  play('player 0,-9,0,-10; tool knife; person 0,-7.9,180; wait 0.5; click; wait 0.5');
  expect([...heard]).toEqual(expect.arrayContaining(['swing blade', 'stab']));
  expect(game.creatures[0].wounds.length).toBeGreaterThan(0);
  expect(game.knife.blood).toBeGreaterThan(0.1);
  heard.clear();
  play('player 0,-4,180; wait 0.2; click; wait 0.5');
  expect(heard).toContain('swing blade');
  expect(heard).not.toContain('stab');
});

test('"Gore" shows the holes of an axe with Full alone and blood not with Off, at once; he bleeds with each', () => {
  play('player 0,-9,0,-20; tool axe; person 0,-8.1; wait 0.6');
  const [c] = game.creatures;
  const isTorn = () => c.wounds.some(({ kind }) => kind === WOUND.DEFECT);
  for (let blow = 0; blow < 9 && !isTorn(); blow++) play('click 0.05; wait 0.9');
  const seen = (gore: string) => {
    const { blood } = c.phys;
    play('menu settings');
    press(gore, 'Gore');
    press('Close');
    play('wait 0.5');
    expect(c.phys.blood).toBeLessThan(blood);
    const { data, u } = c.mats;
    const holes = c.marks.slots.filter((_, i) => data[4 * (3 * i + 1) + 3] % 10 >= WOUND.DEFECT);
    return { holes: holes.length > 0, drops: game.blood.n > 0, blood: u.uShowBlood.value };
  };
  expect(['Full', 'Reduced', 'Off', 'Full'].map(seen)).toEqual([
    { holes: true, drops: true, blood: true },
    { holes: false, drops: true, blood: true },
    { holes: false, drops: false, blood: false },
    { holes: true, drops: true, blood: true },
  ]);
});

test('F opens a door, a held F kicks it open, and a shot pane is cracked', () => {
  const office = () => Math.abs(game.doors?.doors[0].main?.th ?? 0); // rad
  play('player 13.4,11.3,0; wait 0.2');
  expect(screen()).toContain('Open the door');
  play('key KeyF 0.05; wait 1.5');
  expect(office()).toBeGreaterThan(1.2);
  game.doors?.reset();
  heard.clear();
  play('wait 0.2; key KeyF 1; wait 1.5');
  expect(office()).toBeGreaterThan(0.4);
  expect(heard).toContain('door kickOpen wood');
  const pane = game.doors?.doors[4];
  play('player -15,8; shoot -13.9,0.8,10.6; wait 0.2');
  expect(heard).toContain('glassCrack');
  expect(cracks(pane)).toBeGreaterThan(500);
});

test.each([0.2, 4])('somebody of %f times the size opens a door and treats a man', (size) => {
  const stand = 0.6 + 0.3 * size; // m before it
  play(`type /playersize ${size}`);
  game.terminal?.toggle(false);
  const use = ([x, y, z]: Iterable<number>, act: string) => {
    play(`player ${x},${z - stand}; wait 0.1`);
    lookAt(x, y, z);
    play(`wait 0.1; ${act}; wait 0.3`);
  };
  const door = game.doors!.doors[0].main!;
  use(door.handle, 'key KeyF');
  expect(Math.abs(door.th)).toBeGreaterThan(0.1);
  play('person 0,-3; shoot head; wait 3; tool bandage; wait 0.6');
  const [man] = game.creatures;
  game.lastTouched = null;
  use(man.rag.x, 'click');
  expect(game.lastTouched).toBe(man);
  play('type /playersize');
  game.terminal?.toggle(false);
});

test("a giant's fists come down to a man and to a door", () => {
  play('type /playersize 5');
  game.terminal?.toggle(false);
  const punch = (x: number, y: number, z: number) => {
    lookAt(x, y, z);
    play('wait 0.1; click 0.05; wait 0.5');
  };
  play('tool fists; player 0,-9,0; person 0,-7.2; wait 0.6');
  const [{ rag, def }] = game.creatures;
  const i = 3 * def.CHEST;
  punch(rag.x[i], rag.x[i + 1], rag.x[i + 2]);
  expect(heard).toContain('punch');
  const { handle } = game.doors!.doors[0].main!;
  play(`player ${handle.x},${handle.z - 1.7}; wait 0.1`);
  expect(heard).not.toContain('door');
  punch(handle.x, handle.y, handle.z);
  expect(heard).toContain('door');
  play('type /playersize');
  game.terminal?.toggle(false);
});

test('F gets into a car; it drives, turns with its front wheels, and the handbrake stops it', () => {
  const [car] = game.cars;
  const parked = { x: car.pos.x, heading: car.heading };
  play('player -22.3,-3.4,180; wait 0.2');
  expect(screen()).toContain('Drive');
  play('key KeyF; wait 0.2; key KeyW 1.5; key KeyA 1.5; wait 1.4');
  expect(car.pos.x).toBeLessThan(parked.x - 2);
  expect(car.heading).toBeGreaterThan(parked.heading + 0.3);
  for (const { front, pivot } of car.wheels) expect(pivot.rotation.y > 0.05).toBe(front);
  play('wait 0.1; key Space 3; wait 3');
  expect(car.speed).toBe(0);
});

test('in slow motion the wheels roll ahead, and the steering wheel turns smoothly', () => {
  play('car sedan 0,9,180,3; drive; wait 0.1; slow 0.1; key KeyA 1; wait 0.1');
  const car = game.player.vehicle;
  const turned: number[] = [];
  for (let n = 0; n < 20; n++) {
    play(`wait ${1 / 60}`);
    turned.push(-(car?.steerSpin?.rotation.z ?? 0)); // its top goes to the left
  }
  const steps = turned.slice(1).map((angle, i) => angle - turned[i]);
  expect(Math.min(...steps)).toBeGreaterThan(0.5 * Math.max(...steps));
  expect(car?.wheels[0].spin.rotation.x).toBeGreaterThan(0.5);
});

test('who stands before a car that hoots gets out of its way', () => {
  play('car sedan 0,-9; drive; person 0,0,180; wait 0.3; key KeyH 0.3; wait 2');
  expect(Math.abs(game.creatures[0].rag.x[0])).toBeGreaterThan(0.8);
});

test('V looks out of the car, the mouse looks round, and who gets out leaves it standing', () => {
  const { player, cars, camera } = game;
  const [car] = cars;
  const eyeAway = () => camera.position.distanceTo(car.pos);
  play('player -22.3,-3.4,180; wait 0.2; key KeyF; wait 1');
  expect(eyeAway()).toBeGreaterThan(5);
  play('key KeyV; wait 0.5');
  expect(eyeAway()).toBeLessThan(1.5);
  const ahead = player.yaw;
  play('turn -100,0; wait 0.1');
  expect(player.yaw).toBeCloseTo(ahead + 0.22, 2);
  play('key KeyS 1; key KeyF; wait 1'); // the foot still on the pedal
  expect(player.vehicle).toBeNull();
  expect(player.position.distanceTo(car.pos)).toBeGreaterThan(1);
  expect(car.speed).toBe(0);
});

test('L at the wheel: every colour, wheel and part that a car can have says what it is', () => {
  play('car ev 0,-9; drive; key KeyL 0.05; wait 0.1');
  let said = '';
  for (const slot of Object.values(OPTIONS)) {
    for (const _ of slot) {
      play('wheel 1; wait 0.05');
      said += screen();
    }
    play('aim; wait 0.1; aim off; wait 0.1'); // the next slot
  }
  for (const last of ['Brown', 'Ramp bumper', 'Weighted rims', 'Rocket']) expect(said).toContain(last);
  expect(said.match(/\bcm\.[\w.]+/g)).toBeNull(); // the key of a text that is missing
});

test("who gets in again looks ahead out of the driver's eyes, whatever way the vehicle has turned since", () => {
  for (const { kind, forward } of game.cars) {
    play(`car ${kind} 0,-20,0; drive inside; wait 0.1`);
    game.exitCar();
    play(`car ${kind} 0,-20,130; drive; wait 0.1`);
    expect(game.camera.getWorldDirection(new Vector3()).dot(forward)).toBeGreaterThan(0.97);
  }
});

test('who drives into a wall at 14 m/s hears it, and has a dented bonnet and a cracked windscreen', () => {
  play('player 0,9; car sedan 8,-8,90,14; wait 1');
  const [car] = game.cars;
  expect([...heard]).toEqual(expect.arrayContaining(['crash', 'glassCrack']));
  expect(cracks(game.doors?.doors.find(({ attach }) => attach === car))).toBeGreaterThan(500);
  const { P, rest } = car.deform ?? { P: [], rest: [] };
  expect(Math.max(...Array.from(P, (p, i) => Math.abs(p - rest[i])))).toBeGreaterThan(0.1);
});

test('a crew that is called to a man without a pulse shocks him, and then looks at his heart again', () => {
  play('player 0,-9,0,-5; tool ems; person 0,-7.5; wait 0.3; click; wait 0.2');
  const [man] = game.creatures;
  const told = (text: string, within: number) => until(() => screen().includes(text), within);
  expect(screen()).toContain('Ambulance crew on the way');
  man.phys.cardiacArrest = true;
  play('slow 2'); // twice as much time in as many frames
  expect(told('AED: Analyzing', 15)).toBe(true);
  expect(told('Shock delivered', 10)).toBe(true);
  man.phys.cardiacArrest = true; // in vain
  expect(told('AED: Analyzing', 15)).toBe(true);
});

test('a hungry small animal pounces on a man; a large one that hears a shot runs', () => {
  play('player 0,-9; person 0,0,180; animal small 0,-4,0; fierce; animal large 4,-4');
  const [man, small, large] = game.creatures;
  expect(until(() => small.state === 'maul')).toBe(true);
  expect(until(() => man.wounds.length > 0)).toBe(true);
  play('shoot 8,1,0');
  expect(until(() => large.state === 'flee', 3)).toBe(true);
});

test('two who have lost their guns in a fight fetch them, and then shoot until somebody is hit', () => {
  play('player 0,-9,0,-16; brawl 1 ak; wait 0.05');
  const { creatures } = game;
  for (const h of creatures) game.armsKnock?.(h, new Vector3(0, 0, -3));
  play('wait 0.3');
  expect(creatures.map(({ wpn }) => wpn?.dropped)).toEqual([true, true]);
  expect(until(() => creatures.some(({ wpn }) => !wpn?.dropped))).toBe(true);
  expect(until(() => creatures.some(({ wounds }) => wounds.length > 0), 20)).toBe(true);
});

test('the wand lifts a rider off, and the bike neither kicks him nor falls', () => {
  play(
    'player -17.5,-20,0; car moto -17.5,-16.5,60; person -16,-16.5; wait 0.3; board 0; tool drag; wait 0.7',
  );
  const [man] = game.creatures;
  const [x, y, z] = man.rag.x.subarray(3 * man.def.CHEST);
  lookAt(x, y, z);
  play('wait 0.1; click 1.5; wait 0.1; turn 0,-300; wait 1.2');
  expect(man.rag.rideCar).toBeNull();
  expect(man.dmgLog).toEqual([]);
});

test('a bear climbs out of the pool at its first try, also where a slow machine does half the steps', () => {
  const { x0, z0, z1, water } = game.world.pool;
  play('set sim.maxSubsteps 1');
  const bear = game.spawnAnimal('animal_l', x0 + 1.5, (z0 + z1) / 2, 0, water - 0.9);
  expect(until(() => bear.state === 'aclimb', 20)).toBe(true);
  until(() => bear.state !== 'aclimb', 20);
  expect(bear.state).not.toBe('paddle');
});

test('who is fired at somebody, or drops on him from 4 m, knocks him over, and both are hurt', () => {
  play('player 0,-6,0; person 0.1,0 woman; person -4,2; payload human; tool itemgun; wait 0.8');
  const [woman, man] = game.creatures;
  Object.assign(man, { stayPut: true });
  lookAt(0.1, 1.2, 0);
  game.spawn(-4, 2, 0, 5.8).setState('fallen');
  play('wait 0.6; click');
  const lies = ({ rag }: typeof man) => rag.x[1] < 0.45; // m, the hips
  expect(until(() => lies(woman) && lies(man), 2)).toBe(true);
  expect(woman.rag.x[2]).toBeGreaterThan(0.5);
  for (const { phys } of game.creatures) expect(phys.pain).toBeGreaterThan(0.3);
});

test('a car that passes frightens nobody; who sees it run somebody down flees, and its passenger stays', () => {
  play('player -40,0; car sedan -51,0,0,14; person -49,0; board 1; drive; key KeyW 2.5');
  play('person -53,8,90; person -51,26,90; person -53,24,90; person -49,27 woman; wait 2.5');
  const [passenger, passed, struck, ...others] = game.creatures;
  expect([passenger.state, passed.state, struck.state]).toEqual(['sitchair', 'calm', 'fallen']);
  for (const { state } of others) expect(state).toBe('flee');
});

test('the wand holds a man, the wheel moves him away, and F throws him instead of opening the door', () => {
  play('player 13.4,11.3,0; tool drag; person 13.4,12.1,180; wait 0.5; click 3; wait 0.5');
  const near = game.drag.grab?.dist ?? 0;
  play('wheel 2; wait 0.1');
  expect(game.drag.grab?.dist).toBeGreaterThan(near + 0.3);
  expect(screen()).not.toContain('Open the door');
  play('key KeyF 0.3; wait 0.2');
  expect(heard).not.toContain('door open wood');
  play('wait 0.4');
  expect(game.drag.grab).toBeNull();
});

test('from the wheel of tools somebody is put on a table, nobody under it; then the pistol is back', () => {
  const { spawner, creatures, weapon } = game;
  play('key KeyQ 0.4; wait 0.3; turn -70,-40; wait 0.2'); // the sector of people, at the upper left
  expect(screen()).toMatch(/Spawn +Human.*LMB +Place.*E +Done/);
  play('turn 90,51; wait 0.1'); // the table's top
  expect(spawner.place).toMatchObject({ valid: true, p: { y: expect.closeTo(0.765, 2) } });
  play('click; wait 0.2; turn 0,65; wait 0.1'); // the floor below it
  expect(spawner.place.valid).toBe(false);
  play('click; wait 0.2');
  expect(creatures).toHaveLength(1);
  play('key KeyE; wait 0.3; click; wait 0.2');
  expect(creatures).toHaveLength(1);
  expect(weapon.ammo).toBe(16);
  expect(screen()).not.toContain('Place');
  play('key KeyE; wait 0.2; menu pause');
  press('Main Menu');
  expect(spawner.active).toBe(false);
});

test('a fire bottle breaks however it lands, and burns there', () => {
  for (const pitch of [-30, -15, 0, 10]) {
    game.clearScene();
    play(`player 0,-9,0,${pitch}; tool molotov; wait 0.3; click; wait 1.8`);
    expect(game.fire.patches, `${pitch} degrees`).not.toHaveLength(0);
  }
});

test('a grenade blackens the floor, cracks panes near it and sends people running', () => {
  play('player -15,2,0,-8; tool grenade; person -15,8; wait 0.5; click 0.3; wait 6');
  expect(heard).toContain('boom');
  expect(painted).toContain('SOOT');
  const cracked = () => game.doors?.doors.filter((door) => door.kind === 'pane' && cracks(door) > 0);
  expect(cracked()).not.toHaveLength(0);
  expect(game.creatures[0].state).not.toBe('calm');
  game.clearScene();
  game.doors?.reset();
  expect(cracked()).toHaveLength(0);
  game.explode(new Vector3(-15, 1, 8.5), { frags: 0 }); // the air alone
  play('wait 1');
  expect(cracked()).not.toHaveLength(0);
});

test('the flamethrower sets a man on fire; under water it gives oil, and nothing burns', () => {
  play('player 0,-9; tool flamer; person 0,-5; wait 0.5; click 1; wait 1.5');
  expect(game.creatures[0].state).toBe('burning');
  game.clearScene();
  play('player -5,9.5; key KeyC 4; wait 2');
  heard.clear();
  play('click 1; wait 4'); // until it is up
  expect(heard).not.toContain('flame');
  expect(game.oil.total).toBeGreaterThan(0);
});

test('settings reach the game at once, and "Defaults" takes them back', () => {
  const { sun } = game.world;
  const { surf } = game.blood;
  play('menu settings');
  press('Off', 'Shadows');
  press('Off', 'Blood drying');
  play('wait 0.1');
  expect([sun.castShadow, surf.dry]).toEqual([false, 0]);
  press('Defaults');
  play('wait 0.1');
  expect([sun.castShadow, surf.dry]).toEqual([true, 1]);
});

test('"Reset scene" leaves nobody, no blood, no fire and no open door', () => {
  play(
    'player 13.4,11.3,0; wait 0.2; key KeyF 0.05; wait 1; person 12,8; shoot neck; tool molotov; click 1; wait 3',
  );
  expect(game.fire.patches).not.toHaveLength(0);
  play('menu pause');
  press('Scene Settings');
  press('Reset scene');
  play('wait 0.2');
  expect(game.creatures).toHaveLength(0);
  expect(game.fire.patches).toHaveLength(0);
  expect(game.blood.pools).toHaveLength(0);
  expect(game.doors?.doors[0].main?.th).toBe(0);

  const car = game.cars.find(({ kind }) => kind === 'sedan');
  if (!car) throw new Error('No car');
  game.explode(car.pos); // cars are struck a frame later
  game.resetScene();
  const home = car.pos.clone();
  play('wait 0.3');
  expect(car.pos.distanceTo(home)).toBeLessThan(0.05);

  game.startBurn?.(car, 1);
  play('menu pause');
  press('Scene Settings');
  press('Clean up blood and fire');
  play('wait 0.1');
  expect(car.burn).toBeNull();
});

test('F gets onto the motorbike; the view leans into its left curve, and F gets off beside it', () => {
  const { cars, player, camera } = game;
  const bike = cars.find(({ kind }) => kind === 'moto');
  if (!bike) throw new Error('There is no motorbike.');
  const { heading } = bike;
  play('player -21.2,-14.1,180,-20; wait 0.2');
  expect(screen()).toContain('Ride');
  play('key KeyF; key KeyT; wait 0.3');
  expect(screen()).toContain('customize');
  expect(screen()).not.toContain('doors');
  play('key KeyV; wait 0.2; key KeyW 2.2; wait 1; key KeyA 1.2; wait 1');
  expect(camera.position.distanceTo(bike.pos)).toBeLessThan(1.7);
  expect(Math.asin(camera.matrixWorld.elements[1])).toBeGreaterThan(0.2); // rad to the left
  expect(bike.heading).toBeGreaterThan(heading + 0.3);
  play('wait 0.3; key Space 3; wait 3; key KeyF; wait 0.3');
  expect(player.vehicle).toBeNull();
  expect(player.position.distanceTo(bike.pos)).toBeLessThan(1.5);
});

test('with F the player tackles somebody, takes his pistol, and cuffs him', () => {
  const { factions, creatures } = game;
  play('player 0,-9; person 0,-7.5,0; arrest; wait 0.2');
  const [man] = creatures;
  while (factions.loadout !== 'glock') factions.cycleLoad(1);
  factions.truceOn = true;
  factions.assign(man, 'red');
  /** Steps up to a point, looks at it, and presses F when that is what is offered. */
  const act = (offer: string, [x, y, z]: Iterable<number>, seconds: number) => {
    play(`player ${x},${z - 1.2}`);
    lookAt(x, y, z);
    play('wait 0.1');
    expect(screen()).toContain(offer);
    play(`key KeyF; wait ${seconds}`);
  };
  act('Tackle', man.rag.x.subarray(3 * man.def.CHEST), 1.5);
  expect(man.state).toBe('fallen');
  act('Secure the weapon', man.wpn?.dropAt.toArray() ?? [], 0.8);
  expect(man.wpn).toBeNull();
  act('Restrain (handcuffs)', man.rag.x, 5);
  expect(man._cuffs).toBeTruthy();
});

test('the motorbike leans into a left curve; at the bus it throws its rider and a passenger, and is stood up again', () => {
  play('car moto -20,40,180,10; person -24,42; board 1; drive; key KeyW 1; key KeyA 0.6; wait 0.6');
  const bike = game.cars.find((car) => car instanceof Moto);
  expect(bike?.roll).toBeGreaterThan(0.4);
  expect(bike?.rig?.rider.visible).toBe(true);
  expect(bike?.rig?.lenses.map(({ emissiveIntensity }) => emissiveIntensity)).toContain(0.9); // its headlamp
  expect(screen()).toMatch(/F *Get out/i);
  play('car moto -20,20,180,10; person -24,22; board 1; drive; key KeyW 3; wait 2.5');
  const flown = game.creatures[1];
  expect([game.player.vehicle, flown.ride]).toEqual([null, null]);
  expect(['fallen', 'getup']).toContain(flown.state);
  expect(Math.abs(bike?.roll ?? 0)).toBeGreaterThan(1.3);
  expect([...heard]).toEqual(expect.arrayContaining(['crash', 'clank']));
  play('player -21.5,8.9,90,-40; wait 0.1; key KeyF; wait 0.3');
  expect([game.player.vehicle, Math.abs(bike?.roll ?? 9) < 0.2]).toEqual([bike, true]);
});

test('who is shot through the head lies in a pool that still grows after a minute', () => {
  const { pools } = game.blood;
  const widest = () => Math.max(...pools.map(({ r }) => r));
  // Three of them: one in ten falls so that his blood runs to two sides
  play('player 0,0');
  for (const x of [-3, 0, 3]) play(`person ${x},4; wait 0.5; shoot head`);
  play('slow 2; wait 13'); // twice as much time in as many frames
  const early = widest();
  expect(early).toBeGreaterThan(0.044); // m
  play('wait 17');
  expect(widest()).toBeGreaterThan(1.2 * early);
});

test('the player sees each bullet hole at once, though other paint waits for the third frame', () => {
  const { surf } = game.blood;
  let waits = -1; // frames since a mark that is not drawn yet
  const late: number[] = [];
  const paint = vi.spyOn(surf, 'paint').mockImplementation(() => {
    waits = 0;
    return true;
  });
  const flush = vi.spyOn(surf, 'flush').mockImplementation(() => {
    if (waits >= 0) late.push(waits);
    waits = -1;
  });
  play('player 0,-9,0,-4; tool ak; wait 0.6; click 0.5');
  for (let frame = 0; frame < 40; frame++) {
    play('wait 0.0167');
    if (waits >= 0) waits++;
  }
  expect(late.length).toBeGreaterThan(3);
  expect(Math.max(...late)).toBe(0);
  paint.mockRestore();
  flush.mockRestore();
});

test('blood of somebody shot before a closed pane stays on this side', () => {
  const paint = vi.spyOn(game.blood.surf, 'paint');
  play('player -13.9,7.6; person -13.9,10.2; wait 0.4; shoot belly; wait 1.5');
  const places = paint.mock.calls.map(([, , z]) => z);
  const beyond = places.filter((z) => z > 10.65 && z < 14).length; // through the bullet's hole
  expect(places.length).toBeGreaterThan(20);
  expect(beyond).toBeLessThan(0.3 * places.length);
  paint.mockRestore();
});

test('the filming camera: K switches it once the debug keys were typed; W flies it softly up to 4 m/s', () => {
  const cam = game.trailer!;
  play('player 0,-9; set player.body true; tool ak; wait 0.2; key KeyK; wait 0.1');
  expect(cam.on).toBe(false);
  for (const code of ['ArrowUp', 'Digit8', 'ArrowUp', 'Digit3', 'Digit6']) {
    window.dispatchEvent(new KeyboardEvent('keydown', { code, key: code.slice(-1) }));
    window.dispatchEvent(new KeyboardEvent('keyup', { code, key: code.slice(-1) }));
  }
  play('wait 0.1; key KeyK; wait 0.2');
  expect([cam.on, game.noHands, game.playerBody?.vmVisible]).toEqual([true, true, false]);
  const speeds = Array.from({ length: 30 }, () => {
    play('key KeyW 0.1; wait 0.05');
    return Math.hypot(...cam.vel.map(({ x }) => x)); // m/s
  });
  expect(speeds[0]).toBeLessThan(1.5);
  expect(Math.max(...speeds)).toBeLessThan(4.001);
  expect(speeds.at(-1)).toBeGreaterThan(3.9);
  expect(game.player.position.z).toBe(-9);
  play('key KeyK; wait 0.1');
  expect([cam.on, game.noHands]).toEqual([false, false]);
});

test('who looks for a way right after a reset finds none through a steel door that is whole again', () => {
  play('wait 0.1');
  const { doors, nav } = game;
  const door = doors!.doors.find(({ kind }) => kind === 'steel')!;
  const { x, z } = door.main!.movers[0].pos;
  const [aside, ahead] = [1.2 * Math.sin(door.a0), 1.2 * Math.cos(door.a0)]; // m
  const hasWay = () => nav.path(x + aside, z + ahead, x - aside, z - ahead) !== null;
  const found = [hasWay()];
  door.lockHP = 0;
  doors!._navChanged(door);
  play('wait 1');
  found.push(hasWay());
  doors!.reset();
  found.push(hasWay());
  expect(found).toEqual([false, true, false]);
});
