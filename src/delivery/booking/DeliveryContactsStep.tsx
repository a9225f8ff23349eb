/*
 * Shows the quoted price terms for agreement and collects the two contacts and the parcel texts.
 * Values come down from the screen as draft and quote, while each edit goes straight to the
 * delivery store through patchDraft. useNextField ties the inputs into one keyboard chain: sender
 * name, sender phone, recipient name, recipient phone, description, note. Going back to the route
 * is left to the screen through onEditRoute.
 */
import { type ComponentRef, useRef } from 'react';
import { Text, type TextInput, View } from 'react-native';
import { formatCurrency } from '@/core/text/format';
import { editedContactPhone } from '@/core/text/vietnamPhone';
import { Button } from '@/ui/controls/Button';
import type { DeliveryDraft } from '../model/deliveryDraft';
import type { DeliveryQuote } from '../model/deliveryRecords';
import { deliveryLevelLabel } from '../model/deliveryStatus';
import { deliveryStyles } from '../parts/deliveryStyles';
import { useDeliveryStore } from '../store/deliveryStore';
import { BookingField } from './BookingField';
import type { FieldErrors } from './useDeliveryBooking';

interface Props {
  draft: DeliveryDraft;
  quote: DeliveryQuote;
  errors: FieldErrors;
  disabled: boolean;
  onEditRoute: () => void;
}

/** The second step of a booking: the price to agree to, the sender, the recipient and the parcel. */
export function DeliveryContactsStep({ draft, quote, errors, disabled, onEditRoute }: Props) {
  const next = useNextField();
  // Read with getState, so this component doesn't subscribe to the store; it redraws when the
  // screen passes a new draft.
  const { patchDraft } = useDeliveryStore.getState();
  const shared = { errors, stacked: true, editable: !disabled };

  // Called as a plain function, not rendered as a component. A component defined here would be a
  // new type on each render, so React would remount its inputs and typing would lose focus. Each
  // edit spreads contact first, so a new name keeps the phone and the reverse. For 'Người gửi' the
  // labels become 'Tên người gửi' and 'SĐT người gửi'.
  const person = (who: 'sender' | 'recipient', title: string) => {
    const contact = draft[who];
    return (
      <View style={deliveryStyles.card}>
        <Subtitle text={title} />
        <BookingField
          {...shared}
          {...next(`${who}Name`, `${who}Phone`)}
          label={`Tên ${title.toLowerCase()}`}
          value={contact.name}
          onChangeText={(name) => patchDraft({ [who]: { ...contact, name } })}
          maxLength={100}
          autoComplete="off"
          autoCorrect={false}
          autoCapitalize="words"
        />
        <BookingField
          {...shared}
          {...next(`${who}Phone`, who === 'sender' ? 'recipientName' : 'description')}
          label={`SĐT ${title.toLowerCase()}`}
          value={contact.phone}
          onChangeText={(phone) =>
            patchDraft({ [who]: { ...contact, phone: editedContactPhone(contact.phone, phone) } })
          }
          keyboardType="phone-pad"
          autoComplete="off"
        />
      </View>
    );
  };

  return (
    <>
      <QuoteCard draft={draft} quote={quote} disabled={disabled} onEditRoute={onEditRoute} />
      {person('sender', 'Người gửi')}
      {person('recipient', 'Người nhận')}
      <View style={deliveryStyles.card}>
        <Subtitle text="Thông tin kiện hàng" />
        <BookingField
          {...shared}
          {...next('description', 'note')}
          label="Mô tả hàng"
          value={draft.description}
          onChangeText={(description) => patchDraft({ description })}
          maxLength={200}
          multiline
        />
        <BookingField
          {...shared}
          {...next('note')}
          label="Ghi chú giao hàng"
          value={draft.note}
          onChangeText={(note) => patchDraft({ note })}
          maxLength={200}
          multiline
        />
      </View>
    </>
  );
}

