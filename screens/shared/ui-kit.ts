import { NgTemplateOutlet } from '@angular/common';
import { FormsModule } from '@angular/forms';
import { Dialog } from './dialogs/dialog';
import { CountOfPipe, DayPipe, DayTimePipe, GroupedPipe, MoneyPipe, OtherThanPipe } from './format/pipes';
import { Pager } from './table/pager';
import { SortHeader } from './table/sort-header';
import { VirtualTable } from './table/virtual-table';
import { Banner } from './ui/banner';
import { Button } from './ui/button';
import { Card } from './ui/card';
import { EmptyState } from './ui/empty-state';
import { FeedbackBanners } from './ui/feedback-banners';
import { Field } from './ui/field';
import { Autofocus } from './ui/focus';
import { Icon } from './ui/icon';
import { IconButton } from './ui/icon-button';
import { LoadingState } from './ui/loading-state';
import { LockedWhile } from './ui/locked-while';
import { NumberField } from './ui/number-field';
import { PageHeader } from './ui/page-header';
import { SearchBox } from './ui/search-box';
import { Segmented } from './ui/segmented';
import { Stat } from './ui/stat';
import { Tabs } from './ui/tabs';

/** What most templates are made of, for a component's `imports`. The heavier controls are imported one by one. */
export const UI_KIT = [
  Autofocus,
  Banner,
  Button,
  Card,
  CountOfPipe,
  DayPipe,
  DayTimePipe,
  Dialog,
  EmptyState,
  FeedbackBanners,
  Field,
  FormsModule,
  GroupedPipe,
  Icon,
  IconButton,
  LoadingState,
  LockedWhile,
  MoneyPipe,
  NgTemplateOutlet,
  NumberField,
  OtherThanPipe,
  PageHeader,
  Pager,
  SearchBox,
  Segmented,
  SortHeader,
  Stat,
  Tabs,
  VirtualTable,
] as const;

/**
 * The template compiler imports the members of `UI_KIT` from this file by name.
 * @public
 */
export {
  Autofocus,
  Banner,
  Button,
  Card,
  CountOfPipe,
  DayPipe,
  DayTimePipe,
  Dialog,
  EmptyState,
  FeedbackBanners,
  Field,
  GroupedPipe,
  Icon,
  IconButton,
  LoadingState,
  LockedWhile,
  MoneyPipe,
  NumberField,
  OtherThanPipe,
  PageHeader,
  Pager,
  SearchBox,
  Segmented,
  SortHeader,
  Stat,
  Tabs,
  VirtualTable,
};
