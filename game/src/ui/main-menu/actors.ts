// actors.ts: the people of the title screen: they walk in, stand, look at the pointer, and are carried off.

import { Vector3 } from 'three';
import { yoxiOutfit } from '../../body/design/person';
import { getYoxi } from '../../body/design/record';
import { DEV_YOXI } from '../../body/design/tables';
import { yoxiHairOn } from '../../body/design/wear-hair';
import { Human } from '../../body/human/human';
import { P } from '../../body/skeleton/particles';
import { Developer } from './developer';
import type { MainMenu } from './main-menu';
import { CAM, FACE, GUNSIDE, LAYER, MARK, MENU_FOV, onFloor } from './places';
import { currentSeason, type SeasonalProp, seasonProp } from './seasons';

const WALK_V = 1.8; // m/s
const ARRIVED = 0.12; // m
const ENTRY_AHEAD = 2.2; // m: behind where the shot fall, or one would tread on them
const ENTRY_ASIDE = 0.9; // m beyond the picture's edge
const FIRST_ID = 100_000; // they take none of the game's numbers
const STARES = 4; // s after the pointer has moved
const LYING = 0.8; // s, the developer

/** What makes a person one of the menu's. */
export interface MenuActor {
  hit: boolean; // shot: the mind is its own again
  arrived: boolean;
  prop: SeasonalProp | null;
  developer: Developer | null;
}

export function spawn(m: MainMenu, { walking, dev = false }: { walking: boolean; dev?: boolean }): void {
  const { game } = m;
  const at = walking ? entryPoint(m) : MARK;
  const heading = walking ? Math.atan2(MARK.x - at.x, MARK.z - at.z) : FACE;
  m._seed = m._seed === null ? Math.floor(1000 * Math.random()) : m._seed + 1;
  const design = dev ? DEV_YOXI : getYoxi();
  const h = new Human(
    game,
    FIRST_ID + m._seed,
    at.x,
    at.z,
    heading,
    0,
    design && { yoxi: yoxiOutfit(design) },
  );
  game.creatures.push(h);
  h.mesh.layers.set(LAYER);
  yoxiHairOn(h);
  const { scene } = game.world;
  const actor: MenuActor = {
    hit: false,
    arrived: !walking && !dev,
    prop: dev ? null : seasonProp(currentSeason(), LAYER, scene),
    developer: dev ? new Developer(h, scene) : null,
  };
  h.menu = actor;
  h.stayPut = actor.arrived;
  h.script = () => follow(m, h, actor);
  if (dev) {
    h.noCensor = true;
    h.setState('fallen');
    h.getupWait = LYING;
    h.getupK = 0.5;
  }
  m.actor = h;
}

/** Out of the picture on any screen: nobody is seen to appear. */
function entryPoint({ camera }: MainMenu): Vector3 {
  const half = ENTRY_AHEAD * Math.tan((MENU_FOV / 2) * (Math.PI / 180)) * Math.max(camera.aspect, 1);
  return onFloor(ENTRY_AHEAD, half + ENTRY_ASIDE);
}

const mark = MARK.clone();
const pointer = new Vector3();

/** True: the person's own mind has nothing to do in this frame. */
function follow(m: MainMenu, h: Human, actor: MenuActor): boolean {
  if (actor.hit) return false;
  if (actor.arrived) {
    h.want.set(0, 0, 0);
    h.face = FACE;
  } else {
    h.face = null;
    if (h.brain._steer(mark, WALK_V, ARRIVED)) actor.arrived = h.stayPut = true;
  }
  const { loco } = h;
  loco.lookActive = true;
  if (m.t - m.mT < STARES) stareAtPointer(m, h);
  else if (Math.sin(0.37 * m.t + h.id) > 0.55) loco.look.copy(CAM);
  else loco.look.copy(GUNSIDE).setY(1.2);
  const arms = actor.developer ? 'sign' : actor.prop?.arm;
  if (arms) loco.armMode[0] = loco.armMode[1] = arms;
  return true;
}

function stareAtPointer({ ptr, camera }: MainMenu, h: Human): void {
  const away = pointer.fromArray(h.rag.x, 3 * P.HEAD).distanceTo(camera.position);
  pointer.set(ptr.x, ptr.y, 0.5).unproject(camera).sub(camera.position).setLength(away);
  h.loco.look.copy(pointer).add(camera.position);
}

export function hit(h: Human, dir: Vector3): void {
  const { menu } = h;
  if (!menu) return;
  menu.hit = true;
  h.stayPut = false;
  menu.developer?.dropSign(dir);
  menu.prop?.drop(dir);
}

export function update(m: MainMenu, dt: number): void {
  if (m.actor) placeProps(m.actor, dt);
  for (const who of [...m.fallen]) {
    placeProps(who.h, dt);
    who.t += dt;
    if (who.t < who.life) continue;
    leave(who.h);
    m.game.remove(who.h);
    m.fallen.splice(m.fallen.indexOf(who), 1);
  }
}

/** Their things go; they themselves go with the scene. */
export function leaveAll(m: MainMenu): void {
  for (const { h } of m.fallen) leave(h);
  if (m.actor) leave(m.actor);
  m.fallen.length = 0;
  m.actor = null;
}

function placeProps(h: Human, dt: number): void {
  h.menu?.developer?.update(dt);
  h.menu?.prop?.place(h, dt);
}

function leave(h: Human): void {
  h.menu?.developer?.dispose();
  h.menu?.prop?.dispose();
}
