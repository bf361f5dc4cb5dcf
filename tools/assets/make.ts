// make.ts: `npm run assets`.

import { makeAssets } from './make-assets';

await makeAssets((file) => console.log(`made ${file}`));
