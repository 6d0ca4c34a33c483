/** The files of the examples, which the build puts into the page. */
const TEXTS = import.meta.glob<string>(
  [
    "../../../../../examples/{workflow-hello,conversation-round-output}/{*,.*}",
    "../../../../../examples/{task-board,styled-board}/{*,.*,tests/*}",
  ],
  { query: "?raw", import: "default", eager: true },
);

export function readExampleText(path: string): string {
  const text = TEXTS[`../../../../../examples/${path}`];
  if (text === undefined) throw new Error(`The page was built without the example file "${path}".`);
  return text;
}
