// create.ts: the scenario that a map asks for.

import type { Game, ScenarioLike } from '../game';
import type { Course } from '../world/course';
import { CQBRun } from './close-quarters/run';

export function createScenario(game: Game, { scenario, cqb, catwalk }: Course): ScenarioLike | null {
  if (scenario?.kind === 'cqb' && cqb) return new CQBRun(game, cqb, catwalk);
  return null;
}
