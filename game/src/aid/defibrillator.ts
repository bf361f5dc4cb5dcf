// defibrillator.ts: a device beside a patient that puts its pads on the chest, reads the heart, and shocks it when that
// can help. It speaks while it works. Everything runs on world time.

import { type Mesh, Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import { uniform } from '../core/random';
import { t } from '../core/text';
import { chest, followSkin, newChest, type SkinPoint, skinPoint } from './body-points';
import { cable, hang } from './cables';
import type { FirstAid } from './first-aid';
import { disposePad, mouldPad, turnPad } from './pads';
import { type Aed, aedModel, padMesh } from './props/devices';

export interface Device {
  readonly h: Creature;
  readonly model: Aed;
  readonly pads: readonly Mesh[];
  readonly spots: readonly (SkinPoint | null)[]; // where the pads go
  readonly cables: readonly Mesh[];
  readonly owner: 'player' | object; // or a crew
  phase: 'attach' | 'analyze' | 'charge' | 'idle' | 'detach';
  t: number; // s in this phase
  attach: number; // 0..1, how far the pads are on their way to the chest
  cableT: number; // s until the cables are drawn anew
  okT: number; // s with a pulse
}

const ATTACH = 2.2; // s
const CABLES = 0.1; // s
const LEAVES = 2; // m from the device, where the pads come off
const SNAPS_BACK = 1.2; // s of taking them off that it skips then: or the cables would stretch after a runner
const JOLT = { up: [0.6, 0.9], aside: 0.15 } as const; // m/s, the same for all particles

const at = newChest();

/** By the head's left side: who kneels beside the chest has room. */
export function placeAed(aid: FirstAid, h: Creature, owner: Device['owner']): Device {
  const known = aid.devices.find((device) => device.h === h);
  if (known) {
    if (known.phase === 'idle') analyze(aid, known, true);
    return known;
  }
  const { world } = aid.game;
  const { pos, fwd, up, side } = chest(h, at);
  const model = aedModel();
  const { group } = model;
  group.position.copy(pos).addScaledVector(side, 0.42).addScaledVector(up, 0.3);
  group.position.y = world.groundAt(group.position.x, group.position.z, pos.y + 0.3);
  group.rotation.y = Math.atan2(group.position.x - pos.x, group.position.z - pos.z);
  group.traverse((part) => {
    part.castShadow = true;
  });
  const spot = (u: number, s: number): SkinPoint | null =>
    skinPoint(h, pos.clone().addScaledVector(up, u).addScaledVector(side, s).addScaledVector(fwd, 0.1), fwd);
  const spots = [spot(0.09, -0.07), spot(-0.08, 0.1)];
  const pads = spots.map((place) => {
    const pad = padMesh();
    if (place) mouldPad(pad, h, place, up);
    return pad;
  });
  const device: Device = {
    ...{ h, model, pads, spots },
    cables: [cable(), cable()],
    owner,
    phase: 'attach',
    t: 0,
    attach: 0,
    cableT: 0,
    okT: 0,
  };
  world.scene.add(group, ...device.pads, ...device.cables);
  aid.devices.push(device);
  if (owner === 'player') aid.msg(t('fa.aed.attach'));
  return device;
}

export function detachAed(device: Device): void {
  if (device.phase !== 'detach') enter(device, 'detach');
}

export function removeAed({ game, devices }: FirstAid, device: Device): void {
  game.world.scene.remove(device.model.group, ...device.pads, ...device.cables);
  for (const { geometry } of device.cables) geometry.dispose();
  device.model.btn.dispose();
  device.pads.forEach(disposePad);
  devices.splice(devices.indexOf(device), 1);
}

export function stepAed(aid: FirstAid, device: Device, dt: number): void {
  if (!aid.game.creatures.includes(device.h)) {
    removeAed(aid, device);
    return;
  }
  device.t += dt;
  if (device.phase !== 'detach' && chest(device.h, at).pos.distanceTo(device.model.group.position) > LEAVES) {
    detachAed(device);
    device.t = SNAPS_BACK;
  }
  PHASES[device.phase](aid, device, dt);
  if (device.phase === 'detach' && device.t > 3) removeAed(aid, device);
  else glow(device);
}

function enter(device: Device, phase: Device['phase']): void {
  device.phase = phase;
  device.t = 0;
}

function analyze(aid: FirstAid, device: Device, heard = false): void {
  enter(device, 'analyze');
  say(aid, device, 'fa.aed.analyze', heard);
  aid.game.audio.aed('beep', device.model.group.position);
}

/** Only what is near enough to be heard; the player's own always. */
function say(aid: FirstAid, { owner, h }: Device, text: string, heard = false): void {
  if (heard || owner === 'player' || aid.isNear(h, 10)) aid.msg(`AED: ${t(text)}`);
}

const PHASES: Record<Device['phase'], (aid: FirstAid, device: Device, dt: number) => void> = {
  attach(aid, device) {
    device.attach = Math.min(1, device.t / ATTACH);
    if (device.t > ATTACH + 0.2) analyze(aid, device);
  },
  analyze(aid, device) {
    if (device.t <= 5) return;
    const { phys } = device.h;
    const { audio } = aid.game;
    if (phys.shockable) {
      enter(device, 'charge');
      say(aid, device, 'fa.aed.shockAdvised');
      audio.aed('charge', device.model.group.position, 3);
      return;
    }
    enter(device, 'idle');
    say(aid, device, phys.cardiacArrest ? 'fa.aed.noShock' : 'fa.aed.noShockPulse');
  },
  charge(aid, device) {
    if (device.t <= 3) return;
    device.h.phys.shock();
    jolt(device.h);
    aid.game.audio.aed('shock', device.model.group.position);
    say(aid, device, 'fa.aed.shocked');
    enter(device, 'idle');
  },
  idle(aid, device, dt) {
    const { phys } = device.h;
    const crew = device.owner !== 'player';
    device.okT = phys.cardiacArrest ? 0 : device.okT + dt;
    if (crew && phys.cardiacArrest && device.t > 20) analyze(aid, device);
    else if (device.okT > 10 || (phys.dead && device.t > 30)) detachAed(device);
  },
  detach(_aid, device, dt) {
    device.attach = Math.max(0, 1 - device.t / 1.5);
    if (device.t > 1.5) device.model.group.position.y -= 0.2 * dt;
  },
};

function jolt({ rag, def }: Creature): void {
  const [x, z] = [uniform(-1, 1), uniform(-1, 1)].map((way) => way * JOLT.aside);
  const up = uniform(...JOLT.up);
  for (let i = 0; i < def.NP; i++) {
    const m = def.MASS[i];
    rag.impulse(i, x * m, up * m, z * m, 1 / 120);
  }
  rag.wake();
}

function glow({ phase, t: time, model }: Device): void {
  const lit = phase === 'charge';
  model.btn.emissive.setRGB(lit ? (time % 0.25 < 0.125 ? 0.9 : 0.05) : 0.05, lit ? 0.3 : 0.02, 0);
}

const UP = new Vector3(0, 1, 0);
const from = new Vector3();
const to = new Vector3();
const out = new Vector3();

/** Onto the body as it is drawn. */
export function drawAed({ game }: FirstAid, device: Device, simDt: number): void {
  const { group } = device.model;
  const { pos, up } = chest(device.h, at);
  device.pads.forEach((pad, i) => {
    const spot = device.spots[i];
    from.copy(group.position);
    from.y += 0.08;
    if (spot) followSkin(device.h, spot, to, out);
    else to.copy(pos);
    pad.position.lerpVectors(from, to, device.attach);
    turnPad(pad, spot ? out : UP, up);
  });
  device.cableT -= simDt;
  if (device.cableT > 0) return;
  device.cableT = CABLES;
  group.updateMatrixWorld();
  for (const [i, wire] of device.cables.entries()) {
    hang(wire, game.world, group.localToWorld(new Vector3(0, 0.06, -0.1)), device.pads[i].position.clone());
  }
}
