/*
 * Finds the one project type that a set of source texts agrees on and collects what is wrong with
 * their declarations. A cheap text test picks the candidates, the late-loaded source analysis
 * reads those, and objections about the set as a whole are added last.
 */
import { formatWorkflowProjectTypeMigrationMessage } from "@orvanta/shared/project-types";
import { lateModules } from "../../base/late-modules/index.ts";
import type { WorkflowProjectTypeInspection, WorkflowProjectTypeSource } from "../types.ts";

/** A text without one of these names, spelt out or escaped, defines no executor. */
const MENTIONS_EXECUTOR = /define(?:Workflow)?Executor|\\u/;

/** Which type of project the sources of a package declare. It reads no files. */
export function inspectWorkflowProjectTypeSources(
  sources: readonly WorkflowProjectTypeSource[],
): WorkflowProjectTypeInspection {
  const candidates = sources.filter(({ sourceText }) => MENTIONS_EXECUTOR.test(sourceText));
  // The analysis module is asked for only when there is a candidate, so texts without an executor
  // don't cause it to be loaded.
  const declarations =
    candidates.length > 0 ? lateModules.sourceAnalysis().readExecutorDeclarations(candidates) : [];
  const violations = declarations.flatMap((declaration) => declaration.violations);
  // Declarations without a readable type add nothing, and repeated types collapse into one, so two
  // files that both say "workflow" do not conflict.
  const types = new Set(declarations.flatMap(({ projectType }) => projectType ?? []));

  // Objections to the whole set belong to no single file, so the first source stands for it.
  const fileName = sources[0]?.fileName ?? "index.ts";
  // Counts declarations, not types: an executor with an unknown type has already drawn its own
  // violation and must not be reported as missing too.
  if (declarations.length === 0) {
    violations.push({
      type: "invalid_executor_project_type",
      message: formatWorkflowProjectTypeMigrationMessage(
        "Workflow must define an executor with projectType",
      ),
      fileName,
    });
  }
  if (types.size > 1) {
    violations.push({
      type: "project_type_configuration_conflict",
      message: `Workflow sources declare conflicting executor project types: ${[...types].join(", ")}.`,
      fileName,
    });
  }
  // Violations don't withhold the type. It is missing only when none or several were declared.
  const [projectType] = types;
  return { projectType: types.size === 1 ? projectType : undefined, violations };
}
