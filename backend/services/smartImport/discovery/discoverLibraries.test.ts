/*
 * Checks how a library is found, from recorded paths and default folders through the deep search
 * to the rows that a scan reports. The Mac cases build real files under a temporary home, while
 * the Windows ones use a made-up computer and compare paths as text. Both replace the command
 * runner, so no test depends on the settings of the machine it runs on.
 */
import { join } from 'node:path';
import { overwriteWithJunk } from '@backend/db/testing/damage';
import { tempFolder } from '@backend/testing/tempFolder';
import { writeFiles } from '@backend/testing/writeFiles';
import Database from 'better-sqlite3';
import { describe, expect, it } from 'vitest';
// The program loads it when it first reads a library, which here would take some of a test's time.
import '../readers';
import { readLibrary } from '../readLibrary';
import { readDiscovered } from '../scanLibraries';
import { writeEasyWorshipProfile } from '../testing/sampleLibraries';
import { detectCloudProvider } from './cloudStorage';
import type { Computer } from './computer';
import { discoverLibraries, resolveLibraryPath } from './discoverLibraries';
import { type LibrarySpec, librarySpecs } from './librarySpecs';
import { readAllRecordedPaths } from './recordedPaths';

const ICLOUD_DOCUMENTS = 'Library/Mobile Documents/com~apple~CloudDocs/Documents';

/**
 * The files are empty, since discovery goes by names. By default every command fails, which leaves
 * a source with its default folders.
 */
function macWith(
  files: string[],
  run: Computer['run'] = () => Promise.reject(new Error('No such domain')),
): Computer {
  const home = tempFolder();
  writeFiles(home, Object.fromEntries(files.map((file) => [file, ''])));
  return { platform: 'darwin', home, env: {}, run };
}

function specOf(computer: Computer, app: string): LibrarySpec {
  const spec = librarySpecs(computer).find((candidate) => candidate.app === app);
  if (!spec) throw new Error(`No source ${app}`);
  return spec;
}

/**
 * Cuts off the home folder and the separator after it, so that expectations can be relative.
 * Nothing found stays undefined.
 */
async function find(computer: Computer, app: string, deep = false) {
  return (await resolveLibraryPath(computer, specOf(computer, app), { deep }))?.slice(
    computer.home.length + 1,
  );
}

describe('on a Mac', () => {
  it("trusts the program's settings over its default folder, and takes a library's siblings with it", async () => {
    const files = ['Documents/ProPresenter/Libraries/Old/a.pro', 'My Church/Libraries/Hymns/b.pro'];
    // The reply needs the temporary home, which exists only once macWith has returned. The closure
    // may name `recorded` because it runs later, during the search.
    const recorded: Computer = macWith(
      files,
      async () => `"file://${recorded.home}/My%20Church/Libraries/Hymns/";`,
    );

    // The recorded path leads to Hymns, which normalizePath cuts back to Libraries. Without a
    // recorded path, the descent from the default folder reaches Old and is cut back the same way.
    expect(await find(recorded, 'propresenter7')).toBe('My Church/Libraries');
    expect(await find(macWith(files), 'propresenter7')).toBe('Documents/ProPresenter/Libraries');
  });

  it('searches the whole computer only when asked, for the fullest folder that is not a general one', async () => {
    // Each of these three folders holds three songs, more than the right answer's two, so any of
    // them would win if it were not ruled out: Desktop as a general folder, Slides.app by its
    // extension and Music by its name.
    const loose = ['a', 'b', 'c'].flatMap((name) => [
      `Desktop/${name}.pro`,
      `Desktop/Slides.app/${name}.pro`,
      `Music/${name}.pro`,
    ]);
    const computer = macWith([
      ...loose,
      'Desktop/Few/a.pro',
      'Church/AV/Songs/a.pro',
      'Church/AV/Songs/b.pro',
    ]);

    expect(await find(computer, 'propresenter7')).toBeUndefined();
    // Few is reached first but has one song against two, so this also proves the ranking.
    expect(await find(computer, 'propresenter7', true)).toBe('Church/AV/Songs');
  });

  it('reports a library that iCloud has offloaded, and always offers the two kinds of loose files', async () => {
    // Two names unwrap to .pro6 files, one of them in a subfolder and with its ending in capitals.
    // The third unwraps to c.mp4 and must not be counted, hence 2 below.
    const computer = macWith(
      ['.a.pro6.icloud', 'Hymns/.b.pro6.ICLOUD', '.c.mp4.icloud'].map(
        (name) => `${ICLOUD_DOCUMENTS}/ProPresenter6/${name}`,
      ),
    );

    expect((await readDiscovered(await discoverLibraries(computer), readLibrary)).sources).toMatchObject([
      { app: 'propresenter6', songCount: 0, cloudSync: { provider: 'iCloud Drive', notDownloadedCount: 2 } },
      { app: 'pptx', needsFolderPicker: true },
      { app: 'songselect', needsFolderPicker: true },
    ]);
  });

  it('gives a row to a library that is locked or corrupt, rather than hiding it', async () => {
    const computer = macWith([]);
    const words = join(
      writeEasyWorshipProfile(join(computer.home, 'Default'), [{ title: 'A', words: 'a' }]),
      'SongWords.db',
    );
    // Skips the search and reads the library afresh on each call, so the same row can be checked
    // after each kind of damage.
    const rows = async () =>
      (
        await readDiscovered(
          [{ spec: specOf(computer, 'easyworship7'), libraryPath: computer.home, appInstalled: true }],
          readLibrary,
        )
      ).sources;

    // An exclusive transaction keeps other connections from reading the file until this one
    // closes, which must happen before the file is overwritten.
    const holder = new Database(words).exec('BEGIN EXCLUSIVE');
    expect(await rows()).toMatchObject([{ songCount: 0, notices: [{ kind: 'library-locked' }] }]);

    holder.close();
    overwriteWithJunk(words);
    expect(await rows()).toMatchObject([{ error: 'file is not a database' }]);
  });
});

