// page.ts: what the browser gives the game: the wishes in its address, the cover over the loading page, the
// canvas with its renderer, the main camera, and the window's size.

import { ACESFilmicToneMapping, PerspectiveCamera, WebGLRenderer } from 'three';
import { renderPixelRatio } from '../core/pixel-ratio';
import { S } from '../core/settings';
import { loopOverLamps } from '../fx/light-loop';
import type { Game } from '../game';

const asked = new URLSearchParams(typeof location === 'undefined' ? '' : location.search);

/** Read once: everything that the address can ask for stays as it is until the page is left. */
export const flags = {
  test: asked.get('test') ?? '', // automation: a program plays
  people: asked.get('npc') !== '0',
  play: asked.get('play') === '1', // without the main menu
  gate: asked.get('gate'), // "0": neither the consent sheet nor the notes come by themselves, "1": the sheet always does
  female: Number(asked.get('female')) || 0, // share of women, for automation
  day: asked.has('day') ? Number(asked.get('day')) : null, // of the daily effect, for automation: days since 1970
  net: asked.get('net') === '1', // automation may ask outside services
  pax: Number(asked.get('pax')) || 0, // passengers of the airliner, 0 as many as it likes
};

/** The word and the bar that cover the page until the game can be seen. */
export const boot = {
  get covers() {
    return typeof document !== 'undefined' && document.querySelector('#boot:not(.off)') !== null;
  },
  hide: () => document.querySelector('#boot')?.classList.add('off'),
  show: () => document.querySelector('#boot')?.classList.remove('off'),
};

export function createRenderer(): WebGLRenderer {
  const canvas = document.querySelector<HTMLCanvasElement>('#view');
  if (!canvas) throw new Error('The page has no canvas.');
  sizeCanvas(canvas);
  const renderer = new WebGLRenderer({
    canvas,
    antialias: true,
    stencil: true,
    powerPreference: 'high-performance',
  });
  loopOverLamps();
  renderer.toneMapping = ACESFilmicToneMapping;
  renderer.toneMappingExposure = 1.05;
  renderer.autoClear = false;
  // To ask whether a program is sound waits for all that is being drawn. Broken ones still tell when they are used
  renderer.debug.checkShaderErrors = flags.test !== '';
  renderer.info.autoReset = false; // its figures are those of a whole frame, not of the last pass
  rememberUnpacking(renderer);
  return renderer;
}

/** Before it is drawn on: a new size later waits for the graphics card. */
function sizeCanvas(canvas: HTMLCanvasElement): void {
  const ratio = renderPixelRatio();
  canvas.width = Math.floor(innerWidth * ratio);
  canvas.height = Math.floor(innerHeight * ratio);
}

export function createCamera(far: number): PerspectiveCamera {
  return new PerspectiveCamera(S.player.fov, 1, 0.03, far);
}

/** Also when the quality of the picture changes. */
export function fitWindow({ renderer, camera }: Game): void {
  renderer.setPixelRatio(renderPixelRatio());
  renderer.setSize(innerWidth, innerHeight, false);
  camera.aspect = innerWidth / innerHeight;
  camera.updateProjectionMatrix();
}

/** Another map is another page. Unless it is to follow on what is seen, it is `covered`: two frames later that has been drawn. */
export function openPage(query: string, covered = true): void {
  const leave = () => location.replace(`?${query}`);
  if (covered) {
    boot.show();
    requestAnimationFrame(() => requestAnimationFrame(leave));
  } else leave();
}

// Uploads of a part of a texture ask for these; unless they were set once, that waits for the graphics card.
function rememberUnpacking(renderer: WebGLRenderer): void {
  const gl = renderer.getContext();
  if (!(gl instanceof WebGL2RenderingContext)) return;
  const { state } = renderer;
  for (const name of [gl.UNPACK_ROW_LENGTH, gl.UNPACK_SKIP_PIXELS, gl.UNPACK_SKIP_ROWS]) {
    state.pixelStorei(name, 0);
  }
}
