// sheet.ts: puts several pictures of one size on one sheet, each with a line under it.

import type { Browser } from 'playwright-core';

export interface Moment {
  png: Buffer;
  label: string;
}

/** One picture stays as it is; several become a grid, drawn by the browser itself. */
export async function makeSheet(browser: Browser, moments: Moment[], width: number): Promise<Buffer> {
  if (moments.length === 1 && moments[0]) return moments[0].png;
  const columns = Math.min(moments.length, Math.max(2, Math.ceil(Math.sqrt(moments.length))));
  const page = await browser.newPage({ viewport: { width: columns * (width + 8) + 8, height: 600 } });
  const cells = moments.map(
    ({ png, label }) =>
      `<figure><img width="${width}" src="data:image/png;base64,${png.toString('base64')}"><figcaption>${asText(label)}</figcaption></figure>`,
  );
  await page.setContent(
    `<style>body{margin:4px;background:#111;color:#ddd;font:13px monospace;display:grid;grid-template-columns:repeat(${columns},${width}px);gap:8px}figure{margin:0}img{display:block}</style>${cells.join('')}`,
  );
  const sheet = await page.screenshot({ fullPage: true });
  await page.close();
  return sheet;
}

function asText(text: string): string {
  return text.replaceAll('&', '&amp;').replaceAll('<', '&lt;');
}
