// in-hand.ts: how each thing is put in the player's hand for the scene `viewmodel`, and what it can do there.

import { GLTFLoader } from 'three/addons/loaders/GLTFLoader.js';
import { Input } from '../../game/src/core/input';
import { S } from '../../game/src/core/settings';
import { buildGlbGun } from '../../game/src/weapons/long-guns/build-gun';
import { GLB_GUNS } from '../../game/src/weapons/long-guns/gun-table';
import { LongGunView } from '../../game/src/weapons/long-guns/long-gun-view';
import { GUNS, type GunId } from '../../game/src/weapons/profiles';
import { rangeHub } from '../../game/src/weapons/trial';
import type { Holding, Viewmodel } from '../../game/src/weapons/viewmodel';
import { Weapon } from '../../game/src/weapons/weapon';

export interface InHand {
  /** `last`: the magazine is empty after it. */
  fire(last: boolean): void;
  reload(): void;
  inspect(): void;
  /** After the view itself. */
  step(dt: number, player: Holding, away: boolean): void;
}

type Take = (vm: Viewmodel) => Promise<InHand>;

/** By the tool's id. */
export const IN_HAND: Readonly<Record<string, Take>> = {
  pistol: takePistol,
  ak: longGun('ak'),
  shotgun: longGun('shotgun'),
  barrett: longGun('barrett'),
  uzi: longGun('uzi'),
  revolver: longGun('revolver'),
  ar: longGun('ar'),
  mp5: longGun('mp5'),
};

const load = async (file: string) => (await new GLTFLoader().loadAsync(file)).scene;

async function takePistol(vm: Viewmodel): Promise<InHand> {
  vm.setWeapon(await load('models/Varnet.glb'));
  return {
    fire: (last) => vm.fire(last),
    reload: () => vm.startReload(S.weapon.reloadTime),
    inspect: () => {
      vm.inspect = true;
    },
    step() {},
  };
}

/** With the weapon that drives it, so that its stages come when its sounds do. */
function longGun(kind: GunId): Take {
  return async (vm) => {
    const view = new LongGunView(vm);
    const game = rangeHub();
    const weapon = new Weapon(game, view.adapter(kind), GUNS[kind]);
    const input = new Input(document.createElement('canvas')); // nobody presses anything
    try {
      view.setModel(kind, buildGlbGun(kind, await load(GLB_GUNS[kind].file)));
    } catch {
      console.warn(`${kind} has no model file yet`);
    }
    return {
      fire: () => weapon.fire(game.camera),
      reload: () => weapon.startReload(),
      inspect: () => {
        view.inspect = true;
      },
      step(dt, player, away) {
        weapon.update(dt, input, game.camera, !away);
        view.update(dt, away ? 'none' : kind, player, 0, 0);
        view.aimReticles();
      },
    };
  };
}
