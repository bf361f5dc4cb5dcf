// main.ts: the start-up order and nothing else.

import { dressFirst } from './cars/warm-up';
import { Game } from './game';
import { addAvatars } from './main/avatar-files';
import { addDebugAids } from './main/debug-aids';
import {
  compileShaders,
  compileSkinAhead,
  compileWorldAhead,
  drawPeopleAhead,
  showGame,
  soon,
} from './main/first-picture';
import { FrameLoop } from './main/frame';
import { wireInput } from './main/input-wiring';
import { buildMapObjects } from './main/map-objects';
import { begin, buildMenus } from './main/menus';
import { refreshMods } from './main/mod-packs';
import { loadLongGuns, loadModels } from './main/models';
import { syncOverlay } from './main/overlays';
import { flags } from './main/page';
import { addResets } from './main/reset';
import { addSpawning } from './main/spawn';
import { buildLateSystems, buildPage, buildSystems } from './main/systems';
import { openToTests } from './main/test-access';
import { addTouch } from './main/touch';
import { addTransitions } from './main/transitions';
import { customMap } from './world/maps/custom/map';
import { mapOfPage, prepared } from './world/maps/maps';

const asked = mapOfPage(customMap);
const map = asked.prepare ? await prepared(asked) : asked; // the others don't wait
const game = new Game();
const loop = new FrameLoop(game, buildPage(game, map));
compileSkinAhead(game);
addSpawning(game);
addResets(game);
addTransitions(game);
addDebugAids(game, loop);
buildSystems(game);
compileWorldAhead(game);
buildMapObjects(game);
buildLateSystems(game);
addAvatars(game);
buildMenus(game);
wireInput(game);
addTouch(game);
syncOverlay(game);
if (!flags.test || game.scenario) begin(game); // programs place people themselves, but for those of a scenario
dressFirst(game);
void compileShaders(game, loop);
void drawPeopleAhead(game);
game.audio.prefetch(); // while the driver works on the shaders
const models = loadModels(game);
if (!game.mainMenu.active) await soon(models);
await showGame(game, loop, models);
await models;
await loadLongGuns(game);
if (!flags.test) void refreshMods(game);
await openToTests(game, loop);
