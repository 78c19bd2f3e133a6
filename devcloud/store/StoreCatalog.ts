import { hash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { StoreManifestEntry, StorePreset } from '@cloud/store';
import type { PresetDocument } from '@shared/presets/document';
import type { ObjectStorage } from '../storage/ObjectStorage';
import { setDesign } from './designs/setDesign';
import { STORE_DESIGNS, type StoreDesign } from './designs/storeDesigns';
import {
  packageNameOf,
  STORE_FILES,
  type StoreMediaName,
  storeMediaIdOf,
  storeMediaKindOf,
} from './designs/storeMedia';

interface ShelvedPackage {
  kind: 'video' | 'image';
  sha256: string;
}

/** One design, with everything that a computer installs with it. */
export interface ShelvedDesign {
  id: string;
  entry: Omit<StorePreset, 'id' | 'thumbnailUrl'>;
  preset: PresetDocument;
  /** Of the preset as it is sent. */
  sha256: string;
  /** By media id. */
  packages: Map<string, ShelvedPackage>;
}

const packageFiles = new Map<StoreMediaName, Buffer>();

/** Read once, however many stand-ins a test run starts. */
function readPackage(name: StoreMediaName): Buffer {
  const file = packageFiles.get(name) ?? readFileSync(join(STORE_FILES, packageNameOf(name)));
  packageFiles.set(name, file);
  return file;
}

/** Under which name the storage has a file of the store. */
export const storeObjectKey = (sha256: string) => `store/${sha256}`;

/** What the store has now. */
export class StoreCatalog {
  readonly #designs = new Map<string, ShelvedDesign>();

  constructor(private readonly storage: ObjectStorage) {
    for (const design of STORE_DESIGNS) this.publish(this.#shelve(design));
  }

  list(): ShelvedDesign[] {
    return [...this.#designs.values()];
  }

  find(id: string): ShelvedDesign | undefined {
    return this.#designs.get(id);
  }

  manifest(): StoreManifestEntry[] {
    return this.list().map(({ id, entry, sha256 }) => ({
      id,
      name: entry.name,
      version: entry.version,
      checksum: sha256,
    }));
  }

  publish(design: ShelvedDesign): void {
    this.#designs.set(design.id, design);
  }

  /** Publishes the next version of a design. */
  revise(id: string, change: (preset: PresetDocument) => PresetDocument): void {
    const design = this.#designs.get(id);
    if (!design) throw new Error(`The store has no ${id}`);

    const preset = change(design.preset);
    const entry = { ...design.entry, version: design.entry.version + 1 };
    this.publish({ ...design, entry, preset, sha256: this.#keep(JSON.stringify(preset)) });
  }

  withdraw(id: string): void {
    this.#designs.delete(id);
  }

  #shelve({ id, name, contentType, look, media, ...texts }: StoreDesign): ShelvedDesign {
    const preset = setDesign(id, name, contentType, look);
    const packages = new Map(
      media.map((medium) => [
        storeMediaIdOf(medium),
        { kind: storeMediaKindOf(medium), sha256: this.#keep(readPackage(medium)) },
      ]),
    );
    const entry = { name, contentType, version: 1, featured: false, ...texts };
    return { id, entry, preset, packages, sha256: this.#keep(JSON.stringify(preset)) };
  }

  /** Answers the digest by which the file is found and checked. */
  #keep(file: string | Uint8Array): string {
    const bytes = Buffer.from(file);
    const sha256 = hash('sha256', bytes);
    this.storage.keep(storeObjectKey(sha256), [bytes]);
    return sha256;
  }
}
