import { declareClass, type Optional, published } from "../../base/classes";
import type Event from "../../base/Event";
import Control from "../../core/Control";
import type { FocusLeaveEvent } from "../../core/FocusHandler";
import ScrollEnablement from "../../core/delegate/ScrollEnablement";
import ResizeHandler from "../../core/ResizeHandler";
import { getCore, isPageRTL } from "../../kit/core";
import { owningControl } from "../../kit/dom";
import { claim, type ControlEvent } from "../../kit/events";
import { KeyCodes } from "../../kit/keyCodes";
import { fairShare } from "../shared/fairShare";
import { toRem } from "../shared/sizes";
import { destroyRemovedBoundTokens, noteRemovedTokens, rebuildBoundTokens } from "./boundTokens";
import { isSelectAll } from "./selectAll";
import type Token from "./Token";
import { TOKEN_CHANGE, TokenChangeType } from "./tokenChange";
import { runValidators, type ValidationRequest, type Validator, WAIT_FOR_ASYNC_VALIDATION } from "./validation";

export type { ValidationRequest, Validator, ValidatorArguments } from "./validation";

/** The pixels at a token's beginning and end that hold neither letters nor the delete icon. */
const [BEFORE, BEHIND] = [9, 7];

/** A token that is cut to fewer pixels, some seven letters, says too little to be worth its place. */
const LEAST_WIDTH = 100;

