export interface PlainAnswer {
  /** 0: none came. */
  status: number;
  statusText: string;
  isLate: boolean;
  headers: Record<string, string>;
  text: string;
}

type AskPlainly = (url: string, headers: Headers, timeoutMs: number) => Promise<PlainAnswer>;

/** A GET by the browser's own means. Phones need none: they load the HTTP client while their storage answers. */
export const askPlainly: AskPlainly | undefined = undefined;
