// The small notations of the API as schemas.
import { z } from 'zod';

export const role = z.enum(['rider', 'driver']);
export type Role = z.infer<typeof role>;

export const phone = z.string().regex(/^0[0-9]{9}$/);
export const referralCode = z.string().regex(/^[A-Za-z0-9]{1,32}$/);
export const sixDigits = z.string().regex(/^[0-9]{6}$/);
export const uuid = z.guid();
export const vnd = z.number().int();
export const day = z.iso.date();
/** A time in the one form that the API writes. */
export const time = z.iso.datetime({ precision: 3 });
export const position = { lat: z.number().min(-90).max(90), lng: z.number().min(-180).max(180) };