/** A row of tokens that scrolls sideways. It validates new tokens, deletes those that ask for it, and reports each change. */
@published
export default class Tokenizer extends declareClass(Control, "qel.m.Tokenizer", {
  library: "qel.m",
  properties: {
    /** Whether the user can delete tokens. It is passed on to every token in the row, and to those added later. */
    editable: { type: "boolean", defaultValue: true },
    /** The row's width. It applies to the rendered row only, so set it again after each rendering. */
    width: { type: "qel.ui.core.CSSSize", group: "Dimension" },
  },
  defaultAggregation: "tokens",
  aggregations: {
    tokens: { type: "qel.m.Token", multiple: true, singularName: "token", returnsNothing: true },
  },
  events: {
    tokenChange: { parameters: TOKEN_CHANGE },
  },
}) {
  static readonly TokenChangeType = TokenChangeType;
  /** What a validator returns when it will answer through its `asyncCallback`. */
  static readonly WaitForAsyncValidation = WAIT_FOR_ASYNC_VALIDATION;

  declare _oScroller: ScrollEnablement;
  /** How many tokens were selected before the last Ctrl+A. */
  _iSelectedToken?: number;
  declare private _aTokenValidators: Validator[];
  /** Whether the end of the row is kept in view when the row changes size. */
  declare private _bScrollToEndIsActive: boolean;
  /** Set from a change of the row until the rendering that shows it. */
  private _bRowChanged?: boolean;
  private _sResizeHandlerId?: string | null;

  override init(): void {
    this._aTokenValidators = [];
    this._bScrollToEndIsActive = false;
    this._oScroller = new ScrollEnablement(this, `${this.getId()}-scrollContainer`, {
      horizontal: true,
      vertical: false,
      nonTouchScrolling: true,
    });
    // Runs after the scroller has put its former position back.
    this.addDelegate({ onAfterRendering: () => this._showChangedEnd() });
  }

  override exit(): void {
    this._stopWatchingSize();
    this._oScroller.destroy();
    destroyRemovedBoundTokens(this);
  }

  override onBeforeRendering(): void {
    this._stopWatchingSize();
  }

  /** The scroller puts the former position back afterwards. */
  override onAfterRendering(): void {
    this._beginWithWholeToken();
    if (this._bScrollToEndIsActive) this._watchSize();
  }

  override setEditable(editable: Optional<boolean>): this {
    super.setEditable(editable);
    for (const token of this._peekTokens()) token.setEditable(this.getEditable());
    return this;
  }

  // The row

  private _peekTokens(): readonly Token[] {
    return this._peekAggregation<Token>("tokens");
  }

  /** Appends a token. Unlike `insertToken`, it also listens to the token and fires `tokenChange`. */
  override addToken(token: Optional<Token>, suppressInvalidate?: boolean): void {
    if (!token) return;
    if (!this.getEditable()) token.setEditable(false);
    this.addAggregation("tokens", token, suppressInvalidate);
    this._listenToToken(token);
    this._scrollToEndOnceRendered();
    this.fireTokenChange({ type: TokenChangeType.Added, token });
  }

  /** Removes a token without destroying it, and fires `tokenChange`. */
  override removeToken(which: Token | string | number): Token | null {
    const token = this.removeAggregation<Token>("tokens", which);
    if (token) this._releaseToken(token);
    this._scrollToEndOnceRendered();
    this.fireTokenChange({ type: TokenChangeType.Removed, token });
    return token;
  }

  /** Replaces the row, and renders it at once. */
  setTokens(tokens: readonly Token[]): void {
    const removed = this.getTokens();
    this.removeAllTokens(false);
    for (const token of tokens) this.addToken(token, true);
    this.invalidate();
    this.rerender();
    this.scrollToEnd();
    this._fireTokensChanged([...tokens], removed);
  }

  updateTokens(): void {
    rebuildBoundTokens(this, () => this.focus());
  }

  override removeAllTokens(fireEvent?: boolean): void {
    const tokens = this.removeAllAggregation<Token>("tokens");
    for (const token of tokens) this._releaseToken(token);
    if (fireEvent === false) return;
    this._fireTokensChanged([], tokens);
    this.fireTokenChange({ type: TokenChangeType.RemovedAll, tokens });
  }

  removeSelectedTokens(): this {
    const selected = this.getSelectedTokens();
    if (selected.length === 0) return this;
    noteRemovedTokens(this, selected);
    for (const token of selected) {
      // A listener that updates the model behind the row has replaced all tokens, and must still hear of the others.
      if (token.bIsDestroyed) this.fireTokenChange({ type: TokenChangeType.Removed, token });
      else this.removeToken(token);
    }
    return this._fireTokensChanged([], selected);
  }

  private _fireTokensChanged(addedTokens: Token[], removedTokens: Token[]): this {
    return this.fireTokenChange({ type: TokenChangeType.TokensChanged, addedTokens, removedTokens });
  }

  /**
   * Listens to a token's `delete` and `press`. `addToken` does this by itself; after `insertToken` the caller must.
   * @internal
   */
  _listenToToken(token: Token): void {
    // A bound token that outlasts a change of its list comes back without having been removed.
    this._releaseToken(token);
    token.attachEvent("delete", this._onDeleteToken, this).attachEvent("press", this._onTokenPress, this);
  }

  /** Takes back everything that the row has attached to a token. @internal */
  _releaseToken(token: Token): void {
    token.detachEvent("delete", this._onDeleteToken, this).detachEvent("press", this._onTokenPress, this);
    this._unmarkTruncation(token);
  }

  _onDeleteToken(event: Event<{ token?: Token }>): void {
    const token = event.getParameter("token");
    if (!token) return;
    noteRemovedTokens(this, [token]);
    this.removeToken(token);
    this._fireTokensChanged([], [token]);
  }

  /** Hook: runs when a token is pressed. The token toggles its selection by itself. */
  _onTokenPress(_event: Event<{ token?: Token }>): void {}

  // Validation

  /** Adds a function that turns a text into a token; they run in order. Anything but a function is ignored. */
  addValidator(validator: Validator): void {
    if (typeof validator === "function") this._aTokenValidators.push(validator);
  }

  removeValidator(validator: Validator): void {
    const index = this._aTokenValidators.indexOf(validator);
    if (index >= 0) this._aTokenValidators.splice(index, 1);
  }

  removeAllValidators(): void {
    this._aTokenValidators = [];
  }

  /** Adds the token that the validators make of a text, unless the row has its key. `onEnd` runs whatever the outcome. */
  addValidateToken(request: ValidationRequest, onEnd?: () => void): void {
    this._validateToken(request, (token) => {
      onEnd?.();
      if (token) this._addUniqueToken(token, request.validationCallback);
      else request.validationCallback?.(false);
    });
  }

  /** Runs the validators. An answer that comes after the row has been destroyed is dropped. */
  private _validateToken(request: ValidationRequest, finish: (token?: Token) => void): void {
    runValidators([...this._aTokenValidators], request, (token) => {
      if (!this.bIsDestroyed) finish(token);
    });
  }

  private _addUniqueToken(token: Token, callback?: (added: boolean) => void): void {
    if (this._tokenExists(token)) return;
    this.addToken(token);
    callback?.(true);
    this._fireTokensChanged([token], []);
  }

  private _tokenExists(token: Token): boolean {
    const key = token.getKey();
    return key !== "" && this._peekTokens().some((other) => other.getKey() === key);
  }

  // Selection

  /** Selects or deselects every token, and leaves the focus where it is. */
  selectAllTokens(select = true): this {
    for (const token of this.getTokens()) token.setSelected(select, true);
    return this;
  }

  getSelectedTokens(): Token[] {
    return this._peekTokens().filter((token) => token.getSelected());
  }

  /** Tells whether every token is selected, which is also true of an empty row. */
  isAllTokenSelected(): boolean {
    return this._peekTokens().every((token) => token.getSelected());
  }

  private _selectAndReveal(token: Token): void {
    token.setSelected(true);
    this._ensureTokenVisible(token);
  }

  // Keys. An owner may pass on the events of its own text field.

  onkeydown(event: ControlEvent): void {
    if (event.which === KeyCodes.TAB) this.selectAllTokens(false);
    if (!isSelectAll(event)) return;

    this._iSelectedToken = this.getSelectedTokens().length;
    if (this.isAllTokenSelected()) return;
    this.focus();
    this.selectAllTokens(true);
    event.preventDefault();
  }

  /** Selects the next token. Beyond the last one the event stays unmarked, so that the owner can move the focus on. */
  onqelnext(event: ControlEvent): void {
    const tokens = this._peekTokens();
    if (event.which === KeyCodes.ARROW_DOWN || tokens.length === 0) return;
    this.selectAllTokens(false);
    const focused = owningControl(document.activeElement);
    if (focused === this) return;

    const next = tokens.at(tokens.findIndex((token) => token === focused) + 1);
    if (!next) return this.scrollToEnd();
    this._selectAndReveal(next);
    this._deactivateScrollToEnd();
    claim(event);
  }

  /** Selects the previous token, or the last one if the focus is outside the row. */
  onqelprevious(event: ControlEvent): void {
    if (event.which === KeyCodes.ARROW_UP || this.isAllTokenSelected()) return;
    const tokens = this._peekTokens();
    const index = tokens.findIndex((token) => token.getId() === document.activeElement?.id);
    if (index > 0) this._selectAndReveal(tokens[index - 1]);
    else if (index < 0) tokens.at(-1)?.setSelected(true);
    this._deactivateScrollToEnd();
  }

  onqelbackspace(event: ControlEvent): void {
    if (this.getSelectedTokens().length === 0) this.onqelprevious(event);
    else if (this.getEditable()) this.removeSelectedTokens();
    event.preventDefault();
    event.stopPropagation();
  }

  onqeldelete(_event?: ControlEvent): void {
    if (this.getEditable()) this.removeSelectedTokens();
  }

  onqelhome(_event?: ControlEvent): void {
    this.scrollToStart();
  }

  onqelend(_event?: ControlEvent): void {
    this.scrollToEnd();
  }

  onqelfocusleave({ relatedControlId }: FocusLeaveEvent): void {
    const related = relatedControlId ? getCore().byId(relatedControlId) : undefined;
    if (related?.getParent() !== this) this.selectAllTokens(false);
  }

  // Scrolling

  getScrollDelegate(): ScrollEnablement {
    return this._oScroller;
  }

  /** Scrolls to the last token, and keeps it in view until the user moves away from it. */
  scrollToEnd(): void {
    if (!this._sResizeHandlerId) this._watchSize();
    this._bScrollToEndIsActive = true;
    this._doScrollToEnd();
  }

  /** Scrolls to the end after the next rendering, once for any number of changes. */
  private _scrollToEndOnceRendered(): void {
    this._bScrollToEndIsActive = this._bRowChanged = true;
  }

  private _showChangedEnd(): void {
    if (this._bScrollToEndIsActive && this._bRowChanged) this._doScrollToEnd();
    this._bRowChanged = false;
  }

  scrollToStart(): void {
    this._deactivateScrollToEnd();
    this.$().scrollLeft(0);
  }

  private _doScrollToEnd(): void {
    const root = this.getDomRef();
    if (!root) return;
    this._beginWithWholeToken();
    root.scrollLeft = isPageRTL() ? -root.scrollWidth : root.scrollWidth;
  }

  /** Widens the row so that its end, when in view, leaves only an edge of the token that would be cut. */
  private _beginWithWholeToken(): void {
    const [root, row] = [this.getDomRef(), this.getDomRef("scrollContainer")];
    if (!root || !row) return;
    row.style.marginInlineEnd = "";
    const hidden = root.scrollWidth - root.clientWidth;
    for (const token of this._peekTokens().slice(0, -1)) {
      const { offsetLeft = 0, offsetWidth = 0 } = token.getDomRef() ?? {};
      const left = offsetLeft - row.offsetLeft;
      const start = isPageRTL() ? row.offsetWidth - left - offsetWidth : left;
      const end = start + offsetWidth - BEHIND;
      if (start + BEFORE < hidden && end > hidden) row.style.marginInlineEnd = `${end - hidden}px`;
    }
  }

  private _deactivateScrollToEnd(): void {
    this._stopWatchingSize();
    this._bScrollToEndIsActive = false;
  }

  private _watchSize(): void {
    this._stopWatchingSize();
    this._sResizeHandlerId = ResizeHandler.register(this.getDomRef(), () => this._doScrollToEnd());
  }

  private _stopWatchingSize(): void {
    ResizeHandler.deregister(this._sResizeHandlerId);
    this._sResizeHandlerId = undefined;
  }

  /** Brings back a token that begins before the row's visible part. */
  private _ensureTokenVisible(token: Token): void {
    const [root, node] = [this.getDomRef(), token.getDomRef()];
    if (!root || !node) return;
    const [view, box] = [root.getBoundingClientRect(), node.getBoundingClientRect()];
    root.scrollLeft += isPageRTL() ? Math.max(box.right - view.right, 0) : Math.min(box.left - view.left, 0);
  }

  // Width

  override setWidth(width: Optional<string>): this {
    this.setProperty("width", width, true);
    this.$().css("width", this.getWidth());
    return this;
  }

  /** Returns the pixels that the whole row needs, or 0 while it is not rendered. */
  getScrollWidth(): number {
    this._removeLastTokensTruncation();
    this._shareRoom(Infinity);
    return this.getDomRef("scrollContainer")?.scrollWidth ?? 0;
  }

  /** Gives the rendered row a width, and cuts its last token if even that does not fit. Others may give way, too. */
  setPixelWidth(pixels: number): void {
    this._shareRoom(Infinity);
    this._truncateLastToken(pixels);
    this._shareRoom(pixels);
    this.$().css("width", toRem(pixels));
    if (this._bScrollToEndIsActive) this._doScrollToEnd();
    this._oScroller.refresh();
  }

  /** Limits the width of long tokens, so that as many of the last ones as can be read fit into some pixels. */
  private _shareRoom(pixels: number): void {
    const [root, row] = [this.getDomRef(), this.getDomRef("scrollContainer")];
    if (!root || !row) return;
    root.style.setProperty("--token-share", "");
    const missing = row.scrollWidth - pixels;
    if (missing <= 0) return;

    const widths = this._peekTokens().map((token) => token.$().outerWidth(true) ?? 0);
    const available = widths.reduce((sum, width) => sum + width, 0) - missing;
    let left = available;
    const lastHidden = widths.findLastIndex((width) => (left -= Math.min(width, LEAST_WIDTH)) < 0);
    const shown = widths.slice(Math.min(lastHidden + 1, widths.length - 1));
    const edge = shown.length < widths.length ? BEHIND : 0;
    const share = fairShare(shown, shown.reduce((sum, width) => sum + width, edge) - available);
    root.style.setProperty("--token-share", `${share}px`);
  }

  private _truncateLastToken(pixels: number): void {
    const token = this._peekTokens().at(-1);
    if (!token) return;
    this._removeLastTokensTruncation();
    this._unmarkTruncation(token);
    if (!token.getSelected() && pixels < (token.$().width() ?? 0)) {
      token.$().outerWidth(pixels, true);
      token.addStyleClass("qelMTokenTruncate").attachEvent("select", this._showWholeToken, this);
    }
    this.scrollToEnd();
  }

  private _removeLastTokensTruncation(): void {
    this._peekTokens().at(-1)?.$().removeAttr("style");
  }

  private _unmarkTruncation(token: Token): void {
    token.removeStyleClass("qelMTokenTruncate").detachEvent("select", this._showWholeToken, this);
  }

  private _showWholeToken(event: Event<object, Token>): void {
    const token = event.getSource();
    this._unmarkTruncation(token);
    token.$().removeAttr("style");
    this.scrollToEnd();
  }
}
