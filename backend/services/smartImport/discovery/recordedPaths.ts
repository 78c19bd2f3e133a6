import { readFile } from 'node:fs/promises';
import { z } from 'zod';
import { type Computer, expandPath } from './computer';

/** A place where another program's settings may say where its library is. */
export type RecordedProbe =
  | { kind: 'macDefaults'; domain: string; key?: string }
  | { kind: 'winRegistry'; key: string }
  | { kind: 'configFile' | 'proPresenterPathSettings'; file: string };

/** Settings name many unrelated paths, and each costs a folder listing later. */
const MAX_PATHS_PER_PROBE = 200;

const WINDOWS_PATH = /[a-z]:\\[^\r\n"';,<>|*?]+/gi;
const POSIX_PATH = /(?:file:\/\/)?~?\/(?:[^"';,<>|*?\s/]+\/)+[^"';,<>|*?\s/]*/g;

const workspaceSchema = z.object({ Path: z.string().trim().min(1), Active: z.unknown().optional() });

/** Every path that the probes record, the most specific of each first. Never rejects. */
export async function readAllRecordedPaths(
  computer: Computer,
  probes: readonly RecordedProbe[],
): Promise<string[]> {
  const paths: string[] = [];

  for (const probe of probes) {
    const text = await readProbeOutput(computer, probe).catch(() => '');
    paths.push(
      ...(probe.kind === 'proPresenterPathSettings'
        ? parseProPresenterPathSettings(text)
        : extractPaths(computer, text)),
    );
  }
  return [...new Set(paths)];
}

async function readProbeOutput(computer: Computer, probe: RecordedProbe): Promise<string> {
  switch (probe.kind) {
    case 'macDefaults':
      return computer.platform === 'darwin'
        ? computer.run('defaults', ['read', probe.domain, ...(probe.key ? [probe.key] : [])])
        : '';
    case 'winRegistry':
      return computer.platform === 'win32' ? computer.run('reg', ['query', probe.key, '/s']) : '';
    default:
      return readFile(expandPath(computer, probe.file), 'utf8');
  }
}

/** Settings are not parsed as a format: whatever has the shape of a path is tried, longest first. */
function extractPaths(computer: Computer, text: string): string[] {
  const matches = [...(text.match(WINDOWS_PATH) ?? []), ...(text.match(POSIX_PATH) ?? [])];
  const paths = new Set(matches.flatMap((match) => normalizeRecordedPath(computer, match) ?? []));
  return [...paths].sort((a, b) => b.length - a.length).slice(0, MAX_PATHS_PER_PROBE);
}

function normalizeRecordedPath(computer: Computer, raw: string): string | undefined {
  try {
    const decoded = raw.startsWith('file://') ? decodeURIComponent(new URL(raw).pathname) : raw;
    const bare = decoded.replace(/[\s;,)\]}]+$/, '').replace(/[/\\]+$/, '');
    const path = bare.startsWith('~') ? expandPath(computer, bare) : bare;
    return path.length > 3 ? path : undefined;
  } catch {
    return undefined;
  }
}

function tryParseJson(text: unknown): unknown {
  try {
    return JSON.parse(String(text));
  } catch {
    return undefined;
  }
}

/** ProPresenter lists its workspaces as a JSON array of strings, each one JSON escaped a second time. */
function parseProPresenterPathSettings(text: string): string[] {
  const list = tryParseJson(/Workspaces\s*=\s*(\[.*\])/s.exec(text)?.[1]);

  return (Array.isArray(list) ? list : [])
    .flatMap((element) => workspaceSchema.safeParse(tryParseJson(tryParseJson(`"${element}"`))).data ?? [])
    .sort((a, b) => Number(b.Active === true) - Number(a.Active === true))
    .map(({ Path }) => `${Path.replace(/[/\\]+$/, '')}${Path.includes('\\') ? '\\' : '/'}Libraries`);
}
