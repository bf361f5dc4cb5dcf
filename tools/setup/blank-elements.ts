// blank-elements.ts: elements that keep their text, styles and listeners, but are never laid out. What a real one has and
// these lack fails by its name: add it here.

import { BlankWebGL, pen } from './blank-canvas';

export const PICTURE = 64; // px: each side of every picture, none is decoded

// ---- what is missing

/** By test reports of anything, and by the renderer of any picture. */
const ASKED_OF_ALL = new Set('then toJSON asymmetricMatch nodeType $$typeof depth displayWidth'.split(' '));

/** The end of a chain of prototypes. */
const nothingElse = new Proxy(
  {},
  {
    // Reached only when neither the element nor a class of its chain has the name. Only reading is
    // caught: a new field can still be set, and `in` answers false without an error.
    get(end, name, self) {
      if (typeof name === 'symbol' || name in end || ASKED_OF_ALL.has(name)) return Reflect.get(end, name);
      throw new Error(
        `The blank page's ${self.constructor.name} has no "${name}": add it to blank-elements.ts.`,
      );
    },
  },
);

class Lacking {}
// Every BlankNode inherits from Lacking, so this one link puts the proxy at the end of all their
// chains.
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
    // Runs after the fields above have their first values, so what the caller passes wins over
    // them.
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

export class BlankNode extends Lacking {
  /**
   * Events and closest() climb along this. Above the html element it leads to the document and
   * then to the window, which are plain BlankNodes, not BlankElements.
   */
  parentNode: BlankNode | null = null;
  private listeners: Listening[] = [];

