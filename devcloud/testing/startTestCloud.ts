import { getCACertificates, setDefaultCACertificates } from 'node:tls';
import { onTestFinished } from 'vitest';
import { CHURCHES } from '../churches';
import { DevCloud } from '../DevCloud';

type Person = 'owner' | 'operator';

/** A cloud for one test, which this process trusts, with one computer's line to it. */
export async function startTestCloud(options?: Parameters<typeof DevCloud.start>[0]) {
  const cloud = await DevCloud.start(options);
  const trusted = getCACertificates('default');
  setDefaultCACertificates([...trusted, cloud.certificate.cert]);
  onTestFinished(async () => {
    setDefaultCACertificates(trusted);
    await cloud.close();
  });

  const line = await cloud.openLine();
  return {
    cloud,
    line,
    /** An ID token of someone of Grace Chapel. */
    signIn(person: Person = 'owner'): string {
      const account = cloud.state.accounts.find(CHURCHES.grace.people[person].uid);
      if (!account) throw new Error(`There is no ${person}`);
      return cloud.state.accounts.issue('id', account);
    },
  };
}
