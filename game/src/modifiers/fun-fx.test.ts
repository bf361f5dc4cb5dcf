// The whole game with its rules bent, as the player sees it.

import {
  Mesh,
  MeshBasicMaterial,
  MeshLambertMaterial,
  MeshStandardMaterial,
  PlaneGeometry,
  PointLight,
  SpotLight,
  Vector3,
} from 'three';
import { afterEach, expect, test, vi } from 'vitest';
import { openGame } from '../main/scene';
import type { FunFlag } from './fun-fx';

/**
 * One game serves all the tests here, so a test has to undo by hand whatever afterEach() does not
 * cover, such as S.debug.hpSet or meshes added to the scene.
 */
const { game, heard, play, until, screen } = await openGame();
const { S } = await import('../core/settings');
const { isFunFlag } = await import('./fun-fx');
const { street } = await import('../fx/paint/hooks');
const { leafMaterial } = await import('../world/foliage/wind');
const { DailyFx } = await import('./daily/daily-fx');
const { isPerson } = await import('../body/human/person');
const { sitByWall } = await import('../body/mind/hurt');
const { P } = await import('../body/skeleton/particles');
const { strike } = await import('../scenarios/hits');
const { funfx } = game;
if (!funfx) throw new Error('There are no modifiers.');

const bend = (flag: FunFlag, on = true) => funfx.set(flag, on);

// Switches off every flag found in the settings, whether or not the test touched it. The kind of
// bullet and the planet are values, not flags, so they are reset on their own.
afterEach(() => {
  for (const flag of Object.keys(S.debug).filter(isFunFlag)) bend(flag, false);
  S.debug.bulletFx = 'none';
  funfx.setPlanet('earth');
});

// `jump` is the height in metres 0.3 s after a short press of the key, within 0.05 m; 0 on the sun
// means that the player does not get off the ground.
test.each([
  { planet: 'jupiter', falls: false, jump: 0.3 },
  { planet: 'moon', falls: false, jump: 1.3 },
  { planet: 'sun', falls: true, jump: 0 },
])('on $planet the player jumps, and whoever stands falls: $falls', ({ planet, falls, jump }) => {
  play('player 0,-9,180; person -2,0; person 2,0; wait 1');
  expect(funfx.setPlanet(planet)).toBe(true);
  play('key Space 0.05; wait 0.3');
  expect(game.player.position.y).toBeCloseTo(jump, 1); // m
  play('wait 2.7');
  expect(game.creatures.map(({ state }) => state === 'fallen' || state === 'getup')).toEqual([falls, falls]);
});

test('in space nothing falls, and a corpse that lay still wakes', () => {
  play('person 0,0; shoot head; wait 6');
  const [{ rag }] = game.creatures;
  // Names are matched with their case: "Pluto" is refused, though "pluto" is in the pool of daily
  // effects.
  expect(funfx.setPlanet('Pluto')).toBe(false);
  funfx.setPlanet('space');
  expect(S.debug.gravity).toBe(0);
  expect(rag.sleeping).toBe(false);
  play('wait 2');
  for (const { pos } of game.cars) expect(pos.y).toBeGreaterThan(0.5);
});

test('bullets bounce off iron people; the sixteenth at one spot melts it open, and death comes of melting', async () => {
  play('person 0,-4; wait 0.5');
  bend('ironNpc');
  await vi.waitFor(() => expect(game.creatures[0].mats.u.uIron.value).toBe(1));
  const [c] = game.creatures;
  // rag.x is a flat list of x, y and z for each particle, so a particle's data start at three
  // times its number.
  const at = new Vector3().fromArray(c.rag.x, 3 * c.def.CHEST);
  // Each call names the same point and direction, so the hits add up at one spot. True means that
  // the bullet bounced off.
  const hit = () => funfx.ironHit(c, { t0: 1 }, at.clone().setZ(at.z - 1), new Vector3(0, 0, 1), 360, 0.008);
  for (let n = 0; n < 15; n++) expect(hit()).toBe(true);
  // Still unset after 15 hits; the next one creates it without leaving an ordinary wound.
  expect(c.charView).toBeNull();
  hit();
  expect(c.charView).not.toBeNull();
  expect(c.wounds).toHaveLength(0);
  expect([...heard]).toContain('impact metal');
  for (let n = 0; n < 40; n++) hit();
  expect(c.phys.deathCause).toBe('burns');
  c.invuln = true;
  expect(hit()).toBe(false);
});

