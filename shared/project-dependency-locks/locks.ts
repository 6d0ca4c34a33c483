/**
 * Dependency locks: how a board that travels as a project group names the workflow projects whose
 * data it reads, and which of them travel with it.
 */
import type { MessageKeyIn, OrvantaI18nDescriptor } from "@orvanta/shared/i18n";
import { isRecord, readTrimmedString } from "@orvanta/shared/json";
import {
  KANBAN_DATA_SOURCE_ID_PATTERN,
  type KanbanDataSource,
} from "@orvanta/shared/kanban-project";
import { isWorkflowUuid } from "@orvanta/shared/workflow-ids";

/**
 * As the parser returns it, a lock has trimmed texts and a `sourceId` that is unique in its list.
 * An external lock carries no pins; an included one may have none, one or both until `published`
 * is asked for.
 */
export interface WorkflowProjectDependencyLock {
  /** The id of the board's data source. */
  sourceId: string;
  kind: "workflow-kv";
  projectId: string;
  keyPrefixes: string[];
  /** "included": the project travels inside the group. */
  delivery: "included" | "external";
  /** x.y.z; set once an included project is published, as is the hash of its sources. */
  version?: string;
  sourceHash?: string;
}

/**
 * Sets the delivery of one data source, which is found by its id.
 */
interface WorkflowProjectDependencySelection {
  sourceId: string;
  delivery: WorkflowProjectDependencyLock["delivery"];
}

export interface WorkflowProjectDependencyLocalizedError extends Error {
  orvantaI18n: OrvantaI18nDescriptor;
}

/**
 * Builds the errors of this module: an English message and, beside it, the descriptor for a
 * translated one. Without `values`, the descriptor has no such key.
 */
function lockError(
  name: MessageKeyIn<"projectDependencies.validation">,
  message: string,
  values?: Record<string, string>,
): WorkflowProjectDependencyLocalizedError {
  return Object.assign(new Error(message), {
    name: "WorkflowProjectDependencyLocalizedError",
    orvantaI18n: {
      namespace: "common" as const,
      key: `projectDependencies.validation.${name}` as const,
      ...(values && { values }),
    },
  });
}

/** With `published`, every included lock must pin version and hash. */
export function parseWorkflowProjectDependencyLocks(
  value: unknown,
  { published = false }: { published?: boolean } = {},
): WorkflowProjectDependencyLock[] {
  if (!Array.isArray(value)) {
    throw lockError("lockArray", "Project dependency lock must be an array.");
  }
  // Ids are compared after trimming, so "tasks" and " tasks " collide. A lock is parsed before its
  // id is looked up, so a fault inside it is reported ahead of the duplicate.
  const seenIds = new Set<string>();
  return value.map((item, index) => {
    const lock = parseLock(item, index, published);
    const { sourceId } = lock;
    if (seenIds.has(sourceId)) {
      throw lockError(
        "duplicateSourceId",
        `Project dependency sourceId "${sourceId}" is duplicated.`,
        { sourceId },
      );
    }
    seenIds.add(sourceId);
    return lock;
  });
}

function parseLock(
  value: unknown,
  index: number,
  published: boolean,
): WorkflowProjectDependencyLock {
  // Two names for the same place: `lockPath` goes into errors about the rules of a lock,
  // `valuePath` into those about a missing text or a bad UUID. For the second entry they read
  // `Project dependency lock[1]` and `dependencies[1]`.
  const lockPath = `Project dependency lock[${index}]`;
  const valuePath = `dependencies[${index}]`;
  if (!isRecord(value)) {
    throw lockError("lockObject", `${lockPath} must be an object.`, { field: lockPath });
  }

  const sourceId = readText(value.sourceId, `${valuePath}.sourceId`);
  if (!KANBAN_DATA_SOURCE_ID_PATTERN.test(sourceId)) {
    throw invalid("lockSourceId", `${lockPath}.sourceId`);
  }
  if (value.kind !== "workflow-kv") throw invalid("lockKind", `${lockPath}.kind`);

  const projectId = readText(value.projectId, `${valuePath}.projectId`);
  if (!isWorkflowUuid(projectId)) {
    const field = `${valuePath}.projectId`;
    throw lockError("uuidRequired", `Project group ${field} must be a UUID.`, { field });
  }
  // `kind` is taken out after its check above, which narrows it to the one literal that a lock may
  // hold.
  const { kind, delivery } = value;
  if (delivery !== "included" && delivery !== "external") {
    throw invalid("lockDelivery", `${lockPath}.delivery`);
  }
  const keyPrefixes = readKeyPrefixes(value.keyPrefixes, lockPath, valuePath);
  const version = readOptionalText(value.version, `${valuePath}.version`);
  const sourceHash = readOptionalText(value.sourceHash, `${valuePath}.sourceHash`);

  // Built field by field, so unknown keys of the input are dropped. An absent pin leaves no key at
  // all, rather than one that holds `undefined`.
  const lock: WorkflowProjectDependencyLock = {
    sourceId,
    kind,
    projectId,
    keyPrefixes,
    delivery,
    ...(version !== undefined && { version }),
    ...(sourceHash !== undefined && { sourceHash }),
  };
  checkPins(lock, published);
  return lock;
}

