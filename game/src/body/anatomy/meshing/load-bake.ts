// load-bake.ts: fetches the meshes that the asset workshop has made of the organs' fields.

import { type BakeTable, setBake } from './baked';

const FILE = 'models/anatomy.json';

/** Never fails: without the file the organs have simple shapes. */
export async function loadBake(): Promise<void> {
  try {
    const answer = await fetch(FILE);
    if (!answer.ok) throw new Error(answer.statusText);
    const table: BakeTable = await answer.json();
    setBake(table);
  } catch (error) {
    console.error(FILE, error);
  }
}
