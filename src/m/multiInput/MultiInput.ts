import { declareClass, type EventOf, type Optional, published } from "../../base/classes";
import { cloneForwardedChildren } from "../../base/managed/forwardedClone";
import type { Operation } from "../../base/managed/forwarding";
import { callMethod } from "../../base/managed/members";
import { isSetByModel, reapplyModelValue, withoutWriteBack } from "../../base/managed/valueFlow";
import type { CloneOptions, LocalIds } from "../../base/ManagedObject";
import type ScrollEnablement from "../../core/delegate/ScrollEnablement";
import type { FocusLeaveEvent } from "../../core/FocusHandler";
import type Item from "../../core/items/Item";
import { expectScrollLoss, withoutScrolling } from "../../core/rendering/keptScroll";
import ResizeHandler from "../../core/ResizeHandler";
import { getCore } from "../../kit/core";
import Device from "../../kit/Device";
import { containsOrEquals } from "../../kit/dom";
import type { ControlEvent } from "../../kit/events";
import { clearDelayedCall, delayedCall, type TimerId } from "../../kit/timers";
import Input, { type Choice } from "../input/Input";
import { textOf } from "../input/suggestions/entries";
import { libraryText } from "../shared/texts";
import { destroyRemovedBoundTokens, rebuildBoundTokens } from "../token/boundTokens";
import { isSelectAll } from "../token/selectAll";
import Token from "../token/Token";
import { TOKEN_CHANGE } from "../token/tokenChange";
import Tokenizer, { type ValidationRequest, type Validator } from "../token/Tokenizer";
import { appendCopy, copyRow, originalsOfDeleted } from "./copies";
import * as dialog from "./dialog";
import { shareWidth } from "./sizing";

const { Added, Removed, TokensChanged } = Tokenizer.TokenChangeType;

/** The generic operations that go to the tokenizer as they are. A binding stays here, and works through the accessors. */
const TOKENIZER_METHODS = new Set<Operation>([
  "getAggregation",
  "indexOfAggregation",
  "removeAggregation",
  "removeAllAggregation",
  "destroyAggregation",
]);

const createToken = (item: Item) => new Token().setText(item.getText()).setKey(item.getKey());

/**
 * A text field with a row of tokens in front. Typed text and chosen suggestions become tokens once the validators
 * accept them. It starts with `showValueHelp` and `showSuggestion` switched on.
 */
