import { lazyScreens } from '@/core/screen/lazyScreen';

// Features with screens in both signed-in stacks.

export const account = lazyScreens(() => import('@/account/screens'));
export const auth = lazyScreens(() => import('@/auth/screens'));
export const chat = lazyScreens(() => import('@/chat/screens'));
export const delivery = lazyScreens(() => import('@/delivery/screens'));
export const notifications = lazyScreens(() => import('@/notifications/screens'));
export const records = lazyScreens(() => import('@/records/screens'));
export const wallet = lazyScreens(() => import('@/wallet/screens'));
