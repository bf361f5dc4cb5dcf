// throwable-model.ts: how everything that is thrown looks, in metres, the origin in its middle.

import { Group, type Object3D } from 'three';
import type { BladeLook } from '../../melee/blade-look';
import type { ThrownKind } from '../kinds';
import { axeModel } from './axe';
import { c4Model } from './c4';
import { chipModel } from './chip';
import { molotovParts } from './fire-bottle';
import { flashbangModel } from './flashbang';
import { grenadeModel } from './grenade';
import { rockModel } from './rock';
import { projectile } from './round-40mm';

/** One thing, with the parts that others show, hide or stain. */
export class ThrowableModel extends Group {
  ring: Object3D | null = null; // the pin, until it is pulled
  led: Object3D | null = null;
  blood: BladeLook | null = null;
  own: { dispose(): void } | null = null; // what was made for it alone

  /** When nobody will see it again. */
  free(): void {
    this.own?.dispose();
  }
}

/** `thrown`: without what stays in the hand. `variant`: the round of a 40 mm grenade. */
export function throwableModel(kind: ThrownKind, thrown = false, variant = 'he'): ThrowableModel {
  const model = new ThrowableModel();
  BUILD[kind](model, thrown, variant);
  model.traverse((part) => {
    part.castShadow = true;
  });
  return model;
}

const BUILD: Record<ThrownKind, (model: ThrowableModel, thrown: boolean, variant: string) => void> = {
  frag(model, thrown) {
    const { body, ring } = grenadeModel(!thrown);
    model.add(...body);
    model.ring = ring;
  },
  flash(model, thrown) {
    const { body, ring } = flashbangModel(!thrown);
    model.add(...body);
    model.ring = ring;
  },
  rock(model) {
    const stone = rockModel();
    model.add(stone);
    model.own = stone.geometry;
  },
  molotov(model, thrown) {
    model.add(...molotovParts(!thrown));
  },
  axe(model) {
    const { mesh, look } = axeModel();
    model.add(mesh);
    model.blood = look;
    model.own = mesh.material;
  },
  c4(model) {
    const { body, led } = c4Model();
    model.add(body, led);
    model.led = led;
  },
  chip(model) {
    const { body, led } = chipModel();
    model.add(...body, led);
    model.led = led;
  },
  gl40(model, _thrown, variant) {
    model.add(projectile(variant));
  },
};
