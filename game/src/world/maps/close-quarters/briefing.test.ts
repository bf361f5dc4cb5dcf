/*
 * Draws the board three times with a pen that only records: with a task, without one, and with the
 * first task again. Each drawing empties the shared marks and returns a copy, so the runs can be
 * compared call by call. That the first and third are equal shows that the hand's wobble starts
 * anew from its seed.
 */
import { expect, test } from 'vitest';
import type { Pen } from '../../../core/drawn-texture';
import { World } from '../../world';
import { drawBriefing, type Task } from './briefing';
import { closeQuarters } from './close-quarters';

const task: Task = {
  title: 'HOUSE B',
  lines: [['- sim rounds only', '#1f2b57', false, { strike: 'sim', add: 'LIVE' }]],
};

test('what is written on the board is the same each time, and nothing of it stays', () => {
  const { cqb } = new World(null, null, closeQuarters).course;
  if (!cqb) throw new Error('There is no house.');
  const marks: string[] = [];
  const pen = new Proxy(
    {},
    {
      get:
        (_, name) =>
        (...what: unknown[]) => {
          marks.push(`${String(name)} ${what}`);
          return { width: 15 * String(what[0]).length };
        },
      // Styles are swallowed and leave no mark. Without true, assigning one would throw, as
      // modules run in strict mode.
      set: () => true,
    },
  ) as Pen;
  const draw = (what?: Task): string[] => {
    marks.length = 0;
    const tex = { needsUpdate: false };
    drawBriefing({ ...cqb, briefing: Object.assign(cqb.briefing, { cv: pen, tex }) }, what);
    expect(tex.needsUpdate).toBe(true);
    return [...marks];
  };
  const first = draw(task);
  expect(first[0]).toBe('fillRect 0,0,1024,640');
  expect(first.filter((mark) => mark.startsWith('fillText LIVE'))).toHaveLength(1);
  const plan = draw();
  expect(plan.some((mark) => mark.includes('LIVE'))).toBe(false);
  expect(plan.some((mark) => mark.startsWith('fillText ENTRY'))).toBe(true);
  expect(draw(task)).toEqual(first);
});
