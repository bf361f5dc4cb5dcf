// chat-link.ts: the way from the title screen to where players talk. Whoever builds the game gives the address; without
// one there is no icon.

import { element } from '../elements';

declare global {
  interface ImportMetaEnv {
    readonly CHAT_URL?: string;
  }
}

const NAME = 'Discord';

/** A speech bubble with three dots. */
const BUBBLE =
  'M20 12h60a12 12 0 0 1 12 12v38a12 12 0 0 1 -12 12h-32l-20 18v-18h-8a12 12 0 0 1 -12 -12v-38a12 12 0 0 1 12 -12z' +
  'M28 37a6 6 0 1 0 0.01 0zM50 37a6 6 0 1 0 0.01 0zM72 37a6 6 0 1 0 0.01 0z';

export function chatLink(address = import.meta.env?.CHAT_URL): HTMLElement[] {
  if (!address) return [];
  const link = element('a', 'chat');
  Object.assign(link, { href: address, target: '_blank', rel: 'noopener noreferrer', title: NAME });
  link.setAttribute('aria-label', NAME);
  link.innerHTML = `<svg viewBox="0 0 100 100"><path fill="currentColor" fill-rule="evenodd" d="${BUBBLE}"/></svg>`;
  link.addEventListener('pointerdown', (event) => event.stopPropagation());
  return [link];
}
