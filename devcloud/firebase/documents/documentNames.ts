/*
 * Translates between the full names that travel and the short paths that the store uses. Names are
 * built from the database the caller named, so it recognises them.
 */
import { z } from 'zod';
import type { StoredDocument } from '../../state/DocumentStore';
import { toWireFields } from './wireValues';

const DATABASE = /^projects\/[^/]+\/databases\/[^/]+/;
/**
 * The name may end right after `documents`, which gives the empty path, but `documentsX` does not
 * match.
 */
const ROOT = /^projects\/[^/]+\/databases\/[^/]+\/documents(?:\/|$)/;

/** Reads `projects/p/databases/(default)/documents/teams/grace` as `teams/grace`. */
export const documentName = z
  .string()
  .regex(ROOT)
  .transform((name) => name.replace(ROOT, ''));

/** The `projects/p/databases/(default)` that a caller names; each gets its own documents' names back. */
export const databaseName = z.string().regex(new RegExp(`${DATABASE.source}$`));

export function nameOf(database: string, path: string): string {
  return `${database}/documents/${path}`;
}

export function toWireDocument(database: string, { path, fields, createdAt, updatedAt }: StoredDocument) {
  return {
    name: nameOf(database, path),
    fields: toWireFields(fields),
    createTime: new Date(createdAt).toISOString(),
    updateTime: new Date(updatedAt).toISOString(),
  };
}
