/*
 * Connects the document store to its routes: two long-polling channels, and two plain calls for
 * transactions. The plain calls go through `answered`, which finds the caller from the
 * authorization header, runs the work and turns a `StoreError` into its HTTP status and body.
 */
import { z } from 'zod';
import type { Answer } from '../../frame/answers';
import type { CloudRequest } from '../../frame/CloudRequest';
import type { ServiceFrame } from '../../frame/ServiceFrame';
import { isAllowed } from './accessRules';
import { callerOf } from './caller';
import { serveChannel } from './channel/serveChannel';
import { documentName, nameOf, toWireDocument } from './documentNames';
import { openListenStream } from './ListenStream';
import { StoreError } from './StoreError';
import { openWriteStream } from './writeStream';
import { commitWrites, write } from './writes';

const DOCUMENTS = '/v1/{database+}/documents';

/**
 * Keys that are not named here are dropped by the parse. The paths come out short, as
 * `teams/grace`, ready for `isAllowed` and the store.
 */
const batchGetRequest = z.object({ documents: z.array(documentName) });
const commitRequest = z.object({ writes: z.array(write).default([]) });

/** The church's documents, as a page reads, writes and listens to them. */
export function startDocuments(cloud: ServiceFrame): void {
  const { state } = cloud;

  // Finding the caller belongs inside the `try`, as a bad token throws a `StoreError` too. A
  // missing token gives a null `uid`, which is left to the work to refuse. Other errors are passed
  // on.
  function answered(request: CloudRequest, work: (uid: string | null) => unknown): Answer {
    try {
      return { json: work(callerOf(state.accounts, request.headers.authorization ?? '')) };
    } catch (error) {
      if (error instanceof StoreError) return { status: error.httpStatus, json: error.body };
      throw error;
    }
  }

  serveChannel(cloud, 'Listen', openListenStream);
  serveChannel(cloud, 'Write', openWriteStream);

  // The two calls of a transaction: it reads, and then commits what it has made of that.
  cloud.route(`POST ${DOCUMENTS}:batchGet`, (request) =>
    answered(request, (uid) => {
      const database = request.param('database');
      // Taken once, so all entries of the answer carry the same time.
      const readTime = new Date(state.documents.time).toISOString();

      // A single forbidden path refuses the whole batch, whereas an absent document is just
      // reported as missing. Permission is checked first, so a refusal does not tell whether the
      // document exists.
      return request.read(batchGetRequest).documents.map((path) => {
        if (!isAllowed(state.documents, uid, 'read', path)) throw new StoreError('PERMISSION_DENIED');
        const found = state.documents.find(path);
        return found
          ? { found: toWireDocument(database, found), readTime }
          : { missing: nameOf(database, path), readTime };
      });
    }),
  );

  cloud.route(`POST ${DOCUMENTS}:commit`, (request) =>
    answered(request, (uid) => commitWrites(state, uid, request.read(commitRequest).writes)),
  );
}
