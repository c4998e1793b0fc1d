// Test files share a browser: what one leaves behind must not reach the next.
localStorage.clear()
