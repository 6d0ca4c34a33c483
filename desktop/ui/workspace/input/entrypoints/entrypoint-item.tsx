/*
 * Draws one entrypoint as a section with a header to press and a body that opens under it. The
 * parent decides whether it is open, through isExpanded and onToggle; the state kept here is only
 * whether it has ever been open. The first opening mounts the children and closing merely hides
 * them, so their state survives. The tools stand in the header outside the toggle button, within
 * reach while the body is closed.
 */
import { ChevronDown, ChevronRight } from "lucide-react";
import { useState, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Badge } from "../../../kit/states/index.ts";
import { EntrypointTools } from "./entrypoint-tools.tsx";
import styles from "./entrypoints.module.css";
import type { Entrypoint, EntrypointOwner } from "./use-entrypoint-input.ts";

interface EntrypointItemProps extends EntrypointOwner {
  entrypoint: Entrypoint;
  isDefault: boolean;
  isExpanded: boolean;
  onToggle(): void;
  /** Its input. Drawn when it is first opened: it may ask the project's own code. */
  children: ReactNode;
}

/** One of the ways into a workflow. Closed, it keeps what was entered. */
export function EntrypointItem(props: EntrypointItemProps) {
  // What is left over are the fields of EntrypointOwner, handed on to EntrypointTools.
  const { entrypoint, isDefault, isExpanded, onToggle, children, ...owner } = props;
  const { id, title, description } = entrypoint;
  const { t } = useTranslation("common");
  const bodyId = `workflow-entrypoint-${id}`;
  const [hasBeenOpen, setHasBeenOpen] = useState(isExpanded);
  // Set while rendering, so the body comes with the same opening; the second condition keeps this
  // from repeating without end.
  if (isExpanded && !hasBeenOpen) setHasBeenOpen(true);
  const Chevron = isExpanded ? ChevronDown : ChevronRight;
  return (
    <section className={styles.entrypoint} aria-label={title}>
      <header className={styles.header}>
        <button
          type="button"
          aria-expanded={isExpanded}
          aria-controls={hasBeenOpen ? bodyId : undefined}
          onClick={onToggle}
        >
          <Chevron />
          <span className={styles.title}>
            <strong>{title}</strong>
            <code>{id}</code>
            {isDefault && <Badge>{t("defaultEntrypoint")}</Badge>}
          </span>
          {description && (
            <span className={styles.description} title={description}>
              {description}
            </span>
          )}
        </button>
        <EntrypointTools {...owner} entrypoint={entrypoint} />
      </header>
      {hasBeenOpen && (
        <div id={bodyId} hidden={!isExpanded}>
          {children}
        </div>
      )}
    </section>
  );
}
