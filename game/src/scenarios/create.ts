// create.ts: the scenario that a map asks for.

import type { Game, ScenarioLike } from '../game';
import type { Course } from '../world/course';
import { CQBRun } from './close-quarters/run';
import { Highway } from './highway/highway';
import { TrafficStop } from './traffic-stop/stop';

/**
 * The kind alone isn't enough for a house or a highway: the course must also bring its data, or
 * the result is null, as for a map without a scenario. The catwalk may be missing.
 */
export function createScenario(game: Game, { scenario, cqb, catwalk, highway }: Course): ScenarioLike | null {
  if (scenario?.kind === 'cqb' && cqb) return new CQBRun(game, cqb, catwalk);
  if (scenario?.kind === 'traffic') return new TrafficStop(game, scenario);
  if (scenario?.kind === 'highway' && highway) return new Highway(game, highway);
  return null;
}