test('who comes later is of iron too, and nobody afterwards', async () => {
  bend('ironNpc');
  play('person 0,0; wait 0.5');
  const [{ mats }] = game.creatures;
  await vi.waitFor(() => expect(mats.u.uIron.value).toBe(1));
  bend('ironNpc', false);
  await vi.waitFor(() => expect(mats.u.uIron.value).toBe(0));
});

test.each([
  { gap: 0.3, burns: true },
  { gap: 0.4, burns: false },
])('an incendiary bullet that stops $gap m from a body sets it alight: $burns', ({ gap, burns }) => {
  play('person 0,0,0; wait 0.5');
  S.debug.bulletFx = 'incendiary';
  const [{ rag, def, fuel }] = game.creatures;
  // The body's surface farthest along +z: a particle's z plus its radius. The next line finds the
  // particle it belongs to; exact equality works because both compute the same sum.
  const front = Math.max(...def.RADIUS.map((r, i) => rag.x[3 * i + 2] + r));
  const i = def.RADIUS.findIndex((r, n) => rag.x[3 * n + 2] + r === front);
  const p = new Vector3(rag.x[3 * i], rag.x[3 * i + 1], front + gap);
  funfx.bulletFx(p, new Vector3(), new Vector3(0, 0, -1), 1);
  expect(fuel.some((s) => s > 0)).toBe(burns);
  expect(game.fire.patches).toHaveLength(burns ? 0 : 1);
});

// What remains of a row as `charge` is tnt and frags, for a single bullet. The shotgun's nine go
// off one by one, 9 × 0.0083 = 0.0747 in all.
test.each([
  { gun: 'pistol', bullets: 1, tnt: 0.035, frags: 44 },
  { gun: 'shotgun', bullets: 9, tnt: 0.0083, frags: 8 },
])('explosive bullets of the $gun burst on the wall that they hit', ({ gun, bullets, ...charge }) => {
  const explode = vi.spyOn(game, 'explode').mockImplementation(() => {});
  S.debug.bulletFx = 'explosive';
  play(`player 0,-9,180; tool ${gun}; wait 0.9; click 0.05; wait 0.5`);
  expect(explode).toHaveBeenCalledTimes(bullets);
  expect(explode.mock.lastCall?.[1]).toEqual({ ...charge, tnt: expect.closeTo(charge.tnt, 4) });
});

test('the dead hiss and explode after 2 s, one a frame, each once', () => {
  const explode = vi.spyOn(game, 'explode').mockImplementation(() => {});
  play('person 0,4; shoot head; person 2,4; shoot head; person 4,4; shoot head; wait 0.5');
  expect(game.creatures.every(({ phys }) => phys.dead)).toBe(true);
  bend('creeper');
  play('wait 1');
  // Off after 1 s and later on again, the count must start from zero. Had the first second been
  // kept, the bodies would explode 1 s after the restart and not stay whole for 1.9 s.
  bend('creeper', false);
  play('wait 2');
  bend('creeper'); // and all begins anew
  play('wait 1.9');
  expect([...heard]).toContain('spray');
  expect(explode).not.toHaveBeenCalled();
  expect(until(() => explode.mock.calls.length > 0, 0.3)).toBe(true);
  play('wait 3');
  expect(explode).toHaveBeenCalledTimes(3);
});

