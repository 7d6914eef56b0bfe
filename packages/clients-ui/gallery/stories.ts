import type { ComponentType } from 'react';

export type ComponentStories = {
  family: string;
  component: string;
  stories: { title: string; Story: ComponentType }[];
};

const modules = import.meta.glob<Record<string, ComponentType>>('../src/**/*.stories.tsx', { eager: true });

/** "WithIcon" gives "With icon". */
function toTitle(name: string): string {
  return name.replaceAll(/(?<=[a-z\d])[A-Z]/g, (capital) => ` ${capital.toLowerCase()}`);
}

/** Each export of a `*.stories.tsx` file is one story: a component without properties. */
export const allStories: ComponentStories[] = Object.entries(modules).map(([path, exported]) => {
  const [, family = '', component = ''] = /src\/([^/]+)\/.*?([^/]+)\.stories\.tsx$/.exec(path) ?? [];
  return {
    family,
    component,
    stories: Object.entries(exported).map(([name, Story]) => ({ title: toTitle(name), Story })),
  };
});
