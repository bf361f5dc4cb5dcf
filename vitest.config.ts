import { defineConfig } from 'vitest/config';

// Two suites: `sim` runs the simulation in Node, `page` drives the built game in a real browser.
export default defineConfig({
  test: {
    experimental: { fsModuleCache: true }, // translated files are kept between runs: a scene's test starts twice as fast
    projects: [
      {
        test: {
          name: 'sim',
          environment: 'node',
          include: ['game/src/**/*.test.ts', 'tools/**/*.test.ts'],
          exclude: ['**/*.page.test.ts', '**/node_modules/**'],
          setupFiles: ['tools/setup/repeatable.ts'],
          testTimeout: 60_000, // a busy machine is no fault
          sequence: { groupOrder: 0 },
        },
      },
      {
        test: {
          name: 'page',
          environment: 'node',
          include: ['game/src/**/*.page.test.ts'],
          globalSetup: ['tools/look/serve-for-tests.ts'],
          testTimeout: 300_000, // a busy machine is no fault
          hookTimeout: 300_000,
          maxWorkers: 4, // most draw nothing
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});
