import { bootstrapApplication } from "@angular/platform-browser";
import { AppRoot } from "./shell/app-root";

bootstrapApplication(AppRoot).catch((failure: unknown) => {
  console.error(failure);
});
