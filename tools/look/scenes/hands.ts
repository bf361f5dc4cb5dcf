// hands.ts: the player's hands round what they hold: the sheet on which tools are tuned.
//   --arg tool=knife   what is held, several with commas between them; all: everything, one thing each second
//   --arg from=eye,left,right,above,below   one after the other, one each second
//   --arg do=aim       as in the scene viewmodel: aim, fire, reload, away or what the tool can do
//   --arg skin=3       of the player
// The caption says how far a finger stands off (at most 6 mm), how deep one sinks in (3 mm) and how a wrist bends
// (60 degrees).

import { Color, MathUtils, Vector3 } from 'three';
import { getMyYoxi } from '../../../game/src/body/design/record';
import { S } from '../../../game/src/core/settings';
import { captureSurroundings } from '../../../game/src/fx/surroundings';
import { PlayerBody } from '../../../game/src/player/body/player-body';
import { heldBy, judgeHold } from '../../../game/src/player/hands/measure';
import { rangeHub } from '../../../game/src/weapons/trial';
import { type Holding, Viewmodel } from '../../../game/src/weapons/viewmodel';
import { IN_HAND, type InHand } from '../in-hand';
import type { Show } from '../stage';

const SUN = new Vector3(9, 16, 6); // the lab's
const EACH = 1; // s
const RAISE = 1.5; // s
/** From where: m from the held thing. */
const FROM: Readonly<Record<string, readonly [number, number, number]>> = {
  left: [-0.5, 0.05, 0.1],
  right: [0.5, 0.05, 0.1],
  above: [0.02, 0.5, 0.12],
  below: [0.02, -0.5, 0.12],
  front: [0, 0.05, -0.6],
};

interface Shown {
  tool: string;
  vm: Viewmodel;
  held: InHand;
  body: PlayerBody;
}

export const show: Show = async ({ renderer, scene, camera, args }) => {
  const asked = (args.get('tool') ?? 'pistol').split(',');
  const tools = asked[0] === 'all' ? Object.keys(IN_HAND) : asked;
  const from = (args.get('from') ?? 'eye').split(',');
  const act = args.get('do') ?? 'hip';
  S.player.body = true;
  scene.clear();
  scene.background = new Color(0x9fb2c0);
  scene.environment = captureSurroundings(scene, renderer);

  const player: Holding = { speedRatio: 0, stride: 0, sprintK: 0, adsBlend: act === 'aim' ? 1 : 0, vehicle: null };
  const eye = camera.clone();
  eye.rotation.y = Math.PI;

  const shown: Shown[] = [];
  for (const tool of tools) {
    const take = IN_HAND[tool];
    if (!take) throw new Error(`Nobody can hold "${tool}". There are: ${Object.keys(IN_HAND).join(', ')}`);
    const vm = new Viewmodel();
    const game = rangeHub();
    game.vm = vm;
    const held = await take(vm);
    shown.push({ tool, vm, held, body: new PlayerBody(game, vm) });
  }
  let now = 0;
  let caption = '';
  const step = (it: Shown, dt: number) => {
    it.vm.update(dt, player, 0, 0, SUN, eye, act === 'away' || it.tool !== 'pistol');
    it.held.step(dt, player, act === 'away');
    it.body.update(dt, it.body.game.camera);
  };
  for (const it of shown) {
    for (let t = 0; t < RAISE; t += 1 / 60) step(it, 1 / 60);
    if (act === 'fire') it.held.fire(false);
    if (act === 'reload') it.held.reload();
    it.held.perform?.(act);
  }

  const place = (it: Shown, view: string) => {
    for (const other of shown) if (other !== it) other.vm.scene.removeFromParent();
    scene.add(it.vm.scene);
    const away = FROM[view];
    camera.fov = S.weapon.viewFov;
    camera.position.set(0, 0, 0);
    camera.rotation.set(0, 0, 0);
    if (away) {
      const [right] = it.body.hands;
      const at = new Vector3().setFromMatrixPosition(right.m);
      camera.fov = 42;
      camera.position.copy(at).addScaledVector(new Vector3(...away), right.k);
      camera.lookAt(at);
    }
    camera.updateProjectionMatrix();
  };

  const pick = () => {
    const turn = Math.floor(now / EACH + 1e-3);
    const it = shown[Math.floor(turn / from.length) % shown.length];
    const view = from[turn % from.length];
    place(it, view);
    caption = `${it.tool} ${view}: ${describe(it.body)}`;
  };
  pick();
  return {
    step(dt) {
      now += dt;
      const it = shown[Math.floor(Math.floor(now / EACH + 1e-3) / from.length) % shown.length];
      step(it, dt);
      pick();
    },
    caption: () => caption + (getMyYoxi() ? '' : ', nobody'),
  };
};

function describe(body: PlayerBody): string {
  const { built, hands, bent } = body;
  if (!built || !hands.some(({ on }) => on)) return 'empty hands';
  const said = hands.flatMap(({ on, k }, i) => {
    if (!on) return [];
    const { off, sunk } = judgeHold(built.view.hands[i], heldBy(body, i), k);
    return [`${i ? 'left' : 'right'} off ${(1000 * off).toFixed(1)} in ${(1000 * sunk).toFixed(1)} mm`];
  });
  return `${said.join(', ')}, wrists ${MathUtils.radToDeg(bent).toFixed(0)} deg`;
}
