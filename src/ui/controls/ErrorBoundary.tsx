import { Children, Component, type ReactNode, useEffect } from 'react';

interface Props {
  children: ReactNode;
  /** Drawn in place of children that failed to draw; `retry` draws them anew. */
  fallback(retry: () => void): ReactNode;
}

/** Keeps a failure to what is inside: without a boundary, React takes the whole app away. React itself logs the error. */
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

/** Around what accompanies the screens: a child that fails is missing for a moment, and nothing else is. */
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
