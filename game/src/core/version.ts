// version.ts: the game's version, shown to the player.

export const VERSION = '0.1.5';
