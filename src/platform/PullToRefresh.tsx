import { RefreshControl, type StyleProp, type ViewStyle } from 'react-native';
import { retryBrokenPictures } from './brokenPictures';

export interface PullToRefreshProps {
  refreshing: boolean;
  onRefresh: () => void;
  style?: StyleProp<ViewStyle>;
  children?: React.ReactNode;
}

/** Given to a list as `refreshControl`. The list puts its style and its content into it. */
export function PullToRefresh({ onRefresh, ...props }: PullToRefreshProps): React.ReactElement {
  const refresh = () => {
    retryBrokenPictures();
    onRefresh();
  };
  return <RefreshControl {...props} onRefresh={refresh} />;
}
