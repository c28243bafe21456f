/** The letter that the key has on a Latin keyboard, whatever script it types at the moment. */
export function latinKey({ key, code, shiftKey }: KeyboardEvent): string {
  const letter = key > '~' ? /^Key([A-Z])$/.exec(code)?.[1] : undefined;
  return (shiftKey ? letter : letter?.toLowerCase()) ?? key;
}
