// sheet.ts: puts several pictures of one size on one sheet, each with a line under it.

import type { Browser } from 'playwright-core';

export interface Moment {
  png: Buffer;
  label: string;
}

const GAP = 8; // px

/** One picture stays as it is; several become a grid, drawn by the browser itself. */
export async function makeSheet(browser: Browser, moments: Moment[], width: number): Promise<Buffer> {
  if (moments.length === 1) return moments[0].png;
  const columns = Math.min(moments.length, Math.max(2, Math.ceil(Math.sqrt(moments.length))));
  // The page is as high as the grid, so the window need not be.
  const page = await browser.newPage({ viewport: { width: columns * (width + GAP), height: 100 } });
  await page.setContent(style(columns, width) + moments.map(figure).join(''));
  const sheet = await page.screenshot({ fullPage: true });
  await page.close();
  return sheet;
}

const style = (columns: number, width: number): string => `<style>
  body { margin: ${GAP / 2}px; background: #111; color: #ddd; font: 13px monospace;
    display: grid; grid-template-columns: repeat(${columns}, ${width}px); gap: ${GAP}px }
  figure { margin: 0 }
  img { display: block; width: ${width}px }
</style>`;

const figure = ({ png, label }: Moment): string =>
  `<figure><img src="data:image/png;base64,${png.toString('base64')}"><figcaption>${asText(label)}</figcaption></figure>`;

function asText(text: string): string {
  return text.replaceAll('&', '&amp;').replaceAll('<', '&lt;');
}
