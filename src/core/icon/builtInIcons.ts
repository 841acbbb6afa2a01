import { wordsOf } from "../../platform/words";

/**
 * Runs of names: the first has the code point given, and each further name the next one. Where runs overlap, two names
 * share a glyph. Style sheets refer to glyphs by code point, so a name never moves.
 */
// prettier-ignore
const RUNS: [firstCodePoint: number, names: string][] = [
  [0xe000, `
    accidental-leave account wrench windows-doors washing-machine visits video travel-expense temperature task
    synchronize survey settings search sales-document retail-store refresh product present ppt-attachment pool
    pie-chart picture photo-voltaic phone pending pdf-attachment past outgoing-call opportunity opportunities notes
    money-bills map log line-charts lightbulb leads lead laptop kpi-managing-my-area kpi-corporate-performance
    incoming-call inbox horizontal-bar-chart history heating-cooling gantt-bars future fridge fallback expense-report
    excel-attachment energy-saving-lightbulb employee email edit duplicate download doc-attachment dishwasher delete
    decline complete competitor collections-management chalkboard cart card camera calendar begin basket bar-chart
    attachment arrow-top arrow-right arrow-left arrow-bottom approvals appointment alphabetical-order
    along-stacked-chart alert addresses address-book add-filter add-favorite add activities action accept hint group
    check-availability weather-proofing payment-approval batch-payments bed arobase family-care favorite
    navigation-right-arrow navigation-left-arrow e-care less lateness lab internet-browser instance inspection
    image-viewer home grid goalseek general-leave-request create-leave-request flight filter favorite-list factory
    endoscopy employee-pane employee-approvals email-read electrocardiogram documents decision database
    customer-history customer credit-card create-entry-time contacts compare clinical-order chain-link pull-down
    cargo-train car-rental business-card bar-code folder-blank passenger-train question-mark world iphone ipad warning
    sort course-book course-program add-coursebook print save play pause record response pushpin-on pushpin-off
    unfavorite learning-assistant timesheet time-entry-request list action-settings share feed role flag post inspect
    inspect-down appointment-2 target-group marketing-campaign notification`],
  [0xe0b1, `
    message-error comment shipping-status collaborate shortcut lead-outdated tools-opportunity permission supplier
    table-view table-chart switch-views e-learning manager switch-classes simple-payment signature sales-order-item
    sales-order request receipt puzzle process private popup-window person-placeholder per-diem paper-plane paid-leave
    pdf-reader overview-chart overlay org-chart number-sign notification-2 my-sales-order meal loan order-status
    customer-order-entry performance menu employee-lookup education customer-briefing customer-and-contacts my-view
    accelerated to-be-reviewed warning2 feeder-arrow quality-issue workflow-tasks create home-share globe tags
    work-history x-ray wounds-doc web-cam waiver vertical-bar-chart upstacked-chart trip-report microphone
    unpaid-leave tree toaster-up toaster-top toaster-down time-account theater taxi subway-train study-leave
    stethoscope step sonography soccor physical-activity pharmacy official-service offsite-work nutrition-activity
    newspaper monitor-payments map-2 machine mri-scan`],
  [0xe10b, `
    emblem-anchor emblem-atom emblem-compass emblem-cube emblem-diamond emblem-feather emblem-flame emblem-flower
    emblem-gem emblem-hexagon emblem-infinity emblem-leaf emblem-lighthouse emblem-magnet emblem-moon emblem-mountain
    emblem-orbit emblem-pyramid emblem-rocket emblem-sail emblem-seal emblem-shapes emblem-snowflake emblem-spark
    emblem-sprout emblem-sun emblem-tower emblem-trophy emblem-wave emblem-wind`],
  [0xe129, `
    Chart-Tree-Map cart-5 cart-4 wallet vehicle-repair upload unlocked umbrella travel-request travel-expense-report
    travel-itinerary time-overtime thing-type technical-object tag syringe syntax suitcase simulate shield share-2
    sales-quote repost provision projector add-product pipeline-analysis add-photo palette nurse sales-notification
    mileage meeting-room media-forward media-play media-pause media-reverse media-rewind measurement-document
    measuring-point measure map-3 locked letter journey-arrive journey-change journey-depart it-system it-instance
    it-host iphone-2 ipad-2 inventory insurance-house insurance-life insurance-car initiative incident group-2 goal
    functional-location full-screen form fob-watch blank-tag family-protection folder fax-machine example eraser
    employee-rejections drop-down-list draw-rectangle document doctor discussion-2 discussion dimension
    customer-and-supplier crop add-contact compare-2 color-fill collision curriculum chart-axis full-stacked-chart
    full-stacked-column-chart vertical-bar-chart-2 horizontal-bar-chart-2 horizontal-stacked-chart
    vertical-stacked-chart choropleth-chart geographic-bubble-chart multiple-radar-chart radar-chart
    crossed-line-chart multiple-line-chart multiple-bar-chart line-chart line-chart-dual-axis bubble-chart
    scatter-chart multiple-pie-chart column-chart-dual-axis tag-cloud-chart area-chart cause cart-3 cart-2
    bus-public-transport burglary building border bookmark badge attachment-audio attachment-video attachment-html
    attachment-photo attachment-e-pub attachment-zip-file attachment-text-file add-equipment add-activity
    activity-individual activity-2 add-activity-2 activity-items activity-assigned-to-goal status-completed`],
  [0xe1ab, "status-positive status-error"],
  [0xe1ac, "status-negative status-inactive status-in-process"],
  [0xe1ae, `
    status-critical blank-tag-2 cart-full locate-me paging company-view document-text explorer personnel-view
    sorting-ranking drill-down drill-up`],
  [0xe1ba, "emblem-crown emblem-medal"],
  [0xe1bc, `
    folder-full system-exit system-exit-2 close-command-field open-command-field sys-enter-2 sys-enter sys-help-2
    sys-help sys-back sys-back-2 sys-cancel sys-cancel-2 open-folder sys-find-next sys-find sys-monitor sys-prev-page
    sys-first-page sys-next-page sys-last-page generate-shortcut create-session display-more enter-more zoom-in
    zoom-out header detail-view collapse expand positive negative display menu2 redo undo navigation-up-arrow
    navigation-down-arrow down up shelf background resize move show hide nav-back error slim-arrow-right
    slim-arrow-left slim-arrow-down slim-arrow-up forward overflow value-help multi-select exit-full-screen sys-add
    sys-minus dropdown expand-group`],
  [0xe200, "collapse-group"],
  [0xe1fa, "vertical-grip horizontal-grip sort-descending sort-ascending arrow-down legend"],
  [0xe201, `
    message-warning message-information message-success restart stop add-process cancel-maintenance activate
    resize-horizontal resize-vertical connected disconnected edit-outside key minimize back-to-top hello-world outbox`],
];