test('everybody is dressed up, and gets the own clothes back', () => {
  play('person 0,0; wear swat,vest; person 2,0; wait 0.5');
  const worn = () => game.creatures.map(({ armor }) => (armor ? [armor.head, armor.body] : null));
  const before = worn();
  bend('steve');
  // A second call must not take the diamond helmet for the person's own clothes; dressSteve()
  // stores these only while _steve0 is undefined.
  bend('steve');
  play('person 4,0; wait 0.5');
  expect(worn()).toEqual(Array.from({ length: 3 }, () => ['diamond', 'chainmail']));
  bend('steve', false);
  // The third person came in while the flag was on and had no armour of their own, hence null.
  expect(worn()).toEqual([...before, null]);
  bend('devDay');
  play('person 6,0; wait 0.5');
  expect(game.creatures.every(({ yoxiMask }) => yoxiMask)).toBe(true);
  bend('devDay', false);
  expect(game.creatures.some(({ yoxiMask }) => yoxiMask)).toBe(false);
});

test('everybody turns, also who comes later, but nobody of the title screen', () => {
  play('person 0,0; person 3,0');
  const [, actor] = game.creatures;
  // zombify() checks only whether `menu` is set, so an empty object is enough to make this person
  // an actor of the title screen.
  actor.menu = {} as typeof actor.menu;
  bend('safehouse');
  play('person 6,0');
  game.creatures[2].menu = undefined;
  play('wait 0.5');
  actor.menu = undefined;
  expect(game.creatures.map(({ zInf }) => Boolean(zInf))).toEqual([true, false, true]);
});

const pictures: unknown[] = [];
/**
 * Numbers pictures by identity, in the order of first sight: a new one gets the next number, a
 * known one its old number. toEqual() alone could take two different canvases of the same size for
 * equal.
 */
const pictureNumber = (picture: unknown) => {
  if (!pictures.includes(picture)) pictures.push(picture);
  return pictures.indexOf(picture);
};

/** What the picture depends on. */
function look() {
  const { scene, hemi, sun, dark, night } = game.world;
  const colours: unknown[] = [];
  scene.traverse((thing) => {
    if (!(thing instanceof Mesh)) return;
    colours.push(thing.geometry.attributes.color, 'instanceColor' in thing && thing.instanceColor);
    const { material } = thing;
    if (material instanceof MeshStandardMaterial || material instanceof MeshLambertMaterial) {
      colours.push(material.map, pictureNumber(material.map?.image), material.color.getHex());
    }
  });
  const lights = [hemi.intensity, sun.intensity, sun.color.getHex(), dark, night];
  return [
    ...colours,
    ...lights,
    scene.children.length,
    street.value.toArray(),
    game.renderer.domElement.style.transform,
    game.input.mirror,
  ];
}

test.each<FunFlag>(['fullWhite', 'longDark', 'mirror'])('%s: off again, all is as it was', (flag) => {
  const leaf = new Mesh(new PlaneGeometry(), leafMaterial({ value: 0 }));
  game.world.scene.add(leaf);
  const before = look();
  bend(flag);
  play('wait 0.2');
  // Guards against a flag that does nothing, for which the comparison after it would hold as well.
  expect(look()).not.toEqual(before);
  bend(flag, false);
  expect(look()).toEqual(before);
  leaf.removeFromParent();
});

test('in the mirrored world D leads to what is seen on the right', () => {
  const sideways = () => {
    // Puts the player back at x = 0 first, so the x afterwards is the distance walked sideways.
    play('player 0,-9,0; wait 0.1; key KeyD 0.4; wait 0.5');
    return game.player.position.x;
  };
  const right = sideways();
  bend('mirror');
  expect(sideways()).toBeCloseTo(-right, 1);
  // Without the mirror, D leads to negative x at this heading. The check also rules out a player
  // who never moved, as two zeros would pass the line above.
  expect(right).toBeLessThan(-0.5);
});

