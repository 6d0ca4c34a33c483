/** What opens above the page. */
import { useRef, useState } from "react";
import {
  Button,
  Field,
  Input,
  SegmentedControl,
  Select,
} from "../../../desktop/ui/kit/controls/index.ts";
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
  Menu,
  MenuItem,
  Popover,
} from "../../../desktop/ui/kit/overlays/index.ts";
import styles from "./gallery.module.css";
import { Part } from "./part.tsx";

/**
 * The dialog is mounted only while it is open, and not merely hidden. Each opening therefore
 * starts afresh, with empty input and without the busy state that an earlier submit left behind.
 */
export function Overlays() {
  const [isDialogOpen, setIsDialogOpen] = useState(false);
  return (
    <Part title="Overlays" className={styles.third}>
      <div className={styles.row}>
        <Button onClick={() => setIsDialogOpen(true)}>Open dialog</Button>
        <PopoverButton />
        <Button title="Drag to resize run history width">Tooltip</Button>
        {isDialogOpen && <ExampleDialog onClose={() => setIsDialogOpen(false)} />}
      </div>
    </Part>
  );
}

/**
 * A submit does not close the dialog: it only turns on the busy state, which disables Cancel and
 * is passed on to the dialog and to Save. That holds the dialog in the state of a save that is
 * still under way, for as long as one wants to look at it. `onClose` is called by Cancel, or by
 * the dialog when it reports a change of its open state.
 */
function ExampleDialog({ onClose }: { onClose(): void }) {
  const [isBusy, setIsBusy] = useState(false);
  return (
    <Dialog onOpenChange={onClose} isBusy={isBusy}>
      <DialogContent onSubmit={() => setIsBusy(true)}>
        <DialogHeader>
          <DialogTitle>Edit the day</DialogTitle>
          <DialogDescription>What the market needs.</DialogDescription>
        </DialogHeader>
        <DialogBody>
          <Field label="Name">
            <Input />
          </Field>
          <Field label="Bread">
            <Select>
              <option>Rye</option>
              <option>Wheat</option>
            </Select>
          </Field>
          <PopoverButton />
        </DialogBody>
        <DialogFooter>
          <Button disabled={isBusy} onClick={onClose}>
            Cancel
          </Button>
          <Button type="submit" variant="primary" isBusy={isBusy}>
            Save
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}

/**
 * Used both on the page and inside the dialog, so that a popover can also be tried above a dialog,
 * and a menu above that. Each use has its own refs and state, so opening one leaves the other as
 * it was.
 */
function PopoverButton() {
  const anchor = useRef<HTMLButtonElement>(null);
  // Its button is inside the popover, so this ref is null until the popover has been drawn. The
  // menu is a child of the popover too and goes away with it.
  const menuAnchor = useRef<HTMLButtonElement>(null);
  const [isOpen, setIsOpen] = useState(false);
  // Held outside the popover's content, so closing the popover does not by itself set this back to
  // false; the menu's own `onClose` or another press of its button does.
  const [isMenuOpen, setIsMenuOpen] = useState(false);
  return (
    <div>
      <Button ref={anchor} aria-expanded={isOpen} onClick={() => setIsOpen(!isOpen)}>
        Open popover
      </Button>
      {isOpen && (
        <Popover anchorRef={anchor} ariaLabel="Permissions" onClose={() => setIsOpen(false)}>
          <div className={styles.row}>
            <Button ref={menuAnchor} onClick={() => setIsMenuOpen(!isMenuOpen)}>
              Open menu
            </Button>
            {isMenuOpen && (
              <Menu anchorRef={menuAnchor} ariaLabel="How" onClose={() => setIsMenuOpen(false)}>
                <MenuItem disabled onSelect={() => {}}>
                  Not now
                </MenuItem>
                <MenuItem isChecked note="Rather a loaf less" onSelect={() => {}}>
                  Careful
                </MenuItem>
                <MenuItem isChecked={false} note="Rather a loaf more" onSelect={() => {}}>
                  Bold
                </MenuItem>
              </Menu>
            )}
            <SegmentedControl<"all" | "some">
              ariaLabel="Which"
              value="all"
              onValueChange={() => {}}
              options={[
                { value: "all", label: "All" },
                { value: "some", label: "Some" },
              ]}
            />
          </div>
        </Popover>
      )}
    </div>
  );
}
