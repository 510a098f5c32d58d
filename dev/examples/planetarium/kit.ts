import { decor, fonts, type Frame, labelsIn } from '../blocks';

export const colors = {
  night: '#0b1030',
  panel: '#1d2560',
  line: '#454f9c',
  lavender: '#a9b1e8',
  cream: '#fdf3dc',
  gold: '#ffc857',
  teal: '#5cc8c2',
};

/** The look of the large buttons. Their pictures and texts lie over them. */
export const card = {
  text: '',
  backgroundColor: colors.panel,
  pressedVeilColor: '#33ffc857',
  borderColor: colors.line,
  borderThickness: 2,
  backgroundRadius: 32,
};

export const label = labelsIn(colors.cream);

export function panel(name: string, frame: Frame) {
  const outline = { borderColor: colors.line, borderThickness: 2, cornerRadius: 32 };
  return decor('Rectangle', name, frame, {
    properties: { backgroundColor: colors.panel, ...outline },
  });
}

/** The title of a scene, and under it the "Hint" that says what to do. */
export function heading(title: string, hint: string) {
  return [
    label('Title', [750, 110, 1300, 110], title, { font: fonts.display, fontSize: 72 }),
    label('Hint', [750, 190, 1300, 56], hint, { fontSize: 34, fontColor: colors.lavender }),
  ];
}
