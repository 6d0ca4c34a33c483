/*
 * Checks how locks are parsed, how they are made from a board's data sources, and which paths
 * count as data of the host. One valid lock serves as the starting point: the parser's cases
 * spread it and spoil a field, and the test of creation takes it apart into a source and a
 * selection and expects it back. Errors are compared by their full message, and in the table of
 * bad locks by the translation key as well.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import {
  createWorkflowProjectDependencyLocks,
  isProjectGroupHostDataPath,
  parseWorkflowProjectDependencyLocks,
  type WorkflowProjectDependencyLocalizedError,
} from "./index.ts";

/**
 * `as const` keeps `kind` and `delivery` as literals; as plain strings they would not fit the
 * parameters. The project id mixes capitals and small letters and has to come through parsing
 * unchanged.
 */
const LOCK = {
  sourceId: "tasks",
  kind: "workflow-kv",
  projectId: "0B7C8F0e-5a9c-4c1d-9f3e-2a1b3c4d5e6f",
  keyPrefixes: ["tasks/"],
  delivery: "included",
} as const;
const PINS = { version: "1.0.0", sourceHash: "a".repeat(64) };

test("locks are trimmed and reduced to their fields", () => {
  // The blanks around the texts and the key `extra` have to go. The strict comparison would also
  // notice a leftover key that holds `undefined`.
  const messy = { ...LOCK, ...PINS, sourceId: " tasks ", keyPrefixes: [" tasks/ "], extra: 1 };
  assert.deepEqual(parseWorkflowProjectDependencyLocks([messy], { published: true }), [
    { ...LOCK, ...PINS },
  ]);
  assert.deepEqual(parseWorkflowProjectDependencyLocks([LOCK]), [LOCK]);
});

test("a bad lock is refused with the place and the rule", () => {
  // The external lock breaks two rules, and the ban on pins is reported before the malformed
  // version. The bad entry in second place shows that messages count from 0.
  const cases: [value: unknown, key: string, message: string][] = [
    [{}, "lockArray", "Project dependency lock must be an array."],
    [[null], "lockObject", "Project dependency lock[0] must be an object."],
    [
      [LOCK, { ...LOCK, sourceId: " " }],
      "nonEmptyString",
      "dependencies[1].sourceId must be a non-empty string.",
    ],
    [
      [{ ...LOCK, sourceId: "Tasks" }],
      "lockSourceId",
      "Project dependency lock[0].sourceId is invalid.",
    ],
    [[{ ...LOCK, kind: "sql" }], "lockKind", "Project dependency lock[0].kind is invalid."],
    [
      [{ ...LOCK, projectId: "x" }],
      "uuidRequired",
      "Project group dependencies[0].projectId must be a UUID.",
    ],
    [
      [{ ...LOCK, delivery: "later" }],
      "lockDelivery",
      "Project dependency lock[0].delivery is invalid.",
    ],
    [
      [{ ...LOCK, keyPrefixes: [] }],
      "keyPrefixesArray",
      "Project dependency lock[0].keyPrefixes must be a non-empty array.",
    ],
    [
      [{ ...LOCK, keyPrefixes: ["a", " a"] }],
      "keyPrefixesDuplicate",
      "Project dependency lock[0].keyPrefixes must not contain duplicates.",
    ],
    [
      [{ ...LOCK, version: null }],
      "optionalNonEmptyString",
      "dependencies[0].version must be a non-empty string when provided.",
    ],
    [
      [{ ...LOCK, delivery: "external", version: "1.0" }],
      "externalPinned",
      'External dependency "tasks" cannot pin a version or source hash.',
    ],
    [
      [{ ...LOCK, version: "1.0" }],
      "includedVersionInvalid",
      'Included dependency "tasks" has an invalid version.',
    ],
    [
      [{ ...LOCK, sourceHash: "A".repeat(64) }],
      "includedHashInvalid",
      'Included dependency "tasks" has an invalid sourceHash.',
    ],
    [[LOCK, LOCK], "duplicateSourceId", 'Project dependency sourceId "tasks" is duplicated.'],
  ];
  for (const [value, key, message] of cases) {
    assert.throws(
      () => parseWorkflowProjectDependencyLocks(value),
      (error: WorkflowProjectDependencyLocalizedError) => {
        assert.equal(error.message, message);
        assert.equal(error.orvantaI18n.key, `projectDependencies.validation.${key}`);
        // `assert.throws` fails unless the callback returns `true`, even when the checks inside it
        // pass.
        return true;
      },
    );
  }
  assert.throws(() => parseWorkflowProjectDependencyLocks([LOCK], { published: true }), {
    message: 'Included dependency "tasks" must pin version and sourceHash.',
  });
});

test("every data source of a board gets a lock", () => {
  // Turns the lock back into a data source: `id` takes the place of `sourceId`, and `delivery`
  // moves into the selection.
  const { sourceId, delivery, ...source } = LOCK;
  const sources = [
    { ...source, id: sourceId, keyPrefixes: ["tasks/"] },
    { ...source, id: "other", keyPrefixes: ["b"] },
  ];
  assert.deepEqual(createWorkflowProjectDependencyLocks(sources, [{ sourceId, delivery }]), [
    LOCK,
    { ...LOCK, sourceId: "other", keyPrefixes: ["b"], delivery: "external" },
  ]);
  const select = (...ids: string[]) =>
    createWorkflowProjectDependencyLocks(
      sources,
      ids.map((id) => ({ sourceId: id, delivery })),
    );
  assert.throws(() => select("x"), { message: 'Unknown dependency selection "x".' });
  assert.throws(() => select("tasks", "tasks"), {
    message: 'Duplicate dependency selection "tasks".',
  });
});

test("data of the host is known by its path", () => {
  // Covers both separators, capitals, a folder in the middle of a path and the files that SQLite
  // puts beside a database.
  const hostData = [
    "./.env",
    "sub\\.ENV",
    ".envrc",
    ".env.local",
    "db/orvanta.sqlite-wal",
    "a/.data/b/c.txt",
    "x/local-projects.json",
  ];
  // Near misses: a folder's name counts only as a whole segment, so `workflow-files.md` is a
  // source, and `orvanta.sqlite.md` lacks the hyphen that marks a database's companion.
  const sources = [".env.example", "workflow-files.md", "environment.ts", "orvanta.sqlite.md"];
  assert.deepEqual(
    hostData.filter((path) => !isProjectGroupHostDataPath(path)),
    [],
  );
  assert.deepEqual(sources.filter(isProjectGroupHostDataPath), []);
});
