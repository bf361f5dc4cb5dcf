// team.ts: crews of two that come on foot, and how they end.

import { Vector3 } from 'three';
import { heldDown } from '../../body/biting/attack';
import type { Creature } from '../../body/creature/creature';
import type { ImpactEntry } from '../../body/creature/impacts';
import { rootOf } from '../../body/creature/points';
import { Human } from '../../body/human/human';
import { isLiveZombie } from '../../body/human/states';
import { Detour } from '../../body/mind/beside-body';
import { isTurning } from '../../body/zombie/infection';
import { detachAed } from '../defibrillator';
import type { FirstAid } from '../first-aid';
import { isNeeded } from '../released';
import { doorSidePoint, extEnd, extPlan } from '../rescue/plan';
import { dropProp } from './hand-props';
import { BESIDE, exitFrom, spawnPoint } from './places';
import type { EmsTeam, Medic, Phase } from './records';
import { driveMedic } from './work';

const UNIFORM = { shirt: 0x2f4f3f, pants: 0x1d2330, shoes: 0x111111 };

export function startTeam(aid: FirstAid, patient: Creature): void {
  const { game } = aid;
  if (!game.creatures.includes(patient)) return;
  const { ems } = game.world.course;
  const ext = extPlan(patient);
  const at = new Vector3();
  if (!ext || !doorSidePoint(ext, at)) {
    if (ems) at.set(ems.x, game.world.groundAt(ems.x, ems.z, 1), ems.z);
    else if (!spawnPoint(patient, at)) {
      aid.answer('fa.ems.unreachable');
      return;
    }
  }
  const root = rootOf(patient, new Vector3());
  const away = at.clone().sub(root).setY(0).normalize();
  const exit = ems ? new Vector3(ems.out.x, at.y, ems.out.z) : exitFrom(game, at, away);
  const heading = Math.atan2(-away.x, -away.z);
  const medics: Medic[] = [];
  const people = [0, 1].map((k) => {
    const p = at.clone().addScaledVector(BESIDE, k);
    return new Human(game, game._id++, p.x, p.z, heading, at.y, UNIFORM);
  });
  const team: EmsTeam = {
    ...{ patient, medics, exit, ext, startT: people[0].time, did: new Set(), splinted: new Set() },
    ...{
      left: new Set(),
      phase: 'approach',
      t: 0,
      treatT: 0,
      txaT: 0,
      epiT: 0,
      idleT: 0,
      awayT: 0,
      lostT: 0,
      turns: false,
      flashed: false,
      bag: null,
      first: null,
    },
  };
  for (const [k, h] of people.entries()) {
    const medic: Medic = {
      h,
      job: {
        ...{ team, role: k === 0 ? 0 : 1, act: null, at: false, driven: true, outT: 0, low: 0 },
        ...{ place: { work: null, turn: 0, dx: 0, dz: 0, x: 0, z: 0, t: 0 }, detour: new Detour(), lateT: 0 },
        ...{ prop: null, propKey: '', cprPhase: 0, cprTime: 0 },
        ignores: [patient],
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

const ON_THE_WAY: ReadonlySet<Phase> = new Set(['carry', 'leave']);

/** Whether somebody has attacked them or their patient, or they can't go on. */
export function mustAbort({ game }: FirstAid, team: EmsTeam): boolean {
  const { patient, phase, startT } = team;
  if (isLiveZombie(patient) || (!ON_THE_WAY.has(phase) && heldDown(patient))) return true;
  return team.medics.some(({ h }) => {
    const down = phase === 'carry' && !(STANDS.has(h.state) && h.phys.conscious > 0.6);
    const harmed = h.phys.dead || h.burning > 1 || h.phys.sedation > 0.3;
    const turned = isTurning(h) || isLiveZombie(h);
    return wasAttacked(h, startT) || down || harmed || turned || !game.creatures.includes(h);
  });
}

const AT_ONCE = 0.5; // s
const SAME = 0.12; // s that the clocks of a body and of the game are apart at most, in long frames

/** Just now. `since`: s of the own clock. Who runs into a wall or a parked car, or stumbles, has been attacked by nobody. */
export function wasAttacked({ game, time, lastHitT, dmgLog }: Human, since: number): boolean {
  const ago = time - lastHitT;
  if (lastHitT <= since || ago >= AT_ONCE) return false;
  const isThat = ({ t, bump }: ImpactEntry) => bump && Math.abs(game.simTime - t - ago) < SAME;
  return !dmgLog.some(isThat);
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
  for (const medic of team.medics) letGo(aid, medic);
  forget(aid, team);
}

function letGo({ game, released }: FirstAid, medic: Medic): void {
  const { h } = medic;
  dropProp(medic);
  h.medic = null;
  h.rag.tends = null;
  if (game.creatures.includes(h)) released.push({ h, t: 0 });
}

export function endTeam(aid: FirstAid, team: EmsTeam): void {
  const { game } = aid;
  extEnd(team);
  for (const medic of team.medics) {
    if (isNeeded(game, medic.h)) letGo(aid, medic);
    else {
      dropProp(medic);
      if (game.creatures.includes(medic.h)) game.remove(medic.h);
    }
  }
  if (team.bag) game.world.scene.remove(team.bag);
  forget(aid, team);
}

function forget(aid: FirstAid, team: EmsTeam): void {
  for (const device of aid.devices) if (device.owner === team) detachAed(device);
  aid.teams.splice(aid.teams.indexOf(team), 1);
}
