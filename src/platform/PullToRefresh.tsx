import { RefreshControl, type StyleProp, type ViewStyle } from 'react-native';

export interface PullToRefreshProps {
  refreshing: boolean;
  onRefresh: () => void;
  style?: StyleProp<ViewStyle>;
  children?: React.ReactNode;
}

/** Given to a list as `refreshControl`. The list puts its style and its content into it. */
export function PullToRefresh(props: PullToRefreshProps): React.ReactElement {
  return <RefreshControl {...props} />;
}
