// device.ts: what kind of device the page runs on.

/** A Mac, or an iPad that says it is one: there the Option key stands in for the right mouse button. */
export const MAC_KEYS =
  typeof navigator !== 'undefined' && /mac/i.test(navigator.platform || navigator.userAgent);

/** Phones and tablets. */
export const COARSE =
  typeof matchMedia === 'function' && matchMedia('(pointer: coarse)').matches && navigator.maxTouchPoints > 0;

/** Mac computers, which no tablet is. */
export const MAC = MAC_KEYS && !COARSE;
