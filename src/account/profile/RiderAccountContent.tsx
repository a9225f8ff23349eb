import { StyleSheet, View } from 'react-native';
import type { RiderRoutes } from '@/core/screen/routes';
import { openPublicUrl } from '@/core/text/openPublicUrl';
import { accountLegalLinks } from '@/legal/publicLinks';
import { Button } from '@/ui/controls/Button';
import type { RiderGlyphName } from '@/ui/rider/RiderGlyph';
import { RiderPageRow } from '@/ui/rider/RiderPageRow';
import { APP_SURFACE } from '@/ui/theme/appTheme';
import { SPACING } from '@/ui/theme/tokens';
import type { AccountProfile } from '@/wallet/profileService';
import { useAccountSignOut } from '../settings/useAccountSignOut';
import { RiderAccountSummaryCard } from './RiderAccountSummaryCard';

/** Routes that need no parameters. */
type RiderAccountRoute = {
  [Name in keyof RiderRoutes]: undefined extends RiderRoutes[Name] ? Name : never;
}[keyof RiderRoutes];

interface Props {
  account: AccountProfile | null;
  walletBalance: unknown;
  token: string | null;
  verified?: boolean;
  /** A change of the phone number waits or was refused. */
  personalReviewWarning?: boolean;
  onAvatarPress: () => void;
  onNavigate: (route: RiderAccountRoute) => void;
}

interface Entry {
  route: RiderAccountRoute;
  title: string;
  icon: RiderGlyphName;
}

const MENU: Entry[] = [
  { route: 'RiderPersonalInfo', title: 'Thông tin cá nhân', icon: 'person-outline' },
  { route: 'RiderVouchers', title: 'Voucher', icon: 'pricetag-outline' },
  { route: 'RiderReferralWallet', title: 'Giới thiệu bạn bè', icon: 'gift-outline' },
  { route: 'RiderSettings', title: 'Cài đặt', icon: 'settings-outline' },
];
const HELP: Entry[] = [{ route: 'RiderSupportCenter', title: 'Trung tâm hỗ trợ', icon: 'help-buoy-outline' }];

/** The content of the account tab: the summary, the menu, the sign-out and the legal links. */
export function RiderAccountContent({ verified = false, personalReviewWarning = false, onNavigate, ...card }: Props) {
  const list = (entries: Entry[]) => (
    <EntryList entries={entries} warnsOfPerson={personalReviewWarning} onNavigate={onNavigate} />
  );
  return (
    <View style={styles.content}>
      <RiderAccountSummaryCard {...card} verified={verified} onWalletPress={() => onNavigate('RiderReferralWallet')} />
      {list(MENU)}
      {list(HELP)}
      <SignOut />
      <LegalLinks />
    </View>
  );
}

interface EntryListProps extends Pick<Props, 'onNavigate'> {
  entries: Entry[];
  warnsOfPerson: boolean;
}

const EntryList = ({ entries, warnsOfPerson, onNavigate }: EntryListProps) => (
  <View style={styles.card}>
    {entries.map(({ route, title, icon }, index) => (
      <RiderPageRow
        key={route}
        icon={icon}
        title={title}
        reviewWarning={warnsOfPerson && route === 'RiderPersonalInfo'}
        last={index === entries.length - 1}
        onPress={() => onNavigate(route)}
      />
    ))}
  </View>
);

function SignOut() {
  const { busy, signingOut, confirmSignOut } = useAccountSignOut('rider');
  return (
    <Button
      modern
      variant="outline"
      icon="log-out-outline"
      title={signingOut ? 'Đang đăng xuất…' : 'Đăng xuất tài khoản'}
      disabled={busy}
      onPress={confirmSignOut}
    />
  );
}

const LegalLinks = () => (
  <View style={styles.links}>
    {accountLegalLinks('rider').map(({ key, title, url }) => (
      <Button key={key} variant="text" title={title} onPress={() => openPublicUrl(url)} style={styles.link} />
    ))}
  </View>
);

const styles = StyleSheet.create({
  content: { gap: SPACING.lg },
  card: { ...APP_SURFACE.card, overflow: 'hidden' },
  links: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center' },
  link: { maxWidth: '100%', paddingHorizontal: SPACING.sm },
});
