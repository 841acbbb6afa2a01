/*
 * Shows the same amounts twice, with currency symbols and with codes.
 */
import VerticalLayout from "../../../src/layout/stack/VerticalLayout";
import Currency from "../../../src/unified/currency/Currency";
import type { GalleryPage } from "../scenes";

/**
 * The amounts differ in sign and decimals: yen has none and the dinar has three.
 */
const AMOUNTS = Object.entries({ EUR: 1234.56, JPY: 987654, BHD: 12.345, USD: -45000.5 });

const column = (useSymbol: boolean) =>
  new VerticalLayout({ content: AMOUNTS.map(([currency, value]) => new Currency({ currency, value, useSymbol })) });

export default {
  Symbols: () => column(true),
  Codes: () => column(false),
} satisfies GalleryPage;
