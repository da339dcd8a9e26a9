import { camposAutomaticos, fontesPorAlvo } from '../campos/camposAutomaticos'
import type { AlvoDoModelo, PerguntaDoModelo } from '../modelo'

export interface CampoDoPainel {
  chave: string
  rotulo: string
  grupo: string
  exemplo: string
}

/** O que se pode pôr no texto: primeiro o que se pergunta, depois o que os cadastros deste alvo preenchem. */
export const camposDoPainel = (alvo: AlvoDoModelo, perguntas: readonly PerguntaDoModelo[]): CampoDoPainel[] => [
  ...perguntas.flatMap(({ chave, rotulo, formato }) => {
    const campo = { chave, rotulo, grupo: 'Perguntados ao emitir', exemplo: '' }
    return formato === 'dinheiro' || formato === 'data'
      ? [campo, { ...campo, chave: `${chave}.extenso`, rotulo: `${rotulo} por extenso` }]
      : [campo]
  }),
  ...camposAutomaticos
    .filter(({ fonte }) => fontesPorAlvo[alvo].includes(fonte))
    .map(({ chave, rotulo, fonte, exemplo }) => ({ chave, rotulo, grupo: fonte, exemplo })),
]
