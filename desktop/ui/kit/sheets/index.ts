/** What a view is laid out with: a sheet with its bar, and on it cards, wells and text. */
export { CollapsibleSection } from "./collapsible-section.tsx";
export { ComposerCard, ComposerFields, ComposerText } from "./composer.tsx";
export { Disclosure } from "./disclosure.tsx";
export { PageHeader, PanelHeader, PanelSection } from "./headers.tsx";
export { SheetPicker } from "./picker.tsx";
export { SectionTitle } from "./section-title.tsx";
export { Card, Column, Facts, Sheet, SheetBody, Well } from "./sheet.tsx";
