/** What lies on a sheet, and who works at it. */
import { BookOpenText, Plus, Send, SlidersHorizontal } from "lucide-react";
import { Button, DesktopIconButton, Field, Input } from "../../../desktop/ui/kit/controls/index.ts";
import {
  DesktopUserBadge,
  ProductBrand,
  UserAvatar,
} from "../../../desktop/ui/kit/identity/index.ts";
import { List, ListEntry } from "../../../desktop/ui/kit/lists/index.ts";
import {
  ComposerCard,
  ComposerFields,
  ComposerText,
  Disclosure,
  Facts,
  PanelHeader,
  PanelSection,
  Sheet,
  SheetBody,
  SheetPicker,
} from "../../../desktop/ui/kit/sheets/index.ts";
import { Badge, EmptyState } from "../../../desktop/ui/kit/states/index.ts";
import styles from "./gallery.module.css";
import { Part } from "./part.tsx";

/**
 * Names the same document in three places: the picker's title, the entry marked as current in its
 * list, and the title of the panel header beside it.
 */
const DOCUMENT = "Oven times";

/**
 * The picker takes a function as its content and hands it `close`. Both entries pass that on as
 * their click handler, so a click on either does nothing but call it, and "Oven times" stays the
 * current one. The count is written by hand and has to follow the entries: a third one needs
 * `count={3}`.
 */
function Documents() {
  return (
    <SheetPicker
      icon={<BookOpenText />}
      title={DOCUMENT}
      listLabel="Documents"
      count={2}
      actions={
        <DesktopIconButton title="Add">
          <Plus />
        </DesktopIconButton>
      }
    >
      {(close) => (
        <List>
          <ListEntry title={DOCUMENT} isCurrent onClick={close} />
          <ListEntry title="Recipes" onClick={close} />
        </List>
      )}
    </SheetPicker>
  );
}

/**
 * The pieces stand here as they are used together: Documents goes into the header as its leading
 * element, and the header and an empty state fill one sheet. Dates are fixed strings, so what is
 * drawn does not depend on the day. The user badge is drawn both with a user and with null in its
 * compact size, and the avatar gets a name without an email, so these cases should stay when the
 * samples change.
 */
export function OnSheets() {
  return (
    <>
      <Part title="Composer">
        <ComposerCard
          footer={
            <>
              <DesktopIconButton title="Advanced options">
                <SlidersHorizontal />
              </DesktopIconButton>
              <Button variant="primary">
                <Send /> Send
              </Button>
            </>
          }
        >
          <ComposerFields>
            <Field label="Market day" isRequired>
              <Input defaultValue="2026-05-02" />
            </Field>
          </ComposerFields>
          <ComposerText aria-label="Message" placeholder="What would you like to do?" />
        </ComposerCard>
      </Part>
      <Part title="No room for the list">
        <div className={styles.view}>
          <Sheet>
            <PanelHeader
              leading={<Documents />}
              icon={<BookOpenText />}
              eyebrow="Knowledge base"
              title={DOCUMENT}
              detail={<Badge>Local data</Badge>}
              actions={<Button variant="primary">New document</Button>}
            />
            <SheetBody>
              <EmptyState icon={<BookOpenText />} title="Nothing is written here yet" />
            </SheetBody>
          </Sheet>
        </div>
      </Part>
      <Part title="Section, facts, people">
        <PanelSection
          title="The order"
          description="As the mill has confirmed it."
          actions={<Button size="sm">Edit</Button>}
        >
          <Facts>
            <dt>Mill</dt>
            <dd>Nordhof</dd>
            <dt>Deliver by</dt>
            <dd>2026-05-01 17:00</dd>
          </Facts>
          <Disclosure title="How it gets there">Over the old bridge, by cart.</Disclosure>
        </PanelSection>
        <div className={styles.row}>
          <ProductBrand />
          <DesktopUserBadge user={{ displayName: "Mira Holm", email: "mira@harbour.example" }} />
          <DesktopUserBadge user={null} size="compact" />
          <UserAvatar user={{ displayName: "Mira Holm" }} size="lg" />
        </div>
      </Part>
    </>
  );
}
