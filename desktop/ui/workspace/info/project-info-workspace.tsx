/*
 * Shows the information of the open project in an editable sheet, with a preview of its README
 * beside it. The project comes from the caller and the files for the preview from the store;
 * without a project, a hint to select one takes the place of both.
 */
import { Info } from "lucide-react";
import { useTranslation } from "react-i18next";
import { PanelHeader, Sheet, SheetBody } from "../../kit/sheets/index.ts";
import { EmptyState } from "../../kit/states/index.ts";
import { ProjectInfoEditor } from "../../projects/info-editor/index.ts";
import { ProjectReadmePreview } from "../../projects/readme/index.ts";
import { useDesktopStore } from "../../store/index.ts";
import type { WorkspaceRoomProps } from "../views/index.ts";
import styles from "./project-info-workspace.module.css";

export function ProjectInfoWorkspace({ project }: WorkspaceRoomProps) {
  const { t } = useTranslation("desktop");
  const files = useDesktopStore((state) => state.files);
  // This return has to stay below the hooks, since React needs them called in the same order on
  // every render.
  if (!project) return <EmptyState icon={<Info />} title={t("selectProjectToEditInfo")} />;
  // The sheet takes its accessible name from the heading by id, so headingId and aria-labelledby
  // must stay the same string.
  return (
    <div className={styles.room}>
      <div className={styles.sheets}>
        <Sheet
          className={styles.editor}
          aria-labelledby="project-info-heading"
          aria-describedby="project-info-heading-description"
        >
          <PanelHeader
            icon={<Info />}
            title={t("projectInfoTitle")}
            description={t("projectInfoLocalDescription")}
            headingId="project-info-heading"
          />
          <SheetBody className={styles.fields}>
            <ProjectInfoEditor project={project} />
          </SheetBody>
        </Sheet>
        <ProjectReadmePreview files={files} project={project} />
      </div>
    </div>
  );
}