function QuoteCard({ draft, quote, disabled, onEditRoute }: Omit<Props, 'errors'>) {
  // The addresses below come from the draft but these figures from the quote, so the card is
  // consistent only while the quote belongs to this draft. Distance is rounded to one decimal and
  // minutes go up: 3.24 km and 12.1 minutes show as 3.2 km and 13 minutes.
  const { distanceKm, durationMin, serviceLevel, pickupWithinMin, batchEligible, cod } = quote;
  return (
    <View style={deliveryStyles.card}>
      <Subtitle text={deliveryLevelLabel(serviceLevel)} />
      <Text style={deliveryStyles.body}>Lấy: {draft.pickup?.address}</Text>
      <Text style={deliveryStyles.body}>Giao: {draft.dropoff?.address}</Text>
      <Text style={deliveryStyles.muted}>
        {distanceKm.toFixed(1)} km · Di chuyển khoảng {Math.ceil(durationMin)} phút
      </Text>
      {serviceLevel === 'FOUR_HOUR' && (
        <>
          <Text style={deliveryStyles.muted}>
            Lấy trong {pickupWithinMin} phút từ khi đặt; giao trong 4 giờ từ khi lấy.
          </Text>
          <Text style={deliveryStyles.muted}>
            {batchEligible ? 'Có thể ghép tối đa 2 đơn cùng tuyến' : 'Giao riêng'}
          </Text>
        </>
      )}
      {cod && <CashOnDelivery {...cod.instructions} />}
      <Button variant="outline" title="Sửa tuyến và thanh toán" disabled={disabled} onPress={onEditRoute} />
    </View>
  );
}

function CashOnDelivery({ pickup, dropoff }: NonNullable<DeliveryQuote['cod']>['instructions']) {
  // The total is shown as the quote gives it and isn't added up here. The split appears only when
  // the recipient also pays a fee: collectFeeVnd of 30000 lists goods and fee, while 0 leaves the
  // line out.
  const { collectCodVnd, collectFeeVnd, totalVnd } = dropoff;
  return (
    <View>
      <Text style={deliveryStyles.body}>Tài xế ứng người gửi: {formatCurrency(pickup.paySenderVnd)}</Text>
      <Text style={deliveryStyles.body}>Người nhận trả tổng: {formatCurrency(totalVnd)}</Text>
      {collectFeeVnd > 0 && (
        <Text style={deliveryStyles.muted}>
          Gồm tiền hàng {formatCurrency(collectCodVnd)} và cước {formatCurrency(collectFeeVnd)}
        </Text>
      )}
    </View>
  );
}

const Subtitle = ({ text }: { text: string }) => (
  <Text role="heading" aria-level={2} style={deliveryStyles.subtitle}>
    {text}
  </Text>
);

/** Props for text inputs: the Next key of the keyboard moves to the field named `following`. */
function useNextField() {
  // One map for the life of the component, kept in a ref because filling it must not cause a
  // render. Names are its keys, so two fields with the same name would overwrite each other.
  const inputs = useRef(new Map<string, ComponentRef<typeof TextInput>>()).current;
  return (name: string, following?: string) => ({
    name,
    // React passes null when the input unmounts, and also before it attaches a changed callback.
    // This callback is new on each render, so an entry is deleted and then set again with the same
    // input.
    ref: (input: ComponentRef<typeof TextInput> | null) => {
      if (input) inputs.set(name, input);
      else inputs.delete(name);
    },
    returnKeyType: following ? ('next' as const) : ('done' as const),
    submitBehavior: following ? ('submit' as const) : ('blurAndSubmit' as const),
    // The focus moves while the keyboard stays up, because 'submit' doesn't blur the field. The
    // last field has no successor, so nothing is found here and 'blurAndSubmit' closes the
    // keyboard. In the multiline fields both settings make the return key submit instead of adding
    // a line.
    onSubmitEditing: () => inputs.get(following ?? '')?.focus(),
  });
}
