/*
 * Runs hookStatic on small models set against a one-box world and reads the outcome from their
 * geometry and material. The surface has no renderer, because triangles are matched to faces
 * without drawing.
 */
import { CylinderGeometry, Mesh, MeshStandardMaterial, PlaneGeometry } from 'three';
import { expect, test } from 'vitest';
import { trialWorld } from '../../body/ragdoll/trial';
import { BloodSurface } from './blood-surface';
import { hookStatic } from './hooks';

const surf = new BloodSurface(null, trialWorld([[0, 0.5, 0, 1, 1, 1]]));
/**
 * The floor is face 0 and the box's sides follow, so 1 is its +y side and 3 its +z side.
 */
const [TOP, FRONT] = [surf.faces[1], surf.faces[3]];

// A face must be less than 0.2 m away, so 0.15 matches and 0.25 does not.
test.each([
  { above: 0.15, shows: true },
  { above: 0.25, shows: false },
])('a table top $above m above its collision box shows its paint: $shows', ({ above, shows }) => {
  const shared = new MeshStandardMaterial();
  const table = new Mesh(
    new PlaneGeometry(0.8, 0.8).rotateX(-Math.PI / 2).translate(0, 1 + above, 0),
    shared,
  );
  hookStatic(surf, table);
  expect(table.geometry.hasAttribute('aPage')).toBe(shows);
  expect(table.material !== shared).toBe(shows); // a thing that moves may use it too
});

test('round a smooth edge every triangle shows the paint of its own face', () => {
  // The turn sets one flat side square to +z, about 0.04 m inside the box. Neighbouring sides
  // share vertices, so matchFaces must split them.
  const drum = new Mesh(new CylinderGeometry(0.5, 0.5, 1, 8).rotateY(Math.PI / 8).translate(0, 0.5, 0));
  hookStatic(surf, drum);
  const { position, aPage, aBPlane } = drum.geometry.attributes;
  const places = [TOP, FRONT].map(({ px, py }) => `${px},${py}`);
  const found = new Set<string>();
  // Three vertices in a row are a triangle only because the split geometry has no index.
  for (let v = 0; v < position.count; v += 3) {
    const corners = [v, v + 1, v + 2];
    const pages = new Set(corners.map((k) => `${aPage.getX(k)},${aPage.getY(k)}`));
    expect(pages.size).toBe(1);
    const [page] = pages;
    found.add(page);
    if (page !== places[1]) continue;
    for (const k of corners)
      expect([aBPlane.getX(k), aBPlane.getY(k)]).toEqual([position.getX(k), position.getY(k)]);
  }
  expect([...found]).toEqual(expect.arrayContaining(places));
});
