/**
 * Prints every figure as a table for `bench/README.md`. Each measurement is a function of its own;
 * `npm run bench -- StartUp` takes only those whose name holds the word. One that fails leaves the others
 * their figures.
 */
import { measureArchiveUpload } from "./archive-upload.ts";
import { measureBoardImages, measureBoards } from "./boards.ts";
import { measureBuiltinProjects, measureBuiltinProjectsAtStart } from "./builtin-projects.ts";
import { measureSentMessage } from "./conversations.ts";
import { measureDesktopRuns } from "./desktop-runs.ts";
import { measureRecentTasks, measureRunHistory, measureStoredRuns } from "./desktop-store.ts";
import { measureDiagramDrawing, measureDiagramGraph } from "./diagram.ts";
import { measureEventRate, measureOutputChunks } from "./event-stream.ts";
import { measureDataFolder, measureFileEditor } from "./file-editor.ts";
import { measureFollowedRun } from "./followed-run.ts";
import { measureHomePage, measureServerTasks } from "./home-page.ts";
import { measureLargeInspection, measureNestedLoops } from "./inspection.ts";
import { measureKeyValueProcesses, measureKeyValueWrites } from "./key-values.ts";
import { measureKnowledge } from "./knowledge.ts";
import { measureLiveRunEvents, measureStreamedText } from "./live-runs.ts";
import { measureLargeProject, measureProjectList } from "./local-projects.ts";
import { measureLongConversation } from "./long-conversation.ts";
import { measureMarkdown, measurePictures } from "./markdown.ts";
import { measureMessageCatalogs } from "./message-catalogs.ts";
import { measureFirstModelChunk, measureSlowReader } from "./model-stream.ts";
import { measureOpenProject } from "./open-project.ts";
import { measureParamResolver } from "./param-resolver.ts";
import { measureProjectData } from "./project-data.ts";
import { measureRunOutput } from "./run-output.ts";
import { measureStartUp } from "./start-up.ts";
import { measureTerminalFlood } from "./terminal.ts";
import { measureTextSearch } from "./text-search.ts";
import { measureWindow, measureWindowAfterManyTalks } from "./window.ts";

/**
 * They run and print in this order. The name of each function is what the argument is matched
 * against and what a failure is reported under, so an entry has to be a named function: an arrow
 * function written straight into this array would have an empty name, and no word could pick it.
 */
const MEASUREMENTS = [
  measureStartUp,
  measureLargeInspection,
  measureNestedLoops,
  measureMessageCatalogs,
  measureEventRate,
  measureOutputChunks,
  measureKeyValueWrites,
  measureKeyValueProcesses,
  measureKnowledge,
  measureProjectData,
  measureFirstModelChunk,
  measureSlowReader,
  measureArchiveUpload,
  measureBuiltinProjects,
  measureBuiltinProjectsAtStart,
  measureSentMessage,
  measureLongConversation,
  measureFollowedRun,
  measureStoredRuns,
  measureRunHistory,
  measureRecentTasks,
  measureProjectList,
  measureLargeProject,
  measureHomePage,
  measureServerTasks,
  measureOpenProject,
  measureBoards,
  measureBoardImages,
  measureFileEditor,
  measureDataFolder,
  measureTerminalFlood,
  measureParamResolver,
  measureTextSearch,
  measureRunOutput,
  measureWindow,
  measureWindowAfterManyTalks,
  measureDesktopRuns,
  measureLiveRunEvents,
  measureStreamedText,
  measureMarkdown,
  measurePictures,
  measureDiagramGraph,
  measureDiagramDrawing,
];

/**
 * Three significant digits: 1234.5 is printed as 1,230 and 0.98765 as 0.988. Only the print is
 * rounded; the limit is compared with the full value, so 2.004 against 2 shows as "2" and still as
 * missed.
 */
const number = new Intl.NumberFormat("en", { maximumSignificantDigits: 3 });

/**
 * Without an argument this is the empty string, which is part of any name, so that all of them
 * run.
 */
const word = process.argv[2] ?? "";
/**
 * Capitals count: `Window` takes both measurements of the window, `window` takes none.
 */
const wanted = MEASUREMENTS.filter(({ name }) => name.includes(word));
if (wanted.length === 0) {
  // Listed without their prefix, in a form that can be typed back as the argument.
  const names = MEASUREMENTS.map(({ name }) => name.replace("measure", ""));
  console.error(`There is no measurement "${word}". These are there: ${names.join(", ")}`);
  // Ends before the head of the table is printed, so an unknown word leaves no empty table behind.
  process.exit(1);
}
console.log("| what | figure | at most |\n|---|---|---|");
// One after another, as two at once would slow each other down and spoil both figures.
for (const measure of wanted) {
  try {
    for (const { what, value, unit, atMost } of await measure()) {
      // A value that equals its limit still holds. A missed limit is only marked in its row and
      // leaves the exit code as it is.
      const limit =
        atMost === undefined ? "" : `${number.format(atMost)}${value > atMost ? " (missed)" : ""}`;
      console.log(`| ${what} | ${number.format(value)} ${unit} | ${limit} |`);
    }
  } catch (error) {
    // The rows are printed once the whole measurement has answered, so one that throws on the way
    // adds none. The error goes to stderr, where it does not break a table that is written to a
    // file.
    console.error(`${measure.name} failed:`, error);
    // Unlike `process.exit`, this lets the remaining measurements run and still has the process
    // end with 1.
    process.exitCode = 1;
  }
}
