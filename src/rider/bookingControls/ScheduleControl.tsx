/*
 * Shows the pickup time of the booking draft and opens the picker for it, on a press or because
 * the route asked for it. Each opening starts a read of the booking policy, and the picker works
 * with the policy known so far until the answer arrives. The choice goes to the draft, where null
 * stands for a ride right now, and the picker is then closed from here.
 */
import { type NavigationProp, type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import { useEffect, useEffectEvent, useState } from 'react';
import type { RiderRoutes } from '@/core/screen/routes';
import { useCountdownTick } from '@/rides/display/useCountdownTick';
import { DEFAULT_SCHEDULE_POLICY } from '@/rides/schedule/schedulePolicy';
import { formatScheduledTimeCompact } from '@/rides/schedule/scheduleTexts';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { AppIcon } from '@/ui/controls/AppIcon';
import { COLORS } from '@/ui/theme/tokens';
import type { BookingAction } from '../booking/useBookingAction';
import { readBookingPolicy } from './bookingPolicy';
import { ControlCell } from './ControlCell';
import { SchedulePickerModal } from './SchedulePickerModal';

interface ScheduleControlProps {
  action: BookingAction;
  /** The chosen time cannot be booked any more. */
  isMissed?: boolean;
}

/** When the rider is picked up. */
export function ScheduleControl({ action, isMissed = false }: ScheduleControlProps) {
  const [isOpen, setOpen] = useState(false);
  const scheduledAt = useBookingStore((draft) => draft.scheduledAt);
  const { policy, loading } = useBookingPolicy(isOpen);
  // Both ways of opening pass through here. The cell's disabled state stops presses alone, so the
  // opening by route relies on this test.
  const showSchedulePicker = () => !action.isBlocked() && setOpen(true);
  useOpeningOnArrival(showSchedulePicker);
  // Without a chosen time the cell shows a fixed text, so no tick is asked for.
  useCountdownTick(scheduledAt !== null);

  // Serves both buttons of the picker: a date books ahead, null goes back to a ride right now.
  const choose = (date: Date | null) => {
    if (action.isBlocked()) return;
    useBookingStore.getState().setScheduledAt(date);
    setOpen(false);
  };
  const warning = isMissed ? 'Không còn kịp, chọn giờ khác' : null;
  // Stays null without a chosen time, which the label, the icon and the highlight below depend on.
  const time = scheduledAt && formatScheduledTimeCompact(scheduledAt);

  return (
    <>
      <ControlCell
        narrow
        icon={<AppIcon name={time ? 'time' : 'time-outline'} size={20} color={time ? COLORS.primary : COLORS.text} />}
        label={time ?? 'Đặt trước'}
        warning={warning}
        highlighted={time !== null}
        accessibilityLabel={['Đặt trước', time && `đón lúc ${time}`, warning].filter(Boolean).join(', ')}
        disabled={action.busy}
        onPress={showSchedulePicker}
      />
      <SchedulePickerModal
        visible={isOpen}
        initialDate={scheduledAt}
        policy={policy}
        policyLoading={loading}
        onConfirm={choose}
        onChooseNow={() => choose(null)}
        onClose={() => setOpen(false)}
      />
    </>
  );
}

/** How far ahead rides may be booked: asked each time the picker opens. */
function useBookingPolicy(isOpen: boolean) {
  // The defaults hold until the first answer. Later openings start from the last answer.
  const [policy, setPolicy] = useState(DEFAULT_SCHEDULE_POLICY);
  const [loading, setLoading] = useState(false);
  useEffect(() => {
    if (!isOpen) return;
    // Closing the picker or leaving the screen turns this off, so a late answer cannot replace
    // that of a newer opening.
    let isWanted = true;
    setLoading(true);
    void readBookingPolicy().then((answer) => {
      if (!isWanted) return;
      setPolicy(answer);
      setLoading(false);
    });
    return () => {
      isWanted = false;
    };
  }, [isOpen]);
  return { policy, loading };
}

/** If the rider pressed "book ahead" on the home, the time picker opens by itself. */
function useOpeningOnArrival(show: () => void): void {
  const navigation = useNavigation<NavigationProp<RiderRoutes, 'RiderBooking'>>();
  // The route may have been opened without parameters; that counts as no request.
  const { openSchedulePicker = false } = useRoute<RouteProp<RiderRoutes, 'RiderBooking'>>().params ?? {};
  // Gives the effect the latest show without making it a dependency. It is a new function at each
  // render, so as a dependency it would start the effect again each time.
  const open = useEffectEvent(show);
  useEffect(() => {
    if (!openSchedulePicker) return;
    open();
    // Takes the request back once it is handled, even if the action was blocked and nothing
    // opened. Coming back with true is then a change again and opens the picker anew.
    navigation.setParams({ openSchedulePicker: false });
  }, [openSchedulePicker, navigation]);
}
