// bullets.ts: what a shot looks like from beside the shooter.
// --arg do=flight  a bullet on its way through somebody, in slow motion; --arg gun=barrett for another gun
// --arg do=cases   empty cases fly, bounce and lie
// --arg do=calibres  every bullet and case, close up
// --arg do=muzzle  light and smoke at the muzzle; --arg gun=revolver, --arg round=dragon|blackPowder

import * as THREE from 'three';
import { addMind, live } from '../../../game/src/body/mind/trial';
import { KINDS } from '../../../game/src/fx/case-models';
import { captureSurroundings } from '../../../game/src/fx/surroundings';
import type { Game } from '../../../game/src/game';
import { bulletGeo, bulletMat, PROJ } from '../../../game/src/weapons/bullets/projectiles';
import { rangeHub, shooter } from '../../../game/src/weapons/trial';
import type { Weapon } from '../../../game/src/weapons/weapon';
import { choose } from '../choose';
import { showWorld } from '../show-world';
import type { Scenery, Show } from '../stage';

/**
 * Shows a shot, flying cases, or a still row of bullets and cases, with world time scaled by the
 * chosen act. show sets up the range, gun and round, takes a picture of the surroundings, and only
 * then lets the act begin; afterwards shine gives that picture to the metal parts. In each step
 * the act's own each counts unscaled time, while people, bullets, effects and fire advance by the
 * scaled one.
 */
interface Act {
  slow: number; // x world time
  camera: [from: THREE.Vector3Tuple, to: THREE.Vector3Tuple];
  begin(game: Game, gun: Weapon): void;
  each?(game: Game, gun: Weapon, t: number): void;
  caption?(game: Game): string;
}

const ACTS: Record<string, Act> = {
  flight: {
    slow: 0.01,
    camera: [
      [1.3, 1.5, -1.9],
      [0, 1.32, -0.7],
    ],
    begin(game, gun) {
      addMind(game, { heading: Math.PI });
      live(game, 0.3);
      // Without spread the shot does not stray, so it passes where the camera looks.
      gun.spread = 0;
      gun.fire(game.camera);
    },
    caption: ({ bullets }) =>
      bullets?.list.map(({ st }) => `${st.speed.toFixed(0)} m/s at ${st.o.z.toFixed(2)} m`).join(', ') ?? '',
  },
  cases: {
    slow: 1,
    camera: [
      [2.3, 0.5, -2.2],
      [2.45, 0, -2.95],
    ],
    begin() {},
    each({ effects, player }, _gun, t) {
      const n = Math.floor(t * 10);
      // One case for each new tenth of a second: at t = 0.11 n is 1, and one frame earlier it was
      // 0. This counts on steps of 1/60 s; longer ones would skip cases. It ends when n reaches
      // twice the number of kinds.
      if (n === Math.floor((t - 1 / 60) * 10) || n >= 2 * KINDS.length) return;
      const kind = KINDS[n % KINDS.length];
      const muzzle = new THREE.Vector3(0.1, 1.3, player.position.z + 0.5);
      const [right, up, fwd] = [
        new THREE.Vector3(1, 0, 0),
        new THREE.Vector3(0, 1, 0),
        new THREE.Vector3(0, 0, 1),
      ];
      // The ending '_ap' is taken off the name and passed on as a flag instead.
      effects?.shell(muzzle, right, up, fwd, kind.replace('_ap', ''), { ap: kind.endsWith('_ap') });
    },
  },
  calibres: {
    slow: 0,
    camera: [
      [0.02, 0.2, 0.28],
      [0.02, 0, 0.01],
    ],
    begin({ world, effects }) {
      const row = (meshes: THREE.Mesh[], z: number) => {
        for (const [n, mesh] of meshes.entries()) {
          // 34 mm apart, with the sixth of the row at x = 0.
          mesh.position.set((n - 5) * 0.034, 0.022, z);
          world.scene.add(mesh);
        }
      };
      const side = (mesh: THREE.Mesh) => mesh.rotateY(Math.PI / 2);
      row(
        PROJ.map((look) => new THREE.Mesh(bulletGeo(look), bulletMat(look))),
        0.08,
      );
      // New meshes that share geometry and material with the effects' own, so placing and turning
      // them leaves the originals where they are.
      row(
        effects?.cases.meshes.map(({ geometry, material }) => side(new THREE.Mesh(geometry, material))) ?? [],
        -0.03,
      );
    },
  },
  muzzle: {
    slow: 1,
    camera: [
      [2, 1.9, -3.4],
      [0, 1.45, -1.9],
    ],
    begin: (game, gun) => gun.fire(game.camera),
  },
};

export const show: Show = ({ renderer, scene, camera, args }): Scenery => {
  const act = choose(args, 'do', ACTS, 'flight');
  const game = rangeHub([[0, 1.5, 3, 6, 3, 0.3]]);
  const gun = choose(args, 'gun', Object.fromEntries(game.guns), 'pistol');
  const round = args.get('round');
  // A copy of the gun's values with one field added; gun.W itself stays unchanged.
  if (round === 'blackPowder') gun.over = { ...gun.W, blackPowder: true };
  else if (round === 'dragon') gun.over = { ...gun.W, round };

  showWorld(scene, game.world);
  shooter(game, -3);
  // Taken before begin, so whatever the act adds is not in the picture.
  const surroundings = captureSurroundings(game.world.scene, renderer);
  camera.position.set(...act.camera[0]);
  camera.lookAt(...act.camera[1]);
  game.world.followShadow(camera.position);
  act.begin(game, gun);
  // Has to follow begin, since it reaches only meshes that are in the scene by now, such as the
  // rows of 'calibres'.
  shine(game, surroundings);

  let t = 0;
  return {
    step(dt) {
      t += dt;
      act.each?.(game, gun, t);
      const simDt = dt * act.slow;
      live(game, simDt);
      game.bullets?.update(simDt, camera);
      game.effects?.update(simDt);
      game.fire.update(simDt, game.creatures);
    },
    caption: () => act.caption?.(game) ?? '',
  };
};

/** Brass is black where it has nothing to reflect. */
function shine({ world }: Game, surroundings: THREE.Texture | null): void {
  world.scene.traverse((thing) => {
    if (!(thing instanceof THREE.Mesh)) return;
    const { material } = thing;
    // Only standard materials have metalness; those at 0.2 or below keep the envMap they had.
    if (material instanceof THREE.MeshStandardMaterial && material.metalness > 0.2)
      material.envMap = surroundings;
  });
}
