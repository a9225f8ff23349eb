// Finds places, streets and house numbers by what people type, with or without diacritics.
import { distanceMeters, type LatLng } from '../../src/core/geo/geoMath.ts';
import { plainWords } from '../../src/core/text/plainWords.ts';
import { addressAt } from './addresses.ts';
import { houseFront } from './houseNumbers.ts';
import { lengthOf, pointAt } from './lines.ts';
import { nearestSpot } from './network.ts';
import { knownPlaces } from './places.ts';
import { type Street, streets } from './streets.ts';

interface FoundPlace {
  id: string;
  name: string;
  address: string;
  at: LatLng;
}

interface Entry extends FoundPlace {
  plainName: string;
  words: string[];
}

const namedStreets = [...new Map(streets.map((street) => [street.name, street])).values()];

const entries: Entry[] = [
  ...knownPlaces.map(({ id, name, at, aliases }) =>
    entry(
      { id: `place.${id}`, name, address: addressAt(`${name}, ${nearestSpot(at).stretch.street.name}`, at), at },
      aliases,
    ),
  ),
  ...namedStreets.map((street) => entry(streetPlace(street))),
];

/** First names that begin with the text, then names that contain it, then addresses; each group sorted by distance. */
export function searchPlaces(text: string, near: LatLng, limit: number): FoundPlace[] {
  const wanted = plainWords(text);
  const matches = matchesOf(wanted)
    .map((candidate) => ({ candidate, rank: rankOf(candidate.plainName, wanted) }))
    .sort((a, b) => a.rank - b.rank || distanceMeters(a.candidate.at, near) - distanceMeters(b.candidate.at, near));
  return [...housesNamed(wanted), ...matches.map(({ candidate }) => candidate)].slice(0, limit);
}

/** The places with all words of the text. If there is none, those where one word is mistyped. */
function matchesOf(wanted: string): Entry[] {
  const words = wanted.split(' ');
  const unknown = ({ words: known }: Entry) => words.filter((word) => !known.some((one) => one.startsWith(word)));
  const exact = entries.filter((candidate) => unknown(candidate).length === 0);
  if (exact.length > 0) return exact;
  return entries.filter((candidate) => {
    const [word, another] = unknown(candidate);
    return word.length >= 3 && !another && candidate.words.some((known) => hasOneSlip(word, known));
  });
}

/** Whether `known` begins with `word`, apart from one typing mistake. */
function hasOneSlip(word: string, known: string): boolean {
  const slip = [...word].findIndex((letter, place) => letter !== known[place]);
  const [first, second = ''] = word.slice(slip);
  const rest = word.slice(slip + 1);
  const meant = known.slice(slip);
  return (
    meant.slice(1).startsWith(rest) || // a wrong letter
    meant.slice(1).startsWith(first + rest) || // a missing letter
    meant.startsWith(rest) || // a letter too many
    meant.startsWith(second + first + rest.slice(1)) // two swapped letters
  );
}

function rankOf(name: string, wanted: string): number {
  if (name.startsWith(wanted)) return 0;
  return name.includes(` ${wanted}`) ? 1 : 2;
}

export function placeById(id: string): FoundPlace | null {
  const [, number, slug] = /^house\.(\d+)\.(.+)$/.exec(id) ?? [];
  if (!number) return entries.find((known) => known.id === id) ?? null;
  const street = namedStreets.find(({ name }) => slugOf(name) === slug);
  return street ? house(street, Number(number)) : null;
}

/** The houses of a text such as "135 nam ky khoi nghia". The ward or district may follow. */
function housesNamed(wanted: string): FoundPlace[] {
  const [, number, rest] = /^(\d{1,4}) (.+)$/.exec(wanted) ?? [];
  if (!number) return [];
  return namedStreets
    .filter(({ name }) => plainWords(name).startsWith(rest) || rest.startsWith(`${plainWords(name)} `))
    .map((street) => house(street, Number(number)))
    .filter(({ address }) => rest.split(' ').every((word) => plainWords(address).includes(word)));
}

function house(street: Street, number: number): FoundPlace {
  const at = houseFront(street, number);
  const name = `${number} ${street.name}`;
  return { id: `house.${number}.${slugOf(street.name)}`, name, address: addressAt(name, at), at };
}

function streetPlace(street: Street): FoundPlace {
  const at = pointAt(street.line, lengthOf(street.line) / 2);
  return { id: `street.${slugOf(street.name)}`, name: street.name, address: addressAt(street.name, at), at };
}

function entry(place: FoundPlace, aliases = ''): Entry {
  return { ...place, plainName: plainWords(place.name), words: plainWords(`${place.address} ${aliases}`).split(' ') };
}

function slugOf(name: string): string {
  return plainWords(name).replaceAll(' ', '-');
}
