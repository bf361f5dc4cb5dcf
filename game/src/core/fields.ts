// fields.ts: reads a record that somebody else has written: an older version, another program, a player.

export type Fields = Readonly<Partial<Record<string, unknown>>>;

/** Empty where there is no record. */
export const fieldsOf = (value: unknown): Fields =>
  typeof value === 'object' && value !== null ? { ...value } : {};

/** Empty where there is no text. */
export const textOf = (value: unknown): string => (typeof value === 'string' ? value : '');
