// The entry of the application module.
