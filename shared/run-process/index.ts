/** The line protocol between a run process and the desktop that started it. */

/** Asks a run process for its runtime events, by the value "1". */
export const ORVANTA_DESKTOP_RUNTIME_EVENTS_ENV = "ORVANTA_DESKTOP_RUNTIME_EVENTS";

/**
 * Tells a run process, by the value "1", that its arguments are too long for a command line: they come as
 * JSON on standard input.
 */
export const ORVANTA_ARGUMENTS_ON_INPUT_ENV = "ORVANTA_ARGUMENTS_ON_INPUT";

/**
 * Names the file descriptor of a pipe that a run process shares with the desktop. Nothing is ever written to
 * it: it closes when the desktop is gone, and the run must end with it.
 */
export const ORVANTA_HOST_PIPE_ENV = "ORVANTA_HOST_PIPE";

/** Begins a line of standard output that holds one runtime event as JSON. */
export const ORVANTA_DESKTOP_RUNTIME_EVENT_PREFIX = "__ORVANTA_RUNTIME_EVENT__";

/** Begins the line of standard error that tells why parameters could not be resolved. */
export const WORKFLOW_PARAM_ERROR_MARKER = "__ORVANTA_PARAM_ERROR__";

/** Why a run says that it was ended, whoever has ended its process: in the desktop, that is its user. */
export const RUN_INTERRUPTED = "Orvanta CLI process was interrupted.";

/** The longest report that a run process writes. Whoever reads it may forget all that was printed before. */
export const LONGEST_REPORT_LENGTH = 100_000_000;

/**
 * An endless loop must neither fill the memory of those who watch it nor leave a report that nobody can
 * write or read. So a report lists the latest node executions and outputs, at least this many, and who
 * follows a run keeps as many.
 */
export const KEPT_REPORT_ENTRIES = 50_000;
/** Older ones go in batches of this size, because each time costs a walk through the list. */
export const REPORT_ENTRIES_BATCH = 10_000;
