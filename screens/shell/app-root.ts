import { Component } from "@angular/core";

@Component({ selector: "app-root", template: "<h1>Ormida ERP</h1>" })
export class AppRoot {}
