// The scene that the stage shows; build-and-serve.ts puts the chosen file in its place.
declare module '#scene' {
  export const show: import('./stage').Show;
}
