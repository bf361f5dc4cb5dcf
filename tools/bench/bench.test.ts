import { spawnSync } from 'node:child_process';
import { join } from 'node:path';
import { expect, test } from 'vitest';

// In a process of its own: what the test runner gives to the game, such as `import.meta.env`, is missing in the bench.
test('every group of the bench, and the whole game, start', () => {
  const bench = join(import.meta.dirname, 'bench.ts');
  const { stderr, status } = spawnSync(process.execPath, ['--import', 'tsx', bench, '--load'], {
    encoding: 'utf8',
  });
  expect(status, stderr).toBe(0);
});
