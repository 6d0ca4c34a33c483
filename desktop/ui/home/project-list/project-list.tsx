/*
 * Lists the local projects as buttons that select one, with a button below to import another
 * folder. The list and the selection both come from the store, so a click changes the mark only by
 * way of `selectWorkflow`.
 */
import { useTranslation } from "react-i18next";
import { selectWorkflow, useDesktopStore } from "../../store/index.ts";
import { OpenFolderButton } from "./open-folder-button.tsx";
import styles from "./project-list.module.css";

export function ProjectList() {
  const { t } = useTranslation("desktop");
  const projects = useDesktopStore((state) => state.localProjects);
  const selected = useDesktopStore((state) => state.selectedWorkflow);
  // `|| undefined` leaves `aria-current` off the other buttons, where React would write out
  // "false".
  return (
    <nav className={styles.list} aria-label={t("projects")}>
      <h2 className={styles.title}>{t("projects")}</h2>
      <ul className={styles.items}>
        {projects.map(({ id, name, folderPath }) => (
          <li key={id}>
            <button
              type="button"
              className={styles.item}
              title={folderPath}
              aria-current={id === selected || undefined}
              onClick={() => void selectWorkflow(id)}
            >
              {name}
            </button>
          </li>
        ))}
      </ul>
      <OpenFolderButton />
    </nav>
  );
}
