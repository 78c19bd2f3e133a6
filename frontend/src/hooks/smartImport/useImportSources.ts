/*
 * Holds one row for each library found on this computer and lets the dialog change the rows.
 * Detection runs once on mount and fills them; after that, `setWanted` marks a row and `resolve`
 * looks for its songs, both finding the row by its app.
 */
import type { ImportSourceApp } from '@shared/import/importedSong';
import { useEffect, useState } from 'react';
import { autoDetect, resolveSource } from '@/services/smartImport/SmartImportService';
import { initialRow, resolvedRow, type SourceRow } from '@/services/smartImport/sourceRow';
import { createRendererLogger } from '@/utils/logger';

const logger = createRendererLogger('SmartImport');

/** The other programs' libraries on this computer. `rows` is null while they are being looked for. */
export function useImportSources() {
  const [rows, setRows] = useState<SourceRow[] | null>(null);

  useEffect(() => {
    autoDetect().then(
      ({ sources, songs }) => setRows(sources.map((source) => initialRow(source, songs))),
      (error: unknown) => {
        logger.error('Smart Import autodetect failed', error);
        // An empty list, not null, so that the search counts as over.
        setRows([]);
      },
    );
  }, []);

  // Works on the current rows, so a choice made while a library is loading is not overwritten by
  // older ones.
  const change = (app: ImportSourceApp, update: (row: SourceRow) => SourceRow) =>
    setRows((current) => current?.map((row) => (row.source.app === app ? update(row) : row)) ?? null);

  return {
    rows,

    setWanted: ({ source }: SourceRow, isWanted: boolean) =>
      change(source.app, (row) => ({ ...row, isWanted })),

    async resolve({ source }: SourceRow) {
      change(source.app, (row) => ({ ...row, isLoading: true }));

      const result = await resolveSource(source).catch((error: unknown) => {
        logger.error('A library could not be looked for', error);
        // A failure becomes an empty result, so the row still goes through `resolvedRow` below.
        return { songs: [], notices: [] };
      });
      change(source.app, (row) => resolvedRow(row, result));
    },
  };
}
