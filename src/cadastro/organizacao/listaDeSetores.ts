export const nomeDeSetor = (texto: string): string => texto.toLocaleUpperCase('pt-BR')

const emOrdem = (nome: string): string => nome.trim().replace(/\s+/g, ' ')

/** Os setores como se guardam: em maiúsculas, sem vazios nem repetidos. */
export const setoresParaGravar = (lista: readonly string[]): string[] => [
  ...new Set(lista.map(setor => emOrdem(nomeDeSetor(setor))).filter(Boolean)),
]

/** A lista em edição com os setores que outra pessoa criou desde que ela foi aberta, e sem os que ela tirou. */
export const comOsDeFora = (
  minha: readonly string[],
  aoAbrir: readonly string[],
  guardados: readonly string[],
): string[] => [
  ...minha.filter(setor => !aoAbrir.includes(setor) || guardados.includes(setor)),
  ...guardados.filter(setor => !aoAbrir.includes(setor) && !minha.includes(setor)),
]