function invalid(
  name: "lockSourceId" | "lockKind" | "lockDelivery",
  field: string,
): WorkflowProjectDependencyLocalizedError {
  return lockError(name, `${field} is invalid.`, { field });
}

function readKeyPrefixes(value: unknown, lockPath: string, valuePath: string): string[] {
  const field = `${lockPath}.keyPrefixes`;
  if (!Array.isArray(value) || value.length === 0) {
    throw lockError("keyPrefixesArray", `${field} must be a non-empty array.`, { field });
  }
  const prefixes = value.map((item, index) => readText(item, `${valuePath}.keyPrefixes[${index}]`));
  // Looks at the trimmed texts: `["a", " a"]` becomes two equal ones, the set holds 1 where the
  // list holds 2, and the list is refused.
  if (new Set(prefixes).size < prefixes.length) {
    throw lockError("keyPrefixesDuplicate", `${field} must not contain duplicates.`, { field });
  }
  return prefixes;
}

/**
 * Applies the rules that join several fields, so it needs the finished lock. Their order decides
 * which error appears: an external lock with version "1.0" hears that it cannot pin at all, not
 * that the version is malformed.
 */
function checkPins(lock: WorkflowProjectDependencyLock, published: boolean): void {
  const { sourceId, delivery, version, sourceHash } = lock;
  if (delivery === "external" && (version !== undefined || sourceHash !== undefined)) {
    throw lockError(
      "externalPinned",
      `External dependency "${sourceId}" cannot pin a version or source hash.`,
      { sourceId },
    );
  }
  // Both pins are demanded here. Without `published`, one alone passes.
  if (published && delivery === "included" && (version === undefined || sourceHash === undefined)) {
    throw lockError(
      "includedPinRequired",
      `Included dependency "${sourceId}" must pin version and sourceHash.`,
      { sourceId },
    );
  }
  // A lock that still has a pin at this point is an included one, as the messages say, because
  // external ones with pins were turned away above. "1.0.0" passes; "1.0" and "1.0.0-beta" do not.
  if (version !== undefined && !/^\d+\.\d+\.\d+$/.test(version)) {
    throw lockError(
      "includedVersionInvalid",
      `Included dependency "${sourceId}" has an invalid version.`,
      { sourceId },
    );
  }
  // Exactly 64 hex digits in small letters. The same hash in capitals is refused, so equal hashes
  // are also equal as texts.
  if (sourceHash !== undefined && !/^[0-9a-f]{64}$/.test(sourceHash)) {
    throw lockError(
      "includedHashInvalid",
      `Included dependency "${sourceId}" has an invalid sourceHash.`,
      { sourceId },
    );
  }
}

function readText(value: unknown, field: string): string {
  const text = readTrimmedString(value);
  if (text === undefined) {
    throw lockError("nonEmptyString", `${field} must be a non-empty string.`, { field });
  }
  return text;
}

/**
 * Only `undefined` counts as absent. `null` or a blank text is refused rather than read as "no
 * pin".
 */
function readOptionalText(value: unknown, field: string): string | undefined {
  if (value === undefined) return undefined;
  const text = readTrimmedString(value);
  if (text === undefined) {
    throw lockError(
      "optionalNonEmptyString",
      `${field} must be a non-empty string when provided.`,
      { field },
    );
  }
  return text;
}

/** One lock for each data source of a board; a source that is not selected stays external. */
export function createWorkflowProjectDependencyLocks(
  dataSources: readonly KanbanDataSource[],
  selections: readonly WorkflowProjectDependencySelection[],
): WorkflowProjectDependencyLock[] {
  // All selections are checked before the first lock is made. A repeated one is an error, as the
  // map would otherwise keep just the last.
  const deliveries = new Map<string, WorkflowProjectDependencySelection["delivery"]>();
  for (const { sourceId, delivery } of selections) {
    if (!dataSources.some((source) => source.id === sourceId)) {
      throw lockError("unknownSelection", `Unknown dependency selection "${sourceId}".`, {
        sourceId,
      });
    }
    if (deliveries.has(sourceId)) {
      throw lockError("duplicateSelection", `Duplicate dependency selection "${sourceId}".`, {
        sourceId,
      });
    }
    deliveries.set(sourceId, delivery);
  }
  // Follows the order of the data sources. The prefixes are copied, so a change to a lock's list
  // doesn't reach the board. No pins are set: the parser refuses an included lock from here under
  // `published` until they are added.
  return dataSources.map(({ id, kind, projectId, keyPrefixes }) => ({
    sourceId: id,
    kind,
    projectId,
    keyPrefixes: [...keyPrefixes],
    delivery: deliveries.get(id) ?? "external",
  }));
}
