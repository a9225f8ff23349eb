/*
 * Draws a two-step form for booking a motorbike delivery and leaves the decisions to
 * useDeliveryBooking. The draft, terms, quote and errors of that hook flow down into the route
 * step or the contacts step, and its goOn serves the main button in both. While busy is set, the
 * step gets it as disabled and the button shows loading. Once hasOrder is set, WorkUnderWay takes
 * the place of the button, so goOn can't be pressed from here.
 */
import { Text, View } from 'react-native';
import { Button } from '@/ui/controls/Button';
import { KeyboardForm, KeyboardFormAnchor } from '@/ui/forms/KeyboardForm';
import { WorkUnderWay } from '../hub/WorkUnderWay';
import { deliveryStyles } from '../parts/deliveryStyles';
import { ErrorText } from '../parts/ErrorText';
import { DeliveryContactsStep } from './DeliveryContactsStep';
import { DeliveryPriceBar } from './DeliveryPriceBar';
import { DeliveryRouteStep } from './DeliveryRouteStep';
import { ERROR_LINE, useDeliveryBooking } from './useDeliveryBooking';

export function DeliveryBookingScreen() {
  const { draft, terms, step, quote, errors, error, scrollRequest, isOpen, hasOrder, busy, editRoute, goOn, seeOrder } =
    useDeliveryBooking();
  // Both tests are needed: with step 'contacts' but a null quote, the screen falls back to the
  // route form, the 1/2 line and the button that asks for the price. TypeScript also narrows quote
  // through this const, which lets the JSX below read quote.feeVnd without a null check.
  const confirmsPrice = step === 'contacts' && quote !== null;

  return (
    <KeyboardForm
      style={deliveryStyles.root}
      contentContainerStyle={deliveryStyles.content}
      fixedHeader={confirmsPrice && <DeliveryPriceBar feeVnd={quote.feeVnd} feePayer={draft.feePayer} />}
      scrollContentKey={step}
      scrollRequest={scrollRequest}
    >
      <View style={deliveryStyles.card}>
        <Text role="heading" aria-level={1} style={deliveryStyles.title}>
          Gửi hàng bằng xe máy
        </Text>
        <Text style={deliveryStyles.muted}>
          {confirmsPrice ? '2/2 · Liên hệ và xác nhận' : '1/2 · Tuyến giao và cước'}
        </Text>
      </View>
      {confirmsPrice ? (
        <DeliveryContactsStep draft={draft} quote={quote} errors={errors} disabled={busy} onEditRoute={editRoute} />
      ) : (
        <DeliveryRouteStep draft={draft} terms={terms} errors={errors} disabled={busy} />
      )}
      {error ? (
        <KeyboardFormAnchor id={ERROR_LINE}>
          <ErrorText text={error} />
        </KeyboardFormAnchor>
      ) : null}
      {!isOpen && (
        <Text style={deliveryStyles.error}>Mức giao hàng đang chọn tạm ngưng nhận đơn. Tải lại từ mục Giao hàng.</Text>
      )}
      {hasOrder ? (
        <WorkUnderWay open={seeOrder} />
      ) : (
        <Button
          modern
          title={confirmsPrice ? 'Xác nhận đặt giao hàng' : quote ? 'Tiếp tục nhập người nhận' : 'Xem cước giao hàng'}
          loading={busy}
          disabled={!isOpen}
          onPress={goOn}
        />
      )}
    </KeyboardForm>
  );
}
