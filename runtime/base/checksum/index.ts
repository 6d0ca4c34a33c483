/**
 * A short name for a long text, which only rarely belongs to another one, too. Every run needs some before its first
 * event, and `node:crypto` would take longer to load than all of that.
 */
export function createChecksum(text: string): string {
  let number = 0x811c9dc5;
  for (let index = 0; index < text.length; index += 1) {
    number = Math.imul(number ^ text.charCodeAt(index), 0x01000193);
  }
  return (number >>> 0).toString(36);
}
