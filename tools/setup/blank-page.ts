// blank-page.ts: stands in for a browser's page, so that the whole game runs in Node. Elements keep their text, styles
// and listeners, but nothing is laid out; canvases accept every stroke and WebGL every call, but there is no picture;
// files come from the folder of the game. What a real page has and this one lacks fails by its name: add it here.

import { readFile } from 'node:fs/promises';

const GAME = new URL('../../game/', import.meta.url);
const WINDOW = { innerWidth: 1280, innerHeight: 720, devicePixelRatio: 1 };
const PICTURE = 64; // px: each side of every picture, none is decoded

/** Puts the page in place for the rest of the process. `search` is what its address asks for, such as "?map=lab". */
export function openBlankPage(search: string): void {
  const root = new BlankElement('html');
  const body = new BlankElement('body');
  root.append(new BlankElement('head'), body);
  const view = new BlankCanvas('canvas');
  view.id = 'view';
  body.append(view);
  const document = Object.assign(new BlankNode(), {
    documentElement: root,
    head: root.children[0],
    body,
    hidden: false,
    fullscreenEnabled: false,
    fullscreenElement: null,
    pointerLockElement: null,
    activeElement: body,
    createElement: make,
    createElementNS: (_: string, tag: string) => make(tag),
    querySelector: (selector: string) => root.querySelector(selector),
    querySelectorAll: (selector: string) => root.querySelectorAll(selector),
    exitPointerLock() {},
  });
  root.parentNode = document;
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
    requestAnimationFrame: (draw: FrameRequestCallback) => setTimeout(() => draw(performance.now())),
    matchMedia: () => ({ matches: false, addEventListener() {} }),
    fetch: fetchFile,
    Request: FileRequest,
    Image: BlankPicture,
    createImageBitmap: async () => ({ width: PICTURE, height: PICTURE, close() {} }),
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
  for (const [name, value] of Object.entries(globals)) {
    Object.defineProperty(globalThis, name, { value, configurable: true, writable: true });
  }
}

/** What can be read on the page: not what is hidden, unless only a style sheet hides it. */
export const textOnPage = (): string => readable(document.body).join(' ').replace(/\s+/g, ' ');

/** How many lines were drawn on a canvas so far: cracks, for one. */
export const linesOn = (canvas: HTMLCanvasElement | undefined): number =>
  canvas instanceof BlankCanvas ? canvas.strokes : 0;

function readable({ style, childNodes, textContent }: Element & ElementCSSInlineStyle): string[] {
  if (style.display === 'none' || style.visibility === 'hidden') return [];
  return childNodes.length === 0
    ? [textContent ?? '']
    : [...childNodes].flatMap((node) => (node instanceof HTMLElement ? readable(node) : [String(node)]));
}

// ---- what is missing

/** By test reports of anything, and by the renderer of any picture. */
const ASKED_OF_ALL = new Set('then toJSON asymmetricMatch nodeType $$typeof depth displayWidth'.split(' '));

/** The end of a chain of prototypes. */
const nothingElse = new Proxy(
  {},
  {
    get(end, name, self) {
      if (typeof name === 'symbol' || name in end || ASKED_OF_ALL.has(name)) return Reflect.get(end, name);
      throw new Error(`The blank page's ${self.constructor.name} has no "${name}": add it to blank-page.ts.`);
    },
  },
);

class Lacking {}
Object.setPrototypeOf(Lacking.prototype, nothingElse);

// ---- events

type Listener = ((event: BlankEvent) => void) | { handleEvent(event: BlankEvent): void };
type Listening = { type: string; listener: Listener; capture: boolean; once: boolean };
type How = boolean | { capture?: boolean; once?: boolean };

/** With whatever fields the one who raises it gives it. */
export class BlankEvent {
  target: BlankNode | null = null;
  currentTarget: BlankNode | null = null;
  defaultPrevented = false;
  stopped = false;

  constructor(
    readonly type: string,
    fields: object = {},
  ) {
    Object.assign(this, fields);
  }
  preventDefault(): void {
    this.defaultPrevented = true;
  }
  stopPropagation(): void {
    this.stopped = true;
  }
  stopImmediatePropagation(): void {
    this.stopped = true;
  }
}

