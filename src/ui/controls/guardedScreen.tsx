import { useNavigation } from '@react-navigation/native';
import type { ReactElement, ReactNode } from 'react';
import { ErrorBoundary } from './ErrorBoundary';
import { FailedPage } from './FailedPage';

/** Every navigator draws its screens in this. One that fails to render can be retried or left; the others stay. */
export const guardedScreen = ({ children }: { children: ReactNode }): ReactElement => (
  <ErrorBoundary fallback={(retry) => <FailedScreen onRetry={retry} />}>{children}</ErrorBoundary>
);

function FailedScreen({ onRetry }: { onRetry: () => void }) {
  const navigation = useNavigation();
  return <FailedPage onRetry={onRetry} onBack={navigation.canGoBack() ? navigation.goBack : undefined} />;
}
