/*
 * Declares the model of an HTML frame: its properties, its link trigger and the actions that
 * change its content. Nothing is drawn here. HTMLComponent watches `html` and `css` and builds the
 * document from them, so an action has only to assign the property. In the other direction,
 * HTMLFrameDocument calls `raiseLinkClicked` when a link in the page is clicked.
 */
import { GestureDetectedBehavior } from '../../../behaviors/input/gesture-detected-behavior';
import { TapBehavior } from '../../../behaviors/input/tap-behavior';
import { Action } from '../../../core/declaration/action';
import { Asset } from '../../../core/declaration/asset';
import { Parameter } from '../../../core/declaration/parameters';
import { Property } from '../../../core/declaration/property';
import { EPropagationMode } from '../../../core/declaration/tree-event';
import { Trigger } from '../../../core/declaration/trigger';
import { EPinboardContainerType } from '../../../core/element-json/enumerations';
import { KorvelElement } from '../../../runtime/element/korvel-element';

/**
 * The default of `html`. Its class names are the ones that `sampleRules` selects by, so a rename
 * has to be made in both.
 */
const samplePage = `
<body class="KorvelDefault">
<h1 class="KorvelDefault"> HTML Frame</h1>
<p class="KorvelDefault"> Enter your HTML and CSS code directly in the <span class="KorvelDefault">Properties panel</span>, or</p>
<p class="KorvelIndication"> Double-click to open  an editor</p>
</body>`;

/**
 * Each selector asks for one of the two sample classes. If an author replaces the html and leaves
 * these rules in place, a page without those classes is not styled by them.
 */
const sampleRules = `
body.KorvelDefault { font-family: Segoe UI; text-align: center; margin-top: 60px; }
h1.KorvelDefault { font-size: 45px; }
p.KorvelDefault { font-size: 24px; }
span.KorvelDefault { color: #87CEFA; font-weight: bold; }
.KorvelIndication { background-color: #000; color: #87CEFA; font-style: italic; font-size: 24px; width: 375px; margin-left: auto; margin-right: auto; }`;

/**
 * Merges with the class below, so that the members of both behaviors are known to the compiler.
 * The list must agree with `behaviors` in `Asset`, which names them as values.
 */
export interface HTMLModel extends TapBehavior, GestureDetectedBehavior {}

/** A piece of HTML and CSS of the author's. */
@Asset({
  name: 'HTML5Greybox',
  behaviors: [TapBehavior, GestureDetectedBehavior],
  detachContainerType: EPinboardContainerType.Pin,
})
export class HTMLModel extends KorvelElement {
  static override readonly className: string = 'HTMLModel';

  @Property({ displayName: 'HTML', description: 'HTML.', type: String, defaultValue: samplePage })
  html!: string;

  @Property({ displayName: 'CSS', description: 'CSS.', type: String, defaultValue: sampleRules })
  css!: string;

  /** Has no effect. */
  @Property({
    displayName: 'Allow multi-touch gestures',
    description: 'Allow multi-touch gestures.',
    type: Boolean,
    defaultValue: false,
  })
  allowZoom!: boolean;

  /**
   * Read-only here, yet a value can come with the element's properties: the spec shows an element
   * with false, and the script in its page does not run.
   */
  @Property({
    displayName: 'Allow scripts',
    description: 'Allow scripts.',
    type: Boolean,
    defaultValue: true,
    readOnly: true,
  })
  allowScripts!: boolean;

  /** Has no effect. */
  @Property({
    displayName: 'Allowed features',
    description: 'Allowed features.',
    type: String,
    defaultValue:
      'accelerometer; autoplay; clipboard-write; encrypted-media; gyroscope; picture-in-picture',
    readOnly: true,
  })
  allowedFeatures!: string;

  /**
   * The method has no work of its own; the decorators describe the trigger and name its parameter
   * 'url', whatever the argument is called in code. The address is an empty string when neither
   * the clicked node nor its link has one.
   */
  @Trigger({
    name: 'LinkClicked',
    displayName: 'Link is clicked',
    description: 'Raised when a link is clicked in the HTML frame.',
    propagationMode: EPropagationMode.Standard,
  })
  raiseLinkClicked(
    @Parameter({ name: 'url', displayName: 'URL', description: 'The URL clicked.', type: String })
    _url: string,
  ): void {}

  /**
   * Assigning replaces the whole page, not a part of it, and the view follows after its rebuild
   * delay.
   */
  @Action({ displayName: 'Set HTML', description: 'Set the HTML code.' })
  changeHTML(
    @Parameter({ name: 'html', displayName: 'HTML', description: 'The HTML code.', type: String })
    html: string,
  ): void {
    this.html = html;
  }

  /**
   * Run within 150 ms of Set HTML, this leads to one new document with both changes, since each
   * assignment restarts the same timer.
   */
  @Action({ displayName: 'Set CSS', description: 'Set the CSS code.' })
  changeCSS(
    @Parameter({ name: 'css', displayName: 'CSS', description: 'The CSS code.', type: String })
    css: string,
  ): void {
    this.css = css;
  }
}