test('the long dark puts lamps out, also while they flicker, and leaves night where it was night', () => {
  const lamps = [new PointLight(0xffffff, 2), new PointLight(0xffffff, 0)];
  const strip = new MeshStandardMaterial({ emissiveIntensity: 0.9 });
  Object.assign(game.world, { lamps });
  game.world.course.glowing = [strip];
  play('night; car sedan 0,-4; drive');
  bend('longDark');
  expect(strip.emissiveIntensity).toBe(0);
  play('wait 0.1');
  const beams = game.world.scene.children.filter((light) => light instanceof SpotLight);
  expect(Math.max(...beams.map(({ intensity }) => intensity))).toBe(160); // of the car's headlights
  // Plays the flicker: something else sets the lamps to 3 during the dark. They must be 0 again
  // soon after, and in the end come back to 2 and 0, not to 3.
  for (const lamp of lamps) lamp.intensity = 3;
  play('wait 0.1');
  expect(lamps.map(({ intensity }) => intensity)).toEqual([0, 0]);
  bend('longDark', false);
  // Night was on before the long dark, so ending the dark must not bring the day.
  expect(game.world.night).toBe(true);
  expect(lamps.map(({ intensity }) => intensity)).toEqual([2, 0]);
  expect(strip.emissiveIntensity).toBe(0.9);
  Object.assign(game.world, { lamps: [] });
  game.world.setNight(false);
});

test('a lamp by day glows again after a long dark that began before the world was white', () => {
  const lamp = new Mesh(new PlaneGeometry(), new MeshBasicMaterial());
  game.world.scene.add(lamp);
  play('night');
  game.world.course.dayNight?.lamps.push(lamp.material);
  game.world.setNight(false);
  // The order matters: the lamp is already dark when the white begins, and the dark ends first.
  // Had FullWhite recorded the lamp, its end() would put the dark colour back over the lit one;
  // its constructor spares the lamps of dayNight.
  bend('longDark');
  bend('fullWhite');
  expect(lamp.material.color.getHex()).toBeLessThan(0x222222);
  bend('longDark', false);
  bend('fullWhite', false);
  expect(lamp.material.color.getHex()).toBe(0xffffff);
  lamp.removeFromParent();
});

/** Share of the time for which a couple's hands are within 15 cm of each other. */
function handInHand(seconds: number): number {
  const [a, b] = game.creatures;
  const hand = new Vector3();
  let held = 0;
  const looks = 10 * seconds;
  for (let n = 0; n < looks; n++) {
    play('wait 0.1');
    // The first person's right hand is measured against the second's left. With ten looks a
    // second, 5 s make 50, and a share above 0.9 needs at least 46 of them.
    hand.fromArray(a.rag.x, 3 * P.HAND_R);
    if (hand.distanceTo(new Vector3().fromArray(b.rag.x, 3 * P.HAND_L)) < 0.15) held++;
  }
  return held / looks;
}

/** A woman and who has joined her. */
function pair() {
  play('player 0,-9,180; person 0,2 woman; wait 0.5');
  bend('couple');
  // Relies on the order of the list: the woman is placed first, and her partner is added after
  // her.
  const [she, he] = game.creatures.filter(isPerson);
  play('wait 1');
  return { she, he };
}

test('a man joins a woman, and they stroll hand in hand', () => {
  const { she, he } = pair();
  expect(he.yoxiData?.sex).not.toBe(1);
  const from = she.pelvis.clone();
  she.brain.dest.set(6, 0, 4);
  she.brain.hasDest = true;
  expect(handInHand(5)).toBeGreaterThan(0.9);
  expect(she.pelvis.distanceTo(from)).toBeGreaterThan(3);
  bend('couple', false);
  play('wait 0.5');
  // Ending the flag only unties them; the man who was added stays in the scene.
  expect(game.creatures).toHaveLength(2);
  expect(he.couple).toBeNull();
});

test('a couple turns away from a shot and flees hand in hand; he stays with her when she falls', () => {
  const { she, he } = pair();
  const shot = she.pelvis.clone().setX(she.pelvis.x + 3);
  game.onGunshot(shot, 1);
  she.brain.onHeard(shot, 3, 2);
  const away = () => he.loco.root.distanceTo(she.loco.root);
  expect(until(() => she.state === 'flee', 2)).toBe(true);
  expect(handInHand(2)).toBeGreaterThan(0.8);
  expect(away()).toBeLessThan(1);
  expect(he.state).toBe('flee');
  she.setState('fallen');
  she.phys.conscious = 0.2;
  play('wait 1');
  expect(away()).toBeLessThan(1.5);
  expect(he.state).not.toBe('fallen');
});

