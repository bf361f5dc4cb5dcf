// worker.ts: a process that makes one asset file after another, for `makeAssets`.

import { makeAsset } from './make-assets';

process.on('message', async (file: string) => {
  await makeAsset(file); // a failure ends the process, and is told
  process.send?.(file);
});
