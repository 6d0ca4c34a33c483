/**
 * A file of the disk as the answer to a page. The page gets it as a `File`: the browser reads it by itself, so
 * that a large one holds up nothing else that the page is told, and the page never learns where it lies.
 */
export class PageFile {
  readonly path: string;
  /** What the page is told of it. */
  readonly name: string;
  readonly mimeType: string;

  constructor(path: string, { name, mimeType }: { name: string; mimeType: string }) {
    this.path = path;
    this.name = name;
    this.mimeType = mimeType;
  }
}
