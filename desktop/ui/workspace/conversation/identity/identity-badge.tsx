import { X, type LucideIcon } from "lucide-react";
import { useRef, useState, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { DesktopIconButton } from "../../../kit/controls/index.ts";
import { Popover } from "../../../kit/overlays/index.ts";
import styles from "./identity.module.css";
import { placeIntroCard } from "./place-intro-card.ts";

interface IdentityFact {
  icon: LucideIcon;
  label: string;
  value: string;
}

interface IdentityBadgeProps {
  /** Of the badge, and for whoever can't see it. */
  tooltip: string;
  label: string;
  align: "start" | "end";
  avatar: ReactNode;
  eyebrow: string;
  title: string;
  subtitle: string;
  /** What the card tells; asked for when it opens. */
  readFacts(): IdentityFact[];
}

/** A small picture beside a message. It opens a card. */
export function IdentityBadge(props: IdentityBadgeProps) {
  const { tooltip, label, align, avatar, eyebrow, title, subtitle, readFacts } = props;
  const { t } = useTranslation("common");
  const badge = useRef<HTMLButtonElement>(null);
  const close = useRef<HTMLButtonElement>(null);
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <button
        ref={badge}
        type="button"
        className={styles.badge}
        title={tooltip}
        aria-label={label}
        aria-description={tooltip}
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
      >
        {avatar}
      </button>
      {isOpen && (
        <Popover
          anchorRef={badge}
          ariaLabel={eyebrow}
          place={placeIntroCard(align)}
          initialFocusRef={close}
          className={styles.card}
          onClose={() => setIsOpen(false)}
        >
          <header>
            <span className={styles.badge}>{avatar}</span>
            <div>
              <small>{eyebrow}</small>
              <strong>{title}</strong>
              <small>{subtitle}</small>
            </div>
            <DesktopIconButton
              ref={close}
              size="sm"
              title={t("close")}
              aria-label={t("closeIntroCard")}
              onClick={() => setIsOpen(false)}
            >
              <X />
            </DesktopIconButton>
          </header>
          <dl>
            {readFacts().map(({ icon: Icon, label: name, value }) => (
              <div key={name}>
                <dt>
                  <Icon />
                  {name}
                </dt>
                <dd title={value}>{value}</dd>
              </div>
            ))}
          </dl>
        </Popover>
      )}
    </>
  );
}
