// warm-up.ts: makes ready what shows only once a door breaks. Whole doors are in the picture already, and so are the
// programs that their pieces will use.

import { BoxGeometry, Group, Mesh } from 'three';
import type { Game } from '../game';
import { EDGE_MAT } from './hot-spots';

export function* warmUpDoors({ doors }: Game): Generator<Group> {
  if (!doors || doors.doors.length === 0) return;
  const edge = new BoxGeometry(0.1, 0.1, 0.1);
  const samples = new Group().add(new Mesh(edge, EDGE_MAT));
  const charred = doors.doors.find(({ edgeMat }) => edgeMat)?.edgeMat;
  if (charred) samples.add(new Mesh(edge, charred));
  const leaf = doors.doors.find(({ shape }) => shape.geo)?.main?.mesh;
  if (leaf) {
    const shadow = leaf.clone(); // no door may have been near enough yet to cast one
    shadow.customDepthMaterial = leaf.customDepthMaterial;
    samples.add(shadow);
  }
  for (const sample of samples.children) sample.castShadow = sample.receiveShadow = true;
  yield samples;
}
