/*
 * Lets the user pick a project type and an example, then makes a local project from them. The type
 * decides which examples are listed. When the shared create dialog calls `create` with a name and
 * a parent folder, the chosen example, the card colours and that name become files, which go to
 * `createWorkflow`.
 */
import { i18n, translateDesktop } from "@orvanta/shared/i18n";
import { generateProjectCardColorPair } from "@orvanta/shared/project-card";
import {
  getWorkflowProjectTypeDefinition,
  WORKFLOW_PROJECT_TYPE_DEFINITIONS,
  type WorkflowProjectType,
} from "@orvanta/shared/project-types";
import { FolderPlus } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Field, SegmentedControl } from "../../kit/controls/index.ts";
import { createWorkflow } from "../../store/index.ts";
import { CreateProjectDialog } from "../create-dialog/index.ts";
import { PROJECT_CARD_GLYPHS } from "../project-card/index.ts";
import { ExampleChoice } from "./example-choice.tsx";
import {
  createProjectExampleFiles,
  listProjectExamples,
  readExampleText,
} from "./examples/index.ts";

export interface NewProjectDialogProps {
  onClose(): void;
  /** To be opened next. The dialog has asked to be closed before. */
  onCreated(projectId: string): void;
}

const TYPE_DESCRIPTIONS = {
  workflow: "projectTypeDescriptionWorkflow",
  conversation: "projectTypeDescriptionConversation",
  kanban: "projectTypeDescriptionKanban",
} as const;

export function NewProjectDialog({ onClose, onCreated }: NewProjectDialogProps) {
  const { t } = useTranslation("desktop");
  const [type, setType] = useState<WorkflowProjectType>("workflow");
  // Filtered anew at each render, but the entries are the catalog's own objects, so the chosen
  // `example` is still found by identity in `ExampleChoice`.
  const examples = listProjectExamples(type);
  // Relies on the catalog having at least one example for the type, as does `chooseType`.
  const [example, setExample] = useState(examples[0]!);
  // Whoever has to try again gets the same card.
  const [colors] = useState(() => generateProjectCardColorPair());
  const label = (projectType: WorkflowProjectType) =>
    i18n.t(getWorkflowProjectTypeDefinition(projectType).labelKey);

  // Both states change in one event, so the chosen example fits the listed ones at the next
  // render: going from workflow to kanban replaces `workflow-hello` with `kanban-default`.
  function chooseType(chosen: WorkflowProjectType): void {
    setType(chosen);
    setExample(listProjectExamples(chosen)[0]!);
  }

  return (
    <CreateProjectDialog
      icon={<FolderPlus />}
      title={t("newProject")}
      description={t("newProjectDescription")}
      namePlaceholder={t("newProjectNamePlaceholder")}
      submitLabel={t("createProject")}
      busyLabel={t("creating")}
      cloudFailedTitle={t("localProjectCreatedCloudFailed")}
      create={(name, parentDirectoryPath) => {
        const project = { name, colors, coreVersion: __CORE_VERSION__ };
        // Built only on submission, from the example chosen at that moment. An example file that
        // is missing from the bundle makes this throw before anything is created.
        const files = createProjectExampleFiles(example, project, readExampleText);
        return createWorkflow(name, files, { displayName: name, parentDirectoryPath });
      }}
      onClose={onClose}
      onCreated={onCreated}
      projectType={type}
    >
      <Field label={t("projectType")} isGroup>
        <SegmentedControl
          ariaLabel={t("projectType")}
          value={type}
          onValueChange={chooseType}
          options={WORKFLOW_PROJECT_TYPE_DEFINITIONS.map(({ id, defaultIcon }) => {
            // Capitalised because JSX takes a lower-case tag for an HTML element.
            const Glyph = PROJECT_CARD_GLYPHS[defaultIcon]!;
            const title = translateDesktop(TYPE_DESCRIPTIONS[id]);
            return { value: id, label: label(id), title, icon: <Glyph /> };
          })}
        />
      </Field>
      <ExampleChoice
        label={t("exampleProjectsForType", { label: label(type) })}
        examples={examples}
        chosen={example}
        onChoose={setExample}
      />
    </CreateProjectDialog>
  );
}
