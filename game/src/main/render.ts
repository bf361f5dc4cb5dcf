// render.ts: draws one frame: a view that replaces the world, or the world with what the player holds before it.
// The renderer never clears by itself.

import { catchUp } from '../body/creature/post-physics';
import { zoomedFov } from '../core/maths';
import { S } from '../core/settings';
import { type View, viewOf } from '../core/whose-view';
import type { Game, PhotoReq } from '../game';
import { setFov } from '../player/view';
import type { FrameState } from './frame-state';

const HANDLESS: readonly View[] = ['chip', 'crane', 'car'];

export function render(game: Game, f: FrameState): void {
  game.renderer.info.reset();
  game.renderer.setRenderTarget(null); // whatever failed in the last frame
  game.renderer.clear();
  if (drawInstead(game)) return;
  takePhoto(game);
  drawReversingCamera(game);
  if (game.bodycamOn) game.bodycamPost.begin(game.renderer);
  drawWorld(game);
  drawHeld(game);
  if (game.bodycamOn) game.bodycamPost.end(game.renderer, game.camera, f.undrawn, game.player.adsBlend);
  if (!S.debug.hideUI && !game.freecam.on) game.xrayPanel.render();
}

/** Menu, x-ray panel, drone and the sniper's bullet each have the picture to themselves. */
function drawInstead({ renderer, world, mainMenu, xrayPanel, drone, sniper }: Game): boolean {
  if (mainMenu?.active) mainMenu.render(renderer);
  else if (xrayPanel.full) xrayPanel.render();
  else if (drone?.viewCam) drone.render(renderer, world.scene);
  else if (sniper.viewCam) sniper.render(renderer, world.scene);
  else return false;
  return true;
}

/** At most one a frame. A request is gone before it is drawn: one that fails is not tried again. */
function takePhoto(game: Game): void {
  if (!game.snapReq && game.snapReqNext) {
    const next = game.snapReqNext;
    game.snapReqNext = null;
    next();
  }
  const request = game.snapReq;
  if (!request) return;
  game.snapReq = null;
  drawPhoto(game, request);
}

function drawPhoto({ renderer, world, censor, creatures }: Game, { cam, show = [], fn }: PhotoReq): void {
  const canvas = renderer.domElement;
  cam.aspect = canvas.width / Math.max(1, canvas.height);
  cam.updateProjectionMatrix();
  cam.updateMatrixWorld();
  for (const thing of show) thing.visible = true;
  for (const c of creatures) catchUp(c); // its camera sees others than the player
  try {
    renderer.render(world.scene, cam);
  } finally {
    for (const thing of show) thing.visible = false;
  }
  censor?.render(renderer, cam);
  fn(canvas); // reads the picture at once: the next task would find the canvas empty
  renderer.clear();
}

function drawReversingCamera({ renderer, world, player }: Game): void {
  player.vehicle?.tech?.render(renderer, world.scene);
}

/** Zoomed for the world and what lies over it, never for the held items. */
function drawWorld({ renderer, world, camera, player, censor, haze }: Game): void {
  const { fov } = camera;
  setFov(camera, zoomedFov(fov, player.zoom));
  try {
    renderer.render(world.scene, camera);
    censor?.render(renderer, camera);
    haze.render(renderer, camera);
  } finally {
    setFov(camera, fov);
  }
}

function drawHeld(game: Game): void {
  const { renderer, world, camera, vm, mods, longGuns, scopePip, tool, player, censor, bodycamPost } = game;
  if (!showsHands(game)) {
    scopePip.render(renderer, null, null, null, null, 1, null, censor); // the last lens turns to clear glass
    return;
  }
  const target = game.bodycamOn ? bodycamPost.gunRt : null;
  const looksThrough = S.fx.scopePip && longGuns.visible && player.adsBlend > 0.5;
  const lens = looksThrough ? (mods?.pipLens(tool) ?? null) : null;
  const zoom = mods?.lensZoom(tool) ?? 1;
  scopePip.render(renderer, world.scene, camera, vm.camera, lens, zoom, target, censor);
  if (target) bodycamPost.beginGun(renderer);
  else renderer.clearDepth();
  renderer.render(vm.scene, vm.camera);
}

function showsHands(game: Game): boolean {
  const { player, vm } = game;
  if (game.noHands || player.onLadder || viewOf(game, HANDLESS)) return false;
  if ((vm.parts && vm.holder.visible) || game.playerBody?.vmVisible) return true;
  const { viewTool, longGuns, melee, modMelee, firstAid, drone, ext, taser, launcher, itemGun } = game;
  const held = [viewTool, longGuns, melee, modMelee, firstAid, drone, ext, taser, launcher, itemGun];
  return held.some((item) => item?.visible);
}
