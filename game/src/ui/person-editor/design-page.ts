// design-page.ts: the pause menu's page of the player's own person: it begins one, shows the editor, and deletes it.

import type { WebGLRenderer } from 'three';
import { deleteYoxi, ensureYoxi, getYoxi } from '../../body/design/record';
import { t } from '../../core/text';
import { button, element } from '../elements';
import { YoxiPanel } from './panel';

/**
 * Keeps one panel for as long as it lives, while show() builds the elements around it anew. That
 * is why the chosen tab and the turn of the figure outlast leaving the page, and even deleting the
 * person.
 */
export class DesignPage {
  private readonly panel = new YoxiPanel();

  constructor(renderer: WebGLRenderer) {
    this.panel.renderer = renderer;
  }

  /**
   * Draws the page for what the record holds at this moment: the editor if there is a person, else
   * a button to begin one. Both buttons change the record first and then call show() again with
   * the same arguments, so the page needs no state of its own.
   */
  show(body: HTMLElement, compact: boolean): void {
    const page = element('div', compact ? 'qv-person compact' : 'qv-person');
    const head = element('div', 'head');
    head.append(element('b', '', t('cu.yoxi')));
    page.append(head);
    if (getYoxi()) {
      const editor = element('div', 'editor');
      head.append(this.deletion(() => this.show(body, compact)));
      page.append(editor);
      // Mounted while the page is still outside the document. That works because the panel waits
      // for the next frame before it draws the figure, and skips drawing if its canvas isn't
      // connected; by then the last line of show() has put the page in place.
      this.panel.mount(editor, compact);
    } else {
      const begin = () => {
        ensureYoxi();
        this.show(body, compact);
      };
      head.append(button('begin', t('cu.none'), begin));
    }
    body.replaceChildren(page);
  }

  /** The first click only asks. */
  private deletion(done: () => void): HTMLElement {
    // The class 'armed' is the only memory of the first click. It stays until the page is built
    // anew, which brings a fresh, unarmed button.
    const el = button('', t('cu.delete'), () => {
      if (el.classList.contains('armed')) {
        deleteYoxi();
        done();
      } else {
        el.classList.add('armed');
        el.textContent = t('cu.delete.confirm');
      }
    });
    return el;
  }
}
