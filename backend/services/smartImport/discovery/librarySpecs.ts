import type { DetectedApp } from '@shared/import/importedSong';
import { POWERPOINT_FILE } from '../pptx/powerPointFile';
import { evictedRealName } from './cloudStorage';
import { type Computer, expandPath, forPlatform, pathsOf } from './computer';
import type { RecordedProbe } from './recordedPaths';

/** Everything that discovery knows of one source. The readers never look for a library; they are handed a folder. */
export interface LibrarySpec extends DetectedApp {
  recordedProbes?: RecordedProbe[];
  /** Where the library, or a folder above it, usually lies. */
  candidatePaths?: string[];
  /** Matches the name of one song file. */
  libraryFilePattern: RegExp;
  /** Whether a folder with these files is the library, where one song file is not the test. */
  isLibraryDir?(files: string[]): boolean;
  /** Turns the folder that matched into the one for the reader. */
  normalizePath?(dir: string): string;
  /** The program's own data folders, which a deep search trusts over loose files elsewhere. */
  crawlRoots?: string[];
  /** Any one of these means that the program is installed. */
  installMarkers?: string[];
  picker: { title: string; message: string; buttonLabel: string };
  /** A folder found is only a guess, for the picker to start in. */
  confirmBeforeUse?: true;
  /** Offered although nothing is installed. */
  alwaysOffer?: true;
}

export const ICLOUD_DRIVE = '~/Library/Mobile Documents/com~apple~CloudDocs';
export const PUBLIC_DOCUMENTS = 'C:/Users/Public/Documents';

const RENEWED_VISION_KEY: RecordedProbe = { kind: 'winRegistry', key: 'HKCU\\Software\\Renewed Vision' };

/** In the order in which the dialog lists them. */
export function librarySpecs(computer: Computer): LibrarySpec[] {
  return [proPresenter7, proPresenter6, easyWorship, openLp, powerPoint, songSelect].map((specFor) =>
    specFor(computer),
  );
}

function programFilesDirs({ env }: Computer, folder: string): string[] {
  return [env.ProgramFiles ?? 'C:/Program Files', env['ProgramFiles(x86)'] ?? 'C:/Program Files (x86)'].map(
    (root) => `${root}/${folder}`,
  );
}

function proPresenter7(computer: Computer): LibrarySpec {
  const roaming = `${computer.env.APPDATA ?? '~/AppData/Roaming'}/RenewedVision/ProPresenter`;
  const domain = 'com.renewedvision.propresenter';

  return {
    app: 'propresenter7',
    label: 'ProPresenter 7',
    recordedProbes: [
      { kind: 'macDefaults', domain, key: 'savedCurrentLibraryPlaylistURLKey' },
      { kind: 'macDefaults', domain },
      RENEWED_VISION_KEY,
      { kind: 'proPresenterPathSettings', file: `${roaming}/PathSettings.proPaths` },
    ],
    candidatePaths: forPlatform(computer, {
      mac: [
        '~/Library/Application Support/RenewedVision/ProPresenter/UserWorkspaces/ProPresenter/Libraries',
        '~/Documents/ProPresenter/UserWorkspaces/ProPresenter/Libraries',
        '~/Documents/ProPresenter/Libraries',
        '~/Documents/ProPresenter',
      ],
      windows: [
        `${roaming}/LocalWorkspaces/ProPresenter/Libraries`,
        `${roaming}/UserWorkspaces/ProPresenter/Libraries`,
        '~/Documents/ProPresenter/UserWorkspaces/ProPresenter/Libraries',
        '~/Documents/ProPresenter/Libraries',
        '~/Documents/ProPresenter 7/Libraries',
        '~/Documents/ProPresenter 7',
        '~/Documents/ProPresenter',
      ],
    }),
    libraryFilePattern: /\.(pro7?|probundle)$/i,
    // A hit on one library hands the reader its siblings too.
    normalizePath: (dir) => /^(.*[/\\]Libraries)[/\\][^/\\]+$/i.exec(dir)?.[1] ?? dir,
    crawlRoots: forPlatform(computer, {
      mac: ['~/Library/Application Support/RenewedVision'],
      windows: ['~/Documents'],
    }),
    installMarkers: forPlatform(computer, {
      mac: ['/Applications/ProPresenter.app', '/Applications/ProPresenter 7.app'],
      windows: programFilesDirs(computer, 'Renewed Vision/ProPresenter'),
    }),
    picker: {
      title: 'Find your ProPresenter 7 library',
      message: 'Choose your ProPresenter library folder (or any folder containing your .pro song files).',
      buttonLabel: 'Open Library Folder',
    },
  };
}

