import type { ProjectCardMetadata } from "@orvanta/shared/project-card";
import {
  Bot,
  Boxes,
  Brain,
  Code,
  Cpu,
  Database,
  FileText,
  GitBranch,
  MessageCircle,
  Workflow,
  Zap,
  type LucideIcon,
} from "lucide-react";

/** What a card's icon looks like. */
export const PROJECT_CARD_GLYPHS: Record<ProjectCardMetadata["icon"], LucideIcon> = {
  workflow: Workflow,
  "message-circle": MessageCircle,
  bot: Bot,
  code: Code,
  "git-branch": GitBranch,
  boxes: Boxes,
  zap: Zap,
  database: Database,
  "file-text": FileText,
  cpu: Cpu,
  brain: Brain,
};
