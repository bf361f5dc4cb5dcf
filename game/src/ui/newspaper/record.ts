// record.ts: what a scenario tells the newspaper of its end.

export interface PaperRecord {
  ok: boolean; // passed
  title: string; // the end as the player reads it: it chooses the headline
  lines: string[]; // in the player's language: "label  value", "label: value", or sentences
  blame?: string[]; // what the player did wrong, in sentences
  keys: (readonly [key: string, label: string])[]; // shown under the page
  map: string; // traffic, or a drill
  dead: boolean; // the player's officer, as in all that follows
  hits: number;
  time: string; // "1:05"
  peak: number; // highest heart rate, 1/min; 0 when nobody measured it
  sus: Suspect[];
  hitLog: OfficerHit[];
  hostages?: { n: number; dead: number } | null;
  event?: string | null; // of a traffic stop
  gunfire?: boolean; // somebody fired a gun in it
  photo?: string; // address of a printed picture, once it is there
  photo2?: string; // of a weapon
  photo2Kind?: string;
}

export interface Suspect {
  arm: string; // kind of weapon at the start of the fight, or "fists"; '' for who fought nobody
  dead: boolean;
  cuffed: boolean;
  down: boolean;
}

export interface OfficerHit {
  kind: 'bullet' | 'stab' | 'blunt' | 'blast' | 'burn';
  vest?: boolean; // stopped the bullet
  less?: boolean; // less-lethal
}
