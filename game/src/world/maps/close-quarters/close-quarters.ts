// close-quarters.ts: a plywood house to clear, another one at every load, in a steel hall for training. North is +z; the
// front door looks south, where each run begins.

import { Group } from 'three';
import { withinWalls } from '../../bounds';
import { type Course, emptyCourse } from '../../course';
import { Kit } from '../../kit';
import { SignAtlas } from '../../street/sign-atlas';
import { fixed } from '../blocks';
import type { GameMap } from '../maps';
import { type Assembly, buildAssembly } from './assembly';
import { drawBriefing } from './briefing';
import { buildCatwalk, catwalkArea } from './catwalk';
import { buildCover } from './cover';
import { buildEastEnd } from './east-end';
import { buildHall, FACE } from './hall';
import { type Layout, rollLayout } from './layout';
import { Plywood } from './plywood';
import { buildRoof, type RoofLights } from './roof';
import { roomNumbers } from './room-numbers';
import { hallAround, type Site } from './site';
import { buildWalls } from './walls';

/** Lamps off, a faint moon through the skylights. */
export const HALL_NIGHT = {
  hemi: 0.07,
  sun: 0.16,
  sky: 0x5a6f94,
  ground: 0x16171a,
  sunCol: 0x9db4e0,
  bg: 0x07090c,
  dark: 0.92,
};
export const MOONLIT = 0x28344a;

const CHUNK = 12; // m

export const closeQuarters: GameMap = {
  id: 'cqb',
  build(W) {
    W.half = 40;
    W.bg = 0xb4bec7;
    W.floorColor = 0xa3a6a2;
    // Like rows of ceiling lamps: much light from all over, short and weak shadows
    W.light = { hemi: 1.8, sun: 1.45, sunPos: [2.5, 20, 3.5], sky: 0xeef1f3, ground: 0x96928a };
    const house = rollLayout();
    const hall = hallAround(house);
    W.bounds = [withinWalls([hall.x0 + FACE, hall.x1 - FACE], [hall.z0 + FACE, hall.z1 - FACE])];
    const site: Site = {
      W,
      house,
      hall,
      things: new Kit(),
      marked: new Kit(),
      plywood: new Plywood(),
      signs: new SignAtlas(),
    };
    buildWalls(site);
    buildCover(site);
    buildCatwalk(site);
    buildHall(site);
    buildEastEnd(site);
    const lights = buildRoof(site);
    const assembly = buildAssembly(site);
    show(site);
    return courseOf(site, assembly, lights);
  },
};

function show({ W, house, things, marked, plywood, signs }: Site): void {
  // Blood and bullet holes lie on boxes that these hide
  W.visual = new Group().add(fixed(plywood.mesh()), fixed(marked.mesh({ roughness: 0.85 })));
  W.scene.add(fixed(W.visual));
  W.deco.add(things.meshChunks({ size: CHUNK, roughness: 0.85 }));
  // What is transparent comes after the first picture, as long as the scene itself holds it
  W.scene.add(fixed(signs.build()), fixed(roomNumbers(house.numbers)));
}

function courseOf(site: Site, { briefing, lights }: Assembly, roof: RoofLights): Course {
  const { house, hall } = site;
  const { x, z } = briefing.stand;
  const cqb = { rooms: house.rooms, spots: house.spots, briefing, plan: planOf(house) };
  drawBriefing(cqb);
  const inside = 0.5; // m from the hall's walls
  return {
    ...emptyCourse(),
    plan: [],
    spawn: { x, y: 0, z, yaw: Math.PI },
    walk: {
      x0: hall.x0 + inside,
      x1: hall.x1 - inside,
      z0: hall.z0 + inside,
      z1: hall.z1 - inside,
    },
    places: [['entry', x, 0, z, Math.PI, 'lab']],
    dayNight: { btn: lights, night: HALL_NIGHT, lamps: [roof.lamps], sky: roof.sky, skyNight: MOONLIT },
    scenario: { kind: 'cqb' },
    cqb,
    catwalk: catwalkArea(house),
  };
}

function planOf({ x0, x1, z0, z1, walls, entryX, catZ, rooms }: Layout) {
  const numbers = rooms.map((room, i) => ({
    x: (room.x0 + room.x1) / 2,
    z: (room.z0 + room.z1) / 2,
    n: i + 1,
  }));
  return { x0, x1, z0, z1, walls, entryX, catZ, rooms: numbers };
}
