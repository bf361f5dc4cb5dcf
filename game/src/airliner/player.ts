// player.ts: what the player feels of the flight and of the air. Without a body of their own they are pushed, shaken and
// pulled out, and everything goes dark for lack of oxygen.

import { Vector3 } from 'three';
import { flat, smoothstep } from '../core/maths';
import { AB } from '../world/maps/airliner/outline';
import { hangsDown, nearestMask } from './air/masks';
import type { Airbus } from './airliner';
import { rho } from './flight/atmosphere';
import { onFeet } from './forces/step';

const FRAME = 60; // 1/s: shake is given for each of them
const BUMPS = 2.5; // m/s2 up or down that shake the view
const TUGS = 2; // m/s2 of a hole's pull that do
const CHEST = 1.1; // m
const AIRY = 0.0075; // m2/kg: 0.6 m2 and 80 kg

const TORN_OFF = 1.1; // m from where its tube is fixed
const REACH = 1.3; // m
const AWAY = { x: 0, y: -99, z: 0 };

const BREATHES = 4500; // m, of the cabin's air
/** s of useful consciousness, by its height in m. */
const CONSCIOUS = [
  { over: 10000, for: 40 },
  { over: 8000, for: 90 },
  { over: 6500, for: 240 },
  { over: BREATHES, for: 600 },
];
const GASPS = { for: 20, faster: 1.3 }; // s after the air has burst out
const RECOVERS = { mask: 0.12, none: 0.05 }; // 1/s

const FLASH = 0.3; // s
const DARK = 1.6; // s until nothing is seen
const LEAVES = 3.4; // s

const pull = new Vector3();

/** Once a frame. `dt`: s of real time, `sdt` of the world's. */
export function player(a: Airbus, dt: number, sdt: number): void {
  if (a.debugCam) {
    const [x, y, z, yaw, pitch] = a.debugCam;
    a.game.camera.position.set(x, y, z);
    a.game.camera.rotation.set(pitch, yaw, 0, 'YXZ');
    return;
  }
  if (!a.fall && a.blackT < 0 && hasLeft(a)) a._startFall();
  if (a.fall) {
    a._fallTick(dt);
    return;
  }
  if (a._runs && !a.game.player.vehicle) {
    feelFlight(a, dt, sdt);
    wearOrLose(a);
    breathe(a, sdt);
  }
  see(a, dt);
}

function hasLeft({ noseX, game }: Airbus): boolean {
  const { x, y, z } = game.player.position;
  if (Math.abs(z) > AB.SKIN + 0.2 || y < -0.6 || x < AB.X0 - 1.5 || x > AB.NOSE + 1) return true;
  return x > noseX + 0.4 && y > 0.5;
}

/** The belt holds who sits. */
function feelFlight(a: Airbus, dt: number, sdt: number): void {
  const { player } = a.game;
  const { position: p, velocity, seat } = player;
  if (!seat) velocity.addScaledVector(a.acc, sdt * onFeet(a.acc.length()));
  const up = Math.abs(a.acc.y);
  if (up > BUMPS) player.addShake(Math.min(0.4, 0.02 * up) * FRAME * dt);
  if (!a._pullOn || seat) return;
  a._suckAt(p.x, p.y + CHEST, p.z, pull, rho(a.cab.alt), AIRY);
  velocity.addScaledVector(pull, sdt);
  const size = pull.length();
  if (size > TUGS) player.addShake(Math.min(0.5, 0.01 * size) * FRAME * dt);
}

// ---- the mask

function wearOrLose(a: Airbus): void {
  const { camera, player } = a.game;
  const { x, z } = player.position;
  const mask = a.pMask;
  if (mask && flat(mask.anchor.x - x, mask.anchor.z - z) > TORN_OFF) mask.worn = a.pMask = null;
  else if (mask) {
    camera.getWorldDirection(mask.p).multiplyScalar(0.12).add(camera.position);
    mask.p.y -= 0.09;
  }
  a._nearMask = a.masks ? nearestMask(a, x, z, REACH, hangsDown) : null;
  a._maskI?.pos.copy(a._nearMask?.p ?? AWAY);
}

/** The one within reach. */
export function wearMask(a: Airbus): void {
  const mask = a._nearMask;
  if (!mask || mask.worn) return;
  mask.worn = 'player';
  a.pMask = mask;
  a.game.audio.click(0.3);
}

// ---- the air

function breathe(a: Airbus, sdt: number): void {
  const thin = a.pMask ? undefined : CONSCIOUS.find(({ over }) => a.cab.alt > over);
  if (thin) {
    const hard = a.decompT >= 0 && a.decompT < GASPS.for ? GASPS.faster : 1;
    a.pHyp = Math.min(1, a.pHyp + (hard * sdt) / thin.for);
  } else a.pHyp = Math.max(0, a.pHyp - (a.pMask ? RECOVERS.mask : RECOVERS.none) * sdt);
  if (a.pHyp < 1 || a.blackT >= 0) return;
  a.blackT = 0;
  a._endTo = 'airbus';
  a._endFlash = false;
}

function see(a: Airbus, dt: number): void {
  if (a.blackT < 0) {
    a._ovSet(0, 0.95 * smoothstep(0.2, 1, a.pHyp), 4 * smoothstep(0.35, 1, a.pHyp));
    return;
  }
  a.blackT += dt;
  const flashes = a._endFlash && a.blackT < FLASH;
  if (a.ov.el) a.ov.el.style.background = flashes ? '#fff' : '#000';
  const black = (a.blackT - (a._endFlash ? FLASH : 0)) / DARK;
  a._ovSet(flashes ? 1 : Math.min(1, black), 0, a._endFlash ? 0 : 3);
  if (a.blackT > LEAVES) a._goto(a._endTo);
}
