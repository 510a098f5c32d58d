import { appendFileSync, readdirSync, readFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { projectFolder } from './tools.js';

/** The icons' package has the plain text of the Apache License, which the decoders' package only names. */
const apacheLicense = join(projectFolder, 'node_modules', 'material-icons', 'LICENSE');

/**
 * The bundler lists the licences of what scripts import. This adds those of the files that are only copied.
 * @param {string} folder holds the built player
 */
export function addLicensesOfCopies(folder) {
  const besideTheirFiles = readdirSync(join(folder, 'assets'), {
    recursive: true,
    encoding: 'utf8',
  })
    .filter((path) => basename(path).startsWith('LICENSE'))
    .map((path) => [`assets/${path.replaceAll('\\', '/')}`, join(folder, 'assets', path)]);
  const licenses = [
    ['media/material-icons-* (Material Icons)', apacheLicense],
    ['assets/decoders/draco_* (Draco) and basis_* (Basis Universal)', apacheLicense],
    [
      'assets/pdf/pdf.worker.min.mjs (PDF.js)',
      join(projectFolder, 'node_modules', 'pdfjs-dist', 'LICENSE'),
    ],
    ...besideTheirFiles,
  ];
  for (const [files, license] of licenses) {
    const entry = `\nFiles: ${files}\n\n${readFileSync(license, 'utf8')}\n${'-'.repeat(80)}\n`;
    appendFileSync(join(folder, '3rdpartylicenses.txt'), entry);
  }
}
