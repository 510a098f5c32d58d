/*
 * Renders the root component and looks for its notice in the text of the page.
 */
import { TestBed } from '@angular/core/testing';
import { Root } from './root';

it('says that nothing can be played yet', async () => {
  const fixture = TestBed.createComponent(Root);
  await fixture.whenStable();
  expect((fixture.nativeElement as HTMLElement).textContent).toContain('Nothing can be played yet');
});