class BlankNode extends Lacking {
  parentNode: BlankNode | null = null;
  private listeners: Listening[] = [];

  addEventListener(type: string, listener: Listener, how: How = {}): void {
    const { capture = false, once = false } = typeof how === 'boolean' ? { capture: how } : how;
    this.listeners.push({ type, listener, capture, once });
  }
  removeEventListener(type: string, listener: Listener, how: How = {}): void {
    const capture = typeof how === 'boolean' ? how : (how.capture ?? false);
    this.listeners = this.listeners.filter(
      (l) => l.type !== type || l.listener !== listener || l.capture !== capture,
    );
  }
  /** Down from the window to the element, then up again. */
  dispatchEvent(event: BlankEvent): boolean {
    event.target = this;
    const path: BlankNode[] = [];
    for (let node: BlankNode | null = this; node; node = node.parentNode) path.push(node);
    for (const node of path.toReversed()) node.tell(event, true);
    for (const node of path) node.tell(event, false);
    return !event.defaultPrevented;
  }
  private tell(event: BlankEvent, capture: boolean): void {
    if (event.stopped) return;
    event.currentTarget = this;
    for (const heard of this.listeners.filter((l) => l.type === event.type && l.capture === capture)) {
      if (heard.once) this.listeners.splice(this.listeners.indexOf(heard), 1);
      if (typeof heard.listener === 'function') heard.listener.call(this, event);
      else heard.listener.handleEvent(event);
    }
  }
}

// ---- elements

/** Text that stands between elements. */
type Content = BlankElement | string;

class BlankElement extends BlankNode {
  id = '';
  className = '';
  title = '';
  scrollTop = 0;
  readonly style = new Style();
  readonly dataset: Record<string, string | undefined> = {};
  readonly attributes = new Map<string, string>();
  childNodes: Content[] = [];
  // Nothing is laid out
  readonly clientWidth = 0;
  readonly clientHeight = 0;
  readonly offsetWidth = 0;
  readonly offsetHeight = 0;
  readonly scrollWidth = 0;
  readonly scrollHeight = 0;
  readonly isContentEditable = false;

  constructor(readonly tagName: string) {
    super();
  }

  get children(): BlankElement[] {
    return this.childNodes.filter((node) => node instanceof BlankElement);
  }
  get firstChild(): Content | null {
    return this.childNodes[0] ?? null;
  }
  get isConnected(): boolean {
    return (
      this.tagName === 'html' || (this.parentNode instanceof BlankElement && this.parentNode.isConnected)
    );
  }
  get textContent(): string {
    return this.childNodes.map((node) => (typeof node === 'string' ? node : node.textContent)).join('');
  }
  set textContent(text: string) {
    this.replaceChildren(...(text ? [text] : []));
  }
  /** Drawings are written so. They have no text. */
  set innerHTML(_: string) {
    this.replaceChildren();
  }
  readonly classList = {
    contains: (name: string) => this.classes.includes(name),
    add: (...names: string[]) => this.setClasses(new Set([...this.classes, ...names])),
    remove: (...names: string[]) => this.setClasses(this.classes.filter((own) => !names.includes(own))),
    toggle: (name: string, on = !this.classes.includes(name)) =>
      on ? this.classList.add(name) : this.classList.remove(name),
  };
  private get classes(): string[] {
    return this.className.split(/\s+/).filter(Boolean);
  }
  private setClasses(names: Iterable<string>): void {
    this.className = [...names].join(' ');
  }

  append(...content: Content[]): void {
    this.childNodes.push(...this.adopt(content));
  }
  prepend(...content: Content[]): void {
    this.childNodes.unshift(...this.adopt(content));
  }
  appendChild(node: BlankElement): BlankElement {
    this.append(node);
    return node;
  }
  replaceChildren(...content: Content[]): void {
    for (const child of this.children) child.parentNode = null;
    this.childNodes = this.adopt(content);
  }
  replaceWith(...content: Content[]): void {
    const { parentNode } = this;
    if (!(parentNode instanceof BlankElement)) return;
    const adopted = parentNode.adopt(content);
    parentNode.childNodes.splice(parentNode.childNodes.indexOf(this), 1, ...adopted);
    this.parentNode = null;
  }
  remove(): void {
    if (this.parentNode instanceof BlankElement) this.replaceWith();
  }
  private adopt(content: Content[]): Content[] {
    for (const node of content) {
      if (typeof node === 'string') continue;
      node.remove();
      node.parentNode = this;
    }
    return content;
  }

