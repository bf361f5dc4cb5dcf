// overlay.ts: darkens, narrows and blurs what the player sees.

export class Overlay {
  /** Opacities of the black sheet and of the dark edges, 0..1, and how many pixels the picture is blurred. */
  set(_black: number, _vig: number, _blur: number): void {}
}
