/*
 * Offers a button for each money step that may begin now, and checks the typed amount and reason
 * before asking the driver to agree. `codStepInput` does the checking, both on a press and while
 * errors are being shown. A valid press opens a dialog, and agreeing there calls `money.prepare`.
 * The typed texts live in `texts`, which all the buttons share.
 */
import { Fragment, type ReactNode } from 'react';
import { formatCurrency } from '@/core/text/format';
import { formValidationMessage } from '@/core/text/validators';
import { showAlert } from '@/platform/alert';
import { AccountDetailsAccordion } from '@/ui/account/AccountDetailsAccordion';
import { Button } from '@/ui/controls/Button';
import type { CodState, CodStepKind } from '../model/codRecords';
import { COD_ACTION_BUTTONS, COD_ACTION_LABELS, codRemaining } from '../model/codRules';
import { codStepInput } from '../model/codStepInput';
import { parseVndInput } from '../model/vndInput';
import { DeliveryField } from '../parts/DeliveryField';
import type { CodAction, DeliveryCodMoney } from './useDeliveryCodMoney';
import type { StepTexts } from './useStepTexts';

interface Props {
  /** The steps that the driver may begin now. */
  kinds: CodStepKind[];
  cod: CodState;
  money: DeliveryCodMoney;
  texts: StepTexts;
  /** No other action is running. */
  isFree: boolean;
  /** The error to show above this button, if its action has failed. */
  failureAbove(button: CodAction): ReactNode;
}

/** Buttons that prepare a step with money: for the whole open amount, or for a part of it and with a reason. */
export function CodStepButtons({ kinds, cod, money, texts, isFree, failureAbove }: Props) {
  // Decides where the single reason field goes: above the buttons when a refund is offered,
  // otherwise inside the accordion beside the amount. Both places edit the same `texts.reason`, so
  // only one may be drawn.
  const isRefundOffered = kinds.includes('REFUND');
  // `flagged` is the kind whose last press was refused. Its input is checked again on each render,
  // so an error disappears once the text is corrected, and no error shows before the first press.
  const errors = texts.flagged ? codStepInput(texts.flagged, cod, texts).errors : {};

  const begin = (kind: CodStepKind) => {
    const input = codStepInput(kind, cod, texts);
    const { amountVnd } = input;
    const message = formValidationMessage(input.errors);
    // This has to come before the return below: it makes the fields show their errors after a
    // refused press, and clears them after a valid one.
    texts.enter({ flagged: message ? kind : null });
    if (message || amountVnd === null) return showAlert('Kiểm tra thông tin COD', message);

    const step = COD_ACTION_LABELS[kind];
    showAlert(step, `${step} ${formatCurrency(amountVnd)}`, {
      buttons: [
        { text: 'Để sau', style: 'cancel' },
        {
          text: 'Chuẩn bị trao tiền',
          // Passes on the same `amountVnd` that the dialog shows, not a newly parsed one, so the
          // driver agrees to the sum that is prepared.
          onPress: () => money.prepare(kind, amountVnd, input.isException, texts.reason),
        },
      ],
    });
  };

  const reasonField = (label: string) => (
    <DeliveryField
      label={label}
      value={texts.reason}
      onChangeText={(reason) => texts.enter({ reason })}
      maxLength={300}
      validationError={errors.reason}
    />
  );

  // The order of `kinds` matters, because the first one gets the primary style. A typed amount
  // appears on all the buttons: 150,000 replaces each default. If nothing can be parsed, each
  // button falls back to what `codRemaining` gives for its own kind.
  return (
    <>
      {isRefundOffered && reasonField('Lý do hoàn tiền')}
      {kinds.map((kind, index) => (
        <Fragment key={kind}>
          {failureAbove(kind)}
          <Button
            variant={index === 0 ? 'primary' : 'outline'}
            title={`${COD_ACTION_BUTTONS[kind]} · ${formatCurrency(parseVndInput(texts.amount) ?? codRemaining(kind, cod))}`}
            loading={money.busy === kind}
            disabled={!isFree}
            onPress={() => begin(kind)}
          />
        </Fragment>
      ))}
      <AccountDetailsAccordion title="Số tiền khác" icon="cash-outline" embedded>
        <DeliveryField
          money
          label="Số tiền thực tế"
          value={texts.amount}
          onChangeText={(amount) => texts.enter({ amount })}
          placeholder=""
          validationError={errors.amount}
        />
        {!isRefundOffered && reasonField('Lý do trao một phần')}
      </AccountDetailsAccordion>
    </>
  );
}