test('a partner goes when the street takes the leader away, and stays with the dead', () => {
  const { she, he } = pair();
  game.remove(she);
  play('wait 0.5');
  expect(game.creatures).toEqual([]);
  expect(he.couple).toBeNull();
  const next = pair();
  // The one difference from the removal above: she is dead now, and so he stays.
  next.she.phys.kill('brain');
  game.remove(next.she);
  play('wait 0.5');
  expect(game.creatures).toEqual([next.he]);
});

/** What the panel says the player has left. */
const points = () => Number(document.querySelector('.qv-hp b')?.textContent);

test('the effect of the day comes with play, takes a number, and leaves what was before', () => {
  // `plays` decides whether an effect may be applied. While it is false the effect is switched on
  // but held back, and hpSet stays at 300.
  let plays = false;
  const daily = new DailyFx(game, { canApply: () => plays, day: 20808 }); // hit points
  game.daily = daily;
  S.debug.hpSet = 300;
  expect(daily.setOn(true).key).toBe('dfx.onLater');
  play('wait 0.1');
  expect(S.debug.hpSet).toBe(300);
  plays = true;
  play('wait 0.1');
  expect(S.debug.hpSet).toBe(1000);
  daily.setValue(0);
  play('wait 0.1');
  // The 0 just asked for is raised to 1.
  expect(S.debug.hpSet).toBe(1);
  // A second object, with another day, finds the switch on, so the choice is kept outside the
  // object.
  expect(new DailyFx(game, { canApply: () => plays, day: 1 }).on).toBe(true); // on the next visit
  daily.setOn(false);
  expect(S.debug.hpSet).toBe(300);
});

test('at midnight another effect takes its place; who is offline keeps what there is', async () => {
  // Seconds since 1970 at noon of the local calendar. dayOf() takes the zone's offset away again,
  // so the day comes out right in other zones too: at UTC+1 the offset is -60 min, so 3600 s go
  // off here and come back there.
  const noon = (day: number) => 86_400 * (day + 0.5) + 60 * new Date().getTimezoneOffset(); // s
  let answer = new Response(`ts=${noon(20807)}.5`);
  // A response's body can be read only once, so each request gets a clone.
  vi.stubGlobal('fetch', async () => answer.clone());
  const daily = new DailyFx(game, { canApply: () => true });
  game.daily = daily;
  expect(daily.setOn(true)).toEqual({ key: 'dfx.loading', error: true });
  await vi.waitFor(() => expect(daily.state).toBe('ok'));
  daily.setOn(true);
  play('wait 0.1');
  expect(S.debug.bulletFx).toBe('incendiary');
  // Response.error() is not ok, so all three sources fail and networkTime() gives null; the effect
  // must then stay.
  answer = Response.error();
  daily.update(600);
  await new Promise(setImmediate);
  expect(daily.fx?.id).toBe('incendiary');
  answer = new Response(`ts=${noon(20808)}`);
  daily.update(600);
  await vi.waitFor(() => expect(daily.fx?.id).toBe('hpset'));
  play('wait 0.1');
  expect([S.debug.bulletFx, S.debug.hpSet]).toEqual(['none', 1000]);
  // This value belongs to the current effect alone: the next one starts with the pool's 3, not
  // with 2, and hpSet goes back to 0.
  daily.setValue(2);
  answer = new Response(`ts=${noon(20809)}`);
  daily.update(600);
  await vi.waitFor(() => expect(daily.fx?.id).toBe('carspeed'));
  play('wait 0.1');
  expect([S.debug.hpSet, S.debug.carSpeed]).toEqual([0, 3]);
  daily.setOn(false);
});

