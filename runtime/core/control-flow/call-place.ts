import { findSourceMap } from "node:module";
import { fileURLToPath } from "node:url";

/** Where in a source a step is called. */
export interface CallPlace {
  /** Absolute. */
  file: string;
  /** Of the call's first token, from 1. */
  line: number;
  column: number;
  /** Of the text that runs, where that is known. The file may have been edited since. */
  checksum?: string;
}

const LIBRARY = new URL("../../", import.meta.url).href;

/** How many calls are looked at to find that of the program: few do for a node, and each one costs. */
const FRAMES = [3, 6];

/** What a step is called on. A script engine tells where the name behind it stands. */
const RECEIVER = "workflow.";

/** By file and position; calls of another form have none. */
const places = new Map<string, Map<number, CallPlace | undefined>>();

/**
 * Where the program calls the step that begins now. Each step of a run comes through here, so that all but the
 * engine's own note of the call is read once for each place.
 */
export function readCallPlace(): CallPlace | undefined {
  for (const count of FRAMES) {
    const call = readStack(count).find((frame) => !frame.getFileName()?.startsWith(LIBRARY));
    if (!call) continue;
    const script = call.getFileName();
    // The engine itself calls, such as for each item of a list.
    if (!script) return undefined;
    let known = places.get(script);
    if (!known) places.set(script, (known = new Map()));
    const position = call.getPosition();
    if (!known.has(position)) known.set(position, findCallPlace(script, call));
    return known.get(position);
  }
  return undefined;
}

interface Holder {
  stack?: NodeJS.CallSite[];
}

const keepFrames = (_: Error, frames: NodeJS.CallSite[]) => frames;

/** The calls that led here. Making a text of them would take ten times as long. */
function readStack(count: number): NodeJS.CallSite[] {
  const { stackTraceLimit, prepareStackTrace } = Error;
  Error.stackTraceLimit = count;
  Error.prepareStackTrace = keepFrames;
  const holder: Holder = {};
  Error.captureStackTrace(holder, readCallPlace);
  const { stack = [] } = holder;
  Error.stackTraceLimit = stackTraceLimit;
  Error.prepareStackTrace = prepareStackTrace;
  return stack;
}

function findCallPlace(script: string, frame: NodeJS.CallSite): CallPlace | undefined {
  const line = frame.getLineNumber()!;
  const column = frame.getColumnNumber()! - RECEIVER.length;
  const toPath = (url: string) => (url.startsWith("file:") ? fileURLToPath(url) : url);
  const map = findSourceMap(script);
  if (!map) return column < 1 ? undefined : { file: toPath(script), line, column };
  const origin = map.findEntry(line - 1, column - 1);
  const isToken =
    "originalSource" in origin &&
    origin.generatedLine === line - 1 &&
    origin.generatedColumn === column - 1;
  if (!isToken) return undefined;
  const { originalSource, originalLine, originalColumn } = origin;
  const { x_checksum: checksum } = map.payload as { x_checksum?: string };
  return {
    file: toPath(originalSource),
    line: originalLine + 1,
    column: originalColumn + 1,
    checksum,
  };
}