  addEventListener(type: string, listener: Listener, how: How = {}): void {
    const { capture = false, once = false } = typeof how === 'boolean' ? { capture: how } : how;
    this.listeners.push({ type, listener, capture, once });
  }
  removeEventListener(type: string, listener: Listener, how: How = {}): void {
    // As in a browser, `capture` is part of a listener's identity: one added with true stays
    // unless it is removed with true.
    const capture = typeof how === 'boolean' ? how : (how.capture ?? false);
    this.listeners = this.listeners.filter(
      (l) => l.type !== type || l.listener !== listener || l.capture !== capture,
    );
  }
  /** Down from the window to the element, then up again. */
  dispatchEvent(event: BlankEvent): boolean {
    event.target = this;
    const path: BlankNode[] = [];
    // The path is settled before any listener runs, so an element moved by a listener doesn't
    // change who hears the event. There is no flag for bubbling: each event climbs to the top
    // unless it is stopped.
    for (let node: BlankNode | null = this; node; node = node.parentNode) path.push(node);
    for (const node of path.toReversed()) node.tell(event, true);
    for (const node of path) node.tell(event, false);
    return !event.defaultPrevented;
  }
  private tell(event: BlankEvent, capture: boolean): void {
    if (event.stopped) return;
    event.currentTarget = this;
    // filter() makes a copy, so a listener added to this node during the round isn't called in
    // that round.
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

export class BlankElement extends BlankNode {
  id = '';
  className = '';
  title = '';
  scrollTop = 0;
  readonly style = new Style();
  readonly dataset: Record<string, string | undefined> = {};
  readonly attributes = new Map<string, string>();
  /**
   * Text is kept as bare strings, which have no parentNode; code that walks the children has to
   * tell the two apart.
   */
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

  /**
   * A new array at each call, so a loop over it isn't disturbed when children move away.
   */
  get children(): BlankElement[] {
    return this.childNodes.filter((node) => node instanceof BlankElement);
  }
  get firstChild(): Content | null {
    return this.childNodes[0] ?? null;
  }
  /**
   * Climbs until it meets an html element. An element that was made but not yet appended ends at
   * null and is not connected.
   */
  get isConnected(): boolean {
    return (
      this.tagName === 'html' || (this.parentNode instanceof BlankElement && this.parentNode.isConnected)
    );
  }
  get textContent(): string {
    return this.childNodes.map((node) => (typeof node === 'string' ? node : node.textContent)).join('');
  }
  set textContent(text: string) {
    // Empty text leaves no child at all, so firstChild is null then and not ''.
    this.replaceChildren(...(text ? [text] : []));
  }
  /** Drawings are written so. They have no text. */
  set innerHTML(_: string) {
    this.replaceChildren();
  }
  /**
   * className is the only store: the methods split it, change the list and join it again, so both
   * ways of setting classes agree. toggle() without `on` turns the present state round; with `on`
   * it only adds or only removes.
   */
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
    // adopt() first takes a node out of its old parent. When that parent is this same element, the
    // node moves to the end instead of standing there twice. It works because replaceWith()
    // splices the array in place; a new array there would leave this push on the old one.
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
    // Children are let go before adopt() runs, so one that is passed in again simply gets its
    // parent back.
    for (const child of this.children) child.parentNode = null;
    this.childNodes = this.adopt(content);
  }
  replaceWith(...content: Content[]): void {
    const { parentNode } = this;
    if (!(parentNode instanceof BlankElement)) return;
    const adopted = parentNode.adopt(content);
    // The index is looked up after adopting, because that may shift the siblings. With [a, b, c],
    // c.replaceWith(a) first leaves [b, c], finds c at 1 and ends with [b, a].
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
    // Climbs from `other` towards the top, so an element contains itself, and null ends the search
    // with false.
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
    // Each child comes before its own descendants, which gives the order of the document. The
    // outer parts of a selector may match ancestors above this element, too.
    return this.children.flatMap((child) => [
      ...(matches(child, selector) ? [child] : []),
      ...child.querySelectorAll(selector),
    ]);
  }
  setAttribute(name: string, value: string): void {
    // Attributes are apart from the fields: setAttribute('id', 'x') leaves `id` as it was, and the
    // selectors read the field.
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
    // Every element claims the whole window, whose size is read from the globals that
    // openBlankPage sets.
    const [width, height] = [innerWidth, innerHeight];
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
    // Read from the right: '#menu .row.on' gives own '.row.on' and outer '#menu'. The element must
    // fit each piece of own, '.row' and '.on', and closest() looks for outer from its parent
    // upwards, which comes back here for longer chains.
    const [own, ...around] = path.trim().split(/\s+/).reverse();
    const outer = around.reverse().join(' ');
    const inside = !outer || (el.parentNode instanceof BlankElement && el.parentNode.closest(outer) !== null);
    return inside && own.split(/(?=[.#:[])/).every((part) => is(el, part));
  });
}

function is(el: BlankElement, part: string): boolean {
  // '[data-slot="optic"]' gives the kind '[data-', the name 'slot' and the value 'optic'. Without
  // a value it is enough that the field exists. A tag has the empty kind; a part that doesn't fit
  // leaves kind undefined and ends in the error.
  const [, kind, name, value] =
    /^([.#]|\[data-|:not\(|)([\w-]+|\*|\.[\w-]+)(?:="(.*)")?[\])]?$/.exec(part) ?? [];
  if (kind === '.') return el.classList.contains(name);
  if (kind === '#') return el.id === name;
  if (kind === '[data-') return name in el.dataset && (value === undefined || el.dataset[name] === value);
  if (kind === '') return name === '*' || el.tagName === name;
  throw new Error(`The blank page can't look for "${part}": add it to blank-elements.ts.`);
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
      // Only the first colon parts name and value, so the others are joined in again. The empty
      // piece after a last semicolon has no name and is skipped.
      const [name, ...value] = rule.split(':');
      if (name.trim()) this.setProperty(name.trim(), value.join(':').trim());
    }
  }
  setProperty(name: string, value: string): void {
    // A dash counts only after a letter, digit or underscore: 'margin-top' becomes marginTop,
    // while the two dashes that open a custom property stay.
    this[name.replace(/(?<=\w)-(\w)/g, (_, letter: string) => letter.toUpperCase())] = value;
  }
  removeProperty(name: string): void {
    this.setProperty(name, '');
  }
}

export class BlankInput extends BlankElement {
  type = 'text';
  value = '';
  checked = false;
  files: unknown[] = [];

  get valueAsNumber(): number {
    // '12.5' gives 12.5, and an empty field gives NaN, as in a browser.
    return Number.parseFloat(this.value);
  }
}

export class BlankText extends BlankInput {}

/** Arrives a moment after its address is set. */
export class BlankPicture extends BlankElement {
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
    // The delay lets code set `src` first and `onload` after it and still be told. The address is
    // only kept, not loaded, so any address succeeds.
    setTimeout(() => {
      this.onload?.();
      this.dispatchEvent(new BlankEvent('load'));
    });
  }
  async decode(): Promise<void> {}
}

export class BlankCanvas extends BlankElement {
  width = 300;
  height = 150;
  private context: object | null = null;

  getContext(kind: string): object | null {
    // The first known kind settles it: later calls get the same context whatever they ask for. An
    // unknown kind gives null and leaves the choice open.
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

/**
 * Filled while the module loads, so it has to stand below the classes that it names.
 */
const TAGS: Record<string, new (tag: string) => BlankElement> = {
  canvas: BlankCanvas,
  img: BlankPicture,
  input: BlankInput,
  select: BlankInput,
  textarea: BlankText,
};

/** An element of that kind, on no page yet. */
export function make(tag: string): BlankElement {
  return new (TAGS[tag] ?? BlankElement)(tag);
}
