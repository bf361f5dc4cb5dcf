/*
 * Builds each listed gun, reads its binary glTF back and prints size, milliseconds taken and, for
 * every node whose first primitive has vertex colours, how many vertices have red above zero.
 */
import { NodeIO } from '@gltf-transform/core';
for (const g of ['ak','shotgun','barrett','uzi','revolver','ar','mp5','firegun','taser','rocket-launcher']) {
  const t = Date.now();
  const bytes = await (await import(`./guns/${g}`)).make();
  const doc = await new NodeIO().readBinary(bytes);
  const tops: string[] = [];
  for (const node of doc.getRoot().listNodes()) {
    const p = node.getMesh()?.listPrimitives()[0]; const c = p?.getAttribute('COLOR_0'); if (!c) continue;
    let n = 0; for (let i = 0; i < c.getCount(); i++) if (c.getElement(i, [])[0] > 0) n++;
    tops.push(`${node.getName()} ${n}/${c.getCount()}`);
  }
  console.log(g, bytes.length, Date.now() - t, tops.join(', '));
}
