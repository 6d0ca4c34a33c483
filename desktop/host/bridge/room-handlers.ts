import type { PageFile } from "../../shell/index.ts";

/** How a room of the host answers its operations, each of them; an answer may be there at once. */
export type RoomHandlers<Operations> = {
  [Name in keyof Operations]: Operations[Name] extends (...args: infer Args) => infer Answer
    ? (...args: Args) => HostAnswerOrPromise<HostAnswer<Awaited<Answer>>>
    : never;
};

type HostAnswerOrPromise<Value> = Value | Promise<Value>;

/** What the host answers with: where the page gets a file, it names one of the disk. */
type HostAnswer<Value> = [Value] extends [File] ? PageFile : Value;
