import { isRecord } from '@shared/utils/isRecord';
import { XMLParser } from 'fast-xml-parser';
import { MAX_XML_MARKS } from './readLimits';

export interface XmlElement {
  /** Without its namespace prefix. */
  name: string;
  /** By name as written, prefix included. */
  attributes: Record<string, string | undefined>;
  children: XmlElement[];
  /** The element's own text, exactly as written, and apart from it that of its CDATA sections. */
  text: string;
  cdata: string;
}

const NAMED_ENTITIES: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'" };

// Entities are decoded below, so that a document's own definitions are never expanded.
const parser = new XMLParser({
  preserveOrder: true,
  ignoreAttributes: false,
  attributeNamePrefix: '',
  cdataPropName: '#cdata',
  trimValues: false,
  parseTagValue: false,
  processEntities: false,
});

/** The document, as a nameless element around its root. Throws when the text is not well-formed, or over the limit. */
export function parseXml(xml: string): XmlElement {
  if (xml.matchAll(/[<=]/g).drop(MAX_XML_MARKS).some(Boolean))
    throw new Error('The document has too many elements');

  return toElement('', parser.parse(xml.trim(), true), undefined);
}

export function childrenNamed(parent: XmlElement | undefined, name: string): XmlElement[] {
  return parent?.children.filter((child) => child.name === name) ?? [];
}

/** Follows the first child of each name in turn. */
export function childAt(parent: XmlElement | undefined, ...path: string[]): XmlElement | undefined {
  return path.reduce((element, name) => element?.children.find((child) => child.name === name), parent);
}

function nodesOf(content: unknown): Record<string, unknown>[] {
  return Array.isArray(content) ? content.filter(isRecord) : [];
}

function textOf(nodes: Record<string, unknown>[]): string {
  return nodes.map((node) => node['#text'] ?? '').join('');
}

function toElement(tag: string, content: unknown, attributes: unknown): XmlElement {
  const nodes = nodesOf(content);
  const attributeList = Object.entries(isRecord(attributes) ? attributes : {});

  return {
    name: tag.slice(tag.indexOf(':') + 1),
    attributes: Object.fromEntries(
      attributeList.map(([name, value]) => [name, decodeEntities(String(value))]),
    ),
    children: nodes.flatMap((node) => {
      const childTag = Object.keys(node).find((key) => !/^[#:?]/.test(key));
      return childTag ? toElement(childTag, node[childTag], node[':@']) : [];
    }),
    text: decodeEntities(textOf(nodes)),
    cdata: textOf(nodes.flatMap((node) => nodesOf(node['#cdata']))),
  };
}

function decodeEntities(text: string): string {
  return text.replace(
    /&(?:(amp|lt|gt|quot|apos)|#(x[\da-f]+|\d+));/gi,
    (entity, name?: string, code?: string) => {
      if (name) return NAMED_ENTITIES[name] ?? entity;

      const codePoint = Number(`0${code}`);
      return codePoint <= 0x10ffff ? String.fromCodePoint(codePoint) : entity;
    },
  );
}
