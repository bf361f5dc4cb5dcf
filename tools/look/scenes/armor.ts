// armor.ts: people side by side in every helmet and vest. --arg from=front|side|back  --arg do=stand|raise|burn|cut|knock|trunk
// --arg wear=moto,police: one person in these, from near

import { Vector3 } from 'three';
import { armorTick } from '../../../game/src/body/armor/armor';
import { LooseHats } from '../../../game/src/body/armor/loose-hats';
import { BODIES, HEADS } from '../../../game/src/body/armor/pieces';
import { equipArmor } from '../../../game/src/body/armor/wear';
import type { Human } from '../../../game/src/body/human/human';
import { addPerson, play, testHub } from '../../../game/src/body/human/test-hub';
import { P } from '../../../game/src/body/skeleton/particles';
import { choose } from '../choose';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

/**
 * Called over and over with the same person, which is why the later acts look at h.time first.
 */
const ACTS: Record<string, (h: Human) => void> = {
  stand: () => {},
  raise: (h) => {
    h.loco.armMode[0] = h.loco.armMode[1] = 'surrender';
  },
  burn: (h) => {
    // Filled up again at every call, so the fuel doesn't run out while the pieces burn.
    for (const i of [P.CHEST, P.HEAD, P.SPINE]) h.fuel[i] = 5;
    armorTick(h, 1 / 30); // as long again: what takes 12 s is seen after 6
  },
  cut: (h) => {
    if (h.time > 1) h.sever(0, new Vector3(0, 0, 1), 3);
  },
  trunk: (h) => {
    // A body without a cut through the torso falls back on cut 0, the one that `cut` makes.
    if (h.time > 1) h.sever(h.def.CUT_TORSO ?? 0, new Vector3(0, 0, 1), 2);
  },
  knock: (h) => {
    if (h.time > 0.5) h.game.hats.knock(h, new Vector3(0.3, 0.5, 0.8), 3);
  },
};

/**
 * The people turn, not the camera: it stays on the +z side, which heading 0 faces.
 */
const SIDES = { front: 0, side: Math.PI / 2, back: Math.PI };

export const show: Show = ({ scene, camera, args }) => {
  const game = testHub();
  // `knock` reaches the hats through h.game, so they have to be there before anybody is added.
  game.hats = new LooseHats(game);
  game.camera = camera;
  game.explode = () => {};
  showWorld(scene, game.world);
  const act = choose(args, 'do', ACTS, 'stand');
  const heading = choose(args, 'from', SIDES, 'front');
  const one = args.get('wear')?.split(',');
  // Vests start over when there are more helmets than vests.
  const outfits = one ? [one] : HEADS.map((head, i) => [head, BODIES[i % BODIES.length]]);
  outfits.forEach(([head, body], i) => {
    // Centres the row on x = 0: three people stand at -0.9, 0 and 0.9, and one alone at 0.
    const x = 0.9 * (i - (outfits.length - 1) / 2);
    // The callback uses h, so it may run only after addPerson has returned.
    const h = addPerson(game, { x, heading }, () => act(h));
    equipArmor(h, head, body);
  });
  camera.position.set(0, 1.4, one ? 1.6 : 4.6);
  camera.lookAt(0, one ? 1.35 : 1.05, 0);
  game.world.followShadow(camera.position);
  return {
    step(dt) {
      play(game, dt);
      game.hats.step(dt);
    },
  };
};
