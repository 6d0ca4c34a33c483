import { create } from "zustand";
import type { SettingsSectionId } from "../../settings/index.ts";
import type { ProjectOpeningState } from "../opening-overlay/index.ts";

export type FrameView = "home" | "settings" | "workspace";

/** What the window shows. It is gone with the page; the address tells where to begin again. */
interface FrameState {
  activeView: FrameView;
  projectOpening?: ProjectOpeningState;
  settingsSection: SettingsSectionId;
  /** Where leaving the settings leads. */
  settingsReturnView: "home" | "workspace";
  isLoginOpen: boolean;
  isNewProjectOpen: boolean;
  /** The dialog that joins a project belongs to the home page. */
  isInvitationOpen: boolean;
}

export const useFrame = create<FrameState>()(() => ({
  activeView: "home",
  settingsSection: "profile",
  settingsReturnView: "home",
  isLoginOpen: false,
  isNewProjectOpen: false,
  isInvitationOpen: false,
}));

useFrame.subscribe(({ activeView, isInvitationOpen }) => {
  if (isInvitationOpen && activeView !== "home") useFrame.setState({ isInvitationOpen: false });
});
