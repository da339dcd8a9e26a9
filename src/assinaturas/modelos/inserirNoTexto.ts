/** Põe o que se escolheu à volta da seleção, e diz onde fica o cursor: logo depois. */
export const inserirNoTexto = (
  texto: string,
  [inicio, fim]: readonly [number, number],
  antes: string,
  depois = '',
): { texto: string; cursor: number } => ({
  texto: texto.slice(0, inicio) + antes + texto.slice(inicio, fim) + depois + texto.slice(fim),
  cursor: fim + antes.length + depois.length,
})
