// list.ts: every file that the workshop makes, below game/, and the module that makes it.

import { SOUNDS } from './sound/list';

/** What a maker module exports as `make`. It gets the file's name, for modules that make many. */
export type Make = (file: string) => Promise<Uint8Array>;

export const ASSETS: Readonly<Record<string, string>> = {
  // What takes seconds comes first: the others are made meanwhile
  'models/anatomy.json': 'anatomy.ts',
  'assets/ui/developer.jpg': 'pictures/portrait.ts',
  'models/airbus.glb': 'airliner/airliner.ts',
  'models/Varnet.glb': 'pistol/pistol.ts',
  'models/AK.glb': 'guns/ak.ts',
  'models/shotgun.glb': 'guns/shotgun.ts',
  'models/barrett.glb': 'guns/barrett.ts',
  'models/UZI.glb': 'guns/uzi.ts',
  'models/revolver.glb': 'guns/revolver.ts',
  'models/AR.glb': 'guns/ar.ts',
  'models/MP5.glb': 'guns/mp5.ts',
  'models/firegun.glb': 'guns/firegun.ts',
  'models/taser.glb': 'guns/taser.ts',
  'models/rocket_launcher.glb': 'guns/rocket-launcher.ts',
  'models/item_launcher.glb': 'guns/item-launcher.ts',
  'models/scope/reddot.glb': 'optics/red-dot.ts',
  'models/scope/holo.glb': 'optics/holographic.ts',
  'models/scope/x4.glb': 'optics/four-power.ts',
  'models/texture/laptop_screen.png': 'pictures/screens.ts',
  'models/texture/laptop_screen_02.png': 'pictures/screens.ts',
  'models/texture/laptop_screen_03.png': 'pictures/screens.ts',
  'models/texture/screen.png.png': 'pictures/screens.ts',
  'models/texture/screen_02.png': 'pictures/screens.ts',
  'assets/ui/logo.png': 'pictures/logo.ts',
  ...SOUNDS,
};
