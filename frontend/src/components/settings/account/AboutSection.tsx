import { useEffect, useState } from 'react';
import { SettingsRow, SettingsSection } from '@/components/ui';
import { getAppVersion } from '@/services/updates/appVersion';

export function AboutSection() {
  const [version, setVersion] = useState<string | null>(null);
  useEffect(() => void getAppVersion().then(setVersion), []);

  return (
    <SettingsSection title="About">
      <SettingsRow label={version ? `Orvane v${version}` : 'Orvane'} />
    </SettingsSection>
  );
}
