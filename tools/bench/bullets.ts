// bullets.ts: what a frame costs with as many bullets in the air as there can be.

import { Vector3 } from 'three';
import { newBallisticsFrame } from '../../game/src/body/health/ballistics';
import { addPerson } from '../../game/src/body/human/test-hub';
import type { Game } from '../../game/src/game';
import { MAX } from '../../game/src/weapons/bullets/drawing';
import { GUNS } from '../../game/src/weapons/profiles';
import { noImpact, predict } from '../../game/src/weapons/scope/predict';
import { rangeHub } from '../../game/src/weapons/trial';
import type { Row } from './rows';

const PEOPLE = 33; // in three rows
const FRAME = 1 / 60; // s
const ROUNDS = 40; // the middle one counts

export function benchBullets(): Row[] {
  return [
    { what: `${MAX} bullets pass ${PEOPLE} people`, value: frame(60, passBy), unit: 'us/frame' },
    { what: `the way of one foretold past ${PEOPLE} people`, value: foresight(), unit: 'us/frame' },
    { what: `${MAX} bullets hang in the air`, value: frame(0, passBy), unit: 'us/frame' },
    { what: `${MAX} bullets strike somebody in one frame`, value: frame(60, strike), unit: 'us/frame' },
  ];
}

/** At arm's length. */
function crowd(): Game {
  const game = rangeHub();
  for (let n = 0; n < PEOPLE; n++) addPerson(game, { x: (n % 11) - 5, z: Math.floor(n / 11) });
  return game;
}

type Aim = (game: Game, n: number) => void;

function passBy(game: Game, n: number): void {
  shoot(game, (n % 11) - 4.5, -8 + n / 24); // between them
}

function strike(game: Game, n: number): void {
  shoot(game, (n % 11) - 5 + 0.01 * (n % 7), 1.5); // behind the second row
}

function shoot(game: Game, x: number, z: number): void {
  const { weapon, bullets, camera } = game;
  camera.position.set(x, 1.25, z);
  const st = weapon?.shot(camera.position, camera.position.clone().set(0, 0, 1));
  if (weapon && st) bullets?.add(weapon, st, camera.position);
}

/** What the sniper's scope costs in a frame while the breath is held: as far as it sees, between them. */
function foresight(): number {
  const game = crowd();
  const { muzzleVelocity, dragK = 0, gravK = 1 } = GUNS.barrett;
  const eye = new Vector3(0.5, 1.6, -40);
  const way = new Vector3(0, 0.25, 1).normalize(); // 600 m are over before it comes down
  const impact = noImpact();
  const times = Array.from({ length: ROUNDS }, () => {
    const start = performance.now();
    predict(game, eye, way, muzzleVelocity, dragK, 600, impact, gravK);
    return performance.now() - start;
  });
  return middle(times) * 1000;
}

/** Microseconds of one frame in which all bullets are in the air. */
function frame(fps: number, aim: Aim): number {
  const times: number[] = [];
  const game = crowd();
  for (let round = 0; round < ROUNDS; round++) {
    game.bullets?.clear();
    for (let n = 0; n < MAX; n++) aim(game, n);
    newBallisticsFrame();
    const start = performance.now();
    game.bullets?.update(fps > 0 ? FRAME : 0, game.camera);
    times.push(performance.now() - start);
  }
  return middle(times) * 1000;
}

const middle = (times: number[]) => times.sort((a, b) => a - b)[times.length >> 1];
