/** Each open workbook's way to write its waiting edits. Who sends one needn't load the spreadsheet code. */
export const workbookSavers = new Set<() => Promise<void>>();

/** Completes when all edits made so far are stored. */
export async function finishWorkbookSaves(): Promise<void> {
  await Promise.all([...workbookSavers].map((save) => save()));
}
