/** Com o telefone cheio, o navegador apaga o que os sites guardaram, menos o dos que pediram para ficar. */
export function pedirParaFicar(): void {
  globalThis.navigator?.storage?.persist?.().catch(() => {})
}
