/*
 * Draws buttons that hold an icon alone, on top of Button; the back button adds an arrow and a
 * translated title, which callers may replace.
 */
import { ArrowLeft } from "lucide-react";
import { useTranslation } from "react-i18next";
import type { Tone } from "../theme/index.ts";
import { Button, type ButtonProps } from "./button.tsx";

export interface DesktopIconButtonProps extends Omit<ButtonProps, "isSquare"> {
  tone?: Tone;
}

/** An icon that can be pressed. Its title is its name, too. */
export function DesktopIconButton({ tone, ...props }: DesktopIconButtonProps) {
  // What stands before the spread is a default that props may replace; `isSquare` comes after it
  // and holds.
  return <Button variant="ghost" aria-label={props.title} data-tone={tone} {...props} isSquare />;
}

export function DesktopBackButton(props: DesktopIconButtonProps) {
  const { t } = useTranslation("desktop");
  return (
    <DesktopIconButton title={t("backToPreviousPage")} {...props}>
      <ArrowLeft />
    </DesktopIconButton>
  );
}
