/*
 * Collects the addresses, weight, service level and cash options of a delivery in three cards.
 * Each card derives what it may offer from bookingLimits for the level chosen in the draft, so
 * picking another level can change the weight hint, the batch switch and the COD choices at once.
 * Edits leave through change into the delivery store and come back as a new draft in the props.
 * Numbers stay as typed text here, and problems with them arrive through errors.
 */
import { StyleSheet, Text, View } from 'react-native';
import { formatCurrency } from '@/core/text/format';
import { AppSwitch } from '@/ui/controls/AppSwitch';
import { KeyboardFormAnchor } from '@/ui/forms/KeyboardForm';
import { bookingLimits, type DeliveryTerms, isLevelOffered } from '../model/bookingLimits';
import { deliveryBatchOptedIn } from '../model/deliveryBookingInput';
import type { DeliveryDraft } from '../model/deliveryDraft';
import { deliveryLevelLabel } from '../model/deliveryStatus';
import { ChoiceButton } from '../parts/ChoiceButton';
import { deliveryStyles } from '../parts/deliveryStyles';
import { useDeliveryStore } from '../store/deliveryStore';
import { BookingField } from './BookingField';
import { DeliveryAddressField } from './DeliveryAddressField';
import type { FieldErrors } from './useDeliveryBooking';

interface Props {
  draft: DeliveryDraft;
  terms: DeliveryTerms;
  errors: FieldErrors;
  disabled: boolean;
}

/**
 * Looks the store up at the moment of the edit, so it works outside a component and needs no hook.
 * Callers pass just the fields they change.
 */
const change = (fields: Partial<DeliveryDraft>) => useDeliveryStore.getState().patchDraft(fields);

/** The first step of a booking: everything that the price depends on. */
export function DeliveryRouteStep(props: Props) {
  return (
    <>
      <Route {...props} />
      <Level {...props} />
      <Payment {...props} />
    </>
  );
}

function Route({ draft, terms, errors, disabled }: Props) {
  // The limit is a hint in the label: a maximum of 20 adds ' · tối đa 20 kg', and null adds
  // nothing. The input itself doesn't cut or reject a larger number.
  const { maxWeightKg } = bookingLimits(terms, draft.serviceLevel);
  return (
    <Card title="Lấy và giao ở đâu?">
      <KeyboardFormAnchor id="pickup">
        <DeliveryAddressField
          label="Địa chỉ lấy hàng"
          value={draft.pickup}
          onChange={(pickup) => change({ pickup })}
          disabled={disabled}
          validationError={errors.pickup}
        />
      </KeyboardFormAnchor>
      <KeyboardFormAnchor id="dropoff">
        <DeliveryAddressField
          label="Địa chỉ giao hàng"
          value={draft.dropoff}
          onChange={(dropoff) => change({ dropoff })}
          disabled={disabled}
          validationError={errors.dropoff}
        />
      </KeyboardFormAnchor>
      <BookingField
        name="weightKg"
        errors={errors}
        label={`Trọng lượng (kg)${maxWeightKg === null ? '' : ` · tối đa ${maxWeightKg} kg`}`}
        value={draft.weightKg}
        onChangeText={(weightKg) => change({ weightKg })}
        keyboardType="decimal-pad"
        editable={!disabled}
      />
    </Card>
  );
}

/**
 * The order is the order on screen. 'as const' keeps the keys as literal types, so they can index
 * draft.dimensions and a misspelt key fails to compile.
 */
const DIMENSIONS = [
  ['lengthCm', 'Dài (cm)'],
  ['widthCm', 'Rộng (cm)'],
  ['heightCm', 'Cao (cm)'],
] as const;

