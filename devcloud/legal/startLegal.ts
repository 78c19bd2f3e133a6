/*
 * Serves the route that records legal acceptances: the account's uid is joined to the request,
 * read by its schema, and kept in an array that the caller gets back.
 */
import { legalAcceptanceRequestSchema } from '@cloud/legal';
import type { z } from 'zod';
import type { ServiceFrame } from '../frame/ServiceFrame';

interface KeptAcceptance extends z.infer<typeof legalAcceptanceRequestSchema> {
  uid: string;
}

/** Keeps what each person has agreed to. */
export function startLegal(cloud: ServiceFrame) {
  const acceptances: KeptAcceptance[] = [];

  cloud.route('POST /api/legal/acceptance', (request) => {
    const { uid } = request.account();
    acceptances.push({ uid, ...request.read(legalAcceptanceRequestSchema) });
    return {};
  });

  return { acceptances };
}
