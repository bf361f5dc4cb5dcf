// trial-fingers.ts: fingers on a page in a browser, which takes them for real ones: for tests.

import type { CDPSession, Page } from 'playwright-core';

/** Real fingers, by their names. */
export class Fingers {
  private readonly down = new Map<string, { x: number; y: number; id: number }>();
  private readonly session: Promise<CDPSession>;

  constructor(private readonly page: Page) {
    this.session = page.context().newCDPSession(page);
  }

  async press(name: string, x: number, y: number): Promise<void> {
    this.down.set(name, { x, y, id: name.charCodeAt(0) });
    await this.send('touchStart');
  }

  async pressButton(name: string, key: string): Promise<void> {
    const box = await this.page.locator(`.qv-fingers [data-k="${key}"]`).boundingBox();
    if (!box) throw new Error(`There is no button ${key}.`);
    await this.press(name, box.x + box.width / 2, box.y + box.height / 2);
  }

  async move(name: string, x: number, y: number): Promise<void> {
    Object.assign(this.down.get(name) ?? {}, { x, y });
    await this.send('touchMove');
  }

  async lift(name: string): Promise<void> {
    const lifted = this.down.get(name);
    this.down.delete(name);
    await this.send('touchEnd', lifted && this.down.size > 0 ? [lifted] : []); // the last one goes without a name
  }

  /** Takes all of them away, as a phone does for a call. */
  async cancel(): Promise<void> {
    this.down.clear();
    await this.send('touchCancel');
  }

  private async send(
    type: 'touchStart' | 'touchMove' | 'touchEnd' | 'touchCancel',
    touchPoints = [...this.down.values()],
  ): Promise<void> {
    const session = await this.session;
    await session.send('Input.dispatchTouchEvent', { type, touchPoints });
  }
}
