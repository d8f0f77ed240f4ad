// The root application.
