import { Ellipsis } from "lucide-react";
import { useEffect, useId, useRef, useState, type MouseEvent, type ReactNode } from "react";
import { DesktopIconButton } from "../../kit/controls/index.ts";
import { Menu, type MenuPoint } from "../../kit/overlays/index.ts";
import { Ring } from "../../kit/states/index.ts";
import styles from "./card.module.css";

interface CardMenu {
  /** The tooltip of its button. */
  title: string;
  buttonLabel: string;
  label: string;
  /** So much room it keeps below its top, in pixels: near the end of the window, it stands above the pointer. */
  height: number;
  items: ReactNode;
}

interface CardProps {
  /** What the whole card does, for whoever can't see it. */
  label: string;
  title: string;
  icon: ReactNode;
  name: string;
  edited: string;
  /** What is wrong with it. */
  issue?: string;
  /** What kind of thing it is, and what else there is to know. */
  facts: ReactNode;
  badges?: ReactNode;
  isOpening: boolean;
  /** Absent where it can't be opened. */
  onOpen?: () => void;
  menu: CardMenu;
}

/** Something that can be opened: the whole card is its button, beside its menu. */
export function Card(props: CardProps) {
  const { name, issue, isOpening, onOpen, menu } = props;
  const id = useId();
  const menuButton = useRef<HTMLButtonElement>(null);
  const [openMenu, setOpenMenu] = useState<{ point?: MenuPoint }>();
  const isMenuOpen = openMenu !== undefined;

  // Nobody finds it open when they come back from another window.
  useEffect(() => {
    if (!isMenuOpen) return undefined;
    const close = () => setOpenMenu(undefined);
    window.addEventListener("blur", close);
    return () => window.removeEventListener("blur", close);
  }, [isMenuOpen]);

  function openByContextMenu(event: MouseEvent): void {
    // It comes from the open menu.
    if (event.defaultPrevented) return;
    event.preventDefault();
    // The menu key tells a press that no pointer has made.
    const isByKey = (event.nativeEvent as PointerEvent).pointerType === "";
    const { clientX: x, clientY: y } = event;
    setOpenMenu({ point: isByKey ? undefined : { x, y: y + 6, height: menu.height } });
  }

  return (
    <article
      className={styles.card}
      aria-busy={isOpening || undefined}
      onContextMenu={openByContextMenu}
    >
      <button
        type="button"
        className={styles.open}
        aria-label={props.label}
        aria-describedby={`${id}-edited ${id}-issue ${id}-facts`}
        title={props.title}
        disabled={isOpening || !onOpen}
        onClick={onOpen}
      >
        <span className={styles.heading}>
          {props.icon}
          <span className={styles.name}>
            <strong>{name}</strong>
            <small id={`${id}-edited`}>{props.edited}</small>
          </span>
        </span>
        {issue && (
          <span id={`${id}-issue`} className={styles.issue} title={issue}>
            {issue}
          </span>
        )}
        <span id={`${id}-facts`} className={styles.facts}>
          {props.facts}
          {props.badges}
        </span>
      </button>
      <span className={styles.corner}>
        {isOpening ? (
          <Ring />
        ) : (
          <DesktopIconButton
            ref={menuButton}
            size="sm"
            title={menu.title}
            aria-label={menu.buttonLabel}
            aria-haspopup="menu"
            aria-expanded={isMenuOpen}
            onClick={() => setOpenMenu(isMenuOpen ? undefined : {})}
          >
            <Ellipsis />
          </DesktopIconButton>
        )}
        {openMenu && (
          <Menu
            anchorRef={menuButton}
            ariaLabel={menu.label}
            placement="bottom-end"
            point={openMenu.point}
            onClose={() => setOpenMenu(undefined)}
          >
            {menu.items}
          </Menu>
        )}
      </span>
    </article>
  );
}
