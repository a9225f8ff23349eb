import type { NativeStackScreenProps } from '@react-navigation/native-stack';
import { useState } from 'react';
import type { RiderRoutes } from '@/core/screen/routes';
import { useAuthStore } from '@/core/session/authStore';
import { ContactFieldEditor } from '../contact/ContactFieldEditor';
import { ContactEditor } from './ContactEditor';
import { ContactVerificationGate } from './ContactVerificationGate';

type Props = NativeStackScreenProps<RiderRoutes, 'RiderContactEdit'>;

/** The rider's phone number or e-mail address. Another account or field begins anew; a new session after a change does not. */
export function RiderContactEditScreen({ route, navigation }: Props) {
  const { field } = route.params;
  const accountId = useAuthStore((state) => state.profile?.id);
  return <ContactPage key={`${accountId}:${field}`} field={field} onBack={navigation.goBack} />;
}

function ContactPage({ field, onBack }: { field: 'phone' | 'email'; onBack: () => void }) {
  // Decided once: the page must not change under a rider whose first number has just been saved.
  const [isFirstPhone] = useState(() => field === 'phone' && !useAuthStore.getState().profile?.phone);
  if (!isFirstPhone) return <ContactFieldEditor role="rider" kind={field} onBack={onBack} />;
  return (
    <ContactVerificationGate role="rider" kind="phone" onBack={onBack}>
      <ContactEditor onBack={onBack} />
    </ContactVerificationGate>
  );
}
