/** The package describes only its main entry. */
declare module "pdfjs-dist/build/pdf.worker.mjs";
