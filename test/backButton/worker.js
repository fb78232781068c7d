// The test has its code run here, where it can press the button.