@published
export default class MultiInput extends declareClass(Input, "qel.m.MultiInput", {
  library: "qel.m",
  properties: {
    /** Shows only the last token and a count of the others, until a tap shows them all on several lines. */
    enableMultiLineMode: { type: "boolean", group: "Behavior", defaultValue: false },
  },
  aggregations: {
    /** The tokens, which the inner tokenizer holds. Those that the application adds are not validated. */
    tokens: { type: "qel.m.Token", multiple: true, singularName: "token" },
    tokenizer: { type: "qel.m.Tokenizer", multiple: false, visibility: "hidden" },
  },
  events: {
    /** Passes on each `tokenChange` of the tokenizer. */
    tokenChange: { parameters: TOKEN_CHANGE },
  },
}) {
  /** Whether the row is scrolled by swiping, so that a token has to be selected before its icon deletes it. */
  static _bDoTouchScroll = Device.support.touch && !Device.system.desktop;

  declare _tokenizer: Tokenizer;
  /** The row of copies at the top of a phone's dialog, while that is open in multi-line mode. */
  _tokenizerInPopup?: Tokenizer;

  /** Whether an asynchronous validator has yet to answer. */
  declare _bIsValidating: boolean;
  private _oPendingValidation?: ValidationRequest;
  /** The last validation, until the user types again. */
  private _oRequestForText?: ValidationRequest;

  _isMultiLineMode?: boolean;
  /** True in the collapsed view, false while all tokens show. */
  _bShowIndicator?: boolean;
  /** The text that stands in the field for the hidden tokens. */
  private _sCountText?: string;

  private _sResizeHandlerId?: string | null;
  private _iSizingTimer?: TimerId;

  override init(): void {
    super.init();
    this._bIsValidating = false;
    this._tokenizer = new Tokenizer({ tokenChange: (event) => this._onTokenChange(event) });
    this._tokenizer.addDelegate({ onAfterRendering: () => this._resizeForTokenizer() });
    this.setAggregation("tokenizer", this._tokenizer);
    this.setShowValueHelp(true).setShowSuggestion(true).addStyleClass("qelMMultiInput");

    // Clones get these listeners too, so they ask the event for their control.
    this.attachSuggestionItemSelected((event) => event.getSource()._onChoice(event.getParameters()));
    this.attachLiveChange((event) => event.getSource()._onLiveChange(event.getParameter("value")));
    Device.orientation.attachHandler(this._onOrientationChange, this);
  }

  override exit(): void {
    dialog.dropTokens(this);
    super.exit();
    destroyRemovedBoundTokens(this);
    clearDelayedCall(this._iSizingTimer);
    ResizeHandler.deregister(this._sResizeHandlerId);
    delete this._sResizeHandlerId;
    Device.orientation.detachHandler(this._onOrientationChange, this);
  }

  override onAfterRendering(): void {
    super.onAfterRendering();
    if (!this._showsTokensInDialog()) this._setContainerSizes();
    ResizeHandler.deregister(this._sResizeHandlerId);
    this._sResizeHandlerId = ResizeHandler.register(this.getDomRef(), () => this._setContainerSizes());
  }

  onThemeChanged(): void {
    this._setContainerSizes();
  }

  override clone(idSuffix?: string, localIds?: LocalIds, options?: CloneOptions): this {
    return cloneForwardedChildren(this, super.clone(idSuffix, localIds, options), ["tokens"], localIds, options);
  }

  /** Makes the field and its tokens editable or read-only. */
  override setEditable(editable: Optional<boolean>): this {
    const before = this.getEditable();
    super.setEditable(editable);
    if (this.getEditable() !== before) this._tokenizer.setEditable(!before);
    return this;
  }

  /** The placeholder as it was set, shown or not. */
  get _sPlaceholder(): string {
    return super.getPlaceholder();
  }

  /** Returns the placeholder, or "" while there are tokens. The property itself stays, since a model may be bound to it. */
  override getPlaceholder(): string {
    return this._peekTokens().length > 0 ? "" : this._sPlaceholder;
  }

  getScrollDelegate(): ScrollEnablement {
    return this._tokenizer.getScrollDelegate();
  }

  getPopupAnchorDomRef(): HTMLElement | null {
    return this.getDomRef("border");
  }

  override getDomRefForValueStateMessage(): HTMLElement | null {
    return this.getDomRef("border");
  }

  // The tokens

  private _peekTokens(): readonly Token[] {
    return this._tokenizer._peekAggregation<Token>("tokens");
  }

  override _callMethodInManagedObject(operation: Operation, name: string, ...args: unknown[]): unknown {
    if (name !== "tokens" || !TOKENIZER_METHODS.has(operation)) {
      return super._callMethodInManagedObject(operation, name, ...args);
    }
    return callMethod(this._tokenizer, operation, name, ...args);
  }

  override addAggregation(...[name, child, suppress]: Parameters<Input["addAggregation"]>): this {
    if (name !== "tokens") return super.addAggregation(name, child, suppress);
    if (child) this._tokenizer.addToken(this.validateAggregation(name, child, true) as Token, suppress);
    return this;
  }

  override insertAggregation(...[name, child, index, suppress]: Parameters<Input["insertAggregation"]>): this {
    if (name !== "tokens") return super.insertAggregation(name, child, index, suppress);
    this._tokenizer.insertAggregation(name, child, index, suppress);
    if (child instanceof Token) this._tokenizer._listenToToken(this._applyEditable(child));
    if (!suppress) this.invalidate();
    return this;
  }

  override removeToken(token: Token | string | number): Token | null {
    return this._tokenizer.removeToken(token);
  }

  override removeAllTokens(): Token[] {
    const tokens = this.getTokens();
    this._tokenizer.removeAllTokens();
    return tokens;
  }

  override destroyTokens(): this {
    this.invalidate();
    return super.destroyTokens();
  }

  /** Replaces all tokens. The former ones are not destroyed. */
  setTokens(tokens: readonly Token[]): this {
    this._tokenizer.setTokens(tokens);
    return this;
  }

  protected override _getTargets(): readonly string[] {
    return ["tokens"];
  }

  updateTokens(): void {
    rebuildBoundTokens(this, () => this._scrollAndFocus());
  }

  private _applyEditable(token: Token): Token {
    if (!this.getEditable()) withoutWriteBack(token, "editable", () => token.setEditable(false));
    return token;
  }

  /** Passes the tokenizer's change on. The rendering that follows shares out the width, once for any number of changes. */
  private _onTokenChange(event: EventOf<"qel.m.Tokenizer", "tokenChange">): void {
    const { type, token, removedTokens } = event.getParameters();
    if (type === Added && token) this._updateTokenizerInPopup(this._applyEditable(token));
    this.fireTokenChange(event.getParameters());
    this.invalidate();

    const hadFocus = type === TokensChanged && containsOrEquals(this.getDomRef(), document.activeElement);
    if (hadFocus && removedTokens.length > 0) this.focus();
    if (type !== Removed || !this.getEnableMultiLineMode()) return;
    if (this._peekTokens().length > 1) showToken(this._peekTokens().at(-1)!, true);
    else this._showAllTokens(this._tokenizer);
  }

  // From text to token

  /** Adds a function that turns a text into a token; they run in order. Without any, only suggestion items become tokens. */
  addValidator(validator: Validator): void {
    this._tokenizer.addValidator(validator);
  }

  removeValidator(validator: Validator): void {
    this._tokenizer.removeValidator(validator);
  }

  removeAllValidators(): void {
    this._tokenizer.removeAllValidators();
  }

  /**
   * Validates the field's text, suggesting the item that has that text. Case matters only with `exactMatch`. A text
   * that the keys have taken from the suggestions is left to the choice that follows.
   */
  _validateCurrentText(exactMatch?: boolean): void {
    const text = this.getValue();
    const isTyped = text !== "" && text !== this._sCountText && this._iPopupListSelectedIndex < 0;
    if (!isTyped || !this.getEditable() || text === this._oPendingValidation?.text) return;

    const normalize = (each: string) => (exactMatch ? each : each.toUpperCase());
    const items = this._hasTabularSuggestions() ? [] : this.getSuggestionItems();
    const item = items.find((each) => each.getEnabled() && normalize(each.getText()) === normalize(text));
    this._validate({ text, token: item && createToken(item), suggestionObject: item });
  }

  private _validate(request: ValidationRequest): void {
    this._bIsValidating = true;
    this._oPendingValidation = this._oRequestForText = request;
    const validationCallback = (added: boolean) => added && this._removeTextOf(request);
    this._tokenizer.addValidateToken({ ...request, validationCallback }, () => {
      if (this._oPendingValidation !== request) return;
      this._bIsValidating = false;
      this._oPendingValidation = undefined;
    });
  }

  /** Takes a text that has become a token out of the field, and leaves what was typed while the validator was at work. */
  private _removeTextOf(request: ValidationRequest): void {
    const [shown, { text = "" }] = [this.getValue(), request];
    if (request === this._oRequestForText) this.setValue("");
    else if (text && shown.startsWith(text)) this.setValue(shown.slice(text.length));
  }

  /** @internal */
  _onChoice({ selectedItem, selectedRow }: Choice): void {
    const suggestionObject = selectedRow ?? selectedItem;
    const token = selectedItem && createToken(selectedItem);
    // After a click, the field still has the typed text.
    const text = selectedRow ? textOf(this, selectedRow) : selectedItem?.getText();
    if (suggestionObject) this._validate({ text, token, suggestionObject });
    if (!this._bUseDialog) delayedCall(0, this, () => this.bIsDestroyed || this._tokenizer.scrollToEnd());
    else if (this._tokenizerInPopup) dialog.returnToTokens(this);
  }

  /** Reports a choice by pointer. If it has become a token, returns the emptied text so that the item's is not written. */
  override _reportChoice(choice: Choice): string | undefined {
    const countBefore = this._peekTokens().length;
    const text = super._reportChoice(choice);
    return this._peekTokens().length > countBefore ? this.getValue() : text;
  }

  /** Removes the selected tokens, which typed text replaces, and makes room for the text. @internal */
  _onLiveChange(text: string): void {
    this._oRequestForText = undefined;
    this._tokenizer.removeSelectedTokens();
    if (this._showsTokensInDialog()) dialog.followTyping(this, text);
    else this._setContainerSizes();
  }

  // Sizes

  /** Shares the width between the tokens, the text and the value help. While it is hidden, there is none to share. */
  _setContainerSizes(): void {
    if (this.getDomRef("border")?.clientWidth) shareWidth(this);
  }

  /** Shares the width anew after the tokenizer was rendered on its own, which loses its width. */
  private _resizeForTokenizer(): void {
    if (this._qelui_bInAfterRenderingPhase || this._showsTokensInDialog()) return;
    clearDelayedCall(this._iSizingTimer);
    expectScrollLoss();
    withoutScrolling(this.getDomRef("border"), () => this._setContainerSizes());
  }

  /** @internal */
  _setContainerSizesDelayed(): void {
    clearDelayedCall(this._iSizingTimer);
    this._iSizingTimer = delayedCall(0, this, "_setContainerSizes");
  }

  private _onOrientationChange(): void {
    this._setContainerSizes();
  }

  // Keys. Those pressed on a token have passed the tokenizer before they arrive here.

  getCursorPosition(): number {
    return this.getFocusInfo().cursorPos;
  }

  _completeTextIsSelected(): boolean {
    return this.$("inner").getSelectedText() === this.getValue();
  }

  _getIsSuggestionPopupOpen(): boolean {
    return this._oSuggestionPopup?.isOpen() ?? false;
  }

  override onqelenter(event: ControlEvent): void {
    this._validateCurrentText();
    super.onqelenter(event);
    const isCollapsed = this._isMultiLineMode && !this._isExpanded();
    if (isCollapsed && !this._bUseDialog && !this.bIsDestroyed) this._expand();
    this.focus();
  }

  onqelbackspace(event: ControlEvent): void {
    if (this.getEditable() && !this.getValue()) this._tokenizer.onqelbackspace(event);
  }

  onqeldelete(event: ControlEvent): void {
    if (this.getEditable() && this._completeTextIsSelected()) this._tokenizer.onqeldelete(event);
  }

  onqelprevious(event: ControlEvent): void {
    if (this._getIsSuggestionPopupOpen() || this.getCursorPosition() !== 0 || event.srcControl !== this) return;
    this._tokenizer.onqelprevious(event);
    event.preventDefault();
  }

  onqelnext(event: ControlEvent): void {
    if (event.isMarked() || !containsOrEquals(this._tokenizer.getDomRef(), document.activeElement)) return;
    this._scrollAndFocus();
    // The key would go on to move the caret.
    event.preventDefault();
  }

  override onqelhome(event: ControlEvent): void {
    this._tokenizer.onqelhome(event);
  }

  override onqelend(event: ControlEvent): void {
    this._tokenizer.onqelend(event);
    event.preventDefault();
  }

  /** Ctrl+A selects the part that has the focus, text or tokens, and pressed again the other one as well. */
  override onkeydown(event: ControlEvent): void {
    if (!isSelectAll(event)) return;
    if (this._hasFocus()) {
      if (this._completeTextIsSelected()) this._tokenizer.selectAllTokens(true);
      else this.selectText(0, this.getValue().length);
      event.preventDefault();
    } else if (document.activeElement === this._tokenizer.getFocusDomRef()) {
      if (this._tokenizer._iSelectedToken === this._peekTokens().length) this.selectText(0, this.getValue().length);
      event.preventDefault();
    }
  }

  // Pointer and focus

  override ontap(event: ControlEvent): void {
    if (this._hasFocus()) this._tokenizer.selectAllTokens(false);
    if (this._isMultiLineMode && this._asksForAllTokens(event.target)) {
      if (this._bUseDialog) dialog.openWithTokens(this);
      else this._expand().setValue("");
    }
    super.ontap(event);
  }

  private _asksForAllTokens(target: Element): boolean {
    return target === this.getFocusDomRef() || target.matches("[class*=qelMToken]:not(.qelMTokenIcon)");
  }

  override onqelfocusleave(event: FocusLeaveEvent): void {
    const related = getCore().byId(event.relatedControlId);
    const isIn = (area: Element | null) => containsOrEquals(area, related?.getFocusDomRef());
    const inPopover = !this._bUseDialog && this._isInPopup(related?.getFocusDomRef());
    const inTokenizer = isIn(this._tokenizer.getDomRef());
    if (!inPopover && !inTokenizer && !this._isMultiLineMode) {
      this._setContainerSizes();
      this._tokenizer.scrollToEnd();
    }

    super.onqelfocusleave(event);
    if (this._bIsValidating || this.bIsDestroyed) return;
    const isCollapsed = this.getEnableMultiLineMode() && this._bShowIndicator;
    const hasLeft = !inPopover && !inTokenizer && related !== this;
    if (hasLeft && !this._bUseDialog && !isCollapsed) this._validateCurrentText(true);

    if (this._isExpanded()) {
      if (inPopover || isIn(this.getDomRef())) return;
      this._collapse();
    }
    this._tokenizer.onqelfocusleave(event);
  }

  /** Scrolls to the last token and focuses the native field. The control's own `focus` might open a phone's dialog. */
  _scrollAndFocus(): void {
    this._tokenizer.scrollToEnd();
    this.getDomRef("inner")?.focus();
  }

  // Multi-line mode

  /** Switches the mode. Switching it off also empties the field and focuses it, unless a model does so. */
  override setEnableMultiLineMode(enable: Optional<boolean>): this {
    const isInitial = !this._isMultiLineMode && !this.isActive();
    this.setProperty("enableMultiLineMode", enable, true);
    this._isMultiLineMode = this.getEnableMultiLineMode();
    if (this._isMultiLineMode) {
      this._collapse();
    } else if (!isInitial) {
      this.closeMultiLine();
      this._showAllTokens(this._tokenizer);
      this._setContainerSizesDelayed();
      if (isSetByModel(this, "enableMultiLineMode")) return this;
      this.setValue("");
      delayedCall(0, this, () => this.bIsDestroyed || this._scrollAndFocus());
    }
    return this;
  }

  /** @internal */
  _isExpanded(): boolean {
    return !this._bUseDialog && Boolean(this._isMultiLineMode) && this._bShowIndicator === false;
  }

  private _expand(): this {
    this.openMultiLine();
    this._showAllTokens(this._tokenizer);
    this._setContainerSizesDelayed();
    return this;
  }

  private _collapse(): void {
    this.closeMultiLine();
    this._showIndicator();
    this._setContainerSizesDelayed();
  }

  /** Lets the rendered box grow over what lies below it, also beyond a layout's cell. */
  openMultiLine(): void {
    this._toggleMultiLineLook(true);
    this.$().parent("[class*=qelUiRespGridSpan], [class*=qelUiVlt]").css("overflow", "visible");
  }

  closeMultiLine(): void {
    this._toggleMultiLineLook(false);
  }

  private _toggleMultiLineLook(expanded: boolean): void {
    this.$("border").toggleClass("qelMMultiInputMultiModeBorder", expanded);
    this.$("inner").parent().toggleClass("qelMMultiInputMultiModeInputContainer", expanded);
  }

  _showIndicator(): void {
    this._setLastTokenVisible();
    this.$("inner").attr("readonly", "readonly");
    this._bShowIndicator = true;
  }

  _showAllTokens(tokenizer: Tokenizer): void {
    this._setAllTokenVisible(tokenizer);
    this._removeCountText();
    this._bShowIndicator = false;
    if (this.getEditable()) this.$("inner").removeAttr("readonly");
  }

  /** Hides all tokens but the last, and shows their count in the field, unless a phone's dialog is open. */
  private _setLastTokenVisible(): void {
    const tokens = this._tokenizer.setVisible(true).getTokens();
    const hidden = tokens.length - 1;
    tokens.forEach((token, index) => showToken(token, index === hidden));
    if (hidden < 1 || (this._bUseDialog && this._getIsSuggestionPopupOpen())) return this._removeCountText();
    this._sCountText = this._getInputValue(libraryText("MULTIINPUT_SHOW_MORE_TOKENS", [hidden]));
    withoutWriteBack(this, "value", () => this.setValue(this._sCountText));
  }

  _setAllTokenVisible(tokenizer: Tokenizer): void {
    for (const token of tokenizer.setVisible(true).getTokens()) showToken(token, true);
  }

  private _removeCountText(): void {
    if (this.getValue() === this._sCountText) {
      withoutWriteBack(this, "value", () => this.setValue(""));
      reapplyModelValue(this, "value");
    }
    this._sCountText = undefined;
  }

  // A phone's dialog

  /** @internal */
  _showsTokensInDialog(): boolean {
    return this._bUseDialog && this.getEnableMultiLineMode();
  }

  /** Opens the dialog, unless the tap was on a token. */
  protected override _openDialogFrom(target: Element): void {
    if (!target.closest(".qelMToken")) super._openDialogFrom(target);
  }

  /** Does nothing: only the collapsed view makes this field read-only. */
  protected override _updateReadonlyForDialog(): void {}

  /** Returns a new tokenizer with a clone of each token. */
  cloneTokenizer(tokenizer: Tokenizer): Tokenizer {
    return copyRow(tokenizer);
  }

  /** Adds a copy of the token to the dialog's row, if there is one. */
  _updateTokenizerInPopup(token: Token): void {
    if (this._tokenizerInPopup) appendCopy(this._tokenizerInPopup, token);
  }

  /** Removes the tokens whose copies have been deleted. */
  _updateTokenizerInMultiInput(): void {
    if (!this._tokenizerInPopup) return;
    const removedTokens = originalsOfDeleted(this._tokenizerInPopup).filter(
      (token) => token.getParent() === this._tokenizer,
    );
    for (const token of removedTokens) this._tokenizer.removeToken(token);
    if (removedTokens.length > 0) this.fireTokenChange({ type: TokensChanged, addedTokens: [], removedTokens });
  }

  override _staysOpenAfterChoice(): boolean {
    return this._showsTokensInDialog();
  }

  override _onBeforeDialogOpen(field: Input): void {
    this._removeCountText();
    super._onBeforeDialogOpen(field);
  }

  override _onBeforeDialogClose(field: Input): void {
    super._onBeforeDialogClose(field);
    if (!this._bIsValidating) this._validateCurrentText();
  }

  override _onAfterDialogClose(): void {
    super._onAfterDialogClose();
    this._updateTokenizerInMultiInput();
    dialog.dropTokens(this);
    if (this.getEnableMultiLineMode()) this._collapse();
  }
}

/**
 * Shows or hides a token without writing to a bound `visible`, since folding tokens away does not change their data.
 */
function showToken(token: Token, visible: boolean): void {
  withoutWriteBack(token, "visible", () => token.setVisible(visible));
}
