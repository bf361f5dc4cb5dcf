// counted-ids.mjs: three.js draws the ids of its objects from Math.random. In tests it counts instead: otherwise every
// new mesh would change all chances that are drawn after it. Plain JavaScript: Node loads it by itself.

const DRAWN = 'Math.random() * 0xffffffff';

export async function load(url, context, next) {
  const loaded = await next(url, context);
  if (!url.endsWith('/three.core.js')) return loaded;
  const source = String(loaded.source);
  if (!source.includes(DRAWN))
    throw new Error('three.js makes its ids in another way now: see counted-ids.mjs.');
  return { ...loaded, source: `let countedIds = 0; ${source.replaceAll(DRAWN, 'countedIds ++')}` };
}
