import { Check, Ellipsis } from "lucide-react";
import {
  createContext,
  use,
  useRef,
  useState,
  type ComponentProps,
  type CSSProperties,
  type MouseEvent,
  type ReactNode,
} from "react";
import { DesktopIconButton, type DesktopIconButtonProps } from "../controls/index.ts";
import { useMenuFocus, type ElementRef } from "../focus/index.ts";
import { joinClassNames, type Tone } from "../theme/index.ts";
import { useTopLayer, type FloatingPlacement } from "./floating.ts";
import floating from "./floating.module.css";
import styles from "./menu.module.css";

const CloseMenuContext = createContext(() => {});

interface MenuProps extends Omit<ComponentProps<"div">, "ref"> {
  /** What opened it. */
  anchorRef: ElementRef;
  onClose(): void;
  ariaLabel: string;
  placement?: FloatingPlacement;
  /** Where the pointer was; without it, the menu stands beside what opened it. */
  point?: MenuPoint;
}

/** In the window, in pixels. */
export interface MenuPoint {
  x: number;
  y: number;
  /** How much room the menu keeps below it. */
  height: number;
}

/** Things to do, or one to choose. Drawn within the same parent as what opened it. */
export function Menu(props: MenuProps) {
  const { anchorRef, onClose, ariaLabel, placement = "bottom-start", point, ...attributes } = props;
  const menu = useRef<HTMLDivElement>(null);
  useTopLayer(menu, anchorRef);
  useMenuFocus({
    containerRef: menu,
    returnFocusRef: anchorRef,
    onClose,
    onPressOutside: onClose,
    // What lies under the pointer has more to do than to open and close it.
    hasOpener: !point,
  });
  return (
    <CloseMenuContext value={onClose}>
      <div
        role="menu"
        aria-label={ariaLabel}
        popover="manual"
        data-placement={point ? undefined : placement}
        {...attributes}
        ref={menu}
        className={joinClassNames(
          floating.floating,
          styles.menu,
          point && styles.atPoint,
          attributes.className,
        )}
        style={{ ...attributes.style, ...(point && createPointStyle(point)) }}
        // The row that holds it must not take its presses for its own.
        onClick={(event) => event.stopPropagation()}
        // The menu key opens it and then tells a second event, which finds the first item.
        onContextMenu={(event) => event.preventDefault()}
      />
    </CloseMenuContext>
  );
}

function createPointStyle({ x, y, height }: MenuPoint): CSSProperties {
  return { "--x": `${x}px`, "--y": `${y}px`, "--height": `${height}px` } as CSSProperties;
}

interface MenuItemProps extends Omit<ComponentProps<"button">, "onSelect" | "onClick"> {
  icon?: ReactNode;
  tone?: Tone;
  /** What more there is to say about it. */
  note?: ReactNode;
  /** Given for one of several to choose from. */
  isChecked?: boolean;
  /** The menu closes first. */
  onSelect(event: MouseEvent): void;
}

export function MenuItem(props: MenuItemProps) {
  const { icon, tone, note, isChecked, disabled, onSelect, children, ...attributes } = props;
  const closeMenu = use(CloseMenuContext);
  return (
    <button
      type="button"
      role={isChecked === undefined ? "menuitem" : "menuitemradio"}
      aria-checked={isChecked}
      aria-disabled={disabled}
      data-tone={tone}
      tabIndex={-1}
      {...attributes}
      className={joinClassNames(styles.item, attributes.className)}
      onClick={(event) => {
        if (disabled) return;
        closeMenu();
        onSelect(event);
      }}
    >
      {isChecked === undefined ? icon : <Check />}
      <span>
        {children}
        {note && <small>{note}</small>}
      </span>
    </button>
  );
}

export function MenuHeader({ children }: { children: ReactNode }) {
  return <div className={styles.header}>{children}</div>;
}

export function MenuSeparator() {
  return <hr className={styles.separator} />;
}

interface MenuButtonProps extends Omit<DesktopIconButtonProps, "title"> {
  title: string;
  /** The button's title without one. */
  menuLabel?: string;
  /** Three dots without one. */
  icon?: ReactNode;
  placement?: FloatingPlacement;
  /** The items. */
  children: ReactNode;
}

/** An icon that opens a menu. */
export function MenuButton(props: MenuButtonProps) {
  const { icon = <Ellipsis />, placement = "bottom-end", menuLabel, children, ...button } = props;
  const anchor = useRef<HTMLButtonElement>(null);
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <DesktopIconButton
        aria-haspopup="menu"
        aria-expanded={isOpen}
        {...button}
        ref={anchor}
        onClick={(event) => {
          event.stopPropagation();
          setIsOpen(!isOpen);
        }}
      >
        {icon}
      </DesktopIconButton>
      {isOpen && (
        <Menu
          anchorRef={anchor}
          ariaLabel={menuLabel ?? button.title}
          placement={placement}
          onClose={() => setIsOpen(false)}
        >
          {children}
        </Menu>
      )}
    </>
  );
}
