// content.ts: what the pause menu is filled with. The main module decides it anew each time the menu is drawn.

import type { NameRecord } from '../../core/text';

export interface PauseTile {
  label: string;
  icon?: string; // of drawings.ts
  /** A place to go to. */
  pin?: boolean;
  /** The text "ON" or "OFF" of a switch. */
  state?: () => string;
  /** The menu stays open and shows the new state. */
  keep?: boolean;
  fn: () => void;
}

export interface PauseTab {
  id: string; // the text `menu.tab.` followed by it is the tab's name
  sub?: string; // a second, smaller line
  items?: PauseTile[];
  /** Fills a page of its own. */
  page?: (body: HTMLElement, compact: boolean) => void;
  /** Instead of showing a page. */
  action?: () => void;
}

/** Maps that players import. */
export interface CustomMapStore {
  list(): Promise<StoredMap[]>;
  /** Rejects when the file cannot be read. */
  add(file: File): Promise<StoredMap>;
  /** Also forgets that it was downloaded. */
  del(id: string): Promise<void>;
  current?: string;
  load(id: string): void;
}

export interface StoredMap {
  id: string;
  name: NameRecord;
  author?: string;
  size: number; // bytes
}

/** Packs of weapons that players load. */
export interface ModPackStore {
  list(): ModPack[];
  guns(): string[];
  /** Rejects with a line for the player when nothing was stored. */
  add(files: File[]): Promise<Imported>;
  /** Opens the pack's report. */
  preview(pack: ModPack): void;
  /** Also forgets that it was downloaded. */
  del(id: string): Promise<void>;
}

export interface ModPack {
  id: string;
  name: NameRecord;
  version?: string;
  files: number;
}

/** What has come into the game's own lists. */
export interface Imported {
  id: string; // of the pack or map
  line: string; // for the player
}

export interface PauseMaps {
  list: string[];
  scen?: string[];
  current: string;
  npc: boolean; // there are people on the current map
  load(id: string, npc: boolean): void;
  custom?: CustomMapStore;
  mods?: ModPackStore;
  service?: ModService;
  mainMenu?: () => void;
}

// ---- the service at which players publish maps and packs

export interface HostedMod {
  id: number;
  name: string;
  summary: string;
  author: string;
  thumb: string; // address of a picture, or empty
  downloads: number;
  file: HostedFile | null;
}

export interface HostedFile {
  id: number;
  name: string;
  size: number; // bytes, 0 when nobody knows
  url: string;
  version: string;
}

export type ModKind = 'pack' | 'map';

/** Errors carry what went wrong as their message: "busy", "unknown", "too big", or words of the service. */
export interface ModService {
  listMods(
    search: string,
    sort: 'popular' | 'new',
    offset: number,
  ): Promise<{ list: HostedMod[]; total: number }>;
  /** Where the service shows this game. */
  gamePage(): Promise<string | null>;
  /** The next listing is asked for anew. */
  refresh(): void;
  installState(mod: HostedMod): 'ok' | 'old' | null;
  /** Hands what it has loaded to `install`; the answer is the line to show. */
  download(
    mod: HostedMod,
    install: (kind: ModKind, file: File) => Promise<Imported>,
    progress: (text: string) => void,
  ): Promise<string>;
  /** The player has deleted what came from there, or may have: it can be installed again. */
  forget(kind: ModKind, id: string): void;
}
