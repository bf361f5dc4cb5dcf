// blank-page.ts: stands in for a browser's page, so that the whole game runs in Node. Files come from the folder of the
// game.

import { readFile } from 'node:fs/promises';
import { BlankPath, BlankWebGL } from './blank-canvas';
import {
  BlankCanvas,
  BlankElement,
  BlankEvent,
  BlankInput,
  BlankNode,
  BlankPicture,
  BlankText,
  make,
  PICTURE,
} from './blank-elements';

/**
 * The slash at the end matters: without it, relative addresses would be resolved against the
 * folder above.
 */
const GAME = new URL('../../game/', import.meta.url);
const WINDOW = { innerWidth: 1280, innerHeight: 720, devicePixelRatio: 1 };

/** Puts the page in place for the rest of the process. `search` is what its address asks for, such as "?map=lab". */
export function openBlankPage(search: string): void {
  const root = new BlankElement('html');
  const body = new BlankElement('body');
  root.append(new BlankElement('head'), body);
  const view = new BlankCanvas('canvas');
  view.id = 'view';
  body.append(view);
  // `head` and `body` are taken once, here, so both must be in place by now. As a BlankNode, the
  // document also fails by name when asked for something it lacks.
  const document = Object.assign(new BlankNode(), {
    documentElement: root,
    head: root.children[0],
    body,
    hidden: false,
    fullscreenEnabled: false,
    fullscreenElement: null,
    pointerLockElement: null,
    currentScript: null,
    activeElement: body,
    createElement: make,
    createElementNS: (_: string, tag: string) => make(tag),
    querySelector: (selector: string) => root.querySelector(selector),
    querySelectorAll: (selector: string) => root.querySelectorAll(selector),
    exitPointerLock() {},
  });
  // Set by hand, as the document is no element and can't append. With the link to the window
  // below, events from any element on the page reach listeners on both.
  root.parentNode = document;
  // Its methods are bound further down, because game code calls addEventListener() bare, without
  // an object before it.
  const window = new BlankNode(); // its listeners; its fields are global
  document.parentNode = window;
  const globals = {
    ...WINDOW,
    document,
    window: globalThis,
    self: globalThis,
    location: { search, href: `http://localhost/${search}`, origin: 'http://localhost' },
    navigator: { language: 'en', languages: ['en'], platform: '', userAgent: '', maxTouchPoints: 0 },
    localStorage: new Store(),
    sessionStorage: new Store(),
    addEventListener: window.addEventListener.bind(window),
    removeEventListener: window.removeEventListener.bind(window),
    dispatchEvent: window.dispatchEvent.bind(window),
    // The next frame comes as soon as timers allow, not at the pace of a screen, but the time
    // passed on is that of the real clock.
    requestAnimationFrame: (draw: FrameRequestCallback) => setTimeout(() => draw(performance.now())),
    matchMedia: () => ({ matches: false, addEventListener() {} }),
    fetch: fetchFile,
    Request: FileRequest,
    Image: BlankPicture,
    createImageBitmap: async () => ({ width: PICTURE, height: PICTURE, close() {} }),
    Event: BlankEvent,
    KeyboardEvent: BlankEvent,
    MouseEvent: BlankEvent,
    PointerEvent: BlankEvent,
    ProgressEvent: BlankEvent,
    ResizeObserver: Unseeing,
    Element: BlankElement,
    HTMLElement: BlankElement,
    HTMLCanvasElement: BlankCanvas,
    HTMLImageElement: BlankPicture,
    HTMLInputElement: BlankInput,
    HTMLTextAreaElement: BlankText,
    WebGL2RenderingContext: BlankWebGL,
    Path2D: BlankPath,
  };
  // Defined rather than assigned, because Node has some of these names already, and one with only
  // a getter would refuse a plain assignment. `configurable` lets a later call replace them.
  for (const [name, value] of Object.entries(globals)) {
    Object.defineProperty(globalThis, name, { value, configurable: true, writable: true });
  }
}

/** What can be read on the page: not what is hidden, unless only a style sheet hides it. */
export const textOnPage = (): string => readable(document.body).join(' ').replace(/\s+/g, ' ');

function readable({ style, childNodes, textContent }: Element & ElementCSSInlineStyle): string[] {
  // Ends the branch, so whatever stands inside a hidden element is left out with it.
  if (style.display === 'none' || style.visibility === 'hidden') return [];
  return childNodes.length === 0
    ? [textContent ?? '']
    : [...childNodes].flatMap((node) => (node instanceof HTMLElement ? readable(node) : [String(node)]));
}

// ---- storage, files and observers

class Store {
  private readonly items = new Map<string, string>();
  getItem(key: string): string | null {
    return this.items.get(key) ?? null;
  }
  setItem(key: string, value: string): void {
    this.items.set(key, value);
  }
  removeItem(key: string): void {
    this.items.delete(key);
  }
  clear(): void {
    this.items.clear();
  }
}

/**
 * Taken while the module loads, before openBlankPage puts fetchFile in its place; read later, it
 * would make fetchFile call itself without end.
 */
const nodeFetch = globalThis.fetch;

class FileRequest extends Request {
  constructor(address: string, options?: RequestInit) {
    // Node's Request refuses relative addresses, so they are completed first.
    super(new URL(address, GAME), options);
  }
}

async function fetchFile(address: string | Request): Promise<Response> {
  // A relative address becomes a file: URL below GAME, while a full one keeps its own protocol and
  // goes to Node's fetch.
  const { href, protocol } = new URL(typeof address === 'string' ? address : address.url, GAME);
  if (protocol !== 'file:') return nodeFetch(href);
  if (href.endsWith('/sample.zip')) {
    // Imported only when asked for, so that other pages don't load the code that builds the pack.
    const { sampleZip } = await import('../packs/sample'); // a weapon pack
    return new Response(await sampleZip());
  }
  // '/avatar-0.vrm' gives version '0'; any other single character there is served as '1'. Other
  // addresses leave it undefined and go on to the disk.
  const [, version] = /\/avatar-(.)\.vrm$/.exec(href) ?? [];
  if (version) {
    const { testAvatar } = await import('../avatars/test-avatar');
    return new Response(Uint8Array.from(await testAvatar(version === '0' ? '0' : '1')));
  }
  try {
    return new Response(new Uint8Array(await readFile(new URL(href))));
  } catch {
    // A file that can't be read rejects the fetch, where a web server would answer with status
    // 404.
    throw new Error(`There is no file ${href}. "npm run assets" makes those of the game.`);
  }
}

class Unseeing {
  observe(): void {}
  disconnect(): void {}
}
