// Names that people type are compared without regard to case or surrounding blanks.
import { wordsOf } from '#common/catalogue/name-words';

type Name = string | null | undefined;

export function normalized(name: Name): string {
  return (name ?? '').trim().toLowerCase();
}

export function sameName(first: Name, second: Name): boolean {
  return normalized(first) === normalized(second);
}

export function containsText(name: Name, text: string): boolean {
  return normalized(name).includes(normalized(text));
}

export function includesName(names: readonly Name[], name: Name): boolean {
  return names.some((candidate) => sameName(candidate, name));
}

/** With a blank before each word, so that a part of it that begins with one begins a word. */
function inWords(name: string): string {
  return ` ${wordsOf(name).join(' ')}`;
}

/** "om" is in "Om Creations", but not in "Bombay Textiles". */
export function hasWordsFrom(name: string, text: string): boolean {
  return inWords(name).includes(inWords(text));
}

/** Each name once, trimmed and as it was first written. Empty ones are dropped. */
export function uniqueNames(names: readonly Name[]): string[] {
  const firstForms = new Map<string, string>();
  for (const name of names) {
    const key = normalized(name);
    if (name && key && !firstForms.has(key)) {
      firstForms.set(key, name.trim());
    }
  }
  return [...firstForms.values()];
}

/** A text, or nothing where it would only repeat another: a simple article's variant is named like the article. */
export function otherThan(text: string, other: string): string {
  return text === other ? '' : text;
}

interface Found {
  productName: string;
  sizeName?: string | null;
}

/** Enter takes the first one: whoever types "hand" looks for "Hand Kerchief" rather than "Chanderi Saree". */
export function namedFirst<Item extends Found>(items: readonly Item[], text: string): Item[] {
  const typed = inWords(text);
  const placeOf = ({ productName, sizeName }: Found) => {
    const name = inWords(productName);
    const size = inWords(sizeName ?? '');
    const isOfSize = typed.endsWith(size) && name.includes(typed.slice(0, -size.length));
    const isNamed = name === typed || name + size === typed;
    return [isNamed, isOfSize, name.startsWith(typed), name.includes(typed), true].indexOf(true);
  };
  const byPlace = Map.groupBy(items, placeOf);
  return [0, 1, 2, 3, 4].flatMap((place) => byPlace.get(place) ?? []);
}
