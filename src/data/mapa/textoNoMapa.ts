/** Os nomes vêm do cadastro: entram no mapa como texto, nunca como HTML. */
export function textoNoMapa(texto: string): HTMLElement {
  const elemento = document.createElement('span')
  elemento.textContent = texto
  return elemento
}
