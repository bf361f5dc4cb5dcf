// measure.ts: how large a pack's model is, and where its nodes stand.

import { Box3, type Object3D, Vector3 } from 'three';
import type { PackReport } from '../report';
import type { PackModel } from './load';

/** Around every mesh: shown, hidden, or only there to mark a place. */
export function boxOf(object: Object3D): Box3 {
  const box = new Box3().setFromObject(object, true);
  return box.isEmpty() ? new Box3(new Vector3(), new Vector3()) : box;
}

export const sizeOf = (box: Box3): Vector3 => box.getSize(new Vector3());

export const placeOf = (object: Object3D): Vector3 => object.getWorldPosition(new Vector3());

/** A model with an endless or undefined place in it would break whatever it is put into. */
export function isSound({ scene, nodes }: PackModel, report: PackReport, where: string): boolean {
  scene.updateMatrixWorld(true);
  const { min, max } = boxOf(scene);
  const numbers = [min, max].flatMap((corner) => corner.toArray());
  const places = nodes.flatMap(({ object }) => object.matrixWorld.elements);
  if ([...numbers, ...places].every(Number.isFinite)) return true;
  report.err(
    `${where} 的大小或位置不是有限的數字，不能載入`,
    `${where}: a size or place in the model is not a finite number; rejected`,
  );
  return false;
}
