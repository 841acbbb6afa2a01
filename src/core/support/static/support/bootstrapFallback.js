// Says why the page stays empty when the bootstrap script before this one did not start the framework.
if (!window.qel?.ui?.getCore) {
  document.addEventListener("DOMContentLoaded", () => {
    const { src } = document.getElementById("qel-ui-bootstrap");
    document.body.textContent = `The diagnostics cannot start, because ${src} could not be loaded.`;
  });
}
