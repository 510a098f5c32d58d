/*
 * Declares the settings of a web browser element: the look of its two bars, what a visitor may do,
 * and some values that are stored without having an effect. It is an abstract base that holds data
 * only. Type, default and, for the radii, the range of a setting stand in its decorator.
 * WebBrowserModel extends it and reads navigationWhitelist whenever a new address is set.
 */
import { Property } from '../../../core/declaration/property';
import { Color } from '../../../core/values/color';
import { KorvelElement } from '../../../runtime/element/korvel-element';

/**
 * Not exported, so other modules can name this type only by way of the property, as
 * WebBrowserSettings['scrollbarBehavior'].
 */
enum EScrollbarBehavior {
  ShowIfRequired = 'ShowIfRequired',
  Hide = 'Hide',
}

/** What a link does that asks for a new tab or window. */
export enum ENewTabLinksBehavior {
  /**
   * The default of openNewTabLinks.
   */
  Ignore = 'Ignore',
  OpenInThisBrowser = 'OpenInThisBrowser',
}

/** How a web browser looks, and what it allows. */
export abstract class WebBrowserSettings extends KorvelElement {
  /**
   * The "!" is needed because no constructor here assigns the field; the default is the
   * decorator's. An initializer would be a second place for it.
   */
  @Property({
    displayName: 'Fill color',
    description: 'Fill color',
    type: Color,
    defaultValue: '#FFFAFAFA',
  })
  navigationBarFillColor!: Color;

  @Property({
    displayName: 'Outline color',
    description: 'Outline color',
    type: Color,
    defaultValue: '#FFB2B2B2',
  })
  navigationBarOutlineColor!: Color;

  /**
   * The bounds, 0 to 50, are handed to the decorator; this class has no check of its own.
   */
  @Property({
    displayName: 'Radius',
    description: 'Radius',
    type: Number,
    defaultValue: 5,
    minValue: 0,
    maxValue: 50,
  })
  navigationBarRadius!: number;

  /**
   * Display names repeat between the two bars: "Fill color", "Outline color" and "Radius" occur
   * twice, and only the field name tells which bar is meant.
   */
  @Property({
    displayName: 'Fill color',
    description: 'Fill color',
    type: Color,
    defaultValue: '#E61A1A1A',
  })
  addressBarFillColor!: Color;

  @Property({
    displayName: 'Outline color',
    description: 'Outline color',
    type: Color,
    defaultValue: '#E6333333',
  })
  addressBarOutlineColor!: Color;

  @Property({
    displayName: 'Font color',
    description: 'Font color',
    type: Color,
    defaultValue: '#FFB2B2B2',
  })
  addressBarFontColor!: Color;

  @Property({
    displayName: 'Radius',
    description: 'Radius',
    type: Number,
    defaultValue: 5,
    minValue: 0,
    maxValue: 50,
  })
  addressBarRadius!: number;

  @Property({
    displayName: 'Show controls',
    description: 'Show controls',
    type: Boolean,
    defaultValue: true,
  })
  showControls!: boolean;

  @Property({
    displayName: 'Allow scroll',
    description: 'Allow scroll',
    type: Boolean,
    defaultValue: true,
  })
  allowScroll!: boolean;

  /**
   * WebBrowserModel doesn't consult this: openUrl(), backward() and forward() change the current
   * address whatever is set here.
   */
  @Property({
    displayName: 'Allow navigation',
    description: 'Allow navigation',
    type: Boolean,
    defaultValue: true,
  })
  allowNavigation!: boolean;

  /**
   * The enum serves as the type at run time too, so it must stay an ordinary enum and not become a
   * mere union of strings.
   */
  @Property({
    displayName: 'New tab links',
    description: 'New tab links',
    type: ENewTabLinksBehavior,
    defaultValue: ENewTabLinksBehavior.Ignore,
  })
  openNewTabLinks!: ENewTabLinksBehavior;

  /** Texts between "," or ";", of which an address must contain one. Without any, all are allowed. */
  @Property({
    displayName: 'Navigation Whitelist',
    description: 'Navigation Whitelist',
    type: String,
    defaultValue: '',
  })
  navigationWhitelist!: string;

  /**
   * Like allowNavigation, this plays no part in openUrl() or in the setter of the home page.
   */
  @Property({
    displayName: 'Allow entry of new URLs',
    description: 'Indicates if URL can be edited',
    type: Boolean,
    defaultValue: true,
  })
  allowUrlEdition!: boolean;

  // Experiences store the following, but they have no effect.

  @Property({
    displayName: 'Scrollbars',
    description: 'Scrollbars',
    type: EScrollbarBehavior,
    defaultValue: EScrollbarBehavior.ShowIfRequired,
  })
  scrollbarBehavior!: EScrollbarBehavior;

  @Property({
    displayName: 'Allow form entry',
    description: 'Indicates if edition inside web browser is allowed',
    type: Boolean,
    defaultValue: true,
  })
  allowWebEdition!: boolean;

  @Property({
    displayName: 'Permit cursor autofocus',
    description: 'Allow browser to permit cursor autofocus',
    type: Boolean,
    defaultValue: false,
  })
  manageAutofocus!: boolean;

  @Property({
    displayName: 'Display keyboard inside browser',
    description: 'Indicates if keyboard is inside web browser asset or not',
    type: Boolean,
    defaultValue: true,
  })
  inputHostIsEnabled!: boolean;

  @Property({
    displayName: 'Forbid websites with bad security certificates',
    description: 'Forbid websites with bad security certificates',
    type: Boolean,
    defaultValue: false,
  })
  forbidUntrustedNavigation!: boolean;

  @Property({
    displayName: 'Access local file system',
    description:
      'Toggle whether access to local file stored outside the running experience should be permitted.',
    type: Boolean,
    defaultValue: false,
  })
  allowAccessToFileSystem!: boolean;

  /**
   * Written as the "allow" attribute of an iframe takes it, with semicolons between the features.
   * As the note further up says, it has no effect, so a change here grants nothing.
   */
  @Property({
    displayName: 'Allowed features',
    description: 'Allowed features.',
    type: String,
    defaultValue:
      'accelerometer; autoplay; clipboard-write; encrypted-media; gyroscope; picture-in-picture; camera; microphone; geolocation',
    readOnly: true,
  })
  allowedFeatures!: string;
}
