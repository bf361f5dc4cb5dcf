// items.ts: what the debug menu can show. Whoever gives it its tabs writes them so.

export interface DebugTab {
  id: string;
  label: string;
  items: readonly DebugItem[];
}

export type DebugItem = HeaderItem | InfoItem | ToggleItem | RangeItem | ButtonItem | SelectItem;

export interface HeaderItem {
  type: 'header';
  label: string;
}

/** A text that is asked for again and again. It may have several lines. */
export interface InfoItem {
  type: 'info';
  fn: () => string;
}

/** Switches the member `key` of `obj`. */
export interface ToggleItem {
  type: 'toggle';
  label: string;
  obj: object;
  key: string;
  onChange?: (on: boolean) => void;
}

/** Sets the number `key` of `obj`. */
export interface RangeItem {
  type: 'range';
  label: string;
  obj: object;
  key: string;
  min: number;
  max: number;
  step?: number; // a hundredth of the range
  digits?: number; // behind the point, below 10; 3
  onChange?: (value: number) => void;
}

/** Without `text` the button itself bears the label. */
export interface ButtonItem {
  type: 'button';
  label: string;
  fn: () => void;
  text?: string;
}

export interface SelectItem {
  type: 'select';
  label: string;
  options: readonly (readonly [value: string, name: string])[];
  get: () => string;
  set: (value: string) => void;
}
