/*
 * Validates a sample pack, puts marks on its first gun and first blade, and checks both the models
 * and the marks. Marking changes the model in place, so the scene is read only after `markGun` or
 * `markMelee` has run. The helpers boil the result down to names with colours, counts by type, and
 * directions.
 */
import { Line, Mesh, MeshStandardMaterial, type Object3D, Vector3 } from 'three';
import { expect, test } from 'vitest';
import { samplePack } from '../../../../tools/packs/sample';
import { validatePack } from '../../packs/validate';
import { markGun, markMelee } from './marks';

/**
 * Without '#' and in lower case, as `getHexString` returns them. They repeat the colours of
 * `UNKNOWN` and `BLOODY` in marks.ts and must change with them.
 */
const PINK = 'd88a90';
const BLOOD = '6e0d12';

/** What can be seen of a model, each part with its colour. */
function seen(scene: Object3D): Map<string, string> {
  const parts = new Map<string, string>();
  // Skips a hidden part together with everything beneath it.
  scene.traverseVisible((part) => {
    if (!(part instanceof Mesh) || !(part.material instanceof MeshStandardMaterial)) return;
    parts.set(part.userData.quvName, part.material.color.getHexString());
  });
  return parts;
}

/** Where the lines go, from their beginnings. */
const ways = (marks: Object3D) =>
  marks.children.flatMap((mark) => {
    // A `Box3Helper` is a `Line` too by inheritance, so only its type keeps the wire boxes out.
    if (!(mark instanceof Line) || mark.type !== 'Line') return [];
    const [from, to] = [0, 1].map((i) =>
      new Vector3().fromBufferAttribute(mark.geometry.attributes.position, i),
    );
    // Rounding drops small slopes: (0.9, 0.02, 0) becomes [1, 0, 0].
    return [to.sub(from).normalize().toArray().map(Math.round)];
  });

const count = (marks: Object3D, type: string) => marks.children.filter((mark) => mark.type === type).length;

test('a gun is shown as it comes, with all that was recognised; a blade with what takes blood', async () => {
  const { guns, melee } = await validatePack(await samplePack());
  const [rifle, sword] = [guns[0].info!, melee[0].info!];
  // A copy with its own `unknown`, but the same scene, which is why `rifle.scene` shows the
  // changes.
  const marks = markGun({ ...rifle, unknown: ['iron__rear'] }).group;
  const parts = seen(rifle.scene);
  expect([...parts.keys()].filter((name) => /^(var|slot)_/.test(name))).toEqual([]);
  expect([...parts].filter(([, colour]) => colour === PINK)).toEqual([['iron__rear', PINK]]);
  expect([count(marks, 'Mesh'), count(marks, 'Box3Helper')]).toEqual([6, 4]); // points and places
  expect(ways(marks)).toEqual([
    [1, 0, 0], // along the sights
    [1, 0, 0], // and the barrel
  ]);

  const onSword = markMelee(sword).group;
  expect([...seen(sword.scene)].filter(([, colour]) => colour === BLOOD)).toHaveLength(1);
  expect([count(onSword, 'Mesh'), ways(onSword)]).toEqual([2, [[1, 0, 0]]]);
});
