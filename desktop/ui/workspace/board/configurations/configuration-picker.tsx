/*
 * Shows the name of the active configuration on a button and opens a list box to switch to
 * another. A choice first flushes the drafts and then asks the operations to select, both within
 * one action of the shared runner. The list closes when the switch has come about and stays open
 * when it has not. The new name arrives through the props, as this component keeps no selection of
 * its own.
 */
import { Check, ChevronDown } from "lucide-react";
import { useId, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import type { KanbanConfiguration } from "../../../../host/store/types.ts";
import { Button } from "../../../kit/controls/index.ts";
import { walkWithinEnds } from "../../../kit/focus/index.ts";
import { Popover } from "../../../kit/overlays/index.ts";
import { Ring } from "../../../kit/states/index.ts";
import type { BoardConfigurations } from "./board-configurations.ts";
import type { ConfigurationDrafts } from "./configuration-drafts.ts";
import styles from "./configuration-panel.module.css";
import type { Actions } from "./use-actions.ts";

/**
 * Shared with the toolbar actions; the dialogs take the same props with a fixed configuration in
 * place of the active one.
 */
export interface ConfigurationControlProps {
  configurations: BoardConfigurations;
  active: KanbanConfiguration;
  drafts: ConfigurationDrafts;
  actions: Actions;
}

/** Which configuration is shown. What was changed in the last one is saved before another takes its place. */
export function ConfigurationPicker(props: ConfigurationControlProps) {
  const { configurations: board, active, drafts, actions } = props;
  const { configurations, operations } = board;
  const { t } = useTranslation("common");
  const trigger = useRef<HTMLButtonElement>(null);
  // Focus starts on the current option when the list opens, so the arrow keys move on from there.
  const activeOption = useRef<HTMLButtonElement>(null);
  // The label replaces the button's text for screen readers, so the current name is given back as
  // its description.
  const nameId = useId();
  const [isOpen, setIsOpen] = useState(false);
  const isBusy = actions.pendingKey !== undefined;

  async function select(id: string): Promise<void> {
    // Choosing the active configuration counts as done without an action, so it just closes the
    // list. Otherwise the id goes into the key: "select:b" puts a ring on option "b", while the
    // "select:" prefix is enough for the one on the trigger.
    const isDone =
      id === active.id ||
      (await actions.start({
        key: `select:${id}`,
        label: t("switchConfiguration"),
        // The flush must come first and succeed. If it answers false, nothing is selected, and the
        // user stays with the changes that could not be saved.
        run: async () => (await drafts.flush()) && operations.select(id),
      }));
    if (isDone) setIsOpen(false);
  }

  return (
    <>
      <Button
        ref={trigger}
        className={styles.picker}
        aria-label={t("selectConfiguration")}
        aria-describedby={nameId}
        aria-haspopup="listbox"
        aria-expanded={isOpen}
        disabled={isBusy}
        onClick={() => setIsOpen(!isOpen)}
        onKeyDown={(event) => {
          // Up and Down open the list but never close it, and their default scrolling is
          // suppressed. Other keys keep their normal behaviour.
          if (event.key !== "ArrowDown" && event.key !== "ArrowUp") return;
          event.preventDefault();
          setIsOpen(true);
        }}
      >
        <span id={nameId}>{active.name}</span>
        {actions.pendingKey?.startsWith("select:") ? <Ring /> : <ChevronDown />}
      </Button>
      {isOpen && (
        <Popover
          role="listbox"
          ariaLabel={t("namedConfigurations")}
          anchorRef={trigger}
          initialFocusRef={activeOption}
          className={styles.options}
          onClose={() => setIsOpen(false)}
          onKeyDown={(event) =>
            walkWithinEnds(event, [...event.currentTarget.querySelectorAll("button")])
          }
        >
          {configurations.map(({ id, name }) => {
            // Just the active option is in the tab order; the others are reached with the arrow
            // keys.
            const isActive = id === active.id;
            const isAwaited = actions.pendingKey === `select:${id}`;
            return (
              <button
                key={id}
                ref={isActive ? activeOption : undefined}
                type="button"
                role="option"
                tabIndex={isActive ? 0 : -1}
                aria-selected={isActive}
                aria-busy={isAwaited || undefined}
                className={styles.option}
                disabled={isBusy}
                onClick={() => void select(id)}
              >
                <span>{name}</span>
                {isAwaited && <Ring aria-label={t("switching")} />}
                {isActive && <Check aria-label={t("currentConfiguration")} />}
              </button>
            );
          })}
        </Popover>
      )}
    </>
  );
}
