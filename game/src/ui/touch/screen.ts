// screen.ts: the whole screen for the game, held sideways.

/** Inside a gesture of the player. Refusals don't matter. */
export async function goFullscreen(): Promise<void> {
  try {
    await document.documentElement.requestFullscreen?.({ navigationUI: 'hide' });
    const { orientation }: { orientation?: { lock?(way: string): Promise<void> } } = screen;
    await orientation?.lock?.('landscape');
  } catch {
    // The game plays in the window that there is.
  }
}

const WRITES = '.dbg, input, textarea, select, [contenteditable]';

/** A long press selects nothing and opens no menu, but where one writes. `on`: whether fingers play. */
export function quietPage(on: () => boolean): void {
  document.addEventListener(
    'contextmenu',
    (event) => {
      const writes = event.target instanceof Element && event.target.closest(WRITES);
      if (on() && !writes) event.preventDefault();
    },
    true,
  );
}
