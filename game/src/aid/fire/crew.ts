// crew.ts: two firefighters who are called to a burning car: they come on foot, fight the fire, and walk off again.

import { Vector3 } from 'three';
import { equipArmor } from '../../body/armor/wear';
import { Human } from '../../body/human/human';
import { isLiveZombie, offFeet } from '../../body/human/states';
import { isTurning } from '../../body/zombie/infection';
import type { Car } from '../../cars/car';
import { flat } from '../../core/maths';
import { uniform } from '../../core/random';
import { t } from '../../core/text';
import { BESIDE, roomForTwo } from '../crew/places';
import { leadsTo } from '../crew/reach';
import { wasAttacked } from '../crew/team';
import { followShadows } from '../props/held-shadow';
import { isNeeded, stepReleased } from '../released';
import type { Extinguishers } from './extinguishers';
import { burns, type Firefighter, firefighter, spotOf } from './firefighter';
import { HeldCan } from './held-can';

export interface FireCrew {
  readonly car: Car;
  phase: 'wait' | 'go' | 'fight' | 'leave';
  t: number; // s in this phase; below 0 they are on their way
  readonly members: Firefighter[];
  startT: number; // s, the first one's clock: older hits don't count
  readonly exit: Vector3;
  burns: boolean; // the car, now
  quietT: number; // s without fire
}

const CREWS = 2; // at once
const DISPATCH = 3; // s

export function callCrew({ crews }: Extinguishers, car: Car): string {
  if (crews.some((crew) => crew.car === car)) return 'fa.ems.already';
  if (crews.length >= CREWS) return 'fa.ems.busy';
  const exit = new Vector3();
  crews.push({
    ...{ car, phase: 'wait', t: -DISPATCH, members: [], startT: 0, exit, burns: false, quietT: 0 },
  });
  return 'ff.called';
}

/** Once a frame on world time. */
export function crewsStep(ext: Extinguishers, dt: number): void {
  const { game, crews, released } = ext;
  for (let i = crews.length - 1; i >= 0; i--) {
    const crew = crews[i];
    crew.t += dt;
    if (crew.phase === 'wait') {
      if (crew.t >= 0) arrive(ext, crew);
      continue;
    }
    for (const { h, job } of crew.members) if (h.possessed) job.at = false;
    if (crew.phase === 'leave') leaveHurt(ext, crew);
    else if (mustAbort(ext, crew)) {
      abort(ext, crew);
      continue;
    }
    work(ext, crew, dt);
  }
  stepReleased(game, released, dt);
}

/** As the bodies are drawn. */
export function drawCans({ crews, game }: Extinguishers): void {
  for (const { members } of crews) {
    for (const member of members) {
      if (!member.prop) {
        member.prop = new HeldCan();
        game.world.scene.add(member.prop);
      }
      member.prop.follow(member.h, member.ff.aims);
      followShadows(member.prop);
    }
  }
}

export function clearCrews(ext: Extinguishers): void {
  for (const crew of [...ext.crews]) end(ext, crew);
  ext.released.length = 0;
}

// ---- how they come

const UNIFORM = { shirt: 0xa8241d, pants: 0x6e1c17, shoes: 0x141414 };
const LEAVES = 30; // m

function arrive(ext: Extinguishers, crew: FireCrew): void {
  const { car } = crew;
  const { game } = car;
  const at = new Vector3();
  if (!startPoint(car, at)) {
    if (game.cars.includes(car)) say(ext, 'ff.unreachable');
    forget(ext, crew);
    return;
  }
  const { x, z } = car.pos;
  const heading = Math.atan2(x - at.x, z - at.z);
  for (const role of [0, 1] as const) {
    const h = new Human(
      game,
      game._id++,
      at.x + role * BESIDE.x,
      at.z + role * BESIDE.z,
      heading,
      at.y,
      UNIFORM,
    );
    equipArmor(h, 'hardhat');
    if (h.armor) h.armor.strap = true;
    crew.members.push(firefighter(crew, h, role));
    game.creatures.push(h);
  }
  crew.startT = crew.members[0].h.time;
  crew.exit.set(at.x - LEAVES * Math.sin(heading), 0, at.z - LEAVES * Math.cos(heading));
  enter(crew, 'go');
  say(ext, 'ff.coming');
}

const TRIES = 90;
const USUAL = 30; // of them at the usual distance
const LEVEL = 0.5; // m: neither on crates nor in pits, while there is other ground

const spot = new Vector3();

