/*
 * Shows the provider groups as a ranked list and lets the user move them and save the ranking. The
 * groups come in saved order, the arranged order comes beside them as an array of ids, and
 * comparing the two tells whether there is anything to save. A row reports a step up or down, the
 * list adds the group's id and hands it to the given move function, and the new order returns
 * through the props. No copy of the order is kept here.
 */
import { ArrowDown, ArrowUp } from "lucide-react";
import { useRef, type MouseEvent } from "react";
import { flushSync } from "react-dom";
import { useTranslation } from "react-i18next";
import { Button, DesktopIconButton } from "../../kit/controls/index.ts";
import { useFocusAfterWork } from "../../kit/focus/index.ts";
import { PanelSection } from "../../kit/sheets/index.ts";
import { Badge } from "../../kit/states/index.ts";
import type { ProviderGroup } from "../../server/index.ts";
import { SettingRow, SettingRows } from "../setting-rows.tsx";
import { isAiProviderGroupUsable } from "./catalog.ts";
import styles from "./provider-preference.module.css";
import type { ProviderCatalogState } from "./use-provider-catalog.ts";

interface SettingsAiProviderPreferenceProps extends Pick<
  ProviderCatalogState,
  "order" | "isSaving" | "outcome" | "move" | "save"
> {
  /** In the order that is saved. */
  groups: ProviderGroup[];
}

/** In which order the server tries the configurations. What is moved counts once it is saved. */
export function SettingsAiProviderPreference(props: SettingsAiProviderPreferenceProps) {
  const { groups, order, isSaving, outcome, move, save } = props;
  const { t } = useTranslation("desktop");
  // The list has a tabIndex of -1, so script can focus it without making it a tab stop.
  const list = useRef<HTMLDivElement>(null);
  // Once the order is saved, there is nothing more to save.
  useFocusAfterWork(isSaving, list);
  // Compared place by place, so a move that is undone turns the button off again: saved A, B, C
  // against B, A, C differs at place 0, and moving A back up leaves no difference.
  const isChanged = groups.some(({ groupId }, place) => order[place] !== groupId);
  // Rows follow the arranged order, not the saved one. An id without a group yields an empty
  // array, which flatMap drops, so no empty row appears.
  const rows = order.flatMap((id) => groups.find(({ groupId }) => groupId === id) ?? []);
  return (
    <PanelSection
      title={t("aiUsagePreference")}
      description={t("aiUsagePreferenceDescription")}
      actions={
        <Button
          variant="primary"
          disabled={!isChanged}
          isBusy={isSaving}
          onClick={() => void save()}
        >
          {t(isSaving ? "savingPreference" : "savePreference")}
        </Button>
      }
    >
      <SettingRows ref={list} role="list" tabIndex={-1}>
        {rows.map((group, place) => (
          <ProviderRow
            key={group.groupId}
            group={group}
            place={place}
            isFixed={isSaving}
            isLast={place === rows.length - 1}
            onMove={(offset) => move(group.groupId, offset)}
          />
        ))}
      </SettingRows>
      <p className={styles.outcome} data-failed={outcome?.isSaved === false} aria-live="polite">
        {outcome && (outcome.isSaved ? t("aiPreferenceSaved") : outcome.error)}
      </p>
    </PanelSection>
  );
}

interface ProviderRowProps {
  group: ProviderGroup;
  place: number;
  /**
   * Holds both buttons during a save, because a successful answer replaces the order and would
   * wipe out a move made meanwhile.
   */
  isFixed: boolean;
  isLast: boolean;
  onMove(offset: -1 | 1): void;
}

function ProviderRow({ group, place, isFixed, isLast, onMove }: ProviderRowProps) {
  const { t } = useTranslation("desktop");
  const { name, platform, subscriptionType } = group;
  const isUsable = isAiProviderGroupUsable(group);
  const isSubscription = subscriptionType === "subscription";
  const billing = t(isSubscription ? "aiBillingTypeSubscription" : "aiBillingTypeBalance");

  function move(event: MouseEvent, offset: -1 | 1): void {
    const button = event.currentTarget;
    // Renders the move before going on, so that the disabled state read below belongs to the new
    // place. Moving the second row up takes it from place 1 to 0: its up button is now disabled,
    // and focus passes to the down button beside it.
    flushSync(() => onMove(offset));
    // At the end of the list only the other one can be pressed.
    const other = button.nextElementSibling ?? button.previousElementSibling;
    if (button.matches(":disabled") && other instanceof HTMLElement) other.focus();
  }

  return (
    <SettingRow
      role="listitem"
      icon={
        <span
          role="img"
          aria-label={t("priorityRank", { rank: place + 1 })}
          className={styles.rank}
        >
          {place + 1}
        </span>
      }
      title={name}
      description={`${platform || t("unlabeledPlatform")} · ${billing}`}
    >
      <Badge variant={isUsable ? "success" : "warning"}>
        {t(isUsable ? "aiProviderUsable" : "aiProviderSkipped")}
      </Badge>
      <span className={styles.moves}>
        <DesktopIconButton
          size="sm"
          title={t("moveUp", { name })}
          disabled={isFixed || place === 0}
          onClick={(event) => move(event, -1)}
        >
          <ArrowUp />
        </DesktopIconButton>
        <DesktopIconButton
          size="sm"
          title={t("moveDown", { name })}
          disabled={isFixed || isLast}
          onClick={(event) => move(event, 1)}
        >
          <ArrowDown />
        </DesktopIconButton>
      </span>
    </SettingRow>
  );
}
