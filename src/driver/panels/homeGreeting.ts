import type { UserRole } from '@/core/config/appVariant';

/** Greets by the last word of the name, which is what people are called by. */
export function homeGreeting(name: string | null | undefined, role: UserRole): string {
  const opening = role === 'driver' ? 'Xin chào bác tài' : 'Xin chào';
  const called = name?.trim().split(/\s+/).at(-1);
  return called ? `${opening} ${called}` : opening;
}
