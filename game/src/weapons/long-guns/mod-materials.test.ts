/*
 * Checks when `quvMaterial` keeps a mod's colour and when it falls back to that of the kind, and
 * which names it knows.
 */
import { Color, MeshStandardMaterial } from 'three';
import { expect, test } from 'vitest';
import { QUV_MATS, quvMaterial } from './mod-materials';

test('a mod gets the colour its author chose, or that of its kind', () => {
  const colorOf = (grey: number) => {
    const material = quvMaterial('paint', new Color().setScalar(grey));
    return material instanceof MeshStandardMaterial ? material.color : null;
  };
  // Grey above 0.78 counts as unset, so 0.8 and white give the default while 0.7 stays.
  expect(colorOf(0.8)?.getHex()).toBe(0x3b3f36);
  expect(colorOf(1)?.getHex()).toBe(0x3b3f36);
  expect(colorOf(0.7)?.r).toBe(0.7);
  expect(QUV_MATS.map((kind) => quvMaterial(kind, new Color(1, 0, 0)) !== null)).not.toContain(false);
  // Every object inherits `toString`, so a careless key lookup would accept it.
  expect(quvMaterial('toString', new Color())).toBeNull();
});