function Level({ draft, terms, errors, disabled }: Props) {
  const { batchAvailable } = bookingLimits(terms, draft.serviceLevel);
  // The switch and the size fields share this one answer, so they can't disagree. The size fields
  // also need batchAvailable, so they disappear when the level's terms stop offering batching,
  // even if the opt-in remains.
  const isOptedIn = deliveryBatchOptedIn(draft);
  return (
    <Card title="Mức giao hàng">
      {(['INSTANT', 'FOUR_HOUR'] as const).map((serviceLevel) => {
        // Checked for the level of this button, not the chosen one. A level that isn't offered
        // stays visible with ' · Tạm ngưng' and can't be pressed, yet it's still marked as chosen
        // if the draft holds it.
        const isOffered = isLevelOffered(terms, serviceLevel);
        return (
          <ChoiceButton
            key={serviceLevel}
            title={`${deliveryLevelLabel(serviceLevel)}${isOffered ? '' : ' · Tạm ngưng'}`}
            isChosen={draft.serviceLevel === serviceLevel}
            disabled={disabled || !isOffered}
            onPress={() => change({ serviceLevel })}
          />
        );
      })}
      {draft.serviceLevel === 'FOUR_HOUR' && (
        <>
          <Text style={deliveryStyles.muted}>Giao trong 4 giờ từ khi tài xế nhận hàng.</Text>
          {batchAvailable && (
            <SwitchRow
              title="Cho phép ghép cùng tuyến"
              value={isOptedIn}
              disabled={disabled}
              onChange={(batchOptIn) => change({ batchOptIn })}
            />
          )}
          {batchAvailable && isOptedIn && (
            <>
              <Text style={deliveryStyles.muted}>
                Nhập kích thước để kiểm tra khả năng ghép. Cước và hạn giao giữ nguyên.
              </Text>
              {DIMENSIONS.map(([dimension, label]) => (
                <BookingField
                  key={dimension}
                  name={dimension}
                  errors={errors}
                  label={label}
                  value={draft.dimensions[dimension]}
                  onChangeText={(size) => change({ dimensions: { ...draft.dimensions, [dimension]: size } })}
                  keyboardType="decimal-pad"
                  maxLength={6}
                  editable={!disabled}
                />
              ))}
            </>
          )}
        </>
      )}
    </Card>
  );
}

function Payment({ draft, terms, errors, disabled }: Props) {
  // codAvailable alone doesn't decide whether the COD switch shows. If COD is on and the rider
  // moves to a level without it, the switch stays because draft.codEnabled is true; hiding it
  // would leave no way to turn COD off in this card. The amount field follows codEnabled, and a
  // null maxCodVnd leaves the maximum out of its label.
  const { codAvailable, maxCodVnd } = bookingLimits(terms, draft.serviceLevel);
  return (
    <Card title="Thanh toán tiền mặt">
      <ChoiceButton
        title="Người gửi trả cước khi lấy"
        isChosen={draft.feePayer === 'SENDER'}
        disabled={disabled}
        onPress={() => change({ feePayer: 'SENDER' })}
      />
      <ChoiceButton
        title="Người nhận trả cước khi giao"
        isChosen={draft.feePayer === 'RECIPIENT'}
        disabled={disabled}
        onPress={() => change({ feePayer: 'RECIPIENT' })}
      />
      {(codAvailable || draft.codEnabled) && (
        <SwitchRow
          title="Thu hộ tiền hàng (COD)"
          spokenTitle="Ứng tiền COD"
          value={draft.codEnabled}
          disabled={disabled}
          onChange={(codEnabled) => change({ codEnabled })}
        />
      )}
      {draft.codEnabled && (
        <>
          <BookingField
            name="codAmountVnd"
            errors={errors}
            money
            label={`Tiền hàng cần thu hộ (đ)${maxCodVnd === null ? '' : ` · tối đa ${formatCurrency(maxCodVnd)}`}`}
            value={draft.codAmountVnd}
            onChangeText={(codAmountVnd) => change({ codAmountVnd })}
            editable={!disabled}
          />
          <Text style={deliveryStyles.muted}>
            Tài xế ứng cho người gửi khi lấy hàng, thu lại từ người nhận khi giao. Tiền hàng tách khỏi cước.
          </Text>
        </>
      )}
    </Card>
  );
}

/**
 * Headings here are level 2 because the screen's title is level 1; screen readers use the levels
 * to move between cards.
 */
function Card({ title, children }: { title: string; children: React.ReactNode }) {
  return (
    <View style={deliveryStyles.card}>
      <Text role="heading" aria-level={2} style={deliveryStyles.subtitle}>
        {title}
      </Text>
      {children}
    </View>
  );
}

interface SwitchRowProps {
  title: string;
  /**
   * Replaces the title as the accessible name of the switch, for when the visible text shouldn't
   * be the one read out.
   */
  spokenTitle?: string;
  value: boolean;
  disabled: boolean;
  onChange: (value: boolean) => void;
}

/**
 * The text and the switch are separate elements, so the switch needs a label of its own. Without
 * spokenTitle it takes the visible title. Pressing the text does nothing, as only the switch has a
 * handler.
 */
function SwitchRow({ title, spokenTitle = title, value, disabled, onChange }: SwitchRowProps) {
  return (
    <View style={styles.switchRow}>
      <Text style={[deliveryStyles.body, styles.switchTitle]}>{title}</Text>
      <AppSwitch aria-label={spokenTitle} value={value} disabled={disabled} onValueChange={onChange} />
    </View>
  );
}

/**
 * flexShrink lets a long title wrap within the row; without it the text could push the switch past
 * the edge.
 */
const styles = StyleSheet.create({
  switchRow: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 12, minHeight: 44 },
  switchTitle: { flexShrink: 1 },
});
