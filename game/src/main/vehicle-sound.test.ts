/*
 * Lets one electric car be driven and another roll, and checks which sounds are asked for. What
 * the sound functions remember in `f` and in each car carries over between calls of hear().
 */
import { expect, test, vi } from 'vitest';
import { addCar, driven, press, roadHub, roll } from '../cars/trial';
import { FrameState } from './frame-state';
import { soundOnRoad, soundOwnVehicle } from './vehicle-sound';

const frame = (driving: boolean): FrameState =>
  Object.assign(new FrameState(), { dt: 1 / 60, simDt: 1 / 60, driving });

test("the driver hears the engine rise, and others' cars until they stand", () => {
  const car = driven(roadHub([]), 'ev');
  const { game } = car;
  const other = addCar(game, 'sedan', 6);
  const engine = vi.spyOn(game.audio, 'engine');
  const road = vi.spyOn(game.audio, 'carLoop');
  const f = frame(true);
  const hear = () => {
    engine.mockClear();
    road.mockClear();
    for (const each of game.cars) soundOnRoad(game, f, each);
    soundOwnVehicle(game, f);
  };
  hear();
  expect(engine).toHaveBeenCalledExactlyOnceWith(0, 1, true);
  expect(road).not.toHaveBeenCalled();

  press(car, { throttle: 1 });
  other.setVel(0, 8);
  roll(game, 0.5);
  hear();
  // The pedal alone adds 0.12, so this also needs more than 0.08 * 22 = 1.76 m/s.
  expect(engine.mock.lastCall?.[0]).toBeGreaterThan(0.2);
  expect(road).toHaveBeenCalledExactlyOnceWith(other, other.pos, expect.closeTo(5.5, 0), false);

  roll(game, 3);
  hear();
  // The hear() before left `_sounds` set, so one call with speed 0 still goes out; it clears the
  // flag, hence the silence after it.
  expect(road).toHaveBeenCalledExactlyOnceWith(other, other.pos, 0, false);
  hear();
  expect(road).not.toHaveBeenCalled();
});
