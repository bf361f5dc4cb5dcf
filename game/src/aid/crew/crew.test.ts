import { Scene, Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import { WOUND } from '../../body/creature/wounds';
import type { Human } from '../../body/human/human';
import { addMind, live, mindHub, standPlayer } from '../../body/mind/trial';
import { B } from '../../body/skeleton/bones';
import { P } from '../../body/skeleton/particles';
import { randomizer } from '../../core/random';
import type { Game } from '../../game';
import { FirstAid } from '../first-aid';
import { wrapText } from '../props/phone';
import type { Phase } from './records';
import { startTeam } from './team';

function casualty(seed = 4): { game: Game; aid: FirstAid; h: Human } {
  vi.spyOn(Math, 'random').mockImplementation(randomizer(seed));
  const game = mindHub([]);
  Object.assign(game, { vm: { scene: new Scene() } });
  game.remove = (c) => {
    game.creatures.splice(game.creatures.indexOf(c), 1);
  };
  const aid = new FirstAid(game);
  game.firstAid = aid;
  standPlayer(game, 0, 14, { x: 0, z: 0 });
  const { h } = addMind(game);
  h.setState('fallen');
  h.rag.impulse(P.CHEST, 10, 0, -40, 1 / 120);
  live(game, 2.5);
  return { game, aid, h };
}

function wound(h: Human, bone: number, type: 'artery' | 'organ', key: string, ml: number, inside = false) {
  const at = new Vector3().fromArray(h.rag.frames, 16 * bone + 12);
  const w = h.addWound(bone, at.x, at.y, at.z, 0, 1, 0, WOUND.ENTRY, 0.005);
  return h.phys.addBleed(type, key, ml, inside, w, 0.6);
}

/** Runs until the crew is gone, and returns its phases in order. */
function treated({ game, aid }: ReturnType<typeof casualty>, most = 150): Phase[] {
  const phases: Phase[] = [];
  for (let t = 0; t < most && aid.teams.length > 0; t += 0.5) {
    live(game, 0.5, () => {
      aid.step(1 / 60);
      const phase = aid.teams[0]?.phase;
      if (phase && phases.at(-1) !== phase) phases.push(phase);
    });
  }
  return phases;
}

test('a torn thigh gets its tourniquet first, and the crew leaves somebody stable', () => {
  const scene = casualty();
  const { h, aid, game } = scene;
  const artery = wound(h, B.THIGH2_L, 'artery', 'a.femoral', 5);
  startTeam(aid, h);
  expect(treated(scene)).toEqual(['approach', 'assess', 'treat', 'leave']);
  expect([artery.dress, h.phys.dead, h.phys.bleedRate < 0.25]).toEqual([1, false, true]);
  expect(game.creatures).toEqual([h]);
});

test('who cannot be saved is photographed, bagged and carried away', () => {
  const scene = casualty();
  const { h, aid, game } = scene;
  h.phys.kill('brain');
  startTeam(aid, h);
  expect(treated(scene)).toEqual(['approach', 'assess', 'photo', 'bag', 'carry']);
  expect(game.creatures).toHaveLength(0);
});

test('bleeding inside is operated on after TXA, and then no organ bleeds', () => {
  const scene = casualty();
  const { h, aid } = scene;
  const liver = wound(h, B.SPINE, 'organ', 'a.liver', 1.6, true);
  startTeam(aid, h);
  treated(scene);
  expect([liver.ligated, h.phys.txa > 0, h.phys.dead]).toEqual([true, true, false]);
});

test('an attacked crew gives up, and its people are ordinary people', () => {
  const { game, aid, h } = casualty();
  startTeam(aid, h);
  const [{ h: medic }] = aid.teams[0].medics;
  live(game, 1, () => aid.step(1 / 60));
  medic.lastHitT = medic.time;
  aid.step(1 / 60);
  expect([aid.teams.length, medic.medic, aid.released.length]).toEqual([0, null, 2]);
});

test('notices wrap between words, and between Chinese characters but not before a full stop', () => {
  const g = { measureText: (text: string) => ({ width: 10 * text.length }) as TextMetrics };
  expect(wrapText(g, 'Coming home for dinner', 120)).toEqual(['Coming home', 'for dinner']);
  expect(wrapText(g, '今天會回家吃飯。好', 70)).toEqual(['今天會回家吃飯。', '好']);
});
