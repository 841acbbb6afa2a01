import Bar from "../bar/Bar";
import Button from "../button/Button";
import ImageHelper, { type ImageControl } from "../shared/ImageHelper";
import { libraryText } from "../shared/texts";
import Title from "../text/Title";
import type Page from "./Page";

/** A page's own header bar and the controls that show the page's settings in it. Each is made when first needed. */
export class PageHeader {
  readonly oBar: Bar;
  private _oTitle?: Title;
  private _oNavButton?: Button;
  private _oIcon?: ImageControl;

  constructor(private readonly _oPage: Page) {
    this.oBar = new Bar(`${_oPage.getId()}-intHeader`);
    this.update();
    _oPage.setAggregation("_internalHeader", this.oBar, true);
  }

  update(): void {
    this._updateTitle();
    this._updateNavButton();
    this._updateIcon();
  }

  /** Destroys the title and the navigation button, which may be outside the bar. The page destroys the bar itself. */
  destroy(): void {
    this._oTitle?.destroy(true);
    this._oNavButton?.destroy(true);
  }

  private _updateTitle(): void {
    const page = this._oPage;
    if (page.getTitle()) {
      this._oTitle ??= new Title(`${page.getId()}-title`);
      this._oTitle.setText(page.getTitle()).setLevel(page.getTitleLevel());
      if (!this._oTitle.getParent()) this.oBar.insertContentMiddle(this._oTitle, 0);
    } else if (this._oTitle) {
      this.oBar.removeContentMiddle(this._oTitle);
    }
  }

  private _updateNavButton(): void {
    const page = this._oPage;
    if (page.getShowNavButton()) {
      const text = page.getNavButtonText();
      this._oNavButton ??= new Button(`${page.getId()}-navButton`, {
        press: () => page.fireNavButtonTap().fireNavButtonPress(),
      });
      this._oNavButton.setType(page.getNavButtonType()).setText(text);
      this._oNavButton.setTooltip(text ? null : libraryText("PAGE_NAVBUTTON_TEXT"));
      if (!this._oNavButton.getParent()) this.oBar.insertContentLeft(this._oNavButton, 0);
    } else if (this._oNavButton) {
      this.oBar.removeContentLeft(this._oNavButton);
    }
  }

  private _updateIcon(): void {
    const src = this._oPage.getIcon();
    if (src === (this._oIcon?.getSrc() ?? "")) return;

    this._oIcon?.destroy();
    this._oIcon = src ? this._createIcon(src) : undefined;
    this.oBar.addContentLeft(this._oIcon);
  }

  /** Creates the icon without a parent, so that it can be added to the bar's content. */
  private _createIcon(src: string): ImageControl | undefined {
    const id = `${this._oPage.getId()}-icon`;
    const icon = ImageHelper.getImageControl(id, null, this.oBar, { src }, ["qelMPageAppIcon"]);
    icon?.setParent(null);
    return icon;
  }
}
