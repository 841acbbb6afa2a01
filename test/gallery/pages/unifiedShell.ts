/*
 * Scenes of the unified shell and of a content switcher inside a split container. Each shell scene
 * calls frame() for a new shell, so a pane or curtain opened in one scene does not carry over into
 * another. Pane and Curtain set their state while the shell is built, whereas Overlay opens its
 * popup in the second callback of screen, which runs after the shell is rendered.
 */
import Button from "../../../src/m/button/Button";
import Input from "../../../src/m/input/Input";
import Toolbar from "../../../src/m/toolbar/Toolbar";
import ContentSwitcher from "../../../src/unified/contentSwitcher/ContentSwitcher";
import Shell from "../../../src/unified/shell/Shell";
import ShellHeadItem from "../../../src/unified/shell/ShellHeadItem";
import ShellHeadUserItem from "../../../src/unified/shell/ShellHeadUserItem";
import ShellOverlay from "../../../src/unified/shell/ShellOverlay";
import SplitContainer from "../../../src/unified/splitContainer/SplitContainer";
import { type GalleryPage, screen } from "../scenes";
import { swatch } from "../swatches";

const search = () => new Input({ placeholder: "Search", tooltip: "Search", width: "100%" });

const item = (icon: string, tooltip: string, press: () => unknown) =>
  new ShellHeadItem({ icon: `qel-icon://${icon}`, tooltip, press });

function frame(): Shell {
  const results = swatch("Results");
  const overlay = new ShellOverlay({ search: search(), content: [results], ariaLabelledBy: [results] });
  // The press handlers mention shell inside its own initializer. This works because they read it
  // only when pressed, after the constant has been assigned.
  const shell: Shell = new Shell({
    icon: "qel-icon://world",
    headItems: [item("menu2", "Pane", () => shell.setShowPane(!shell.getShowPane())).setSelected(true)],
    headEndItems: [
      item("email", "Curtain", () => shell.setShowCurtain(!shell.getShowCurtain())).setShowMarker(true),
      item("search", "Overlay", () => overlay.open()),
    ],
    search: search(),
    user: new ShellHeadUserItem({ username: "Ada Lindqvist" }),
    content: [swatch("Content")],
    paneContent: [swatch("Pane")],
    curtainContent: [swatch("Curtain")],
    curtainPaneContent: [swatch("Curtain pane")],
    dependents: [overlay],
  });
  // The overlay has to exist before the shell, which takes it as a dependent, so the link back can
  // be set only here. The Overlay scene later finds it as the shell's first dependent.
  overlay.setShell(shell);
  return shell;
}

export default {
  "With a pane": screen(() => frame().setShowPane(true).setHeaderHiding(true)),
  Curtain: screen(() => frame().setShowCurtain(true)),
  Overlay: screen(frame, (shell) => (shell.getDependents()[0] as ShellOverlay).open()),

  "A switcher in a split container": screen(() => {
    // Kept in a constant because the toolbar button's press handler needs it as well as the
    // container's content.
    const switcher = new ContentSwitcher({
      animation: "SlideOver",
      content1: [swatch("First")],
      content2: [swatch("Second")],
    });
    return new SplitContainer({
      orientation: "Vertical",
      showSecondaryContent: true,
      secondaryContentSize: "3rem",
      secondaryContent: [
        new Toolbar({ content: new Button({ text: "Switch", press: () => switcher.switchContent() }) }),
      ],
      content: [switcher],
    });
  }),
} satisfies GalleryPage;
