import { novoId } from '@nuvem/comum/caminhos'
import type { Mes } from '@/data/calendario/dias'
import { mesBr, quantidadeComNome } from '@/data/calendario/textos'
import { GravacaoInterrompida, gravarLancamentos, pedidoDoCorpo } from '../gravarLancamentos'
import type { CorpoDoLancamento } from '../tipos'

const REPETIDO = 'O que já entrou aparece aqui como repetido.'

/** `inteiro` só quando tudo entrou; a frase diz sempre quantos. */
export async function gravarLote(
  corpos: readonly CorpoDoLancamento[],
  competencia: Mes,
  aoAvancar?: (feitos: number) => void,
): Promise<{ inteiro: boolean; frase: string }> {
  if (!corpos.length) return { inteiro: false, frase: 'Nada para gravar: confira as linhas recusadas.' }
  const parou = (gravados: number, motivo: string) => ({
    inteiro: false,
    frase: gravados
      ? `Gravou só ${gravados} de ${corpos.length} lançamentos: ${motivo} ${REPETIDO}`
      : `Não gravou (nada foi gravado deste lote): ${motivo}`,
  })
  try {
    const { ids, recusas } = await gravarLancamentos(
      corpos.map(corpo => pedidoDoCorpo(novoId(), corpo)),
      aoAvancar,
    )
    if (recusas[0]) return parou(ids.length, recusas[0].erro)
    const quantos = quantidadeComNome(ids.length, 'lançamento gravado', 'lançamentos gravados')
    return { inteiro: true, frase: `${quantos} na folha de ${mesBr(competencia)}. A Prévia já recalculou.` }
  } catch (erro) {
    if (erro instanceof GravacaoInterrompida) return parou(erro.gravados.ids.length, erro.message)
    throw erro
  }
}