export const BUILT_IN_ICONS = RUNS.flatMap(([first, names]) =>
  wordsOf(names).map((name, offset) => ({ name, codePoint: first + offset })),
);

/** Icons that read the same way on a right-to-left page: those with letters, ticks, clocks, maps or media signs. */
// prettier-ignore
export const UNMIRRORED_ICONS = new Set(wordsOf(`
  travel-expense task survey sales-document past opportunities money-bills lead kpi-managing-my-area
  kpi-corporate-performance future expense-report complete chalkboard calendar approvals alphabetical-order
  address-book activities accept hint check-availability payment-approval batch-payments arobase employee-approvals
  question-mark play lead-outdated simple-payment sales-order-item sales-order per-diem paid-leave pdf-reader
  my-sales-order loan order-status customer-order-entry globe waiver unpaid-leave monitor-payments travel-request
  travel-expense-report time-overtime sales-quote sales-notification media-forward media-play media-reverse
  media-rewind incident choropleth-chart geographic-bubble-chart add-activity activity-2 add-activity-2 sys-enter-2
  sys-enter sys-help-2 sys-help message-information message-success emblem-compass emblem-flame emblem-hexagon
  emblem-infinity emblem-leaf emblem-lighthouse emblem-mountain emblem-orbit emblem-snowflake emblem-spark
  emblem-sprout emblem-trophy emblem-wave emblem-medal`));
