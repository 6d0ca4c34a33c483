/*
 * Turns the English reason stored with a schedule's fire into a descriptor that can be translated.
 * The whole text is first looked up among the fixed sentences, then tried against the patterns in
 * their order, whose named groups become the values of the translation. A reason that fits neither
 * gives undefined, which leaves the caller to decide what to show.
 */
import type { MessageKey, OrvantaI18nDescriptor } from "@orvanta/shared/i18n";

/**
 * Takes the last part of each matching message key: "schedule.fireReason.targetChanged" yields
 * "targetChanged", and other keys drop out. A name in the tables below without a message in
 * "common" therefore fails the type check.
 */
type Reason =
  MessageKey<"common"> extends infer Key
    ? Key extends `schedule.fireReason.${infer Name}`
      ? Name
      : never
    : never;

/** Whoever ends a fire writes down why, in English. These texts are known word for word. */
const STABLE_FIRE_REASON_KEYS: Record<string, Reason> = {
  "Missed triggers were skipped while the Desktop was not actively scheduling.":
    "missedWhileDesktopInactive",
  "Missed occurrences were skipped while the scheduler was unavailable.":
    "missedWhileServerUnavailable",
  "Interrupted local schedule fire could not be recovered.": "localRecoveryFailed",
  "Desktop exited before the scheduled Workflow run started.": "desktopExitedBeforeRun",
  "The run was deleted while it waited for input.": "runDeletedWhileWaiting",
  "The list of disabled tools was damaged, so the Workflow did not run. Opening the window restores it.":
    "disabledToolsDamaged",
  "Workflow schedule creator is no longer active.": "creatorInactive",
  "Workflow schedule creator no longer has runs.create permission.": "creatorRunPermissionRevoked",
  "Workflow schedule creator no longer has project run access.": "creatorProjectAccessRevoked",
  "Only Workflow projects can be scheduled.": "workflowProjectRequired",
  'Desktop workflow schedules must use resolvedTarget "dev".': "desktopDevTargetRequired",
  "Unable to inspect the local Workflow structure.": "localStructureUnavailable",
  "Scheduled Workflow did not produce a run record.": "runRecordMissing",
  "Workflow schedule target no longer resolves exactly.": "targetChanged",
  "Server workflow schedules require an exact published version.": "exactVersionRequired",
  "Target is not built successfully.": "targetBuildRequired",
};

/** The first that matches the whole text. What it catches goes into the translation. */
const DYNAMIC_FIRE_REASON_RULES: [RegExp, Reason][] = [
  [/^Previous fire "(?<fireId>[^"]+)" is still (?<status>[^.]+)\.$/, "previousLocalFireActive"],
  [/^Previous fire "(?<fireId>[^"]+)" has not finished\.$/, "previousServerFireActive"],
  [/^Run finished with status "(?<status>[^"]+)"\.$/, "runFinishedWithStatus"],
  [
    /^Entrypoint "?(?<entrypointId>[^"\s]+)"? no longer exists(?: in the local Workflow source)?\.$/,
    "entrypointMissing",
  ],
  [
    /^Unknown entrypoint "(?<entrypointId>[^"]*)" for workflow "(?<workflowId>[^"]+)"\.$/,
    "unknownEntrypoint",
  ],
  [
    /^Workflow project dependencies are not installed\.\nProject: (?<projectPath>[^\n]+)\nMissing: (?<missing>[^\n]+)\nInstall dependencies manually in this project directory before running it\. Orvanta will not install or modify dependencies\.$/,
    "dependenciesMissing",
  ],
];

/** Nothing for a reason that nobody here knows. */
export function getWorkflowScheduleFireReasonI18n(
  reason: string,
): OrvantaI18nDescriptor | undefined {
  // Leaves out the values property altogether for reasons that have nothing to fill in.
  const describe = (name: Reason, values?: Record<string, string>) =>
    ({
      namespace: "common",
      key: `schedule.fireReason.${name}`,
      ...(values && { values }),
    }) as OrvantaI18nDescriptor;
  // The lookup asks for own keys only, because a reason such as "constructor" would otherwise find
  // something inherited from Object. The match is exact: one differing character sends the text on
  // to the patterns.
  if (Object.hasOwn(STABLE_FIRE_REASON_KEYS, reason)) {
    return describe(STABLE_FIRE_REASON_KEYS[reason]!);
  }
  // The patterns are anchored at both ends, so a sentence with further text around it doesn't
  // match. They have no global flag, so exec keeps no position between calls and the shared
  // expressions can be reused.
  for (const [pattern, name] of DYNAMIC_FIRE_REASON_RULES) {
    const match = pattern.exec(reason);
    // The group names must be the placeholder names of the message. 'Run finished with status
    // "failed".' becomes runFinishedWithStatus with status "failed".
    if (match) return describe(name, { ...match.groups });
  }
  return undefined;
}
