// arms.ts: people with each weapon that others than the player carry. --arg do=aim|low|run|swing|lie  --arg from=front|side
// --arg one=ak: only that, from near

import { Vector3 } from 'three';
import type { Human } from '../../../game/src/body/human/human';
import { addPerson, play } from '../../../game/src/body/human/test-hub';
import { equip } from '../../../game/src/weapons/carried/equip';
import { isLong } from '../../../game/src/weapons/carried/grip';
import { lowReady, placeWeapon } from '../../../game/src/weapons/carried/holding';
import { HAND_ITEMS, type HandItem } from '../../../game/src/weapons/carried/record';
import { LongGunView } from '../../../game/src/weapons/long-guns/long-gun-view';
import { rangeHub } from '../../../game/src/weapons/trial';
import { Viewmodel } from '../../../game/src/weapons/viewmodel';
import { choose } from '../choose';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

/**
 * Lines people up across x, one hand item each, and plays the pose or movement chosen by name. The
 * chosen act goes to addPerson as a callback for each person; step then plays the hub, places the
 * weapons and sets the camera from the first person's root, so the view keeps up with people who
 * run.
 */
const ahead = new Vector3();

const ACTS: Record<string, (h: Human) => void> = {
  aim(h) {
    const { loco, wpn } = h;
    const kind = wpn?.kind ?? 'fists';
    // A knife gives 'fight' and a thrown item 'swing'; whatever is not listed, bare hands
    // included, gives 'aim'.
    const mode = kind === 'bat' ? 'bat' : kind === 'knife' ? 'fight' : kind === 'thrown' ? 'swing' : 'aim';
    loco.armMode[0] = loco.armMode[1] = mode;
    loco.aimRifle = isLong(kind);
    loco.aimPt.copy(loco.root).add(ahead.set(0, 1.3, 8));
  },
  low(h) {
    lowReady(h);
  },
  run(h) {
    h.want.set(0, 0, 3.4);
  },
  lie(h) {
    // The state test keeps setState from being called again while the person already lies.
    if (h.time > 0.5 && h.state !== 'fallen') h.setState('fallen');
  },
};

export const show: Show = ({ scene, camera, args }) => {
  const game = rangeHub([]);
  game.camera = camera;
  game.vm = new Viewmodel();
  game.longGuns = new LongGunView(game.vm);
  showWorld(scene, game.world);
  const act = choose(args, 'do', ACTS, 'aim');
  const one = HAND_ITEMS.find((item) => item === args.get('one'));
  // Without a known name in `one` the whole row is shown, less the first entry of HAND_ITEMS.
  const items: readonly HandItem[] = one ? [one] : HAND_ITEMS.slice(1);
  const people = items.map((item, i) => {
    // Centred on x = 0: three items stand at -1.1, 0 and 1.1. The callback reads h, so it must not
    // run before addPerson has returned.
    const h = addPerson(game, { x: 1.1 * (i - (items.length - 1) / 2) }, () => act(h));
    equip(h, item);
    return h;
  });
  const side = args.get('from') === 'side';
  return {
    step(dt) {
      play(game, dt, () => {
        for (const h of people) placeWeapon(h, 1 / 60);
      });
      const { root } = people[0].loco;
      const far = one ? 1.5 : 7;
      camera.position.set(side ? -far : 0.4, 1.5, root.z + (side ? 0.35 : far));
      camera.lookAt(0, args.get('do') === 'lie' ? 0.2 : 1.15, root.z + 0.35);
      game.world.followShadow(camera.position);
    },
  };
};
