// warm-up.ts: makes ready what shows only once something has marked or broken a door.

import { BoxGeometry, Group, Matrix4, Mesh, Vector3 } from 'three';
import { uniform } from '../core/random';
import { S } from '../core/settings';
import type { Game } from '../game';
import { Doors } from './doors';
import { EDGE_MAT } from './hot-spots';
import { markedLeaf } from './leaves/clean';

export function* warmUpDoors({ doors }: Game): Generator<Group> {
  if (!doors || doors.doors.length === 0) return;
  const edge = new BoxGeometry(0.1, 0.1, 0.1);
  const samples = new Group().add(new Mesh(edge, EDGE_MAT));
  const charred = doors.doors.find(({ edgeMat }) => edgeMat)?.edgeMat;
  if (charred) samples.add(new Mesh(edge, charred));
  const leaf = doors.doors.find(({ shape }) => shape.geo)?.main;
  if (leaf) {
    doors.marked ??= markedLeaf(doors, leaf);
    samples.add(doors.marked);
  }
  for (const sample of samples.children) sample.castShadow = sample.receiveShadow = true;
  try {
    yield samples;
  } finally {
    doors.marksReady = true; // also if that failed: a mark has to be seen
  }
}

const AWAY = 3000; // m
const WINDOW = { w: 1.2, h: 0.6 }; // m
const PANE = { kind: 'pane', x: AWAY, z: AWAY + 20, w: 0.6, h: 0.6 } as const; // the blast doesn't reach it,
const BESIDE = { ...PANE, z: AWAY + 2 } as const; // but this one
const BROKEN = 12; // times
const RIFLE = [715, 0.008] as const; // m/s, kg

/**
 * A car's window and a pane break where nobody sees or hears it. The browser translates what has run often: without this,
 * the first of a game cost several times as much.
 */
export function* warmUpGlass(game: Game): Generator<undefined> {
  const glass = new Doors(game, [PANE, BESIDE], []);
  const car = { mat: new Matrix4().makeTranslation(AWAY, 1, AWAY), body: new Group() };
  const { w, h } = WINDOW;
  const poly = [
    [0, 0],
    [w, 0],
    [w, h],
    [0, h],
  ] as const;
  glass.addAttached(car, [{ local: new Matrix4(), w, h, poly }]);
  const centre = new Vector3(AWAY, 1, AWAY + 1);
  const { shards } = game;
  for (let n = 0; n < 2 * BROKEN; n++) {
    for (const { group } of glass.solid) group.removeFromParent(); // nobody is to draw them
    yield;
    if (shards.n > 0) break; // the player has broken something meanwhile
    if (n % 2 === 0) {
      glass.blast(centre, (d) => (10 + 2 * n) / d);
      shoot(glass);
    } else {
      glass.step(1 / S.sim.physicsHz);
      for (const door of glass.doors) glass._resetDoor(door);
    }
    shards.update(1 / S.sim.physicsHz);
    shards.clear();
  }
  for (const piece of [...glass.solid]) glass._remove(piece);
  game.doors?.idle.push(...glass.idle); // colliders are never unregistered
}

function shoot(glass: Doors): void {
  const p = new Vector3(PANE.x + uniform(0.1, 0.5), uniform(0.1, 0.5), PANE.z + 1);
  const way = new Vector3(0, 0, -1);
  const hit = glass.raycast(p, way, 2);
  if (hit) glass.shot(hit, p.addScaledVector(way, hit.t), way, ...RIFLE);
}
