import { Cloud, HardDrive, Settings } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { DesktopIconButton, SegmentedControl } from "../kit/controls/index.ts";
import { ORVANTA_ICON_SRC } from "../kit/identity/index.ts";
import { PageHeader } from "../kit/sheets/index.ts";
import type { ProjectSource } from "../model/projects/index.ts";
import { AccountButton } from "./account-button.tsx";
import { CloudProjects } from "./cloud-projects.tsx";
import styles from "./home-page.module.css";
import { LocalWorkspaces } from "./local-workspaces.tsx";
import { OpenFolderButton } from "./open-folder-button.tsx";

export interface HomePageProps {
  /** "local:", "server:" or "folder:", and the id of what is being opened. */
  openingProjectKey?: string;
  onSelectProject: (projectId: string, source: ProjectSource) => void;
  onSelectFolder: (folderId: string) => void;
  onOpenSettings: () => void;
  onOpenLogin: () => void;
}

/** Where users find their projects: those of this machine, and those of the server. */
export function HomePage(props: HomePageProps) {
  const { t } = useTranslation("desktop");
  const [source, setSource] = useState<ProjectSource>("local");
  const isLocal = source === "local";
  return (
    <main className={styles.home}>
      <PageHeader>
        <img src={ORVANTA_ICON_SRC} alt="" draggable={false} className={styles.icon} />
        <h1 id="home-heading">{t(isLocal ? "localWorkspaces" : "cloudProjects")}</h1>
        <SegmentedControl
          size="sm"
          ariaLabel={t("homeProjectMode")}
          controls="home-workspaces"
          value={source}
          onValueChange={setSource}
          options={[
            { value: "local", label: t("local"), title: t("localMode"), icon: <HardDrive /> },
            { value: "server", label: t("cloud"), title: t("cloudMode"), icon: <Cloud /> },
          ]}
        />
        <div className={styles.actions}>
          {isLocal && <OpenFolderButton />}
          <AccountButton {...props} />
          <DesktopIconButton title={t("settings")} onClick={props.onOpenSettings}>
            <Settings />
          </DesktopIconButton>
        </div>
      </PageHeader>
      <section
        id="home-workspaces"
        role="tabpanel"
        aria-labelledby="home-heading"
        className={styles.workspaces}
      >
        {isLocal ? <LocalWorkspaces {...props} /> : <CloudProjects {...props} />}
      </section>
    </main>
  );
}
