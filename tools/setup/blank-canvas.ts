// blank-canvas.ts: what the blank page's canvases are drawn on with. Every stroke and every call of WebGL is accepted,
// and there is never a picture.

export class BlankPath {
  moveTo(): void {}
  lineTo(): void {}
  closePath(): void {}
}

/** What draws on a canvas, but nothing is seen of it. */
export function pen(canvas: object): object {
  const known: Record<string, unknown> = {
    canvas,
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
export class BlankWebGL {
  constructor(canvas: { width: number }) {
    const known: Record<string, unknown> = { canvas, drawingBufferWidth: canvas.width, ...ANSWERS };
    const names = ['NO_ERROR'];
    known.getParameter = (constant: number) => parameter(names[constant]);
    known.getProgramParameter = (_: unknown, constant: number) => !names[constant]?.startsWith('ACTIVE_');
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
  if (name === 'SCISSOR_BOX' || name === 'VIEWPORT') return [0, 0, innerWidth, innerHeight];
  return name.startsWith('MAX_TEXTURE_SIZE') ? 8192 : 16;
}
