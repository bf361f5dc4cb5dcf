// database.ts: what the browser keeps of players' files. Each call opens the database anew, works in one transaction and
// closes it again, so that no open page stops another one's update.

/** The stores by name, each with the field that is its key, or null for keys given with each record. */
export type Stores = Readonly<Record<string, string | null>>;

type Open = (store: string) => IDBObjectStore;

/** Records come back as they lie there, perhaps written by an older version: check them field by field. */
export class Database {
  constructor(
    private readonly name: string,
    private readonly version: number,
    private readonly stores: Stores,
  ) {}

  get(store: string, key: IDBValidKey): Promise<unknown> {
    return this.read(store, (records) => records.get(key));
  }

  all(store: string): Promise<unknown[]> {
    return this.read(store, (records) => records.getAll());
  }

  /** One record after another, so that a shelf of large ones never lies in memory whole. */
  async visit(store: string, look: (record: unknown) => void): Promise<void> {
    await this.work([store], 'readonly', (open) => {
      const request = open(store).openCursor();
      request.onsuccess = () => {
        if (!request.result) return;
        look(request.result.value);
        request.result.continue();
      };
    });
  }

  /** All of it, or nothing: fails when the browser refuses, as it does on a full disk. `act` may read before it writes. */
  change(stores: readonly string[], act: (open: Open) => void): Promise<void> {
    return this.work(stores, 'readwrite', act);
  }

  private async read<T>(store: string, ask: (records: IDBObjectStore) => IDBRequest<T>): Promise<T> {
    let request: IDBRequest<T> | undefined;
    await this.work([store], 'readonly', (open) => {
      request = ask(open(store));
    });
    if (!request) throw new Error(`${store} was never asked`);
    return request.result;
  }

  private async work(
    stores: readonly string[],
    mode: IDBTransactionMode,
    act: (open: Open) => void,
  ): Promise<void> {
    const db = await this.open();
    try {
      await new Promise<void>((done, fail) => {
        const transaction = db.transaction(stores, mode);
        transaction.oncomplete = () => done();
        transaction.onerror = () => fail(transaction.error);
        transaction.onabort = () => fail(transaction.error ?? new Error(`${this.name}: given up`)); // a full disk
        act((store) => transaction.objectStore(store));
      });
    } finally {
      db.close();
    }
  }

  private open(): Promise<IDBDatabase> {
    return new Promise((done, fail) => {
      const request = indexedDB.open(this.name, this.version);
      request.onupgradeneeded = () => {
        const there = request.result.objectStoreNames;
        for (const [store, keyPath] of Object.entries(this.stores)) {
          if (!there.contains(store)) request.result.createObjectStore(store, { keyPath });
        }
      };
      request.onsuccess = () => done(request.result);
      request.onerror = () => fail(request.error);
    });
  }
}
