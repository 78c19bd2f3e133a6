import { posix } from 'node:path';
import { childAt, childrenNamed, parseXml } from '../formats/xml';
import type { ZipArchive, ZipEntry } from '../formats/zipArchive';
import { decodeText } from '../sourceFiles';
import { reportDeckProblem } from './reportDeckProblem';

const SLIDE_PART = /^ppt\/slides\/slide(\d+)\.xml$/;

/** Reordering slides in PowerPoint never renames their parts, so the order of the names is only a fallback. */
export async function orderedSlideEntries(zip: ZipArchive): Promise<ZipEntry[]> {
  try {
    const listed = await listedSlideEntries(zip);
    if (listed) return listed;
  } catch (error) {
    reportDeckProblem('Malformed presentation.xml/rels, falling back to filename order', error);
  }

  const numberOf = ({ name }: ZipEntry) => Number(SLIDE_PART.exec(name)?.[1]);
  return zip.entries.filter(({ name }) => SLIDE_PART.test(name)).sort((a, b) => numberOf(a) - numberOf(b));
}

/** Null when any reference dangles: the fallback may misplace a slide, but this would drop one. */
async function listedSlideEntries(zip: ZipArchive): Promise<ZipEntry[] | null> {
  const parts = new Map(zip.entries.map((entry) => [entry.name, entry]));
  const readPart = async (name: string) => {
    const entry = parts.get(name);
    return entry && parseXml(decodeText(await zip.read(entry)));
  };

  const slideIds = childrenNamed(
    childAt(await readPart('ppt/presentation.xml'), 'presentation', 'sldIdLst'),
    'sldId',
  );
  const relationships = childrenNamed(
    childAt(await readPart('ppt/_rels/presentation.xml.rels'), 'Relationships'),
    'Relationship',
  );
  const targets = new Map(relationships.map(({ attributes }) => [attributes.Id, attributes.Target]));

  const entries = slideIds.flatMap(({ attributes }) => {
    // A slide has two ids; the one with a prefix is its relationship.
    const relationshipId = Object.entries(attributes).find(([name]) => /^(?!xmlns).+:id$/.test(name))?.[1];
    const target = relationshipId && targets.get(relationshipId);
    return (target && parts.get(resolvePartName(target))) || [];
  });
  return entries.length > 0 && entries.length === slideIds.length ? entries : null;
}

function resolvePartName(target: string): string {
  return target.startsWith('/') ? target.slice(1) : posix.join('ppt', target);
}
