import type { ImportNotice, ImportSourceApp } from '@shared/import/importedSong';

/** What one reader could not import. Notices of one kind and format are merged, and their counts added. */
export class NoticeList {
  readonly notices: ImportNotice[] = [];

  constructor(readonly app: ImportSourceApp) {}

  note(kind: ImportNotice['kind']): void {
    this.entry(kind);
  }

  count(kind: ImportNotice['kind'], count = 1, format?: string): void {
    if (count === 0) return;
    const notice = this.entry(kind, format);
    notice.count = (notice.count ?? 0) + count;
  }

  /** Counts the files of formats that we know of but cannot read; each format is named by its extension. */
  countUnsupported(files: readonly string[], formats: readonly string[]): void {
    for (const format of formats) {
      this.count(
        'unsupported-format',
        files.filter((file) => file.toLowerCase().endsWith(`.${format}`)).length,
        format,
      );
    }
  }

  private entry(kind: ImportNotice['kind'], format?: string): ImportNotice {
    const existing = this.notices.find((notice) => notice.kind === kind && notice.format === format);
    if (existing) return existing;

    const notice = { kind, app: this.app, ...(format && { format }) };
    this.notices.push(notice);
    return notice;
  }
}