function proPresenter6(computer: Computer): LibrarySpec {
  const songFile = /\.pro6$/i;

  return {
    app: 'propresenter6',
    label: 'ProPresenter 6',
    recordedProbes: [{ kind: 'macDefaults', domain: 'com.renewedvision.propresenter6' }, RENEWED_VISION_KEY],
    candidatePaths: forPlatform(computer, {
      // iCloud's copy of Documents first: it can be read without the system asking for permission.
      mac: [`${ICLOUD_DRIVE}/Documents`, '~/Documents'].flatMap((base) => [
        `${base}/ProPresenter 6`,
        `${base}/ProPresenter6`,
      ]),
      windows: [PUBLIC_DOCUMENTS, '~/Documents'].flatMap((base) => [
        `${base}/ProPresenter6`,
        `${base}/ProPresenter 6`,
      ]),
    }),
    libraryFilePattern: songFile,
    // A library that iCloud has wholly offloaded is still found, so that the dialog can say so.
    isLibraryDir: (files) => files.some((name) => songFile.test(evictedRealName(name) ?? name)),
    crawlRoots: forPlatform(computer, { mac: [`${ICLOUD_DRIVE}/Documents`], windows: [PUBLIC_DOCUMENTS] }),
    installMarkers: forPlatform(computer, {
      mac: ['/Applications/ProPresenter 6.app', '/Applications/ProPresenter6.app'],
      windows: programFilesDirs(computer, 'Renewed Vision/ProPresenter 6'),
    }),
    picker: {
      title: 'Allow access to ProPresenter 6 library',
      message:
        "Your ProPresenter 6 library is in Documents. It's already open to the right folder — just click Open.",
      buttonLabel: 'Open Library Folder',
    },
  };
}

/** Versions 6 and 7 keep the same files in the same place, so one row serves both. */
function easyWorship(computer: Computer): LibrarySpec {
  const windowsRoots = [`${PUBLIC_DOCUMENTS}/Softouch`, '~/Documents/Softouch'];
  const registryKeys = [
    'HKCU\\Software\\EasyWorship',
    'HKCU\\Software\\Softouch',
    'HKLM\\SOFTWARE\\SoftouchDevelopment,Inc',
  ];

  return {
    app: 'easyworship7',
    label: 'EasyWorship',
    recordedProbes: registryKeys.map((key) => ({ kind: 'winRegistry', key })),
    candidatePaths: forPlatform(computer, {
      mac: ['/Users/Shared/Softouch/Easyworship'],
      windows: windowsRoots.map((root) => `${root}/EasyWorship`),
    }),
    libraryFilePattern: /^(songs|songwords)\.db$/i,
    isLibraryDir: (files) =>
      ['songs.db', 'songwords.db'].every((wanted) => files.some((name) => name.toLowerCase() === wanted)),
    // Each profile has a library of its own; the reader gets the folder that holds them all.
    normalizePath: (dir) => /^(.+)[/\\][^/\\]+[/\\]v6\.1[/\\]Databases[/\\]Data$/i.exec(dir)?.[1] ?? dir,
    crawlRoots: forPlatform(computer, { mac: ['/Users/Shared/Softouch'], windows: windowsRoots }),
    installMarkers: forPlatform(computer, {
      mac: ['/Applications/EasyWorship.app'],
      windows: programFilesDirs(computer, 'Softouch'),
    }),
    picker: {
      title: 'Find your EasyWorship library',
      message: `Choose your EasyWorship profile folder (the one containing Databases${pathsOf(computer).sep}Data).`,
      buttonLabel: 'Open Library Folder',
    },
  };
}

function openLp(computer: Computer): LibrarySpec {
  const mac = '~/Library/Application Support/openlp';
  const windows = '~/AppData/Roaming/openlp';
  const other = '~/.local/share/openlp';

  return {
    app: 'openlp',
    label: 'OpenLP',
    recordedProbes: [
      { kind: 'macDefaults', domain: 'org.openlp.OpenLP' },
      { kind: 'winRegistry', key: 'HKCU\\Software\\OpenLP' },
      { kind: 'configFile', file: '~/.config/openlp/openlp.conf' },
      { kind: 'configFile', file: '~/.openlp/openlp.conf' },
    ],
    candidatePaths: [`${mac}/Data`, mac, `${windows}/data`, other].map((root) =>
      expandPath(computer, `${root}/songs`),
    ),
    libraryFilePattern: /^songs\.sqlite$/i,
    crawlRoots: forPlatform(computer, { mac: [mac], windows: [windows], other: [other] }),
    installMarkers: forPlatform(computer, {
      mac: ['/Applications/OpenLP.app'],
      windows: programFilesDirs(computer, 'OpenLP'),
      other: ['/usr/share/openlp'],
    }),
    picker: {
      title: 'Find your OpenLP data folder',
      message: 'Choose your OpenLP data folder (the one containing songs/songs.sqlite).',
      buttonLabel: 'Open Data Folder',
    },
  };
}

const WE_WILL_LOOK = "We'll look through it, and the folders inside it, and find them for you.";

function powerPoint(computer: Computer): LibrarySpec {
  return {
    app: 'pptx',
    label: 'PowerPoint files',
    libraryFilePattern: POWERPOINT_FILE,
    installMarkers: forPlatform(computer, {
      mac: ['/Applications/Microsoft PowerPoint.app'],
      windows: programFilesDirs(computer, 'Microsoft Office'),
    }),
    picker: {
      title: 'Select your PowerPoint songs folder',
      message: `Pick the folder with your PowerPoint songs. ${WE_WILL_LOOK}`,
      buttonLabel: 'Select Folder',
    },
    confirmBeforeUse: true,
    alwaysOffer: true,
  };
}

function songSelect(computer: Computer): LibrarySpec {
  return {
    app: 'songselect',
    label: 'CCLI SongSelect files',
    candidatePaths: [expandPath(computer, '~/Downloads')],
    libraryFilePattern: /\.txt$/i,
    picker: {
      title: 'Select your SongSelect downloads folder',
      message: `Pick the folder with your SongSelect downloads, like Downloads. ${WE_WILL_LOOK}`,
      buttonLabel: 'Select Folder',
    },
    confirmBeforeUse: true,
    alwaysOffer: true,
  };
}
