import { useTranslation } from "react-i18next";
import { Field, Select } from "../../../kit/controls/index.ts";
import type { ProjectSource } from "../../../model/projects/index.ts";

interface TargetFieldProps {
  source: ProjectSource;
  targets: string[];
  value: string;
  disabled: boolean;
  onChange(target: string): void;
}

/** Which version runs. On this machine there is only one. */
export function TargetField({ source, targets, value, disabled, onChange }: TargetFieldProps) {
  const { t } = useTranslation("common", { keyPrefix: "schedule" });
  const isLocal = source === "local";
  return (
    <Field label={isLocal ? t("sourceTargetLabel") : t("exactTargetLabel")}>
      <Select
        value={value}
        disabled={isLocal || disabled}
        onChange={(event) => onChange(event.target.value)}
      >
        {/* A schedule keeps a version that is no longer online, until the user picks another one. */}
        {!targets.includes(value) && (
          <option value={value} disabled>
            {value || t("noOnlineVersion")}
          </option>
        )}
        {targets.map((target) => (
          <option key={target} value={target}>
            {isLocal ? t("currentDevTarget") : target}
          </option>
        ))}
      </Select>
    </Field>
  );
}
