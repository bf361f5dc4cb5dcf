// choices.ts: what each choice does. It begins with a real shot: nine pellets at the person on the mark.

import { Vector3 } from 'three';
import { B } from '../../body/skeleton/bones';
import { P } from '../../body/skeleton/particles';
import { xformPoint } from '../../body/skeleton/transform';
import { uniform } from '../../core/random';
import { S } from '../../core/settings';
import * as actors from './actors';
import type { MainMenu } from './main-menu';
import { ITEMS } from './places';

const NEXT_AFTER = 0.25; // s from a shot to the next passer-by
const CLEAR_AFTER = 1.8; // s that who was shot stays
const TO_THE_END = 99; // s: the last one goes with the scene
const PELLETS = 9;
const CONE = 1.1 * (Math.PI / 180);
const LOUD = 1.7; // a shotgun

type Aim = 'head' | 'chest' | 'panel';

export function select(m: MainMenu, row: number): void {
  if (!m.active || m.busy || m.guns.busy(row)) return;
  const item = ITEMS[row];
  if (m.panelOpen) {
    if (item === 'setting' && !m._panelHit) shootPanel(m, row);
    return;
  }
  if (item === 'setting' && m._burning) return; // it opens again once it has burnt
  m.game.audio.unlock();
  if (item === 'start') {
    m.busy = true;
    m.o.onStartGesture?.();
  }
  fire(m, row, item === 'start' ? 'head' : 'chest');
  THEN[item](m);
}

const THEN: Record<(typeof ITEMS)[number], (m: MainMenu) => void> = {
  start(m) {
    m._later(0.45, () => m.page.fadeTo(1, 0.32));
    m._later(0.81, () => {
      m.close();
      m.o.onStart?.();
      m.page.fadeTo(0, 0.9);
    });
  },
  setting(m) {
    m._later(0.35, () => {
      if (m.busy) return; // Start was chosen meanwhile: the panel would lie over the game
      m.panelOpen = true;
      m._panelHit = false;
      m._hover(-1);
      m.o.openSettings?.(() => {
        m.panelOpen = m._burning = false;
        next(m);
      });
    });
  },
  developer(m) {
    m._devNext = true;
    m._later(0.4, () => {
      m._devNext = false;
      if (m.actor) return;
      for (const who of m.fallen) who.t = who.life; // he must not lie down on anybody
      actors.spawn(m, { walking: false, dev: true });
    });
  },
};

/** Near its left edge, where the gun points. */
function shootPanel(m: MainMenu, row: number): void {
  m._panelHit = true;
  m.game.audio.unlock();
  fire(m, row, 'panel');
  m._later(0.06, () => {
    if (!m.panelOpen) return; // closed meanwhile: nothing burns that would end
    m.o.burnSettings?.({ x: uniform(0.04, 0.14), y: uniform(0.25, 0.65) });
    m._burning = true;
    m.panelOpen = false;
    m._later(0.5, () => next(m));
  });
}

/** The next passer-by, if there is room and nothing else comes. */
function next(m: MainMenu): void {
  if (m.active && !m.actor && !m.panelOpen && !m.busy && !m._devNext) actors.spawn(m, { walking: true });
}

const origin = new Vector3();
const target = new Vector3();
const dir = new Vector3();
const right = new Vector3();
const up = new Vector3();
const way = new Vector3();
const point = new Float32Array(3);

function fire(m: MainMenu, row: number, aim: Aim): void {
  const { game, guns, actor: h } = m;
  game.audio.gunshot(LOUD);
  guns.fire(row);
  if (!h || aim === 'panel') return;
  aimAt(m, row, h.rag.frames, aim);
  firePellets(m);
  actors.hit(h, dir);
  const push = dir.clone();
  m._later(0.05, () => {
    if (!h.alive || h.state === 'fallen' || h.phys.conscious < 0.5) return;
    h.setState('fallen'); // away from us and out of the picture, whatever the wounds do
    h.rag.impulse(P.CHEST, 30 * push.x, 2, 30 * push.z, 1 / S.sim.physicsHz);
  });
  m.fallen.push({ h, t: 0, life: aim === 'head' ? TO_THE_END : CLEAR_AFTER });
  m.actor = null;
  m._later(NEXT_AFTER, () => next(m));
}

/** From where the muzzle is drawn, half a metre before the eye, to the forehead or the breastbone. */
function aimAt({ guns, camera }: MainMenu, row: number, frames: Float32Array, aim: Aim): void {
  if (aim === 'head') xformPoint(frames, 16 * B.HEAD, 0, 0.035, 0.07, point, 0);
  else xformPoint(frames, 16 * B.CHEST, 0.02, -0.03, 0, point, 0);
  target.fromArray(point);
  guns.muzzleOnScreen(row, origin).setZ(0.5).unproject(camera);
  origin.sub(camera.position).setLength(0.5).add(camera.position);
  dir.subVectors(target, origin).normalize();
  right.set(-dir.z, 0, dir.x).normalize();
  up.crossVectors(right, dir);
}

function firePellets({ game }: MainMenu): void {
  const gun = game.guns.get('shotgun');
  if (!gun) return;
  const group = { hits: new Map() };
  for (let n = 0; n < PELLETS; n++) {
    const angle = uniform(0, 2 * Math.PI);
    const off = Math.tan(Math.sqrt(Math.random()) * CONE); // the root spreads them evenly over the disc
    way
      .copy(dir)
      .addScaledVector(right, Math.cos(angle) * off)
      .addScaledVector(up, Math.sin(angle) * off);
    const shot = gun.shot(origin, way.normalize());
    shot.group = group;
    game.bullets.add(gun, shot, origin);
  }
}
