import { Children, Component, type ReactNode, useEffect } from 'react';

interface Props {
  children: ReactNode;
  /** Shown if the children fail to render. `retry` renders them again. */
  fallback(retry: () => void): ReactNode;
}

/** Limits a render error to its children. Without a boundary, React removes the whole app. React logs the error. */
export class ErrorBoundary extends Component<Props, { failed: boolean }> {
  state = { failed: false };

  static getDerivedStateFromError() {
    return { failed: true };
  }

  retry = () => this.setState({ failed: false });

  render() {
    return this.state.failed ? this.props.fallback(this.retry) : this.props.children;
  }
}

const PAUSE_MS = 5_000;

/** For components that stand beside the screens. One that fails to render disappears for a moment; the others stay. */
export function GuardedHosts({ children }: { children: ReactNode }) {
  return Children.map(
    children,
    (child) => child && <ErrorBoundary fallback={(retry) => <Pause onEnd={retry} />}>{child}</ErrorBoundary>,
  );
}

function Pause({ onEnd }: { onEnd: () => void }) {
  useEffect(() => {
    const timer = setTimeout(onEnd, PAUSE_MS);
    return () => clearTimeout(timer);
  }, [onEnd]);
  return null;
}
