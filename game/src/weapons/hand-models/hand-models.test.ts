/*
 * Checks how held things move in the picture by stepping the real weapon logic and the view
 * together, then measuring points on the models in world space. A strike is advanced first and the
 * view posed after it, so a measured pose belongs to the time just reached. The cameras given to
 * the tools are never turned and look along -z, so a smaller z is farther from the player.
 */
import { type Object3D, PerspectiveCamera, Scene, Vector3 } from 'three';
import { expect, test } from 'vitest';
import { TrialInput } from '../../core/trial';
import type { Knife } from '../melee/knife';
import { Melee } from '../melee/melee';
import { AXE_EDGE } from '../thrown/models/axe';
import { rangeHub } from '../trial';
import { ToolModels } from './tool-models';

const FRAME = 1 / 120; // s

const hands = new TrialInput();

const seen = (model: Object3D, x: number, y: number, z: number) => {
  // Posing sets only position and rotation; without this the matrix would still be that of an
  // earlier pose.
  model.updateMatrixWorld(true);
  return new Vector3(x, y, z).applyMatrix4(model.matrixWorld);
};

/** Where a point of the held thing is, frame by frame from the click on. */
function axeSwing(side: number) {
  const game = rangeHub();
  const tools = new ToolModels({ scene: new Scene(), camera: new PerspectiveCamera() });
  const axe = game.axeMelee;
  axe.side = -side;
  const view = (dt: number) => tools.update(dt, 'axe', game.player, 0, 0, false, false, axe, axe);
  // One second without a click lets the axe come up and settle before the stroke.
  for (let n = 0; n < 120; n++) view(FRAME);
  const model = tools.throwable('axe');
  if (!model) throw new Error('no axe');
  const way: { t: number; edge: Vector3; back: Vector3; hand: Vector3 }[] = [];
  for (let n = 0; n < 60; n++) {
    axe.update(FRAME, n === 0 ? hands.press(0) : hands.hold(), game.camera, true);
    view(FRAME);
    const { x, y, z } = AXE_EDGE;
    way.push({
      t: axe.t,
      edge: seen(model, x, y, z),
      back: seen(model, x, y, 0),
      hand: seen(model, 0, -0.18, 0),
    });
  }
  return { way, ...axe.SL };
}

test.each([1, -1])('the axe chops with its edge ahead, on side %i', (side) => {
  const { way, hit0, hit1 } = axeSwing(side);
  // Trims 0.03 s and 0.01 s off the ends of the hit window, leaving the middle of the chop.
  const chop = way.filter(({ t }) => t > hit0 + 0.03 && t < hit1 - 0.01);
  for (let n = 1; n < chop.length; n++) {
    const { edge, back } = chop[n];
    const moved = edge
      .clone()
      .sub(chop[n - 1].edge)
      .normalize();
    // Both are unit vectors, so 0.3 lets the edge point up to about 72 degrees away from its
    // motion.
    expect(edge.clone().sub(back).normalize().dot(moved)).toBeGreaterThan(0.3);
  }
  const last = chop[chop.length - 1];
  expect(last.edge.z).toBeLessThan(last.hand.z); // away from the player
});

test('the bat strikes ahead of the player, not behind', () => {
  const game = rangeHub();
  const melee = new Melee(game, { scene: new Scene() });
  // Two strokes in a row, so that the one following a finished stroke is tested too.
  for (let n = 0; n < 2; n++) {
    melee.updateView(1, 'bat', game.player);
    melee.update(FRAME, hands.press(0), game.camera, true, 'bat');
    while (melee.t < melee.move.hit) melee.update(FRAME, hands.hold(), game.camera, true, 'bat');
    // No time passes here: the bat is only posed for the moment of the hit.
    melee.updateView(0, 'bat', game.player);
    expect(seen(melee.bat, 0, 0.8, 0).z).toBeLessThan(seen(melee.bat, 0, 0, 0).z - 0.5);
    while (melee.busy) melee.update(FRAME, hands.hold(), game.camera, true, 'bat');
  }
});

test('the chain on the wand swings when the player turns, and never enters the wand', () => {
  const { player } = rangeHub();
  const tools = new ToolModels({ scene: new Scene(), camera: new PerspectiveCamera() });
  tools.dragMode = 'weight';
  const knife = { t: -1 } as Knife;
  const step = () => tools.update(1 / 60, 'drag', player, 0, 0, false, false, knife, knife);
  for (let n = 0; n < 90; n++) step();
  const [wand, , , chain] = tools.wand.parts;
  // This is the live position, which changes with each step, hence the clone kept as its rest.
  const ball = chain.children[chain.children.length - 1].position;
  const [front, rear] = [seen(wand, 0, 0, -0.25), seen(wand, 0, 0, 0.06)];
  const rest = ball.clone();
  let swung = 0;
  for (let n = 0; n < 240; n++) {
    // Turns 7.2 rad one way in 60 frames, the same back, then stands for 120 while the pitch goes
    // on swaying.
    player.yaw += n < 60 ? 0.12 : n < 120 ? -0.12 : 0;
    player.pitch = 0.8 * Math.sin(n / 9);
    step();
    swung = Math.max(swung, ball.distanceTo(rest));
    const along = rear.clone().sub(front);
    // The nearest point of the wand's middle line, from 0 at the front to 1 at the rear; clamping
    // keeps it between the ends.
    const k = Math.min(1, Math.max(0, ball.clone().sub(front).dot(along) / along.lengthSq()));
    expect(ball.distanceTo(front.clone().addScaledVector(along, k))).toBeGreaterThan(0.0145);
  }
  expect(swung).toBeGreaterThan(0.03);
});
