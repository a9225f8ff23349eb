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

/** The public pages of a role's documents, each drawn as its owner likes. */
export const AccountSessionActions = ({ role, renderLink }: Props) =>
  accountLegalLinks(role).map(({ key, title, url }, index, links) =>
    renderLink({ key, title, onPress: () => void openPublicUrl(url), last: index === links.length - 1 }),
  );
