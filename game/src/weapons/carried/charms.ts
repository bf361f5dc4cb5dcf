// charms.ts: small weapons on a ring, which hang on the player's wand and tell what the next fight hands out.

import { Box3, Group, Mesh, MeshStandardMaterial, type Object3D, TorusGeometry, Vector3 } from 'three';
import type { Game } from '../../game';
import { Kit } from '../../world/kit';
import { throwableModel } from '../thrown/models/throwable-model';
import { copyOf, templateOf } from './models';
import type { Loadout } from './record';

/**
 * Builds a miniature for each loadout on request and keeps it with the template it was made from.
 * A later call that finds the same template gets that very Group back, so it can hang under one
 * parent at a time. Hand-made shapes win over a copy of the weapon's template, and a grey box
 * serves while there is neither. Whichever it is, `hung` then turns it upright, shrinks it and
 * adds the ring.
 */
const charms = new Map<Loadout, { of: unknown; charm: Group }>();

/** Built anew once the model of its kind has changed. */
export function charmModel(game: Game, kind: Loadout): Object3D {
  const template = kind === 'random' ? null : templateOf(game, kind);
  const known = charms.get(kind);
  if (known && known.of === template) return known.charm;
  const charm = hung(SHAPES[kind]?.() ?? (template && sized(copyOf(template))) ?? greyBox());
  charms.set(kind, { of: template, charm });
  return charm;
}

/** Null while the model of a kind has not arrived. */
const sized = (model: Object3D): Object3D | null => (model.children.length > 0 ? model : null);

const SHAPES: Partial<Record<Loadout, () => Object3D>> = {
  fists: () =>
    new Kit()
      .rbox(0.07, 0.09, 0.075, 0.03, 0xb3161c)
      .rbox(0.03, 0.05, 0.05, 0.02, 0xb3161c, 0.045, -0.005, 0.01)
      .rbox(0.072, 0.04, 0.072, 0.012, 0xeeeeee, 0, -0.06, 0)
      .mesh({ roughness: 0.45 }),
  thrown: () => throwableModel('frag'),
  random: die,
};

const greyBox = () => new Kit().rbox(0.03, 0.1, 0.18, 0.006, 0x26282b).mesh({ roughness: 0.6 });

/**
 * Pips are centred on the faces, 0.03 being half the edge, so half of each sphere stands out.
 */
function die(): Object3D {
  const kit = new Kit().rbox(0.06, 0.06, 0.06, 0.01, 0xf0f0f0);
  const pip = (x: number, y: number, z: number) => kit.sphere(0.0055, 0x111111, x, y, z, 8);
  pip(0, 0, 0.03);
  for (const s of [1, -1]) {
    pip(0.015 * s, 0.015 * s, -0.03);
    pip(-0.03, 0.015 * s, 0.015 * s);
    for (const u of [1, -1]) pip(0.03, 0.015 * s, 0.015 * u);
  }
  return kit.mesh({ roughness: 0.4 });
}

const SLIM = 0.009; // m, that it is thick at least
const RING = new TorusGeometry(0.0035, 0.0007, 5, 12);
const STEEL = new MeshStandardMaterial({ color: 0xb9bcbf, metalness: 0.9, roughness: 0.3 });

/** Its longest axis down from the ring. */
function hung(shape: Object3D): Group {
  const { x, y, z } = new Box3().setFromObject(shape).getSize(new Vector3());
  const inner = new Group().add(shape);
  if (z > x && z > y) shape.rotation.x = Math.PI / 2;
  else if (x > y) shape.rotation.z = Math.PI / 2;
  const size = new Box3().setFromObject(inner).getSize(new Vector3());
  const longest = Math.max(size.x, size.y, size.z);
  const slim = longest > 3 * Math.min(size.x, size.y, size.z);
  const k = (slim ? 0.045 : 0.03) / longest;
  // Width and depth are stretched to SLIM where `k` alone would leave them thinner. The grey box,
  // 0.18 long and 0.03 wide, gets k = 0.045 / 0.18 = 0.25, which would make it 0.0075 wide, so x
  // scales by 0.009 / 0.03 = 0.3 instead.
  inner.scale.set(Math.max(k, SLIM / size.x), k, Math.max(k, SLIM / size.z));
  const box = new Box3().setFromObject(inner);
  const middle = box.getCenter(new Vector3());
  // The top ends at -0.004, above the ring's lowest point at -0.0062, so the two overlap and no
  // gap shows.
  inner.position.set(-middle.x, -0.004 - box.max.y, -middle.z);
  const ring = new Mesh(RING, STEEL);
  ring.position.y = -0.002;
  ring.rotation.y = Math.PI / 2;
  const charm = new Group().add(inner, ring);
  charm.traverse((part) => {
    part.frustumCulled = part.castShadow = false;
  });
  return charm;
}
