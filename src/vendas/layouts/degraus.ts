/** Os tamanhos de cada degrau de densidade como propriedades de estilo: ".cr-d0{--t:27px;…}". */
export const estiloDosDegraus = (
  seletor: string,
  degraus: readonly Readonly<Record<string, number>>[],
  semUnidade: readonly string[] = [],
): string =>
  degraus
    .map((tamanhos, i) => {
      const declaracoes = Object.entries(tamanhos).map(
        ([nome, valor]) => `--${nome}:${valor}${semUnidade.includes(nome) ? '' : 'px'}`,
      )
      return `${seletor}${i}{${declaracoes.join(';')}}`
    })
    .join('\n')
