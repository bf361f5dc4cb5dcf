// report.ts: what the author of a pack is told about it, line by line, in both languages.

export interface ReportEntry {
  lvl: 'err' | 'warn' | 'ok';
  zh: string;
  en: string;
}

export class PackReport {
  readonly list: ReportEntry[] = [];

  err(zh: string, en: string): void {
    this.list.push({ lvl: 'err', zh, en });
  }

  warn(zh: string, en: string): void {
    this.list.push({ lvl: 'warn', zh, en });
  }

  ok(zh: string, en: string): void {
    this.list.push({ lvl: 'ok', zh, en });
  }

  get errors(): number {
    return this.count('err');
  }

  get warnings(): number {
    return this.count('warn');
  }

  private count(lvl: ReportEntry['lvl']): number {
    return this.list.filter((entry) => entry.lvl === lvl).length;
  }
}

export const makeReport = (): PackReport => new PackReport();
