import { CHURCHES, PASSWORD } from '../devcloud/churches';
import { DevCloud } from '../devcloud/DevCloud';

const cloud = await DevCloud.start();
const line = await cloud.openLine();

console.log(`The local cloud is at ${line.address}. Sign in with the password "${PASSWORD}" as`);
for (const { name, people } of Object.values(CHURCHES)) {
  for (const [role, { email }] of Object.entries(people)) console.log(`  ${email} (${role} of ${name})`);
}
