// elements.ts: how the interface makes its elements.

/** Text is only ever text here, never markup. */
export function element(tag: string, className: string, text = ''): HTMLElement {
  const el = document.createElement(tag);
  el.className = className;
  el.textContent = text;
  return el;
}

/** An element of its own over the picture, which never takes the mouse. It is hidden until somebody shows it. */
export function overlay(className: string, style: string): HTMLElement {
  const el = element('div', className);
  el.style.cssText = `position:fixed;pointer-events:none;display:none;${style}`;
  document.body.append(el);
  return el;
}
