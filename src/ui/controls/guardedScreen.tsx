import { useNavigation } from '@react-navigation/native';
import type { ReactElement, ReactNode } from 'react';
import { ErrorBoundary } from './ErrorBoundary';
import { FailedPage } from './FailedPage';

/** For every navigator, as its `screenLayout`: a screen that fails to draw leaves a way on, and the others as they are. */
export const guardedScreen = ({ children }: { children: ReactNode }): ReactElement => (
  <ErrorBoundary fallback={(retry) => <FailedScreen onRetry={retry} />}>{children}</ErrorBoundary>
);

function FailedScreen({ onRetry }: { onRetry: () => void }) {
  const navigation = useNavigation();
  return <FailedPage onRetry={onRetry} onBack={navigation.canGoBack() ? navigation.goBack : undefined} />;
}
