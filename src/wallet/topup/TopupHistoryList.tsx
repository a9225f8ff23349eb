import { topupRequestHistory } from '../driverWallet/driverHistoryRows';
import { WalletHistoryList } from '../driverWallet/WalletHistoryList';
import type { TopupRequest } from '../walletRecords';

export function TopupHistoryList({ requests, driverId }: { requests: TopupRequest[]; driverId: string }) {
  const items = topupRequestHistory(requests, driverId);
  return <WalletHistoryList items={items} inset={false} emptyMessage="Chưa có yêu cầu nạp tiền." />;
}
