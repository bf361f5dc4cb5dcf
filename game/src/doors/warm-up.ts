// warm-up.ts: makes ready what shows only once something has marked or broken a door.

import { BoxGeometry, Group, Matrix4, Mesh, Vector3 } from 'three';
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
const BROKEN = 12; // times

/**
 * A car's window breaks where nobody sees or hears it. The browser translates what has run often: without this, the first
 * pane of a game cost several times as much.
 */
export function* warmUpGlass(game: Game): Generator<undefined> {
  const glass = new Doors(game, [], []);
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
  yield;
  for (let n = 0; n < BROKEN; n++) {
    if (shards.n > 0) return; // the player has broken something meanwhile
    glass.blast(centre, (d) => (10 + 4 * n) / d);
    glass.step(1 / S.sim.physicsHz);
    glass.resetAttached(car);
    shards.update(1 / S.sim.physicsHz);
    shards.clear();
    yield;
  }
}
