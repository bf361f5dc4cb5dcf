// recent.ts: keeps the few things that were made last.

export class Recent<T> {
  private readonly made = new Map<string, T>();

  constructor(private readonly most: number) {}

  get(key: string, make: () => T): T {
    const known = this.made.get(key);
    if (known !== undefined) return known;
    const thing = make();
    this.made.set(key, thing);
    if (this.made.size > this.most) this.made.delete([...this.made.keys()][0]);
    return thing;
  }
}
