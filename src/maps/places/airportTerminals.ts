import type { LatLng } from '@/core/geo/geoMath';
import { plainWords } from '@/core/text/plainWords';

type AirportTerminalId = 'T1' | 'T2' | 'T3';

export interface AirportTerminal extends LatLng {
  id: AirportTerminalId;
  label: string;
}

/** What a search text about the airport means. */
export interface AirportSearchIntent {
  /** Null when it names no single terminal. */
  terminalId: AirportTerminalId | null;
}

export const TAN_SON_NHAT_TERMINALS: readonly AirportTerminal[] = [
  { id: 'T1', label: 'Tân Sơn Nhất – T1 · Quốc nội', lat: 10.8139717, lng: 106.662483 },
  { id: 'T2', label: 'Tân Sơn Nhất – T2 · Quốc tế', lat: 10.815902, lng: 106.663963 },
  { id: 'T3', label: 'Tân Sơn Nhất – T3 · Quốc nội', lat: 10.8114677, lng: 106.6537542 },
];

// All patterns read normalised text: small letters without diacritics, single spaces.
const TERMINAL_ALONE = /^(?:(?:nha ga|ga|terminal) )?(t[123])$/;
const BEGINNINGS = ['san bay', 'san bay tan', 'san bay tan son', 'tan son'];
const AIRPORT_NAME =
  /\b(?:san bay tan son nhat|san bay quoc te tan son nhat|tan son nhat airport|tan son nhat|tsn|sgn)\b/;
const AIRPORT_WORDS = /^(?:(?:san|bay|nha|ga|terminal|t[123]|quoc|noi|te|airport|international|aeroport|de|sgn) ?)*$/;
const DOMESTIC_TERMINAL = /^ga quoc noi san bay tan son nhat\b/;
const GATE = /^(?:gate|cong|cua) +([a-z]?\d+)\b/;
const FLOOR = /^tang +\d/;

const terminalsIn = (text: string) =>
  [...new Set(text.match(/\bt[123]\b/g))].map((id) => id.toUpperCase() as AirportTerminalId);

const terminalById = (id: AirportTerminalId | undefined) =>
  TAN_SON_NHAT_TERMINALS.find((terminal) => terminal.id === id);

/** Whether the text means the airport, and which terminal it names; null for any other place. */
export function tanSonNhatSearchIntent(text: string): AirportSearchIntent | null {
  const words = plainWords(text.split(',')[0]).replace(/\bt +([123])\b/g, 't$1');
  const [, named] = TERMINAL_ALONE.exec(words) ?? [];
  if (named) return { terminalId: named.toUpperCase() as AirportTerminalId };
  if (BEGINNINGS.includes(words)) return { terminalId: null };
  if (!AIRPORT_NAME.test(words)) return null;

  const rest = words.replace(AIRPORT_NAME, '').trim();
  if (!AIRPORT_WORDS.test(rest)) return null;
  const terminals = terminalsIn(rest);
  return { terminalId: terminals.length === 1 ? terminals[0] : null };
}

/** The terminals to offer for a search, the named one first; none when it is not about the airport. */
export function airportSearchTerminals(text: string): AirportTerminal[] {
  const intent = tanSonNhatSearchIntent(text);
  if (!intent) return [];
  const isNamed = ({ id }: AirportTerminal) => id === intent.terminalId;
  return [...TAN_SON_NHAT_TERMINALS.filter(isNamed), ...TAN_SON_NHAT_TERMINALS.filter((one) => !isNamed(one))];
}

/** The terminal at which a pin with this address was placed. */
export const airportTerminalFromPinAddress = (address: string): AirportTerminal | undefined =>
  TAN_SON_NHAT_TERMINALS.find(
    ({ label }) => address === label || address.startsWith(`${label} · `) || address.startsWith(`${label}: `),
  );

/**
 * The text for a pin that was placed by choosing a terminal: terminal, gate and floor, as far as the address names
 * them.
 */
export function airportPinAddress(chosen: AirportTerminal, address: string): string {
  const prefix = `${chosen.label}: `;
  const text = (address.startsWith(prefix) ? address.slice(prefix.length) : address).trim();
  const parts = text.split(',').flatMap((part) => part.trim() || []);
  const words = plainWords(text);
  const [firstPart = ''] = parts;
  const first = plainWords(firstPart);

  if (/\btan son nhat\b/.test(words)) {
    const [, gate] = GATE.exec(first) ?? [];
    const id = terminalIdIn(words);
    const terminal = id === chosen.id ? chosen : terminalById(id);
    if (terminal && (gate || tanSonNhatSearchIntent(firstPart) || DOMESTIC_TERMINAL.test(first))) {
      if (!gate) return terminal.label;
      const floor = parts.find((part) => FLOOR.test(plainWords(part)));
      return [terminal.label, `Cổng ${gate.toUpperCase()}`, ...(floor ? [floor] : [])].join(' · ');
    }
  }
  return parts.slice(0, 2).join(', ');
}

function terminalIdIn(words: string): AirportTerminalId | undefined {
  const [first] = terminalsIn(words);
  if (first) return first;
  if (/\bga quoc te\b/.test(words)) return 'T2';
  return DOMESTIC_TERMINAL.test(words) ? 'T1' : undefined;
}
