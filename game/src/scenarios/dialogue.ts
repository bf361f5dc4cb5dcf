// dialogue.ts: what people say one after the other in a scenario, and what happens at each line.

/** `who` is empty for the narrator. */
export interface Line {
  readonly who: string;
  readonly text: string; // may be empty
  readonly dur?: number; // s; 2.6
  readonly fn?: () => void;
}

/** Whoever keeps the lines that are still to come. */
interface Stage {
  dialog: Line[];
  dlgT: number; // s of world time until the next one; 0: nobody speaks
  readonly ui: { say(who: string, text: string, dur: number): void };
}

const DUR = 2.6; // s
const OVERLAP = 0.3; // s: no gap flickers between two lines

export function talk(stage: Stage, lines: readonly Line[]): void {
  stage.dialog.push(...lines);
  if (stage.dlgT <= 0) stage.dlgT = 0.001;
}

export function stepDialogue(stage: Stage, dt: number): void {
  if (stage.dlgT <= 0) return;
  stage.dlgT -= dt;
  if (stage.dlgT > 0) return;
  stage.dlgT = 0;
  const line = stage.dialog.shift();
  if (!line) return;
  const { who, text, dur = DUR, fn } = line;
  if (text) stage.ui.say(who, text, dur + OVERLAP);
  stage.dlgT = dur; // before its action, which may add lines
  fn?.();
}
