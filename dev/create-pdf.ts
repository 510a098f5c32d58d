// PDF files for tests and benchmarks. One pixel tells which page is shown.

export interface PageFormat {
  width?: number;
  height?: number;
  rotation?: number;
}

/** Red, green and blue. */
export function pageColor(page: number): number[] {
  return [(page % 8) * 32, (Math.floor(page / 8) % 8) * 32, 200 - Math.floor(page / 64) * 32];
}

/** The page that has this colour, if any. */
export function findPageByColor(color: ArrayLike<number>): number | undefined {
  const pages = Array.from({ length: 400 }, (_, index) => index + 1);
  return pages.find((page) => pageColor(page).every((part, at) => Math.abs(part - color[at]) < 8));
}

/** Each page is filled with its colour, and has its number in the lower left corner. */
export function createPdf(pageCount: number, formatOf?: (page: number) => PageFormat): string {
  const pages = Array.from({ length: pageCount }, (_, index) => index + 1);
  const font = '<</Font<</F<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>>>>>';
  const objects = [
    '<</Type/Catalog/Pages 2 0 R>>',
    `<</Type/Pages/Kids[${pages.map((page) => `${2 * page + 1} 0 R`).join(' ')}]/Count ${pageCount}>>`,
    ...pages.flatMap((page) => {
      const { width = 210, height = 297, rotation = 0 } = formatOf?.(page) ?? {};
      const color = pageColor(page).map((part) => (part / 255).toFixed(4));
      const drawing = `${color.join(' ')} rg 0 0 ${width} ${height} re f 1 g BT /F 24 Tf 8 8 Td (${page}) Tj ET`;
      return [
        `<</Type/Page/Parent 2 0 R/MediaBox[0 0 ${width} ${height}]/Rotate ${rotation}/Resources${font}/Contents ${2 * page + 2} 0 R>>`,
        `<</Length ${drawing.length}>>\nstream\n${drawing}\nendstream`,
      ];
    }),
  ];
  let file = '%PDF-1.4\n';
  let table = `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n`;
  objects.forEach((object, index) => {
    table += `${String(file.length).padStart(10, '0')} 00000 n \n`;
    file += `${index + 1} 0 obj\n${object}\nendobj\n`;
  });
  const trailer = `trailer\n<</Size ${objects.length + 1}/Root 1 0 R>>`;
  return `${file}${table}${trailer}\nstartxref\n${file.length}\n%%EOF`;
}