test('my turn: he beats the player down, who gets up after 3 s; then everybody leaves in peace', () => {
  play('player 0,-9,180; person 0,-6; person 4,-6; wait 0.3');
  const [man, red] = game.creatures.filter(isPerson);
  // Both start out bound: one seated with `belt` set, the other in team red with `stayPut` set.
  // Neither may keep them from joining the mob.
  man.sitAt({ x: 0, y: 0.45, z: -6, fx: 0, fz: -1, by: null, belt: true }, 60);
  game.factions.assign(red, 'red');
  red.stayPut = true;
  bend('myTurn');
  play('wait 0.4');
  expect([points(), man.team, red.team, red.band]).toEqual([200, 'mob', 'mob', null]);
  expect(until(() => points() < 200, 20)).toBe(true);
  expect(until(() => game.playerDown, 60)).toBe(true);
  expect(screen()).toContain('Down: back up in 3 s');
  // After 2.8 s the player is still down; the 0.3 s that follow make 3.1 s and pass the limit.
  play('wait 2.8');
  expect([points(), game.playerDown]).toEqual([0, true]);
  play('wait 0.3');
  expect(game.playerDown).toBe(false);
  expect(points()).toBeGreaterThan(100); // they have waited
  bend('myTurn', false);
  play('wait 1');
  expect([man.team, man.fx, game.factions.fighting, game.playerTarget]).toEqual([null, null, false, null]);
  expect(document.querySelector('.qv-hp')?.className).not.toContain('on');
});

test('the mechanic mends the car under its driver', () => {
  play('car sedan 0,-4; drive; wait 0.1');
  const [car] = game.cars;
  car.dmg.w[0].flat = 1;
  bend('autoFix');
  play('wait 4.1');
  expect(car.dmg.w[0].flat).toBe(0);
});

test('my turn: whoever drives is beaten at the wheel, not where the camera follows the car', () => {
  play('car sedan 0,-4,0; drive; person 3,-2');
  bend('myTurn');
  play('wait 0.3');
  expect(until(() => points() < 200, 20)).toBe(true);
  const [man] = game.creatures.filter(isPerson);
  expect(man.loco.root.distanceTo(game.cars[0].pos)).toBeLessThan(1.5);
});

test('my turn: who sits by a wall gets up, and comes', () => {
  play('player 0,-4,180; person 6,-6; wait 0.3');
  const [man] = game.creatures.filter(isPerson);
  expect(sitByWall(man)).toBe(true);
  expect(until(() => man.loco.mode === 'sit', 8)).toBe(true);
  bend('myTurn');
  expect(until(() => man.loco.root.distanceTo(game.player.position) < 2, 10)).toBe(true);
});

test('my turn: a couple lets go, and both come', () => {
  const { she, he } = pair();
  const away = () => [she, he].map(({ loco }) => loco.root.distanceTo(game.player.position));
  expect([...she.loco.armMode, ...he.loco.armMode]).toContain('hold');
  const before = away();
  bend('myTurn');
  play('wait 2');
  expect([...she.loco.armMode, ...he.loco.armMode]).not.toContain('hold');
  // The larger of the two changes in distance is below -2, so both of them, not just one, came
  // more than 2 m nearer within 2 s.
  expect(Math.max(...away().map((d, i) => d - before[i]))).toBeLessThan(-2);
});

test('my turn: without a vest a bullet takes more, in the head everything; a new scene brings new enemies', () => {
  S.debug.hpSet = 1000;
  bend('myTurn');
  play('animal small 0,4; cop 8,8; wait 0.4');
  expect(game.creatures.map(({ team }) => team === 'mob')).toEqual([true, false]);
  strike(game, 'bullet', 500);
  play('wait 0.1');
  expect(points()).toBe(955);
  // A bullet at the height of the eyes counts as one in the head, which brings the player down
  // whatever is left of the 1000 points.
  const shotInTheHead = () => game.playerHit?.({ kind: 'bullet', p: game.player.eyePos.clone() });
  shotInTheHead();
  game.resetScene();
  expect(game.playerDown).toBe(false);
  play('player 0,-9,180; person 0,-6; wait 0.4');
  expect(points()).toBe(1000);
  expect(until(() => points() < 1000, 20)).toBe(true);
  shotInTheHead();
  expect(game.playerDown).toBe(true);
  bend('myTurn', false);
  expect(game.playerDown).toBe(false);
  // afterEach() leaves hpSet as it is, so it is cleared here.
  S.debug.hpSet = 0;
});
