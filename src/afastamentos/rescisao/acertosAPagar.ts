import { dataDaSaida, estaAtiva, nuncaEntrou } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { ehEmpregado } from '@/cadastro/vinculo'
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { noContratoDaSaida } from './noContratoDaSaida'
import { prazoDePagamentoDaRescisao } from './prazos'
import { contasDaRescisao, fraseDoQueMudou, liquidoPorPagar, type Rescisao } from './rescisaoConfirmada'

/** De quem foi readmitido, também a saída de cada contrato anterior. */
const saidasDe = (ficha: Funcionario): Funcionario[] => [
  ficha,
  ...(ficha.contratosAnteriores ?? []).map(({ desligamentoEm }) => ({
    ...noContratoDaSaida(ficha, desligamentoEm),
    status: 'Desligado' as const,
  })),
]

/** Quem já saiu e ainda não recebeu, e quem ainda vai sair com um termo que já não é o que se confirmou. Da ficha desligada sem confirmação, passado o prazo, presume-se o acerto por fora. */
export function acertosAPagar(fichas: readonly Funcionario[], rescisoes: readonly Rescisao[], hoje: Dia) {
  const confirmadas = mapaPorId(rescisoes)
  return fichas.flatMap(saidasDe).flatMap(ficha => {
    const saida = dataDaSaida(ficha)
    if (!saida || nuncaEntrou(ficha) || !ehEmpregado(ficha)) return []
    const venceEm = prazoDePagamentoDaRescisao(saida).pagarAteISO
    const rescisao = ficha.rescisaoId ? confirmadas.get(ficha.rescisaoId) : undefined
    const aRefazer = rescisao && liquidoPorPagar(rescisao) ? fraseDoQueMudou(rescisao, rescisao.mudouDepois) : ''
    if (aRefazer) return { ficha, venceEm, frase: aRefazer }
    if (saida > hoje) return []
    const falta = ficha.rescisaoId
      ? contasDaRescisao(rescisao).some(({ situacao }) => situacao === 'Pendente')
      : estaAtiva(ficha) || venceEm >= hoje
    const oQue = ficha.rescisaoId ? 'a conta da rescisão está pendente no Contas a Pagar' : 'pagar o acerto de contas'
    return falta ? { ficha, venceEm, frase: `Saiu em ${diaBr(saida)}: ${oQue}.` } : []
  })
}
