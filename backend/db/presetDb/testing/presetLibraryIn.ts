import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { onTestFinished } from 'vitest';
import { UnifiedPresetDatabase } from '../UnifiedPresetDatabase';

/** A library, not yet open, over the given files by preset id. A text is written as it stands. */
export function presetLibraryIn(folder: string, files: Record<string, unknown> = {}): UnifiedPresetDatabase {
  const library = new UnifiedPresetDatabase(folder);
  onTestFinished(() => library.close());

  mkdirSync(library.files.dir, { recursive: true });
  for (const [id, content] of Object.entries(files)) {
    writeFileSync(
      join(library.files.dir, `${id}.json`),
      typeof content === 'string' ? content : JSON.stringify(content),
    );
  }
  return library;
}
