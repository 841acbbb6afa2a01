// The inner dialog, and the bars, titles and buttons around its lists.

import { destroyWith } from "../../base/managed/destroy";
import type Control from "../../core/Control";
import IconPool from "../../core/icon/IconPool";
import Device from "../../kit/Device";
import Bar from "../bar/Bar";
import Button from "../button/Button";
import Dialog from "../dialog/Dialog";
import { nameByTitle } from "../shared/popups";
import { libraryText } from "../shared/texts";
import Label from "../text/Label";
import type ViewSettingsDialog from "./ViewSettingsDialog";

/** Destroys an inner control along with its owner, even if it has no parent then. */
export function own<Inner extends Control>(owner: Control, control: Inner): Inner {
  destroyWith(owner, [control]);
  return control;
}

/**
 * The buttons can be passed as settings because `attachPress` returns the button. They are not
 * given to `own` themselves; the dialog that holds them is.
 */
export function createDialog(owner: ViewSettingsDialog, afterClose: () => void): Dialog {
  const dialog = new Dialog(`${owner.getId()}-dialog`, {
    showHeader: false,
    stretch: Device.system.phone,
    contentHeight: "30rem",
    content: [owner._getNavContainer()],
    beginButton: createTextButton(owner, "acceptbutton", "VIEWSETTINGS_ACCEPT").attachPress(() => owner._onConfirm()),
    endButton: createTextButton(owner, "cancelbutton", "VIEWSETTINGS_CANCEL").attachPress(() => owner._onCancel()),
    afterClose,
  });
  return own(owner, nameByTitle(dialog).addStyleClass("qelMVSD"));
}

/**
 * Its reset button needs an id suffix of its own, since the dialog has another reset button and
 * ids must not clash.
 */
export function createDetailHeader(owner: ViewSettingsDialog): Bar {
  const backButton = createIconButton(owner, "backbutton", "nav-back", "PAGE_NAVBUTTON_TEXT");
  return createBar(owner)
    .addContentLeft(backButton.attachPress(() => owner._pressBackButton()))
    .addContentMiddle(owner._getDetailTitleLabel())
    .addContentRight(createResetButton(owner, "detailresetbutton"));
}

/**
 * Has no id, unlike the titles and buttons, so several bars can be made for one owner.
 */
export function createBar(owner: Control): Bar {
  return own(owner, new Bar().addStyleClass("qelMVSDBar"));
}

export function createTitle(owner: Control, suffix: string, textKey: string): Label {
  const label = new Label(`${owner.getId()}-${suffix}`).setText(libraryText(textKey));
  return own(owner, label.addStyleClass("qelMVSDTitle"));
}

/**
 * Whatever the suffix, a press runs the same `_onClearFilters`, so both pages clear the filters in
 * the same way.
 */
export function createResetButton(owner: ViewSettingsDialog, suffix: string): Button {
  const button = createIconButton(owner, suffix, "refresh", "VIEWSETTINGS_CLEAR_FILTER_TOOLTIP");
  return button.attachPress(() => owner._onClearFilters());
}

/**
 * The id is the owner's id, a hyphen and the suffix. The suffix is therefore enough to find the
 * button from the owner, as in `getDomRef("backbutton")`. A second call with the same owner and
 * suffix would produce a duplicate id.
 */
export function createIconButton(owner: Control, suffix: string, icon: string, tooltipKey: string): Button {
  const button = new Button(`${owner.getId()}-${suffix}`, { icon: IconPool.getIconURI(icon) });
  return own(owner, button.setTooltip(libraryText(tooltipKey)));
}

/**
 * Leaves ownership to the caller, in contrast to `createIconButton`.
 */
function createTextButton(owner: Control, suffix: string, textKey: string): Button {
  return new Button(`${owner.getId()}-${suffix}`).setText(libraryText(textKey));
}
