// elements.ts: how the interface makes its elements.

export const GAP = '   '; // between two hints of keys in one text

/** Text is only ever text here, never markup. */
export function element(tag: string, className: string, text = ''): HTMLElement {
  const el = document.createElement(tag);
  el.className = className;
  el.textContent = text;
  return el;
}

export function button(className: string, text: string, press: () => void): HTMLElement {
  const el = element('button', className, text);
  el.addEventListener('click', press);
  return el;
}

/** An element of its own over the picture, which never takes the mouse. It is hidden until somebody shows it. */
export function overlay(className: string, style: string): HTMLElement {
  const el = element('div', className);
  el.style.cssText = `position:fixed;pointer-events:none;display:none;${style}`;
  document.body.append(el);
  return el;
}

/** Rules for a part of the interface, from its own file. */
export function addStyles(rules: string): void {
  const style = document.createElement('style');
  style.textContent = rules;
  document.head.append(style);
}

export function context2d(canvas: HTMLCanvasElement): CanvasRenderingContext2D {
  const context = canvas.getContext('2d');
  if (!context) throw new Error('this browser draws no pictures');
  return context;
}
