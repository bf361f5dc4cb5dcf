/*
 * Puts one gun at a time through its trigger, reload, spread and profile, and compares what it did
 * with worked figures. Each test takes its gun from `held`, together with the input that pulls the
 * trigger and the lists in which sounds and view cues collect. Where time matters, `play` runs the
 * gun's `update` frame by frame; a direct call of `fire` goes past the trigger and its cooldown.
 * Settings are shared between the tests, so they are put back after each one.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { Input } from '../core/input';
import { S } from '../core/settings';
import { GUNS, type GunId, type GunProfile } from './profiles';
import { rangeHub, UNSEEN } from './trial';
import { Weapon } from './weapon';

afterEach(() => {
  vi.restoreAllMocks();
  // The tests write to the same `S` that the guns read. The reload test counts on 17 rounds, so a
  // size left over from another test would break it.
  S.debug.infiniteAmmo = S.debug.noRecoil = false;
  S.weapon.magSize = 17;
});

/** A gun in the player's hand, with what is heard and seen of it. */
function held(profile: GunProfile | null) {
  const game = rangeHub();
  const input = new Input({} as HTMLCanvasElement); // without a page it never touches the canvas
  const seen: string[] = [];
  const heard: string[] = [];
  const gun = new Weapon(game, { ...UNSEEN, event: (cue) => seen.push(cue) }, profile);
  // The spy still calls the real `fire`, so rounds are used up while the shots are counted.
  const shots = vi.spyOn(gun, 'fire');
  const time = { now: 0 };
  game.audio.reload = (_gun, part) => heard.push(`${part} ${time.now.toFixed(1)}`);
  game.audio.dryFire = () => heard.push('click');
  const play = (seconds: number, active = true, dt = 0.01) => {
    for (let n = Math.round(seconds / dt); n > 0; n--) {
      // The clock moves before the update, so a cue is noted with the time at the end of its
      // frame.
      time.now += dt;
      gun.update(dt, input, game.camera, active);
      input.endFrame();
    }
  };
  return { game, gun, input, seen, heard, shots, play };
}

test.each<{ gun: GunId | null; pull: string; shots: number }>([
  { gun: null, pull: 'held', shots: 1 },
  { gun: 'ak', pull: 'held', shots: 10 }, // 600 a minute
  { gun: null, pull: 'twice within the interval', shots: 1 },
  { gun: null, pull: 'twice with a pause', shots: 2 },
])('$gun, trigger $pull: $shots shots in a second', ({ gun, pull, shots }) => {
  const h = held(gun && GUNS[gun]);
  h.input.vmouse(0, true);
  // At 600 a minute shots fall about 0.1 s apart, from 0 to 0.9 s. Stopping just short of the
  // second leaves out the eleventh.
  if (pull === 'held') h.play(0.995);
  else {
    // After 0.05 s the cooldown still runs and the second pull is lost, not saved up: the half
    // second that follows would show a late shot.
    h.play(pull.endsWith('pause') ? 0.2 : 0.05);
    h.input.vmouse(0, false);
    h.input.vmouse(0, true);
    h.play(0.5);
  }
  expect(h.shots).toHaveBeenCalledTimes(shots);
});

test.each<GunId>(['ak', 'uzi', 'mp5'])(
  'the %s fires its magazine as fast at 30 frames/s as at 144',
  (gun) => {
    const times = [30, 60, 144].map((fps) => {
      const h = held(GUNS[gun]);
      // Lets the cooldown a new gun starts with run out before the trigger is pulled.
      h.play(0.1, true, 1 / fps);
      h.input.vmouse(0, true);
      let t = 0;
      for (; h.gun.ammo > 0; t += 1 / fps) {
        const before = h.gun.ammo;
        h.play(1 / fps, true, 1 / fps);
        // However long a frame is, it may hold one shot at most.
        expect(before - h.gun.ammo).toBeLessThan(2);
      }
      return t;
    });
    expect(Math.max(...times) / Math.min(...times)).toBeLessThan(1.03);
  },
);

test('an empty automatic gun clicks once and reloads once, however long the trigger is held', () => {
  const h = held(GUNS.ak);
  h.gun.ammo = 0;
  h.input.vmouse(0, true);
  // Held fire needs a round in the gun, so only the first press clicks. The time ends before the
  // reload does, since after it the held trigger would fire again.
  h.play(2.4);
  expect(h.heard).toEqual(['click', 'reload 0.2', 'done 2.2']);
  expect(h.shots).not.toHaveBeenCalled();
});

test('a gun that is put away finishes its reload unheard', () => {
  const h = held(null);
  h.gun.ammo = 3;
  expect(h.gun.startReload()).toBe(true);
  expect(h.gun.startReload()).toBe(false);
  h.play(0.5);
  // The sound of `done` falls due in this span and is dropped, while the view still gets its cue
  // and the magazine is filled.
  h.play(1.2, false);
  h.play(1);
  expect(h.gun.ammo).toBe(17);
  expect(h.heard).toEqual(['reload 0.0']);
  expect(h.seen).toEqual(['reload', 'done']);
});

