import { useState } from 'react';
import { retryReadsNow } from '@/core/api/transientRetry';
import { resolveWithin } from '@/platform/resolveWithin';
import { Button } from '@/ui/controls/Button';

interface Props {
  disabled: boolean;
  onReload(): Promise<unknown>;
}

/**
 * How long the button shows a spinner. On a poor connection reading may take half a minute, and another press retries
 * at once.
 */
const LONGEST_SPINNER_MS = 1_000;

/** Reads the order again if its next step is missing. */
export function ReloadButton({ disabled, onReload }: Props) {
  const [isReading, setReading] = useState(false);
  const reload = async () => {
    setReading(true);
    retryReadsNow();
    await resolveWithin(onReload(), LONGEST_SPINNER_MS, null);
    setReading(false);
  };
  return (
    <Button title="Tải lại trạng thái" variant="outline" loading={isReading} disabled={disabled} onPress={reload} />
  );
}
