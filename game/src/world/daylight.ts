// daylight.ts: how bright the hour makes what is drawn without the scene's lights: foam, fuel on water, a car's headliner.

/** A uniform that their shaders share: 1 by day and in rooms that lamps light, nearly 0 at night. */
export const daylight = { value: 1 };

/** `dark`: 0 day .. 1 pitch dark. What glows by itself is as dark as the walls behind it. */
export function darken(dark: number): void {
  daylight.value = (1 - dark) ** 2;
}
