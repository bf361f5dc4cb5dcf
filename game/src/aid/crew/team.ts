// team.ts: crews of two that come on foot, and how they end.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { rootOf } from '../../body/creature/points';
import { Human } from '../../body/human/human';
import { isLiveZombie } from '../../body/human/states';
import { detachAed } from '../defibrillator';
import type { FirstAid } from '../first-aid';
import { doorSidePoint, extEnd, extPlan } from '../rescue/plan';
import { dropProp } from './hand-props';
import { BESIDE, spawnPoint } from './places';
import type { EmsTeam, Medic } from './records';
import { driveMedic } from './work';

const UNIFORM = { shirt: 0x2f4f3f, pants: 0x1d2330, shoes: 0x111111 };
const LEAVES = 30; // m

export function startTeam(aid: FirstAid, patient: Creature): void {
  const { game } = aid;
  if (!game.creatures.includes(patient)) return;
  const { ems } = game.world.course;
  const ext = extPlan(patient);
  const at = new Vector3();
  if (!ext || !doorSidePoint(ext, at)) {
    if (ems) at.set(ems.x, game.world.groundAt(ems.x, ems.z, 1), ems.z);
    else spawnPoint(patient, at);
  }
  const root = rootOf(patient, new Vector3());
  const away = at.clone().sub(root).setY(0).normalize();
  const exit = ems ? new Vector3(ems.out.x, at.y, ems.out.z) : at.clone().addScaledVector(away, LEAVES);
  const heading = Math.atan2(-away.x, -away.z);
  const medics: Medic[] = [];
  const people = [0, 1].map((k) => {
    const p = at.clone().addScaledVector(BESIDE, k);
    return new Human(game, game._id++, p.x, p.z, heading, at.y, UNIFORM);
  });
  const team: EmsTeam = {
    ...{ patient, medics, exit, ext, startT: people[0].time, did: new Set(), splinted: new Set() },
    ...{
      phase: 'approach',
      t: 0,
      treatT: 0,
      txaT: 0,
      epiT: 0,
      idleT: 0,
      turns: false,
      flashed: false,
      bag: null,
    },
  };
  for (const [k, h] of people.entries()) {
    const medic: Medic = {
      h,
      job: {
        ...{ team, role: k === 0 ? 0 : 1, act: null, at: false, low: 0, prop: null, propKey: '' },
        ...{ cprPhase: 0, cprTime: 0 },
        ignores: [patient, people[1 - k]],
        drive: (_, dt) => driveMedic(team, medic, dt),
      },
    };
    h.medic = medic.job;
    h.rag.tends = patient.rag;
    medics.push(medic);
    game.creatures.push(h);
  }
  aid.teams.push(team);
}

const STANDS: ReadonlySet<string> = new Set([
  ...['calm', 'alert', 'flee', 'cower', 'surrender', 'hide', 'recover'],
]);

/** Whether somebody has attacked them, or they can't go on. */
export function mustAbort({ game }: FirstAid, team: EmsTeam): boolean {
  if (isLiveZombie(team.patient)) return true;
  return team.medics.some(({ h }) => {
    const hit = h.lastHitT > team.startT && h.time - h.lastHitT < 0.5;
    const down = team.phase === 'carry' && !(STANDS.has(h.state) && h.phys.conscious > 0.6);
    const harmed = h.phys.dead || h.burning > 1 || h.phys.sedation > 0.3;
    return hit || down || harmed || !game.creatures.includes(h);
  });
}

/** They become people like any others, and are gone in a while. */
export function abortTeam(aid: FirstAid, team: EmsTeam): void {
  const { game } = aid;
  extEnd(team);
  if (team.bag) {
    const { position } = team.bag;
    position.y = game.world.groundAt(position.x, position.z, position.y + 0.3) + 0.15;
    aid.bags.push({ bag: team.bag, t: 0 });
    team.bag = null;
  }
  for (const medic of team.medics) {
    dropProp(medic);
    medic.h.medic = null;
    medic.h.rag.tends = null;
    if (game.creatures.includes(medic.h)) aid.released.push({ h: medic.h, t: 0 });
  }
  forget(aid, team);
}

export function endTeam(aid: FirstAid, team: EmsTeam): void {
  const { game } = aid;
  extEnd(team);
  for (const medic of team.medics) {
    dropProp(medic);
    if (game.creatures.includes(medic.h)) game.remove(medic.h);
  }
  if (team.bag) game.world.scene.remove(team.bag);
  forget(aid, team);
}

function forget(aid: FirstAid, team: EmsTeam): void {
  for (const device of aid.devices) if (device.owner === team) detachAed(device);
  aid.teams.splice(aid.teams.indexOf(team), 1);
}
