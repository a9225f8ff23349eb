import type { ReactNode } from 'react';
import type { UserRole } from '@/core/config/appVariant';
import { openPublicUrl } from '@/core/text/openPublicUrl';
import { accountLegalLinks, type LegalLink } from '@/legal/publicLinks';

interface RenderedLink extends Pick<LegalLink, 'key' | 'title'> {
  onPress: () => void;
  last: boolean;
}

interface Props {
  role: UserRole;
  renderLink: (link: RenderedLink) => ReactNode;
}

/** The links to the public legal pages of a role. `renderLink` draws each of them. */
export const AccountSessionActions = ({ role, renderLink }: Props) =>
  accountLegalLinks(role).map(({ key, title, url }, index, links) =>
    renderLink({ key, title, onPress: () => void openPublicUrl(url), last: index === links.length - 1 }),
  );
