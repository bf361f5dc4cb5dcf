// stored.ts: what the browser remembers for the next visit, as text. A page may be denied its storage, and a storage may
// be full: then things last until the page is left.

export function stored(key: string): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

export function store(key: string, text: string): void {
  try {
    localStorage.setItem(key, text);
  } catch {
    // Nobody need be told.
  }
}
