// rows.ts: what a benchmark hands to the printed table.

export interface Row {
  what: string;
  value: number;
  unit: string;
}
