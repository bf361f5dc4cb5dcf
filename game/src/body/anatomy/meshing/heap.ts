// heap.ts: the collapses that wait, cheapest first. More than a million of them pass through: flat arrays.

const FIELDS = 4; // u, v and the versions of both

export class Heap {
  size = 0;
  /** The last one popped: u moves onto v, as they were in these versions. */
  readonly top = new Int32Array(FIELDS);
  private keys = new Float64Array(1 << 12);
  private values = new Int32Array(FIELDS << 12);

  push(key: number, u: number, v: number, versionU: number, versionV: number): void {
    if (this.size === this.keys.length) this.grow();
    const { keys, values } = this;
    let i = this.size++;
    while (i > 0) {
      const parent = (i - 1) >> 1;
      if (keys[parent] <= key) break;
      this.move(parent, i);
      i = parent;
    }
    keys[i] = key;
    values[FIELDS * i] = u;
    values[FIELDS * i + 1] = v;
    values[FIELDS * i + 2] = versionU;
    values[FIELDS * i + 3] = versionV;
  }

  /** Into `top`; only while there are any. */
  pop(): void {
    const { keys, values, top } = this;
    for (let f = 0; f < FIELDS; f++) top[f] = values[f];
    const last = --this.size;
    const key = keys[last];
    let i = 0;
    for (;;) {
      let child = 2 * i + 1;
      if (child >= last) break;
      if (child + 1 < last && keys[child + 1] < keys[child]) child++;
      if (keys[child] >= key) break;
      this.move(child, i);
      i = child;
    }
    this.move(last, i);
  }

  private move(from: number, to: number): void {
    this.keys[to] = this.keys[from];
    for (let f = 0; f < FIELDS; f++) this.values[FIELDS * to + f] = this.values[FIELDS * from + f];
  }

  private grow(): void {
    const { keys, values } = this;
    this.keys = new Float64Array(2 * keys.length);
    this.keys.set(keys);
    this.values = new Int32Array(2 * values.length);
    this.values.set(values);
  }
}
