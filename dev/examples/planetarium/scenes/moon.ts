/*
 * Builds a scene of three independent parts as plain data: a looping film, a piece of music with
 * its own button, and a book. Nothing plays when this code runs; the controls carry stored actions
 * that find their targets by path. The sound control is invisible and takes no touches, so the
 * toggle button stands in for it, and the two keep each other in step.
 */
import { action, on } from '../../../stored';
import { control, drawing, fonts, picture, scene } from '../../blocks';
import { colors, heading, label, panel } from '../kit';

const path = (name: string) => `Moon/Layer/${name}`;
const file = (name: string) => `player://data/moon/${name}`;

const caption = (
  name: string,
  x: number,
  y: number,
  width: number,
  title: string,
  text: string,
) => [
  label(`${name} title`, [x + width / 2, y, width, 50], title, {
    font: fonts.display,
    fontSize: 38,
  }),
  label(`${name} text`, [x + width / 2, y + 46, width, 40], text, {
    fontSize: 28,
    fontColor: colors.lavender,
  }),
];

/**
 * The names 'Lullaby' and 'Play' are also the ends of action paths, so rename them in both places.
 * 'Ended' unchecks the button; without that it would go on showing the pause drawing after the
 * music had run out.
 */
export const moon = scene('Moon', [
  ...heading('Moon room', 'Watch a month go by, play a lullaby, leaf through a story.'),
  panel('Screen', [520, 545, 840, 530]),
  control('Video', 'Film', [520, 527, 792, 446], {
    // Without sound, so browsers let it start by itself.
    properties: {
      source: file('phases.mp4'),
      autoplay: true,
      playLoop: true,
      volume: 0,
      showControls: false,
    },
  }),
  label('Film title', [520, 778, 792, 44], 'Why the Moon changes its shape', { fontSize: 30 }),

  panel('Music box', [520, 925, 840, 170]),
  control('Audio', 'Lullaby', [520, 925, 200, 60], {
    box: { opacity: 0, isHitTestVisible: false },
    properties: { source: file('lullaby.mp3'), showControls: false },
    attachments: [on('Ended', action('Uncheck', path('Play')))],
  }),
  ...caption('Lullaby', 270, 902, 320, 'Moon lullaby', 'On the music box'),
  picture('Wave', [750, 925, 315, 60], 'moon/wave'),
  control('ImageToggleButton', 'Play', [186, 925, 112, 112], {
    properties: {
      text: '',
      releasedUncheckedImage: drawing('moon/play'),
      pressedUncheckedImage: drawing('moon/play'),
      releasedCheckedImage: drawing('moon/pause'),
      pressedCheckedImage: drawing('moon/pause'),
    },
    attachments: [
      on('Checked', action('Play', path('Lullaby'))),
      on('Unchecked', action('Pause', path('Lullaby'))),
    ],
  }),

  panel('Lectern', [1395, 645, 850, 730]),
  ...caption('Story', 1010, 924, 760, 'A bedtime story', 'Pull a corner to turn the page'),
  control('Book Document', 'Story', [1395, 592, 810, 550], {
    properties: {
      source: file('story.pdf'),
      showControls: false,
      bookCoverFillColor: colors.line,
      bookCoverOutlineColor: colors.panel,
      bookCoverRadius: 12,
      dPIToUse: 144,
    },
  }),
]);
