/*
 * Shows a row for each data source of a board, with one checkbox for sending the source project
 * along and one for letting the board read its data. Nothing is stored here: the ticks come from
 * the plan that `planRelease` works out, and a change goes up through `onChange` as a complete
 * pair of lists. `ReleaseForm` keeps that pair as the user's choice, and it then replaces the
 * defaults for all rows, not just for the one that was clicked. The rows go by source id, so two
 * sources of the same project are chosen separately.
 */
import { useId } from "react";
import { useTranslation } from "react-i18next";
import { Checkbox } from "../../kit/controls/index.ts";
import { Ring } from "../../kit/states/index.ts";
import styles from "./publishing.module.css";
import { isOthersProject, type PublishDependency, type ReleasePlan } from "./release-plan.ts";

/**
 * Taken from the plan and not from `ReleaseChoices`, where the lists are optional: here both are
 * present, with the defaults filled in.
 */
type Choices = ReleasePlan["dependencies"];

interface ReferencedProjectsProps {
  /**
   * Source ids must be unique among the rows, as they serve as React keys and as members of the
   * choice lists.
   */
  rows: PublishDependency[];
  plan: ReleasePlan;
  isLoading: boolean;
  disabled: boolean;
  /**
   * Must be given both lists, since the receiver replaces the former pair instead of merging into
   * it.
   */
  onChange(choices: Choices): void;
}

/** The projects whose data a board reads: which of them go with it, and whose data it may read there. */
export function ReferencedProjects(props: ReferencedProjectsProps) {
  const { rows, plan, isLoading, disabled, onChange } = props;
  const { t } = useTranslation("desktop");
  const id = useId();
  return (
    <section aria-labelledby={id} className={styles.section}>
      <header>
        <h3 id={id}>{t("referencedProjects")}</h3>
        <p>{t("dependencyDeliveryDescription")}</p>
      </header>
      {isLoading ? (
        <p role="status" className={styles.note}>
          <Ring />
          {t("checkingDependenciesAndPreviousSettings")}
        </p>
      ) : (
        rows.map((row) => (
          <ReferencedProject
            key={row.sourceId}
            row={row}
            choices={plan.dependencies}
            disabled={disabled}
            onChange={onChange}
          />
        ))
      )}
    </section>
  );
}

interface ReferencedProjectProps {
  row: PublishDependency;
  choices: Choices;
  disabled: boolean;
  onChange(choices: Choices): void;
}

function ReferencedProject({ row, choices, disabled, onChange }: ReferencedProjectProps) {
  const { t } = useTranslation("desktop");
  // `sourceId` has to come before `projectName` in the pattern, because the default reads it. A
  // source "stones" without a known project name is shown as "stones".
  const { sourceId, projectName: name = sourceId, localPath, serverAvailable } = row;
  const { dataAuthorized, dataGrantManageAllowed, sourceDownloadAllowed } = row;
  const { included, granted } = choices;
  // False as well while the server has not said who may manage the grant; the row then says that
  // this is validated on publishing, and the grant stays open to choice.
  const isOthers = isOthersProject(row);
  const isIncluded = included.includes(sourceId);
  // A project that goes along with this release counts as present, so its data can be granted
  // before the server has ever seen it.
  const isThere = serverAvailable || isIncluded;

  // Ticking leaves the grants as they are. With a project missing from the server, unticking turns
  // included ["stones"] and granted ["stones"] into two empty lists, and ticking again brings back
  // the inclusion but not the grant.
  function include(isChosen: boolean): void {
    // What isn't on the server has no data there that could be read.
    const losesGrant = !isChosen && !serverAvailable;
    onChange({
      included: setMember(included, sourceId, isChosen),
      granted: losesGrant ? setMember(granted, sourceId, false) : granted,
    });
  }

  return (
    <div className={styles.project}>
      <div>
        <strong>{name}</strong> <code>{sourceId}</code>
        <p>{t(readStatusKey(row))}</p>
        {serverAvailable && (
          <p>
            {t("sourceDownloadLabel")}
            {t(sourceDownloadAllowed ? "allowed" : "notAuthorized")}
            {" · "}
            {t("dataGrantManagementLabel")}
            {dataGrantManageAllowed === undefined
              ? t("validateOnPublish")
              : t(dataGrantManageAllowed ? "allowed" : "notAuthorized")}
          </p>
        )}
      </div>
      <Checkbox
        aria-label={t("includeSourceWithGroupAria", { name })}
        checked={isIncluded}
        // What the last version took along may be missing here: then the server's own copy will do.
        disabled={disabled || (!isIncluded && (localPath === undefined || isOthers))}
        note={t(
          localPath === undefined
            ? "localDependencyNotDownloaded"
            : isOthers
              ? "cannotManageServerDependency"
              : "publishDependencyAsSource",
        )}
        onChange={(event) => include(event.target.checked)}
      >
        {t("includeSourceWithGroup")}
      </Checkbox>
      <Checkbox
        aria-label={t("authorizeDataReadAria", { name })}
        checked={dataAuthorized || granted.includes(sourceId)}
        disabled={disabled || dataAuthorized || !isThere || isOthers}
        note={t(
          dataAuthorized
            ? "dependencyKvPrefixesAuthorized"
            : isOthers
              ? "cannotManageDependencyGrant"
              : isThere
                ? "authorizeDeclaredKvPrefixes"
                : "dependencyMustExistBeforeGrant",
        )}
        onChange={(event) =>
          onChange({ included, granted: setMember(granted, sourceId, event.target.checked) })
        }
      >
        {t("authorizeDataRead")}
      </Checkbox>
    </div>
  );
}

/**
 * The order matters: the data flags describe the project on the server, so its absence there is
 * reported first, and missing authorization comes before missing data. A project on the server
 * with neither shows "dependencyDataNotAuthorized".
 */
function readStatusKey(row: PublishDependency) {
  const { serverAvailable, localPath, dataAuthorized, dataInitialized } = row;
  if (!serverAvailable) return localPath ? "dependencyServerMissing" : "dependencyNotDownloaded";
  if (!dataAuthorized) return "dependencyDataNotAuthorized";
  return dataInitialized ? "dependencyDataInitialized" : "dependencyDataNotInitialized";
}

/**
 * Builds a new array and leaves the given one alone, as that belongs to the current plan. Removing
 * the member first prevents duplicates: adding "a" to ["a", "b"] gives ["b", "a"]. The changed
 * order is harmless, because the plan just asks whether an id is in the list.
 */
function setMember(members: string[], member: string, isChosen: boolean): string[] {
  const others = members.filter((other) => other !== member);
  return isChosen ? [...others, member] : others;
}
