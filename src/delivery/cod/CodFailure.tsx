import { Button } from '@/ui/controls/Button';
import { ErrorText } from '../parts/ErrorText';
import type { DeliveryCodMoney } from './useDeliveryCodMoney';

interface Props {
  money: DeliveryCodMoney;
  /** Nothing else runs. */
  isFree: boolean;
}

/** Why a step with money failed. Where money may be on its way, the driver first has to read how the order stands. */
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
