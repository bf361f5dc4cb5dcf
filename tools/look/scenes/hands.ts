// hands.ts: the player's hands round what they hold: the sheet on which tools are tuned.
//   --arg tool=knife   what is held, several with commas between them; all: everything, one thing each second
//   --arg from=eye,left,right,above,below,front   one after the other, one each second
//   --arg other=1      around the left hand
//   --arg do=aim       as in the scene viewmodel: aim, fire, reload, away or what the tool alone can do
// The caption says how far a finger stands off (at most 6 mm), how deep one sinks in (3 mm) and how far a wrist bends
// (60 degrees).

import { Color, Vector3 } from 'three';
import { S } from '../../../game/src/core/settings';
import { captureSurroundings } from '../../../game/src/fx/surroundings';
import type { Holding } from '../../../game/src/weapons/viewmodel';
import { describe, type HandsOn, handsOn } from '../hands-on';
import { IN_HAND } from '../in-hand';
import type { Show } from '../stage';

const EACH = 1; // s
const CLOSE = 42; // degrees
/** m from the hand. */
const FROM: Readonly<Record<string, Vector3>> = {
  left: new Vector3(-0.5, 0.05, 0.1),
  right: new Vector3(0.5, 0.05, 0.1),
  above: new Vector3(0.02, 0.5, 0.12),
  below: new Vector3(0.02, -0.5, 0.12),
  front: new Vector3(0, 0.05, -0.6),
};

export const show: Show = async ({ renderer, scene, camera, args }) => {
  const list = (name: string, usual: string) => (args.get(name) ?? usual).split(',');
  const asked = list('tool', 'pistol');
  const from = list('from', 'eye');
  const act = args.get('do') ?? 'hip';
  scene.clear();
  scene.background = new Color(0x9fb2c0);
  scene.environment = captureSurroundings(scene, renderer);

  const adsBlend = act === 'aim' ? 1 : 0;
  const player: Holding = { speedRatio: 0, stride: 0, sprintK: 0, adsBlend, vehicle: null };
  const eye = camera.clone();
  eye.rotation.y = Math.PI;
  const all: HandsOn[] = [];
  for (const tool of asked[0] === 'all' ? Object.keys(IN_HAND) : asked) {
    const one = await handsOn(tool, player, eye);
    if (act === 'fire') one.held.fire(false);
    if (act === 'reload') one.held.reload();
    one.held.perform?.(act);
    all.push(one);
  }

  let now = 0; // s
  const turn = () => Math.floor(now / EACH + 1e-3);
  const current = () => all[Math.floor(turn() / from.length) % all.length];
  const view = () => from[turn() % from.length];
  const look = () => {
    const { vm, body } = current();
    for (const other of all) other.vm.scene.removeFromParent();
    scene.add(vm.scene);
    const away = FROM[view()];
    camera.fov = away ? CLOSE : S.weapon.viewFov;
    camera.position.set(0, 0, 0);
    camera.rotation.set(0, 0, 0);
    if (away) {
      const { m, k } = body.hands[args.has('other') ? 1 : 0];
      const hand = new Vector3().setFromMatrixPosition(m);
      camera.position.copy(hand).addScaledVector(away, k);
      camera.lookAt(hand);
    }
    camera.updateProjectionMatrix();
  };
  look();
  return {
    step(dt) {
      now += dt;
      current().step(dt, player, act === 'away');
      look();
    },
    caption: () => `${current().tool} ${view()}: ${describe(current().body)}`,
  };
};
