import { RefreshControl, type StyleProp, type ViewStyle } from 'react-native';
import { retryBrokenPictures } from './brokenPictures';

export interface PullToRefreshProps {
  refreshing: boolean;
  onRefresh: () => void;
  style?: StyleProp<ViewStyle>;
  children?: React.ReactNode;
}

/** Passed to a list as `refreshControl`. The list then sets `style` and `children`. */
export function PullToRefresh({ onRefresh, ...props }: PullToRefreshProps): React.ReactElement {
  const refresh = () => {
    retryBrokenPictures();
    onRefresh();
  };
  return <RefreshControl {...props} onRefresh={refresh} />;
}
