import { useState } from "react";
import { useTranslation } from "react-i18next";
import type { ProjectSource } from "../../model/projects/index.ts";
import { ProjectActionDialog, type ProjectDialogRequest } from "../../projects/actions/index.ts";
import { FolderCard, ProjectCard } from "../cards/index.ts";
import type { HomeView } from "../use-home-view.ts";
import { CardGrid } from "./card-grid.tsx";
import styles from "./collection.module.css";
import { EmptyCollection, type EmptyCollectionProps } from "./empty-collection.tsx";
import type { HomeWorkspaceItem } from "./items.ts";

interface CollectionProps extends Omit<EmptyCollectionProps, "view"> {
  view: HomeView;
  items: HomeWorkspaceItem[];
  /** "local:", "server:" or "folder:", and the id of what is being opened. */
  openingProjectKey?: string;
  onSelectProject: (projectId: string, source: ProjectSource) => void;
  onSelectFolder: (folderId: string) => void;
}

export function Collection(props: CollectionProps) {
  const { view, items } = props;
  const { language } = useTranslation().i18n;
  const hasItems = items.length > 0;
  return (
    <section
      ref={view.listRef}
      id="home-workspaces"
      role="tabpanel"
      aria-labelledby="home-heading"
      className={styles.collection}
      onScroll={view.noteScroll}
    >
      {hasItems ? <Cards key={language} {...props} /> : <EmptyCollection {...props} />}
    </section>
  );
}

function Cards(props: CollectionProps) {
  const { view, items, openingProjectKey, onSelectProject, onSelectFolder, onOpenLogin } = props;
  const [dialog, setDialog] = useState<ProjectDialogRequest>();
  const source = view.scope === "local" ? "local" : "server";
  return (
    <>
      <CardGrid
        items={items}
        onReady={view.restoreScroll}
        renderCard={(item) =>
          item.kind === "folder" ? (
            <FolderCard
              key={item.key}
              folder={item.folder}
              isOpening={openingProjectKey === `folder:${item.id}`}
              onOpen={onSelectFolder}
            />
          ) : (
            <ProjectCard
              key={item.key}
              project={item.project}
              name={item.name}
              isOpening={openingProjectKey === `${source}:${item.id}`}
              onOpen={onSelectProject}
              onOpenDialog={setDialog}
              onOpenLogin={onOpenLogin}
            />
          )
        }
      />
      {dialog && (
        <ProjectActionDialog
          request={dialog}
          onClose={() => setDialog(undefined)}
          onOpenProject={onSelectProject}
        />
      )}
    </>
  );
}
