// circuit.ts: where the current goes: through the wires, through a body that the gun is pressed against, or across the
// gun's own front.

import { type PerspectiveCamera, Vector3 } from 'three';
import { nearestBody } from '../../body/creature/picking';
import { smoothstep } from '../../core/maths';
import { firstHit } from '../../world/first-hit';
import type { Probe, TaserShot } from './cartridge';
import type { Taser } from './taser';

const REACH = 0.9; // m from the eye
const APART = 0.06; // strength where the probes sit in two people

const d = new Vector3();
const at = new Vector3();

/** By the way that the current takes through the body, m. */
const strength = (spread: number) => smoothstep(0.04, 0.25, spread);

/** Whose body a probe is in: a severed arm closes no circuit. */
function bodyOf({ host }: Probe) {
  return host?.c && !host.c._onPiece(host.bone) ? host.c : null;
}

/** Through both wires. `closed`: a circuit that needs nothing else. `c`: whom it holds. */
export function throughWires({ probes: [a, b], wires }: TaserShot, simDt: number, from: Vector3 | null) {
  const [ca, cb] = [bodyOf(a), bodyOf(b)];
  if (!ca || !cb || wires[0].broken || wires[1].broken) return { closed: false, c: null };
  if (ca === cb) {
    ca.taze(simDt, strength(a.pos.distanceTo(b.pos)), at.addVectors(a.pos, b.pos).multiplyScalar(0.5), from);
    return { closed: true, c: ca };
  }
  ca.taze(simDt, APART, a.pos, from);
  cb.taze(simDt, APART, b.pos, from);
  return { closed: true, c: null };
}

export function flow(taser: Taser, simDt: number, camera: PerspectiveCamera): void {
  const { game, live, cart } = taser;
  const from = game.player.position;
  taser.arcOn = false;
  const wired = live && cart === 'spent' ? live : null;
  if (wired && throughWires(wired, simDt, from).closed) return;
  if (!press(taser, wired, simDt, camera, from)) {
    taser.contact = null;
    taser.contactT = 0;
    taser.arcOn = !wired?.wires.some(({ broken }) => !broken); // it goes down a wire that is left
  }
}

/** Against whoever stands right before the gun. One probe in the same body widens the way of the current. */
function press(
  taser: Taser,
  wired: TaserShot | null,
  simDt: number,
  camera: PerspectiveCamera,
  from: Vector3,
): boolean {
  const { game } = taser;
  const eye = camera.position;
  camera.getWorldDirection(d);
  const { t } = firstHit(game, eye, d, REACH, false, game.player.vehicle ?? null);
  const met = nearestBody(game.creatures, eye, d, Math.min(REACH, t));
  if (!met) return false;
  const { c } = met;
  const p = new Vector3().copy(eye).addScaledVector(d, met.t);
  taser.contactT = c === taser.contact ? taser.contactT + simDt : 0;
  taser.contact = c;
  let k = 0.2 + 0.45 * smoothstep(0.1, 0.7, taser.contactT);
  wired?.probes.forEach((probe, i) => {
    if (bodyOf(probe) === c && !wired.wires[i].broken) k = Math.max(k, strength(probe.pos.distanceTo(p)));
  });
  if (c.rag.detached[met.particle] === 0) c.taze(simDt, k, p, from); // what has come off shocks nobody
  return true;
}
