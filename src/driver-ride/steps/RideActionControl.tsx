import { StyleSheet, View } from 'react-native';
import { EVERYWHERE, usePressPause } from '@/platform/pressPause';
import type { Ride } from '@/rides/record/ride';
import { Button } from '@/ui/controls/Button';
import { SwipeConfirmButton } from '@/ui/controls/SwipeConfirmButton';
import { isUndecided, type OpenedRide, useOpenedRideState } from '../screen/openedRide';
import { onAccept } from './answerOffer';
import { arriveWithLocation } from './arrival';
import { onCancel } from './driverCancellation';
import { type RideAction, rideActions } from './rideActions';
import { startRide, stepKey } from './rideSteps';

const STEPS = { accept: onAccept, cancel: onCancel, arrive: arriveWithLocation, start: startRide };

interface Props {
  opened: OpenedRide;
  ride: Ride;
  isRelay: boolean;
  autoAccept: boolean;
}

/** What the driver can do now, at the foot of the sheet. */
export function RideActionControl({ opened, ride, isRelay, autoAccept }: Props) {
  const isLeft = useOpenedRideState(opened, ({ exit }) => exit !== null);
  const work = useOpenedRideState(opened, (state) => state.work);
  const actions = rideActions(ride, { isRelay, autoAccept });
  if (actions.length === 0) return null;
  const [{ title, step, look }] = actions;
  if (look === 'swipe') {
    return (
      <SwipeConfirmButton
        key={stepKey(ride)}
        title={title}
        loading={isLeft || (work !== null && !isUndecided(work))}
        onConfirm={() => STEPS[step](opened)}
        presentation="modern"
      />
    );
  }
  const isBusy = isLeft || work !== null;
  return <ActionRow key={actions.map(({ title }) => title).join()} opened={opened} actions={actions} isBusy={isBusy} />;
}

function ActionRow({ opened, actions, isBusy }: { opened: OpenedRide; actions: RideAction[]; isBusy: boolean }) {
  usePressPause(true, EVERYWHERE); // an offer may come while the driver taps
  return (
    <View style={styles.row}>
      {actions.map(({ title, step, look, weight }) => (
        <Button
          key={title}
          modern
          title={title}
          variant={look === 'outline' ? 'outline' : 'primary'}
          loading={isBusy}
          onPress={() => void STEPS[step](opened)}
          style={{ flex: weight, height: 48 }}
        />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({ row: { flexDirection: 'row', gap: 10 } });