/** Free ground from which they can walk to the car. */
function startPoint(car: Car, out: Vector3): boolean {
  const { game, pos, spec } = car;
  const { world } = game;
  spotOf(car, 1, spot).y = world.groundAt(spot.x, spot.z, pos.y + 1);
  for (let n = 0; n < TRIES; n++) {
    const a = uniform(0, 2 * Math.PI);
    const r = spec.len / 2 + (n < USUAL ? uniform(4, 7) : uniform(1.5, 12));
    out.set(pos.x + r * Math.sin(a), 0, pos.z + r * Math.cos(a));
    out.y = world.groundAt(out.x, out.z, pos.y + 1);
    if (Math.abs(out.y - pos.y) > LEVEL && n < 2 * USUAL) continue;
    if (roomForTwo(game, out, out.y) && leadsTo(game, out, spot)) return true;
  }
  return false;
}

// ---- what they do

const NEAR = 1.5; // m from the car's ends: fuel that burns there is its fire, too
const QUIET = 2.5; // s
const PATIENCE = 25; // s, on the way there and back
const FIGHTS_FROM = 3.5; // m from the car's ends
const OFF = 2.5; // m from the exit

function enter(crew: FireCrew, phase: FireCrew['phase']): void {
  crew.phase = phase;
  crew.t = 0;
}

function work(ext: Extinguishers, crew: FireCrew, dt: number): void {
  const { car, members, exit } = crew;
  if (!ext.game.cars.includes(car)) crew.phase = 'leave';
  if (crew.phase === 'leave') {
    const gone = members.every(({ h }) => flat(h.loco.root.x - exit.x, h.loco.root.z - exit.z) < OFF);
    if ((gone && crew.t > 1) || crew.t > PATIENCE) end(ext, crew);
    return;
  }
  crew.burns = burns(car, NEAR);
  if (crew.phase === 'go') {
    if (crew.t > PATIENCE || members.some((member) => isThere(car, member))) enter(crew, 'fight');
    return;
  }
  crew.quietT = crew.burns ? 0 : crew.quietT + dt;
  const empty = members.every(({ ff }) => ff.charge <= 0);
  if (crew.quietT <= QUIET && !empty) return;
  say(ext, car.batt?.run ? 'ff.batt' : crew.quietT > QUIET ? 'ff.out' : 'ff.empty');
  enter(crew, 'leave');
}

const isThere = ({ pos, spec }: Car, { h: { loco }, job }: Firefighter): boolean =>
  !!job.at || flat(loco.root.x - pos.x, loco.root.z - pos.z) < spec.len / 2 + FIGHTS_FROM;

function say({ game }: Extinguishers, line: string): void {
  game.firstAid.msg(`${t('ff.crew')}: ${t(line)}`, 3.5);
}

// ---- how it ends

/** Whether somebody has attacked them, or they can't go on. */
function mustAbort({ game }: Extinguishers, { members, startT }: FireCrew): boolean {
  return members.some(({ h }) => {
    const down = !h.alive || h.state === 'fallen' || h.state === 'unconscious';
    const harmed = h.phys.dead || h.burning > 2 || h.phys.sedation > 0.3;
    const turned = isTurning(h) || isLiveZombie(h);
    return wasAttacked(h, startT) || down || harmed || turned || !game.creatures.includes(h);
  });
}

/** Who lies hurt on the way back stays there, and can be helped. The other one walks on. */
function leaveHurt(ext: Extinguishers, crew: FireCrew): void {
  for (const member of [...crew.members]) {
    const { h } = member;
    const hurt = h.phys.dead || h.phys.conscious < 0.5 || h.lastHitT > crew.startT;
    if (!(offFeet(h) && hurt) && !isTurning(h) && !isLiveZombie(h)) continue;
    letGo(ext, member);
    crew.members.splice(crew.members.indexOf(member), 1);
  }
}

/** They become people like any others, and are gone in a while. */
function abort(ext: Extinguishers, crew: FireCrew): void {
  for (const member of crew.members) letGo(ext, member);
  forget(ext, crew);
}

function letGo({ game, released }: Extinguishers, member: Firefighter): void {
  dropCan(member);
  member.h.medic = null;
  if (game.creatures.includes(member.h)) released.push({ h: member.h, t: 0 });
}

function end(ext: Extinguishers, crew: FireCrew): void {
  const { game } = ext;
  for (const member of crew.members) {
    if (isNeeded(game, member.h)) letGo(ext, member);
    else if (game.creatures.includes(member.h)) game.remove(member.h);
  }
  forget(ext, crew);
}

function forget({ crews }: Extinguishers, crew: FireCrew): void {
  crew.members.forEach(dropCan);
  crews.splice(crews.indexOf(crew), 1);
}

function dropCan(member: Firefighter): void {
  member.prop?.removeFromParent();
  member.prop = null;
}
