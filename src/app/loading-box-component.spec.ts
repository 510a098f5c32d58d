/*
 * Checks in a real browser, since it needs true layout, that the waiting text stays on one line
 * and is centred.
 */
import { TestBed } from '@angular/core/testing';
import { page } from 'vitest/browser';
import { LoadingBoxComponent } from './loading-box-component';

it('has one line for what is waited for, in the middle of a phone', async () => {
  await page.viewport(360, 740);
  const box = TestBed.createComponent(LoadingBoxComponent);
  box.componentRef.setInput('text', 'Loading Korvel Player');
  await box.whenStable();
  const text = document.createRange();
  text.selectNodeContents((box.nativeElement as HTMLElement).querySelector('i')!);
  // The range gives a rectangle for each line of text, where the element, a grid item, would give
  // just one.
  const lines = [...text.getClientRects()];
  expect(lines).toHaveLength(1);
  // Left plus right is twice the centre, so 360 puts the centre at 180, half of the width.
  expect(lines[0].left + lines[0].right).toBeCloseTo(360, 0);
});
