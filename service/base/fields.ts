// Schemas of the API's simple values.
import { countGraphemes } from 'unicode-segmenter/grapheme';
import { z } from 'zod';

export const role = z.enum(['rider', 'driver']);
export type Role = z.infer<typeof role>;

export const phone = z.string().regex(/^0[0-9]{9}$/);
export const referralCode = z.string().regex(/^[A-Za-z0-9]{1,32}$/);
/** At most 50 characters as people count them: a letter with its accents is one, in whatever form it was typed. */
export const displayName = z
  .string()
  .trim()
  .normalize()
  .min(1)
  .refine((name) => countGraphemes(name) <= 50);

export const sixDigits = z.string().regex(/^[0-9]{6}$/);
export const uuid = z.guid();
export const vnd = z.number().int();
export const day = z.iso.date();
/** A time in the one form that the API writes. */
export const time = z.iso.datetime({ precision: 3 });
export const position = { lat: z.number().min(-90).max(90), lng: z.number().min(-180).max(180) };
