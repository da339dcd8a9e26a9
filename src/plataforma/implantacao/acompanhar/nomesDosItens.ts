import { perguntasDaImplantacao } from '../questionario'
import { itensParaEscolher } from '../respostas'
import type { PerguntaDaImplantacao, RespostaDaImplantacao } from '../tipos'

/** Cada item de cada lista respondida, pelo id, com o nome que tem. */
export function nomesDosItens(
  respostaDe: (pergunta: PerguntaDaImplantacao) => RespostaDaImplantacao | null | undefined,
): ReadonlyMap<string, string> {
  const itens = perguntasDaImplantacao.flatMap(pergunta => itensParaEscolher(pergunta, respostaDe(pergunta)))
  return new Map(itens.map(({ id, nome }) => [id, nome]))
}
