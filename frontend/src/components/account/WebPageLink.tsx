import { ExternalLink } from 'lucide-react';
import { Button, type ButtonProps } from '@/components/ui';
import { webPage } from '@/services/account/webApi';

/** Opens a page of the web site in the operator's browser. */
export function WebPageLink({ route, ...button }: ButtonProps & { route: string }) {
  return (
    <Button
      size="sm"
      variant="text"
      rightIcon={ExternalLink}
      {...button}
      onClick={() => void window.appAPI.shell.openExternal(webPage(route))}
    />
  );
}
