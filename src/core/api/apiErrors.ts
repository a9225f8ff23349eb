import { type AxiosError, isAxiosError, isCancel } from 'axios';
import { actionConnectionMessage, isActionConnectionFailure, wasNeverSent } from '../network/actionFailures';
import { NETWORK_ERROR_MESSAGE } from '../network/networkNoticeStore';
import { rewriteValidationIssues, type ValidationIssue } from './validationTexts';

/** The body of an error answer. Nothing of it is certain to be there. */
export interface ApiErrorBody {
  /** A text for the user. */
  error?: string;
  code?: string;
  details?: ValidationIssue[];
  /** State of a registration application, with a refused sign-in. */
  applicationStatus?: string;
  lockedForSec?: number;
  retryAfterSec?: number;
  /** Refused fields of a dossier or profile review. */
  fieldErrors?: Record<string, string>;
  /** The requested vehicles that are no longer offered. */
  vehicleTypes?: string[];
}

const VALIDATION_ERROR = 'Dữ liệu không hợp lệ.';

/** Whether a request ended without any answer of the server, and not because somebody cancelled it. */
export const isApiConnectionError = isActionConnectionFailure;

/** The text that a screen shows for a failed request; the fallback also for a cancellation. */
export function extractApiError(error: unknown, fallback: string): string {
  if (error instanceof Unconfirmed) return error.message;
  if (!isAxiosError(error) || isCancel(error)) return fallback;
  if (isApiConnectionError(error)) return actionConnectionMessage(error) ?? NETWORK_ERROR_MESSAGE;
  const text = extractServerText(error);
  if (text) return text;
  const status = error.response?.status ?? 0;
  if (status === 408) return 'Yêu cầu đã hết thời gian xử lý. Vui lòng thử lại.';
  if (status >= 500) return 'Máy chủ đang bận hoặc tạm gián đoạn. Vui lòng thử lại.';
  return fallback;
}

/** What the server itself says of a failed request; null when it says nothing. */
export function extractServerText(error: unknown): string | null {
  const { error: text, details } = isAxiosError(error) ? bodyOf(error) : {};
  if (typeof text !== 'string' || !text) return null;
  return text === VALIDATION_ERROR && Array.isArray(details) && details.length
    ? rewriteValidationIssues(details)
    : text;
}

/** The text that a form shows; null for what needs none: a cancellation, or a lost connection that the notice tells. */
export function extractFormError(error: unknown, fallback: string): string | null {
  if (isCancel(error)) return null;
  if (isApiConnectionError(error)) return actionConnectionMessage(error);
  return extractApiError(error, fallback);
}

export function extractApiErrorCode(error: unknown): string | undefined {
  return isAxiosError(error) ? bodyOf(error).code : undefined;
}

/** What the server says of single fields of a refused form, by field. */
export function extractFieldErrors(error: unknown): Record<string, string> {
  const errors = isAxiosError(error) ? bodyOf(error).fieldErrors : undefined;
  return Object.fromEntries(Object.entries(errors ?? {}).filter(([, text]) => typeof text === 'string' && text));
}

/** The HTTP status of the answer; none when no answer came. */
export const answerStatus = (error: unknown): number | undefined =>
  isAxiosError(error) ? error.response?.status : undefined;

/**
 * The write may have been carried out: it was sent, and no usable answer came, or one that speaks of trouble or of the same
 * write still under way. After a 408 that is unlikely: the server has stopped waiting for the request.
 */
export function isOutcomeUnknown(error: unknown): boolean {
  return !wasRefused(error) && !wasNeverSent(error) && answerStatus(error) !== 408;
}

/** The server has decided against the request: nothing of it was carried out. A 408 decides nothing. */
export function wasRefused(error: unknown): boolean {
  const status = answerStatus(error) ?? 0;
  const isUnderWay = extractApiErrorCode(error) === 'IDEMPOTENCY_IN_PROGRESS';
  return status >= 400 && status < 500 && status !== 408 && !isUnderWay;
}

/** A write was sent, and nobody can say whether the server has carried it out. The message is for the user. */
export class Unconfirmed extends Error {}

const CONFLICT_CODES = ['RIDE_TAKEN', 'OFFER_EXPIRED', 'OFFER_GONE'];
const CONFLICT_WORDS = [
  'tài xế khác',
  'tài xế nhận',
  'chuyến này',
  'hết thời gian nhận',
  'đang chuyển tài xế',
  'đã được nhận',
  'không được gửi cho bạn',
];

/** Whether a ride or offer call failed because the ride went to another driver or the offer lapsed. */
export function isRideConflictError(error: unknown): boolean {
  const code = extractApiErrorCode(error) ?? '';
  if (CONFLICT_CODES.includes(code)) return true;
  const text = extractApiError(error, '').toLowerCase();
  if (code === 'VEHICLE_INCOMPATIBLE' || text.includes('khớp loại chuyến')) return false;
  return CONFLICT_WORDS.some((words) => text.includes(words));
}

/** A body that is no JSON object counts as none. */
function bodyOf(error: AxiosError): ApiErrorBody {
  const body = error.response?.data;
  return typeof body === 'object' && body !== null ? body : {};
}
