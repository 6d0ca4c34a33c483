/** Whether an input method takes the key, for a word that it offers. Some tell it by the key's code alone. */
export function isComposing(event: KeyboardEvent): boolean {
  return event.isComposing || event.keyCode === 229;
}