test('shells go in one by one', () => {
  const h = held(GUNS.shotgun);
  h.gun.ammo = 2;
  h.gun.startReload();
  expect(h.gun.reloading).toBeCloseTo(2.3);
  // Read before any frame has run, so the times count from the start of the reload: four shells
  // half a second apart, and `done` 0.3 s before the reload ends.
  expect(h.gun._cues.map(({ t, name }) => `${name} ${t.toFixed(2)}`)).toEqual([
    'reload 0.12',
    'reload 0.62',
    'reload 1.12',
    'reload 1.62',
    'done 2.00',
  ]);
});

test('a revolver keeps its cases until it is reloaded', () => {
  const h = held(GUNS.revolver);
  const { cases } = h.game.effects;
  for (let n = 0; n < 6; n++) h.gun.fire(h.game.camera);
  expect(cases.count).toBe(0);
  h.gun.startReload();
  h.play(3.3);
  expect(cases.count).toBe(6);
  expect(h.seen.filter((cue) => cue !== '*eject')).toEqual(['open', 'load1', 'load2', 'close', 'done']);
});

test('the pistol follows its live settings, and what is mounted lies over them', () => {
  const { gun } = held(null);
  S.weapon.magSize = 5;
  expect(gun.W.magSize).toBe(5);
  // The mounted profile has the live settings as its prototype. A copy would have kept 5 where 9
  // is expected below.
  gun.over = Object.create(gun.W, { suppressed: { value: true } });
  S.weapon.magSize = 9;
  expect(gun.W).toMatchObject({ suppressed: true });
  expect(gun.W.magSize).toBe(9);
});

test.each<{ gun: GunId | null; over?: Partial<GunProfile>; sound: string; sfx: string; look: string }>([
  { gun: null, sound: 'pistol', sfx: 'glock', look: 'b9' },
  { gun: 'ak', sound: 'rifle', sfx: 'ak', look: 'b762' },
  { gun: 'shotgun', sound: 'shotgun', sfx: 'shotgun', look: 'pellet12' },
  { gun: 'barrett', sound: 'sniper', sfx: 'barrett', look: 'b50' },
  { gun: 'revolver', sound: 'pistol', sfx: 'revolver', look: 'b9' },
  { gun: 'ar', sound: 'rifle', sfx: 'ak', look: 'b762' },
  { gun: 'ak', over: { round: 'ap' }, sound: 'rifle', sfx: 'ak', look: 'b762ap' },
  { gun: 'ak', over: { round: 'custom' }, sound: 'rifle', sfx: 'ak', look: 'b762' },
  { gun: 'shotgun', over: { round: 'ap', pellets: 1 }, sound: 'shotgun', sfx: 'shotgun', look: 'pellet12' },
])('$gun with $over sounds like a $sound and fires $look', ({ gun, over, sound, sfx, look }) => {
  const w = held(gun && GUNS[gun]).gun;
  if (over) w.over = { ...w.W, ...over };
  expect([w.soundKind, w.sfx, w.projKind]).toEqual([sound, sfx, look]);
});

test('pellets stray from one axis, which strays from the aim', () => {
  const { game, gun } = held(GUNS.shotgun);
  gun.spread = 8;
  // Only the first two draws are fixed, and they set the common axis. The later ones are random
  // again, hence the margin of 2.5 degrees about 8.
  vi.spyOn(Math, 'random').mockReturnValueOnce(0).mockReturnValueOnce(1); // 8 degrees to the right
  gun.fire(game.camera);
  // The clone is only a vector to write into; without it the camera's position would be
  // overwritten.
  const aim = game.camera.getWorldDirection(game.camera.position.clone());
  const angles = game.bullets.list.map(({ st }) => (st.dir.angleTo(aim) * 180) / Math.PI);
  expect(angles).toHaveLength(9);
  expect(Math.min(...angles)).toBeGreaterThan(5.5);
  expect(Math.max(...angles)).toBeLessThan(10.5);
  expect(new Set(game.bullets.list.map(({ st }) => st.group)).size).toBe(1);
});

test('running and jumping open the spread, which closes again', () => {
  const { game, gun, play } = held(null);
  game.player.onGround = true;
  play(0.01);
  expect(gun.spread).toBeCloseTo(1.2);
  game.player.onGround = false;
  game.player.velocity.set(3.2, 0, 0);
  play(0.01);
  // Hip spread 1.2, plus 0.8 for walking speed, plus 1.2 for being in the air: 3.2 degrees. The
  // shot below adds 0.8.
  expect(gun.spread).toBeCloseTo(1.2 + 0.8 + 1.2);
  gun.fire(game.camera);
  expect(gun.spread).toBeCloseTo(4);
  game.player.onGround = true;
  game.player.velocity.set(0, 0, 0);
  play(0.1);
  // Ten frames take off 0.6 degrees, from 4 to 3.4, still well above the 1.2 at which it stops.
  expect(gun.spread).toBeCloseTo(3.4);
});
