// warm-up.ts: makes ready what the x-ray key will show for the first time, in the world and in the panel.

import { Group, Mesh, type Object3D } from 'three';
import { onSkeleton } from '../../body/insides/on-skeleton';
import { createCreatureMaterials } from '../../body/skin/materials';
import { compileSafe } from '../../fx/compile-safe';
import { createEntry } from '../../fx/x-ray/entry';
import type { Game } from '../../game';
import { panelMaterials } from './figure';

/** After the anatomy has been built. */
export function* warmUpXRay(game: Game): Generator<Object3D | Promise<unknown>> {
  const { renderer, xray, xrayPanel, creatures } = game;
  const [model] = creatures;
  const entry = model && createEntry(model, { value: 0 });
  if (!entry) return;
  const { anat, shell, mats } = entry;
  const skin = onSkeleton(model.mesh, model.mesh.geometry, createCreatureMaterials().xray);
  yield new Group().add(skin, anat, shell, xray.chan.clone());

  const { opaque, shell: clear } = panelMaterials(mats);
  const figure = new Group().add(new Mesh(anat.geometry, opaque), new Mesh(shell.geometry, clear));
  figure.add(xrayPanel.chan.clone());
  yield compileSafe(renderer, figure, xrayPanel.camera, undefined, xrayPanel.scene);
}
