import { once } from 'node:events';
import { Worker } from 'node:worker_threads';

/** Reading them takes a fifth of a second, for which the main process must not stand still. */
const READ_CERTIFICATES = `
  const { parentPort } = require('node:worker_threads');
  parentPort.postMessage(require('node:tls').getCACertificates('system'));
`;

let trusting: Promise<void> | undefined;

/** Has Node also trust what the system trusts, as its owner or an antivirus may have told it to. */
export function trustSystem(): Promise<void> {
  trusting ??= addSystemCertificates().catch(() => {
    // Node's own certificates are enough for most networks.
  });
  return trusting;
}

async function addSystemCertificates(): Promise<void> {
  const { getCACertificates, setDefaultCACertificates } = await import('node:tls');
  const [ofSystem]: string[][] = await once(new Worker(READ_CERTIFICATES, { eval: true }), 'message');
  setDefaultCACertificates([...new Set([...getCACertificates('default'), ...(ofSystem ?? [])])]);
}
