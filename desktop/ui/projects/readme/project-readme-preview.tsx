/*
 * Picks the README that suits the reader's language and shows it as Markdown in a sheet, or an
 * empty state if there is none. Pictures in the text are looked up by a resolver that knows the
 * project's files and, for a project on this machine, can also ask the desktop host for a file.
 */
import type { WorkflowSourceFile } from "@orvanta/shared/source-files";
import { BookOpen } from "lucide-react";
import { useId, useMemo } from "react";
import { useTranslation } from "react-i18next";
import { MarkdownContent } from "../../kit/markdown/index.ts";
import { Column, PanelHeader, Sheet, SheetBody } from "../../kit/sheets/index.ts";
import { EmptyState } from "../../kit/states/index.ts";
import { getProjectInfo, type ProjectSummary } from "../../model/projects/index.ts";
import styles from "./project-readme-preview.module.css";
import { createProjectReadmeImageResolver } from "./readme-images.ts";
import { selectProjectReadmeFile } from "./select-readme.ts";

interface ProjectReadmePreviewProps {
  /** Those of the open side of the project. */
  files: readonly WorkflowSourceFile[];
  /** That side alone. */
  project: ProjectSummary;
}

/** A sheet with the README in the reader's language. */
export function ProjectReadmePreview({ files, project }: ProjectReadmePreviewProps) {
  const { t, i18n } = useTranslation("desktop");
  const headingId = useId();
  // Decides, along with the language, which README is picked: the selection is told whether the
  // project declares itself multilingual.
  const multilingual = getProjectInfo(project).declarations.includes("multilingual");
  const readme = selectProjectReadmeFile(files, { locale: i18n.language, multilingual });
  // Undefined for a project without a local side, which then gets no reader for local files.
  // Taking out the id lets the memo below depend on a plain value instead of the project object.
  const localId = project.local?.id;
  // Keeps the same resolver between renders until the files or the local id change, so that
  // `MarkdownContent` is not handed a new function each time.
  const resolveImage = useMemo(
    () =>
      createProjectReadmeImageResolver({
        files,
        readLocalAsset: localId
          ? (path) => window.orvantaDesktop.readLocalProjectReadmeAsset(localId, path)
          : undefined,
      }),
    [files, localId],
  );
  return (
    <Sheet aria-labelledby={headingId}>
      <PanelHeader
        icon={<BookOpen />}
        title={t("projectReadmeTitle")}
        headingId={headingId}
        detail={readme && <code className={styles.path}>{readme.path}</code>}
      />
      <SheetBody>
        {readme ? (
          <Column className={styles.text}>
            <MarkdownContent content={readme.content} resolveImageSrc={resolveImage} />
          </Column>
        ) : (
          <EmptyState icon={<BookOpen />} title={t("projectReadmeMissing")} />
        )}
      </SheetBody>
    </Sheet>
  );
}
