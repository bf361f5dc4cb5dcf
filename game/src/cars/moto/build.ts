// build.ts: puts a motorbike together: what the game reckons with, and what is seen of it.

import { BufferGeometry, Group, Mesh } from 'three';
import { FRACTION } from '../../core/maths';
import { t } from '../../core/text';
import type { CarEntry } from '../../world/course';
import { bikeMaterial } from './finish';
import type { Moto } from './moto';
import { noLean } from './pose';
import { addRig } from './rig';

const RANGE = 2.2; // m

/** All that the game reckons with. The car's constructor calls it, before any field of the bike has a value. */
export function build(m: Moto, button: CarEntry['button'] | null): void {
  m.down = false;
  m.downSide = 1;
  m._over = FRACTION;
  m._lift = FRACTION;
  m._was = noLean();
  m.thrown = [];
  m.parts = [];
  m.rig = null;
  m._fade = null;
  m.charU = { uChar: { value: 0 } };
  m.lean = new Group();
  m.body = new Mesh(new BufferGeometry(), bikeMaterial(m.charU));
  m.body.castShadow = m.body.receiveShadow = true;
  m.lean.add(m.body);
  m.group.add(m.lean);
  addCollider(m);
  addUsePoints(m, button);
}

function addCollider(m: Moto): void {
  m.mover = m.game.world.movers.add({
    half: [0.3, 0.42, m.spec.len / 2],
    owner: m,
    mass: m.mass,
    onHit: (c, speed, mass) => m._hit(c, speed, mass),
  });
}

function addUsePoints(m: Moto, button: CarEntry['button'] | null): void {
  const { game } = m;
  game.interact.add({
    pos: m.intPos,
    range: RANGE,
    label: () => t('int.moto.enter'),
    enabled: () => !m.driver && !game.player.vehicle && !m.noEnter,
    fn() {
      m._standUp();
      game.enterCar(m);
    },
  });
  if (button)
    game.interact.addButton(
      button,
      () => t('int.car.respawn.moto'),
      () => m.respawn(),
    );
}

/** Its meshes, in steps. */
export function* dress(m: Moto): Generator<void> {
  yield* addRig(m);
  const { body, mat, mover, game } = m;
  mover.blood = game.blood?.surf.addBody(body, null) ?? null;
  if (mover.blood) mover.blood.matrixFn = (out) => out.copy(mat);
  if (m.paintHex !== null) m.paint(m.paintHex);
}
