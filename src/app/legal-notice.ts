/**
 * Takes the year from the device's clock once, when the module loads.
 */
export const LEGAL_NOTICE_TEXT = `© ${new Date().getFullYear()} Korvel. All rights reserved.`;