  contains(other: BlankNode | null): boolean {
    return other !== null && (other === this || this.contains(other.parentNode));
  }
  closest(selector: string): BlankElement | null {
    if (matches(this, selector)) return this;
    return this.parentNode instanceof BlankElement ? this.parentNode.closest(selector) : null;
  }
  querySelector(selector: string): BlankElement | null {
    return this.querySelectorAll(selector)[0] ?? null;
  }
  querySelectorAll(selector: string): BlankElement[] {
    return this.children.flatMap((child) => [
      ...(matches(child, selector) ? [child] : []),
      ...child.querySelectorAll(selector),
    ]);
  }
  setAttribute(name: string, value: string): void {
    this.attributes.set(name, value);
  }
  getAttribute(name: string): string | null {
    return this.attributes.get(name) ?? null;
  }
  removeAttribute(name: string): void {
    this.attributes.delete(name);
  }

  click(): void {
    this.dispatchEvent(new BlankEvent('click'));
  }
  getBoundingClientRect(): object {
    const { innerWidth: width, innerHeight: height } = WINDOW;
    return { left: 0, top: 0, x: 0, y: 0, right: width, bottom: height, width, height };
  }
  focus(): void {}
  blur(): void {}
  scrollIntoView(): void {}
  setPointerCapture(): void {}
  hasPointerCapture(): boolean {
    return false;
  }
  async requestPointerLock(): Promise<void> {}
}

