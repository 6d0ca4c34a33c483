/*
 * Wraps the ordinary input and puts a button beside it that switches between hidden and readable
 * text. The type is set after the caller's props are spread, so a caller can't override it.
 */
import { Eye, EyeOff } from "lucide-react";
import { useState, type ComponentProps } from "react";
import { useTranslation } from "react-i18next";
import { DesktopIconButton, Input } from "../../kit/controls/index.ts";
import styles from "./password-input.module.css";

/** Hides what is typed until the user wants to see it. */
export function PasswordInput(props: ComponentProps<typeof Input>) {
  const { t } = useTranslation("desktop");
  // Belongs to this one field, so a newly mounted one starts hidden.
  const [isShown, setIsShown] = useState(false);
  return (
    <span className={styles.password}>
      <Input {...props} type={isShown ? "text" : "password"} />
      <DesktopIconButton
        size="sm"
        title={t(isShown ? "loginHidePassword" : "loginShowPassword")}
        aria-pressed={isShown}
        disabled={props.disabled}
        onClick={() => setIsShown(!isShown)}
      >
        {isShown ? <EyeOff /> : <Eye />}
      </DesktopIconButton>
    </span>
  );
}
