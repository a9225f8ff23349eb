import type { NativeStackScreenProps } from '@react-navigation/native-stack';
import { useState } from 'react';
import type { RiderRoutes } from '@/core/screen/routes';
import { useAuthStore } from '@/core/session/authStore';
import { ContactFieldEditor } from '../contact/ContactFieldEditor';
import { ContactEditor } from './ContactEditor';
import { ContactVerificationGate } from './ContactVerificationGate';

type Props = NativeStackScreenProps<RiderRoutes, 'RiderContactEdit'>;

/**
 * Edits the rider's phone number or e-mail address. The page starts anew for another account or field, but not for the
 * new session after a changed number.
 */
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
