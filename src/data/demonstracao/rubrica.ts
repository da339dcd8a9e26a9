/** Uma assinatura desenhada, para os papéis de exemplo. */
export const RUBRICA = `data:image/svg+xml;base64,${btoa(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 300 100"><path d="M20 70C50 10 70 20 60 60s30 20 50-20 20 50 50 20 20-30 50-10 30 10 70-5" fill="none" stroke="#0f172a" stroke-width="3"/></svg>',
)}`
