/*
 * Shows the items of the home page in one scrolling section, or what stands in for them when there
 * are none. The view is handed in and looks after the scroll position: it gets the section's
 * element and its scroll events, and CardGrid calls its restoreScroll once there is height to
 * scroll. The open dialog is the one state kept here, set from a card's menu and cleared on
 * closing.
 */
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

/**
 * `view` is left out and declared anew because the empty state asks for three of its parts, while
 * the section and the grid need more of it.
 */
interface CollectionProps extends Omit<EmptyCollectionProps, "view"> {
  view: HomeView;
  items: HomeWorkspaceItem[];
  /** "local:", "server:" or "folder:", and the id of what is being opened. */
  openingProjectKey?: string;
  onSelectProject: (projectId: string, source: ProjectSource) => void;
  onSelectFolder: (folderId: string) => void;
}

export function Collection(props: CollectionProps) {
  const { view, items, onSelectProject } = props;
  // Serves as the key of Cards, so a change of language mounts them anew. CardGrid then reports
  // its height once more, by which the scroll position is restored.
  const { language } = useTranslation().i18n;
  // It goes on when its project leaves the list, as one does that gets another name during a search.
  const [dialog, setDialog] = useState<ProjectDialogRequest>();
  return (
    <section
      ref={view.listRef}
      id="home-workspaces"
      role="tabpanel"
      aria-labelledby="home-heading"
      className={styles.collection}
      onScroll={view.noteScroll}
    >
      {items.length > 0 ? (
        <Cards key={language} {...props} onOpenDialog={setDialog} />
      ) : (
        <EmptyCollection {...props} />
      )}
      {dialog && (
        <ProjectActionDialog
          request={dialog}
          onClose={() => setDialog(undefined)}
          onOpenProject={onSelectProject}
        />
      )}
    </section>
  );
}

interface CardsProps extends CollectionProps {
  /**
   * Receives setDialog itself. React keeps a state setter the same between draws, so passing it
   * down doesn't cause the memoized cards to be drawn anew.
   */
  onOpenDialog: (request: ProjectDialogRequest) => void;
}

function Cards(props: CardsProps) {
  const { view, items, openingProjectKey, onSelectProject, onSelectFolder } = props;
  // The items don't say which side they are from, so it follows from the scope, with anything but
  // "local" taken as the server. It has to match the prefix of openingProjectKey: on the server
  // side, project "7" waits for "server:7".
  const source = view.scope === "local" ? "local" : "server";
  return (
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
            onOpenDialog={props.onOpenDialog}
            onOpenLogin={props.onOpenLogin}
          />
        )
      }
    />
  );
}
