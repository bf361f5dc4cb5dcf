// make.ts: writes the sample maps to try them in the game: npx tsx tools/maps/make.ts FOLDER

import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { hills } from './hills';
import { yard } from './yard';

const [folder] = process.argv.slice(2);
if (!folder) throw new Error('Which folder?');
mkdirSync(folder, { recursive: true });
writeFileSync(join(folder, 'yard.glb'), await yard());
writeFileSync(join(folder, 'hills.glb'), await hills(100));
writeFileSync(join(folder, 'wide-hills.glb'), await hills(300));
