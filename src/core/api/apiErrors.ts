import { type AxiosError, isAxiosError, isCancel } from 'axios';
import { actionConnectionMessage, isActionConnectionFailure, wasNeverSent } from '../network/actionFailures';
import { NETWORK_ERROR_MESSAGE } from '../network/networkNoticeStore';
import { rewriteValidationIssues, type ValidationIssue } from './validationTexts';

/** The body of an error answer. Every field may be missing. */
export interface ApiErrorBody {
  /** A text for the user. */
  error?: string;
  code?: string;
  details?: ValidationIssue[];
  /** When a sign-in is refused: the state of the registration application. */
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

/** The text that a screen shows for a failed request. A cancellation gets the fallback, too. */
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

/** The text that a form shows. Null after a cancellation, and when the network notice tells of the lost connection. */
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
 * Whether the server may have carried out a failed write: it was sent, but the server did not refuse it. False after a
 * 408, because the server has stopped waiting for the request then.
 */
export function isOutcomeUnknown(error: unknown): boolean {
  return !wasRefused(error) && !wasNeverSent(error) && answerStatus(error) !== 408;
}

/** Whether the server refused the request and carried out nothing of it. A 408 is no refusal. */
export function wasRefused(error: unknown): boolean {
  const status = answerStatus(error) ?? 0;
  const isUnderWay = extractApiErrorCode(error) === 'IDEMPOTENCY_IN_PROGRESS';
  return status >= 400 && status < 500 && status !== 408 && !isUnderWay;
}

/** Thrown when it stays unknown whether the server has carried out a write. The message is for the user. */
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

/** Whether a ride or offer call failed because the ride went to another driver or the offer expired. */
export function isRideConflictError(error: unknown): boolean {
  const code = extractApiErrorCode(error) ?? '';
  if (CONFLICT_CODES.includes(code)) return true;
  const text = extractApiError(error, '').toLowerCase();
  if (code === 'VEHICLE_INCOMPATIBLE' || text.includes('khớp loại chuyến')) return false;
  return CONFLICT_WORDS.some((words) => text.includes(words));
}

/** The answer's body; empty if it is no JSON object. */
function bodyOf(error: AxiosError): ApiErrorBody {
  const body = error.response?.data;
  return typeof body === 'object' && body !== null ? body : {};
}
