// warm-up.ts: makes ready what shows only once something has marked or broken a door.

import { BoxGeometry, Group, Mesh } from 'three';
import type { Game } from '../game';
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
