/*
 * Turns a list of job titles into questions about the function of each, and merges the answers
 * into the stored classification. Titles with the same key become one question, and that key links
 * the question, its answer and the stored entry.
 */
import { chaveDoCargo, funcaoDoCargo } from '@/cadastro/cargos/funcaoDoCargo'
import { agruparPor } from '@/data/empresa/agruparPor'
import { compararTexto } from '@/data/texto/basico'

type Enquadramento = Record<string, string | null>

export interface PerguntaDeCargo {
  chave: string
  cargo: string
  pessoas: number
  funcaoAtual: string
  respondido: boolean
}

export const perguntasDoEnquadramento = (cargos: readonly string[], gravado: Enquadramento = {}): PerguntaDeCargo[] =>
  [...agruparPor(cargos, chaveDoCargo)]
    .filter(([chave]) => chave)
    .map(([chave, iguais]) => {
      // When no function is found, the question goes out with an empty function and as not
      // answered.
      const { funcao = '', respondida = false } = funcaoDoCargo(chave, gravado) ?? {}
      return { chave, cargo: iguais[0]!, pessoas: iguais.length, funcaoAtual: funcao, respondido: respondida }
    })
    .sort((a, b) => compararTexto(a.cargo, b.cargo))

/** O que o sistema já entende sozinho não se grava. A resposta de um cargo que não foi perguntado fica como está. */
export function enquadramentoAGravar(
  perguntas: readonly PerguntaDeCargo[],
  respostas: Readonly<Record<string, string>>,
  gravado: Enquadramento = {},
) {
  const enquadramento = { ...gravado }
  let ficam = 0
  for (const { chave, funcaoAtual, respondido } of perguntas) {
    const resposta = respostas[chave]
    // An answer is kept if it differs from the current function or if the title had already been
    // answered, so confirming an earlier answer does not erase it. Otherwise a stored key becomes
    // null, and `ficam` does not count it.
    if (resposta && (respondido || resposta !== funcaoAtual)) {
      enquadramento[chave] = resposta
      ficam++
    } else if (chave in gravado) enquadramento[chave] = null
  }
  return { enquadramento, ficam }
}
