/*
 * Shows an Image by handing the element and its source to the shared picture component, which does
 * the drawing; a changed source reaches it through the template binding.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { AssetComponentBase } from '../../../views/base/asset-component-base';
import { RegisterComponent } from '../../../views/base/component-registry';
import { PictureComponent } from '../shared/picture-component';
import { Image } from './image';

@RegisterComponent({ model: Image })
@Component({
  selector: 'korvel-image',
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [PictureComponent],
  template: '<korvel-picture [element]="element" [address]="element.source" />',
})
export class ImageComponent extends AssetComponentBase<Image> {}
