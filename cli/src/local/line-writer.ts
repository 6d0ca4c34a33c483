/**
 * Lets whole lines of our own and whatever a workflow prints share one stream: a line of ours always
 * begins on a fresh line, also behind a text that the workflow left unfinished.
 */
export function createLineWriter(stream: NodeJS.WriteStream): (line: string) => void {
  const write = stream.write;
  let atLineStart = true;
  stream.write = function (chunk: string | Uint8Array, ...rest: unknown[]) {
    if (chunk.length > 0) atLineStart = chunk.at(-1) === (typeof chunk === "string" ? "\n" : 10);
    return Reflect.apply(write, stream, [chunk, ...rest]);
  };
  return (line) => void stream.write(atLineStart ? `${line}\n` : `\n${line}\n`);
}

/**
 * Keeps standard output for the answer, which its reader takes whole: what the project's code prints from
 * now on goes to standard error.
 */
export function divertStandardOutput(): void {
  process.stdout.write = process.stderr.write.bind(process.stderr);
}
