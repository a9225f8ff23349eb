import { Button } from '@/ui/controls/Button';
import { ErrorText } from '../parts/ErrorText';
import type { DeliveryCodMoney } from './useDeliveryCodMoney';

interface Props {
  money: DeliveryCodMoney;
  /** No other action is running. */
  isFree: boolean;
}

/**
 * Why a step with money failed. If it may have been carried out nevertheless, the driver has to reload the order first.
 */
export const CodFailure = ({ money, isFree }: Props) => (
  <>
    <ErrorText text={money.error} />
    {money.isUnclear && (
      <Button
        variant="outline"
        title="Tải lại trạng thái"
        loading={money.busy === 'reload'}
        disabled={!isFree}
        onPress={money.reload}
      />
    )}
  </>
);
