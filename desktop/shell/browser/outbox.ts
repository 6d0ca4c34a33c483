import { RECEIVER_NAME } from "./page-port.ts";

/** One step towards the page holds little more text than this, so that a long queue never blocks it. */
const BATCH_LENGTH = 60_000;

/**
 * Messages on their way to a page. They leave in order, one step at a time; what gathers meanwhile goes along
 * in the next step.
 */
export class Outbox {
  readonly #runInPage: (context: number, expression: string) => Promise<unknown>;
  readonly #waiting: { context: number; text: string }[] = [];
  #isSending = false;

  constructor(runInPage: (context: number, expression: string) => Promise<unknown>) {
    this.#runInPage = runInPage;
  }

  /** The context is that of the page as it stands now. */
  add(context: number, texts: string[]): void {
    for (const text of texts) this.#waiting.push({ context, text });
    if (!this.#isSending) void this.#sendAll();
  }

  async #sendAll(): Promise<void> {
    this.#isSending = true;
    // What is added in the same moment shares the first step, too.
    await Promise.resolve();
    while (this.#waiting.length > 0) {
      const { context } = this.#waiting[0]!;
      let count = 0;
      let length = 0;
      while (this.#waiting[count]?.context === context && length < BATCH_LENGTH) {
        length += this.#waiting[count]!.text.length;
        count += 1;
      }
      const texts = this.#waiting.splice(0, count).map(({ text }) => text);
      await this.#runInPage(context, `${RECEIVER_NAME}(${JSON.stringify(texts)})`).catch(() => {
        // The page that the messages were for is gone.
      });
    }
    this.#isSending = false;
  }
}
