/*
 * Writes the bodies of a batch and turns the outcome into a sentence for the person. idsDoLote
 * gives each body an id that survives new attempts, and gravarLote sends the bodies with those
 * ids, then reports full success, a refusal or an interruption with the number that went in.
 */
import { novoId } from '@nuvem/comum/caminhos'
import type { Mes } from '@/data/calendario/dias'
import { mesBr, quantidadeComNome } from '@/data/calendario/textos'
import { GravacaoInterrompida, gravarLancamentos, pedidoDoCorpo } from '../gravarLancamentos'
import type { CorpoDoLancamento } from '../tipos'
import { chaveDoLancamento } from './marcarRepetidos'

const REPETIDO = 'O que já entrou aparece aqui como repetido.'

/** Enquanto a janela está aberta, o lançamento mandado de novo leva o id da primeira vez, cuja resposta pode ter-se perdido. */
export function idsDoLote() {
  const ids = new Map<string, string>()
  return (corpos: readonly CorpoDoLancamento[]): string[] => {
    // Counted afresh in each call, unlike ids. Two identical bodies get the keys "…|1" and "…|2",
    // hence two ids, and the same list sent again gets the same two.
    const vezes = new Map<string, number>()
    return corpos.map(corpo => {
      const chave = `${chaveDoLancamento(corpo)}|${corpo.descricao}`
      const vez = (vezes.get(chave) ?? 0) + 1
      vezes.set(chave, vez)
      const id = ids.get(`${chave}|${vez}`) ?? novoId()
      ids.set(`${chave}|${vez}`, id)
      return id
    })
  }
}

interface OpcoesDoLote {
  idsDe: ReturnType<typeof idsDoLote>
  /** A pessoa viu que há iguais, e os quer. */
  comRepetidos?: boolean
  aoAvancar?: (feitos: number) => void
}

/** `inteiro` só quando tudo entrou; a frase diz sempre quantos. */
export async function gravarLote(
  corpos: readonly CorpoDoLancamento[],
  competencia: Mes,
  { idsDe, comRepetidos, aoAvancar }: OpcoesDoLote,
): Promise<{ inteiro: boolean; frase: string }> {
  if (!corpos.length) return { inteiro: false, frase: 'Nada para gravar: confira as linhas recusadas.' }
  const parou = (gravados: number, motivo: string) => ({
    inteiro: false,
    frase: gravados
      ? `Gravou só ${gravados} de ${corpos.length} lançamentos: ${motivo} ${REPETIDO}`
      : `Não gravou (nada foi gravado deste lote): ${motivo}`,
  })
  // Same order as corpos, so novos[i] belongs to corpos[i].
  const novos = idsDe(corpos)
  try {
    const { ids, recusas } = await gravarLancamentos(
      corpos.map((corpo, i) => ({ ...pedidoDoCorpo(novos[i]!, corpo), semRepetir: !comRepetidos })),
      aoAvancar,
    )
    // One refusal is enough for the batch not to be whole; the sentence gives the reason of the
    // first.
    if (recusas[0]) return parou(ids.length, recusas[0].erro)
    const quantos = quantidadeComNome(ids.length, 'lançamento gravado', 'lançamentos gravados')
    return { inteiro: true, frase: `${quantos} na folha de ${mesBr(competencia)}. A Prévia já recalculou.` }
  } catch (erro) {
    // An interruption carries what had been written until then, which gives the count. Other
    // errors go on to the caller.
    if (erro instanceof GravacaoInterrompida) return parou(erro.gravados.ids.length, erro.message)
    throw erro
  }
}