describe('on Windows', () => {
  // APPDATA and the x86 program folder are left unset, so the expected paths below show the
  // fallbacks beside the one overridden folder.
  const pc: Computer = {
    platform: 'win32',
    home: 'C:\\Users\\AV',
    env: { ProgramFiles: 'D:\\Apps' },
    run: async (command) =>
      command === 'reg'
        ? 'HKCU\\x\r\n    A    REG_SZ    C:\\\r\n    Path    REG_SZ    E:\\Our Songs\\EasyWorship\\\r\n'
        : '/not/for/windows',
  };

  it('looks in the Windows places, and hands over the folder that holds every profile', () => {
    expect(specOf(pc, 'propresenter7').candidatePaths?.[0]).toBe(
      'C:\\Users\\AV\\AppData\\Roaming\\RenewedVision\\ProPresenter\\LocalWorkspaces\\ProPresenter\\Libraries',
    );
    expect(specOf(pc, 'easyworship7').installMarkers).toEqual([
      'D:\\Apps\\Softouch',
      'C:\\Program Files (x86)\\Softouch',
    ]);
    // Data, databases, V6.1 and the profile name Youth are dropped, whatever the case of the
    // letters.
    expect(specOf(pc, 'easyworship7').normalizePath?.('E:\\EW\\Youth\\V6.1\\databases\\Data')).toBe('E:\\EW');
  });

  it('reads paths from the registry, once each', async () => {
    // Three registry keys get the same reply, yet its path may appear once. The extra Mac probe
    // would bring in the other reply if it were run on Windows.
    const probes = [
      ...(specOf(pc, 'easyworship7').recordedProbes ?? []),
      { kind: 'macDefaults', domain: 'x' } as const,
    ];
    expect(await readAllRecordedPaths(pc, probes)).toEqual(['E:\\Our Songs\\EasyWorship']);
  });

  it("reads ProPresenter's workspaces, the active one first", async () => {
    const computer = macWith([]);
    // The second stringify escapes the quotes of the first, and the slice removes the outer pair,
    // leaving the workspace as escaped JSON inside a string.
    const escaped = (workspace: object) => JSON.stringify(JSON.stringify(workspace)).slice(1, -1);
    // The active workspace is last here but must come out first, and the entry that does not parse
    // must not cost the others.
    const list = [escaped({ Path: 'C:\\Old\\' }), 'not json', escaped({ Path: 'D:\\New', Active: true })];
    writeFiles(computer.home, { settings: `Base=1;\r\nWorkspaces=${JSON.stringify(list)};` });

    expect(
      await readAllRecordedPaths(computer, [{ kind: 'proPresenterPathSettings', file: '~/settings' }]),
    ).toEqual(['D:\\New\\Libraries', 'C:\\Old\\Libraries']);
  });
});

// Acme matches no listed drive, so its name is taken from the CloudStorage folder up to the
// hyphen. Boxes must not pass for Box, whose pattern needs a slash after the name.
it.each([
  ['C:\\Users\\AV\\OneDrive - St Mark\\Songs', 'OneDrive'],
  ['G:\\My Drive', 'Google Drive'],
  ['/Users/av/Library/CloudStorage/Acme-Office/Songs', 'Acme'],
  ['/Users/av/Documents/Boxes', undefined],
])('names the cloud drive of %s', (path, provider) => {
  expect(detectCloudProvider(path)).toBe(provider);
});
