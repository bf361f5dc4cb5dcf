/*
 * Plays the sniper scope and its bullet camera frame by frame in a test game, with keys, wheel and
 * mouse buttons set by hand. `range` builds the shared state, and its `run` moves the bullets
 * before the sniper, the order that `Sniper.update` expects. The tests cover breath and sway,
 * magnification, the predicted mark against the real hit, the spread of the shot, and how the
 * bullet camera starts, flies and ends. Two of them step the gun themselves, since `run` does not.
 */
import { Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import { addPerson } from '../../body/human/test-hub';
import type { TrialBox } from '../../body/ragdoll/trial';
import { Input } from '../../core/input';
import type { Game } from '../../game';
import type { LongGunView } from '../long-guns/long-gun-view';
import { rangeHub, shooter } from '../trial';
import { Sniper } from './sniper';

interface Range {
  game: Game;
  sniper: Sniper;
  input: Input;
  click: ReturnType<typeof vi.fn>;
  /** Lives on for so many seconds in frames of dt, as long as `during` says so. */
  run(seconds: number, dt?: number, during?: () => boolean): number;
}

/** The player aims the Barrett from so many metres away. */
function range(metres = 40, boxes: TrialBox[] = []): Range {
  const game = rangeHub(boxes);
  shooter(game, -metres);
  game.live = true;
  // `aim` writes `scoped` here each frame, so a bare object is enough.
  game.longGuns = { scoped: false } as LongGunView;
  const click = vi.fn();
  game.audio.click = click;
  const sniper = new Sniper(game);
  game.sniper = sniper;
  const input = new Input({} as HTMLCanvasElement);
  game.player.ads = true;
  // Above the 0.9 from which the eye counts as at the scope; `run` does not update the player, so
  // it stays there.
  game.player.adsBlend = 1;
  const run = (seconds: number, dt = 1 / 60, during = () => true) => {
    let t = 0;
    // The tolerance keeps rounding in the summed t from adding a frame: sixty times 1/60 may end
    // just short of 1.
    for (; t < seconds - 1e-6 && during(); t += dt) {
      // The world runs slower while the bullet camera follows, but the sniper also gets the real
      // dt for its own timing.
      const simDt = dt * sniper.timeWarp;
      game.bullets.update(simDt, game.camera);
      sniper.update(dt, input, true, simDt);
      input.endFrame();
    }
    return t;
  };
  return { game, sniper, input, click, run };
}

test.each([30, 144])(
  'a held breath calms the aim for six seconds, then the shooter gasps (%i frames/s)',
  (fps) => {
    const { game, sniper, input, run } = range();
    const dt = 1 / fps;
    const most = (seconds: number) => {
      let far = 0;
      // The condition serves as a probe before each frame; returning true lets the whole time
      // pass.
      run(seconds, dt, () => {
        far = Math.max(far, Math.abs(game.player.swayP), Math.abs(game.player.swayY));
        return true;
      });
      return far;
    };
    const free = most(8);
    expect(free).toBeGreaterThan(0.002);
    game.player.crouch = 1;
    run(3, dt);
    expect(sniper.swayA).toBeLessThan(0.7 * 0.004);
    game.player.crouch = 0;
    input.vkey('Space', true);
    run(2, dt);
    expect(sniper.swayA / 0.004).toBeCloseTo(0.12, 1);
    expect(most(2)).toBeLessThan(0.2 * free);
    // Two and two seconds of held breath have gone by, so a gasp after two more makes the six of
    // the title.
    expect(run(5, dt, () => sniper.gasp === 0)).toBeCloseTo(2, 1);
    run(2, dt);
    // The key is still down, but a gasping shooter can't hold the breath; the sway is twice its
    // usual 0.004 rad.
    expect(sniper).toMatchObject({ holding: false });
    expect(sniper.swayA / 0.004).toBeCloseTo(2, 1);
    run(0.3, dt);
    expect(sniper.holding).toBe(true); // the key is still down
  },
);

test('the wheel turns the magnification only with the eye at the scope, and clicks at both ends', () => {
  const { game, sniper, input, click, run } = range();
  const turn = (notches: number) => {
    input.wheel = notches;
    run(1 / 60);
    return sniper.zoom;
  };
  // The list starts at its lowest entry, so the first turn down stays at 4 and the third turn up
  // stays at 15, yet both click.
  expect([-1, 1, 1, 1, -1].map(turn)).toEqual([4, 8, 15, 15, 8]);
  expect(click).toHaveBeenCalledTimes(5);
  // Below the 0.9 needed, so the wheel does nothing; jumping stays barred because that depends on
  // `ads` alone.
  game.player.adsBlend = 0.8;
  expect(turn(1)).toBe(8);
  expect(click).toHaveBeenCalledTimes(5);
  expect(game.player).toMatchObject({ scopeZoom: 8, noJump: true });
});

test.each([30, 144])('a steady shot lands on the mark in the scope, 100 m away, at %i frames/s', (fps) => {
  const { game, sniper, input } = range(100, [[0, 3, 0.5, 20, 6, 1]]);
  const { player, camera, bullets } = game;
  const barrett = game.guns.get('barrett')!;
  const dt = 1 / fps;
  const frame = () => {
    // The camera comes first, as the prediction starts from its position; the sniper comes after
    // the bullets have moved.
    player.syncCamera(dt);
    barrett.update(dt, input, camera, true);
    bullets.update(dt, camera);
    sniper.update(dt, input, true, dt);
    input.endFrame();
  };
  const play = (seconds: number) => {
    for (let t = 0; t < seconds; t += dt) frame();
  };
  input.vmouse(2, true);
  play(2);
  input.vkey('Space', true);
  // Longer than the 1.4 s that the marks take to close in, so `lock.p` reaches 1.
  play(2);
  // A copy, because `foresee` goes on writing into `lock` while the bullet flies.
  const mark = sniper.lock.point.clone();
  expect(sniper.lock).toMatchObject({ ok: true, p: 1 });
  expect(sniper.range).toBeCloseTo(100, 1);
  // The focus is kept 12 m short of the target, so here near 88 m of the 100.
  expect(sniper.shadowFocus(new Vector3())?.distanceTo(mark)).toBeLessThan(24); // as far as shadows reach
  expect(game.longGuns.scoped).toBe(true);
  input.vmouse(0, true);
  frame();
  const [{ st }] = bullets.list;
  while (st.alive) frame();
  expect(st.o.z).toBeCloseTo(0, 3);
  expect(st.o.distanceTo(mark)).toBeLessThan(0.02);
});

test('through a scope whose picture is full the hip no longer spreads the shot; a run still does', () => {
  const { game, sniper, input } = range(20);
  const { player, camera } = game;
  const barrett = game.guns.get('barrett')!;
  player.ads = false;
  player.adsBlend = 0;
  const play = (seconds: number) => {
    for (let t = 0; t < seconds; t += 1 / 60) {
      barrett.update(1 / 60, input, camera, true);
      sniper.update(1 / 60, input, true, 1 / 60);
    }
    return barrett.spread;
  };
  // Set by hand, like the velocity below, since `play` steps only the gun and the sniper.
  player.onGround = true;
  expect(play(1)).toBe(4.5);
  input.vmouse(2, true);
  expect(play(0.2)).toBeGreaterThan(3);
  expect(play(0.6)).toBe(0);
  player.velocity.x = 5;
  play(0.1);
  player.velocity.x = 0;
  expect(play(0.1)).toBeGreaterThan(0.5);
  expect(play(1)).toBe(0);
});

const fire = ({ game }: Range) => {
  const barrett = game.guns.get('barrett')!;
  // Without this the shot could stray from the line of aim, and the tests need a sure hit or miss.
  barrett.spread = 0;
  barrett.fire(game.camera);
};

test.each([
  { metres: 60, fps: 60, walls: 2 },
  { metres: 60, fps: 20, walls: 2 },
  { metres: 8, fps: 60, walls: 0.5 },
  { metres: 3, fps: 30, walls: 2 },
])(
  'the camera follows a bullet from $metres m into the body, slowly, $walls m between walls, at $fps frames/s',
  ({ metres, fps, walls }) => {
    const at = range(
      metres,
      [-1, 1].map((side) => [side * (walls + 0.5), 2, 0, 1, 4, 200]),
    );
    const { game, sniper, run } = at;
    const h = addPerson(game);
    // Math.random() stays below 1, so each predicted hit starts the camera; with 0 none would.
    sniper.kcChance = 1;
    fire(at);
    expect(sniper.kc?.c).toBe(h);
    expect(sniper.kc?.st.kc).toBe(true); // no streak of light hides it
    expect(sniper.viewCam).toBe(sniper.kcCam);

    // Three numbers per point, copied before the hit, so the mark stays where the chest was when
    // the shot fell.
    const chest = new Vector3().fromArray(h.rag.x, 3 * h.def.CHEST);
    let nearest = 0; // frames in which the bullet is seen at the body
    let aside = 0;
    let xray = 0;
    const flight = run(20, 1 / fps, () => {
      aside = Math.max(aside, Math.abs(sniper.kcCam.position.x));
      xray = Math.max(xray, sniper.maskK);
      if (sniper.kc && sniper.kc.vis.distanceTo(chest) < 0.6) nearest++;
      return sniper.kc?.phase === 'fly';
    });
    expect(flight).toBeGreaterThan(0.5);
    expect(flight).toBeLessThan(5);
    // Frames over frames per second give seconds, so the same bound suits each frame rate.
    expect(nearest / fps).toBeGreaterThan(0.3);
    expect(aside).toBeLessThan(walls);
    expect(h.wounds.length).toBeGreaterThan(0);
    const stay = run(20, 1 / fps, () => {
      xray = Math.max(xray, sniper.maskK);
      return sniper.busy;
    });
    // With 0 digits the tolerance is half a second either way.
    expect(stay).toBeCloseTo(2.4, 0);
    expect(xray).toBeGreaterThan(0.5);
    expect(sniper).toMatchObject({ timeWarp: 1, viewCam: null });
  },
);

test('no camera follows a miss, or where the player wants none; a key or the body leaving ends it, no pause', () => {
  const at = range();
  const { game, sniper, input, run } = at;
  sniper.kcChance = 1;
  fire(at);
  expect(sniper.busy).toBe(false);
  addPerson(game);
  sniper.kcChance = 0;
  fire(at);
  expect(sniper.busy).toBe(false);

  sniper.kcChance = 1;
  fire(at);
  input.vkey('Space', true);
  run(0.1);
  expect(sniper.busy).toBe(true); // held from before
  // Only a fresh press ends the camera, so the key has to be let go for some frames first.
  input.vkey('Space', false);
  run(0.3);
  input.vkey('Space', true);
  run(1 / 60);
  expect(sniper.busy).toBe(false);

  fire(at);
  game.live = false;
  // Halted, the camera gets a film time of 0, so even a minute doesn't end it. Space is still down
  // from before the shot and doesn't count either.
  run(60);
  expect(sniper.busy).toBe(true);
  // The followed body is gone, which ends the camera within one frame although the game is still
  // halted.
  game.creatures.length = 0;
  run(1 / 60);
  expect(sniper).toMatchObject({ busy: false, timeWarp: 1 });
});
