// medics.ts: a crew at work. --arg case=limb|heart|chest|dead  --arg from=side|front|above|near

import { Vector3 } from 'three';
import { startTeam } from '../../../game/src/aid/crew/team';
import { FirstAid } from '../../../game/src/aid/first-aid';
import { WOUND } from '../../../game/src/body/creature/wounds';
import type { Human } from '../../../game/src/body/human/human';
import { addMind, live, mindHub, standPlayer } from '../../../game/src/body/mind/trial';
import { B } from '../../../game/src/body/skeleton/bones';
import { P } from '../../../game/src/body/skeleton/particles';
import { Viewmodel } from '../../../game/src/weapons/viewmodel';
import { choose } from '../choose';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

/**
 * Lets a person fall, gives them the injury that the case argument names, and starts a medical
 * team on them. The order matters: the cases that call hole read the bones' frames to place a
 * wound, so the body has to lie on the ground first. After that each step advances the game and
 * the crew together, and the camera keeps a fixed offset from the patient's chest.
 */
const CASES: Record<string, (h: Human) => void> = {
  limb(h) {
    hole(h, B.THIGH1_L, 'artery', 'a.femoral', 6, false);
    hole(h, B.UPARM1_R, 'vein', 'a.vein', 1.5, false);
  },
  heart(h) {
    h.phys.cardiacArrest = true;
  },
  chest(h) {
    hole(h, B.CHEST, 'organ', 'a.liver', 3, true);
  },
  dead(h) {
    h.phys.kill('brain');
  },
};

function hole(
  h: Human,
  bone: number,
  type: 'artery' | 'vein' | 'organ',
  key: string,
  ml: number,
  inside: boolean,
): void {
  // Each bone has 16 floats, a matrix stored by columns: the position starts at 12, the Z axis at
  // 8 and the Y axis at 4. For bone 2 the position is floats 44 to 46.
  const at = new Vector3().fromArray(h.rag.frames, 16 * bone + 12);
  const out = new Vector3().fromArray(h.rag.frames, 16 * bone + 8).normalize();
  const down = new Vector3().fromArray(h.rag.frames, 16 * bone + 4).normalize();
  // The frame's origin is moved 7 cm along the bone's Z axis and 12 cm against its Y axis, and the
  // wound faces along Z.
  at.addScaledVector(out, 0.07).addScaledVector(down, -0.12);
  const wound = h.addWound(bone, at.x, at.y, at.z, out.x, out.y, out.z, WOUND.ENTRY, 0.005);
  // The bleed is given the wound just made, so the wound has to come first.
  h.phys.addBleed(type, key, ml, inside, wound, 0.6);
}

const EYES = {
  side: [2.4, 1.3, 0.4],
  front: [0.3, 1.4, 2.6],
  above: [0.5, 3.2, 0.6],
  near: [0.3, 1.5, 0.5],
} as const;

export const show: Show = ({ scene, camera, args }) => {
  const game = mindHub([]);
  game.vm = new Viewmodel();
  game.remove = (c) => {
    game.creatures.splice(game.creatures.indexOf(c), 1);
    c.dispose();
  };
  const aid = new FirstAid(game);
  game.firstAid = aid;
  showWorld(scene, game.world);
  standPlayer(game, 0, 14, { x: 0, z: 0 });
  const { h } = addMind(game, {});
  h.setState('fallen');
  h.rag.impulse(P.CHEST, 12, 0, -40, 1 / 120);
  // These 2.5 s let the fall play out before the injury is placed.
  live(game, 2.5);
  choose(args, 'case', CASES, 'limb')(h);
  startTeam(aid, h);
  const eye = new Vector3(...choose(args, 'from', EYES, 'side'));
  const look = new Vector3();
  return {
    step(dt) {
      // The crew moves on by 1/60 s each time live calls back, whatever dt is.
      live(game, dt, () => aid.step(1 / 60));
      aid.sync();
      look.fromArray(h.rag.x, 3 * P.CHEST);
      camera.position.copy(look).add(eye);
      camera.lookAt(look);
      game.world.followShadow(look);
    },
    caption: () => {
      const [team] = aid.teams;
      // A dash stands for a medic without an act, and a star marks one whose job has no `at`.
      const acts = team?.medics.map(({ job }) => `${job.act?.name ?? '-'}${job.at ? '' : '*'}`) ?? [];
      return `${team?.phase ?? 'gone'} ${acts.join(' ')} ${h.state}`;
    },
  };
};
