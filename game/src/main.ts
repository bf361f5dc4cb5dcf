// main.ts: the start-up order and nothing else.

import { Game } from './game';
import { addDebugAids } from './main/debug-aids';
import { FrameLoop } from './main/frame';
import { wireInput } from './main/input-wiring';
import { buildMapObjects } from './main/map-objects';
import { loadModels } from './main/models';
import { syncOverlay } from './main/overlays';
import { flags } from './main/page';
import { addResets } from './main/reset';
import { addSpawning } from './main/spawn';
import { buildLateSystems, buildPage, buildSystems } from './main/systems';
import { openToTests } from './main/test-access';
import { addTransitions } from './main/transitions';
import { compileShaders, showGame, soon } from './main/warm-up';

const game = new Game();
const loop = new FrameLoop(game, buildPage(game));
addSpawning(game);
addResets(game);
addTransitions(game);
addDebugAids(game, loop);
buildSystems(game);
buildMapObjects(game);
buildLateSystems(game);
wireInput(game);
syncOverlay(game);
if (!flags.test) game.resetScene();
const models = loadModels(game);
await soon(models);
await compileShaders(game);
await showGame(game, loop);
await models;
await openToTests(game, loop);