/** A list of simple selectors: a tag, #id, .class, [data-name="value"], :not(...) and what stands inside what. */
function matches(el: BlankElement, selector: string): boolean {
  return selector.split(',').some((path) => {
    const [own, ...around] = path.trim().split(/\s+/).reverse();
    const outer = around.reverse().join(' ');
    const inside = !outer || (el.parentNode instanceof BlankElement && el.parentNode.closest(outer) !== null);
    return inside && own.split(/(?=[.#:[])/).every((part) => is(el, part));
  });
}

function is(el: BlankElement, part: string): boolean {
  const [, kind, name, value] =
    /^([.#]|\[data-|:not\(|)([\w-]+|\*|\.[\w-]+)(?:="(.*)")?[\])]?$/.exec(part) ?? [];
  if (kind === '.') return el.classList.contains(name);
  if (kind === '#') return el.id === name;
  if (kind === '[data-') return name in el.dataset && (value === undefined || el.dataset[name] === value);
  if (kind === '') return name === '*' || el.tagName === name;
  throw new Error(`The blank page can't look for "${part}": add it to blank-page.ts.`);
}

/** Any property may be set; what is unset is empty. */
class Style {
  [name: string]: unknown;

  constructor() {
    // biome-ignore lint/correctness/noConstructorReturn: properties that nobody has set are asked for, too
    return new Proxy(this, { get: (own, name) => Reflect.get(own, name) ?? '' });
  }
  set cssText(text: string) {
    for (const rule of text.split(';')) {
      const [name, ...value] = rule.split(':');
      if (name.trim()) this.setProperty(name.trim(), value.join(':').trim());
    }
  }
  setProperty(name: string, value: string): void {
    this[name.replace(/(?<=\w)-(\w)/g, (_, letter: string) => letter.toUpperCase())] = value;
  }
  removeProperty(name: string): void {
    this.setProperty(name, '');
  }
}

class BlankInput extends BlankElement {
  type = 'text';
  value = '';
  checked = false;
  files: unknown[] = [];
}

class BlankText extends BlankInput {}

/** Arrives a moment after its address is set. */
class BlankPicture extends BlankElement {
  width = PICTURE;
  height = PICTURE;
  readonly naturalWidth = PICTURE;
  readonly naturalHeight = PICTURE;
  onload: (() => void) | null = null;
  onerror: (() => void) | null = null;
  private address = '';

  constructor() {
    super('img');
  }
  get src(): string {
    return this.address;
  }
  set src(address: string) {
    this.address = address;
    setTimeout(() => {
      this.onload?.();
      this.dispatchEvent(new BlankEvent('load'));
    });
  }
  async decode(): Promise<void> {}
}

// ---- canvases

class BlankCanvas extends BlankElement {
  width = 300;
  height = 150;
  strokes = 0; // lines drawn so far
  private context: object | null = null;

  getContext(kind: string): object | null {
    this.context ??= kind === '2d' ? pen(this) : kind === 'webgl2' ? new BlankWebGL(this) : null;
    return this.context;
  }
  toDataURL(): string {
    return 'data:,';
  }
  toBlob(take: (blob: Blob) => void): void {
    setTimeout(() => take(new Blob()));
  }
}

class BlankPath {
  moveTo(): void {}
  lineTo(): void {}
  closePath(): void {}
}

function pen(canvas: BlankCanvas): object {
  const known: Record<string, unknown> = {
    canvas,
    stroke() {
      canvas.strokes++;
    },
    measureText: (text: string) => ({
      width: 6 * text.length,
      actualBoundingBoxAscent: 8,
      actualBoundingBoxDescent: 2,
    }),
    createLinearGradient: () => ({ addColorStop() {} }),
    createRadialGradient: () => ({ addColorStop() {} }),
    createPattern: () => ({ setTransform() {} }),
    createImageData: pixels,
    getImageData: (_x: number, _y: number, width: number, height: number) => pixels(width, height),
  };
  return new Proxy(known, { get: (own, name) => (name in own ? Reflect.get(own, name) : nothing) });
}

const pixels = (width: number, height: number) => ({
  width,
  height,
  data: new Uint8ClampedArray(4 * width * height),
});
const nothing = () => {};

/** Its constants are numbers in the order in which they are asked for. */
class BlankWebGL {
  constructor(canvas: BlankCanvas) {
    const known: Record<string, unknown> = { canvas, drawingBufferWidth: canvas.width, ...ANSWERS };
    const names = ['NO_ERROR'];
    known.getParameter = (constant: number) => parameter(names[constant]);
    known.getProgramParameter = (_: unknown, constant: number) => !names[constant].startsWith('ACTIVE_');
    known.getExtension = () => gl; // with constants of their own
    const gl = new Proxy(this, {
      get(_, name) {
        if (typeof name === 'symbol' || name in known) return Reflect.get(known, name);
        if (!/^[A-Z0-9_]+$/.test(name)) known[name] = name.startsWith('create') ? () => ({}) : nothing;
        else known[name] = names.push(name) - 1;
        return known[name];
      },
    });
    // biome-ignore lint/correctness/noConstructorReturn: hundreds of names, and all of them accept everything
    return gl;
  }
}

const ANSWERS = {
  getContextAttributes: () => ({ alpha: true, antialias: true, stencil: true }),
  getShaderPrecisionFormat: () => ({ rangeMin: 127, rangeMax: 127, precision: 23 }),
  getShaderInfoLog: () => '',
  getProgramInfoLog: () => '',
  getUniformLocation: () => ({}),
  getAttribLocation: () => 0,
  getError: () => 0,
  isContextLost: () => false,
};

function parameter(name: string): unknown {
  if (name === 'VERSION') return 'WebGL 2.0';
  if (name === 'SCISSOR_BOX' || name === 'VIEWPORT') return [0, 0, WINDOW.innerWidth, WINDOW.innerHeight];
  return name.startsWith('MAX_TEXTURE_SIZE') ? 8192 : 16;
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

const nodeFetch = globalThis.fetch;

class FileRequest extends Request {
  constructor(address: string, options?: RequestInit) {
    super(new URL(address, GAME), options);
  }
}

async function fetchFile(address: string | Request): Promise<Response> {
  const { href, protocol } = new URL(typeof address === 'string' ? address : address.url, GAME);
  if (protocol !== 'file:') return nodeFetch(href);
  return new Response(new Uint8Array(await readFile(new URL(href))));
}

class Unseeing {
  observe(): void {}
  disconnect(): void {}
}

const TAGS: Record<string, new (tag: string) => BlankElement> = {
  canvas: BlankCanvas,
  img: BlankPicture,
  input: BlankInput,
  textarea: BlankText,
};

function make(tag: string): BlankElement {
  return new (TAGS[tag] ?? BlankElement)(tag);
}
