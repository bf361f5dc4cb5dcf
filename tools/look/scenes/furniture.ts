// furniture.ts: what people hide behind in the close-quarters house, all of it in a row.

import { emptyCourse } from '../../../game/src/world/course';
import { Kit } from '../../../game/src/world/kit';
import { buildCover } from '../../../game/src/world/maps/close-quarters/cover';
import type { Cover, CoverKind } from '../../../game/src/world/maps/close-quarters/furnishing';
import { rollLayout } from '../../../game/src/world/maps/close-quarters/layout';
import { Plywood } from '../../../game/src/world/maps/close-quarters/plywood';
import { hallAround, type Site } from '../../../game/src/world/maps/close-quarters/site';
import { SignAtlas } from '../../../game/src/world/street/sign-atlas';
import { World } from '../../../game/src/world/world';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

const KINDS: readonly CoverKind[] = ['tires', 'drum', 'chair', 'crate', 'table', 'cabinet', 'couch'];

export const show: Show = ({ renderer, scene, camera }) => {
  const world = new World(renderer, null, {
    id: 'furniture',
    build(W) {
      // The row runs from x = -5 for the tires to 5.5 for the couch, which gets a larger footprint
      // than the others.
      const cover = KINDS.map((kind, i): Cover => {
        const [ex, ez] = kind === 'couch' ? [1.9, 0.85] : [1.2, 0.6];
        return { kind, x: 1.75 * i - 5, z: 0, ex, ez, turned: false, back: 1 };
      });
      // The rolled layout supplies the fields that this scene doesn't care about. The order
      // matters: cover and mattresses come after the spread and so replace the rolled ones.
      const house = { ...rollLayout(), cover, mattresses: [{ x: 0, z: -1.6, turned: false }] };
      // The kits, the plywood and the signs start empty and are shared through the site, where
      // buildCover can fill them.
      const site: Site = {
        W,
        house,
        hall: hallAround(house),
        things: new Kit(),
        marked: new Kit(),
        plywood: new Plywood(),
        signs: new SignAtlas(),
      };
      // Must run before the meshes are made below, or they would be made from empty collections.
      buildCover(site);
      W.deco.add(site.marked.mesh(), site.plywood.mesh());
      return emptyCourse();
    },
  });
  showWorld(scene, world);
  // The eye looks towards +z, so x grows to the left in the picture: the tires are on the right
  // and the couch on the left. The mattress, at z = -1.6, comes in front of the row.
  camera.position.set(0, 1.9, -6);
  camera.lookAt(0, 0.5, 0);
  return {};
};
