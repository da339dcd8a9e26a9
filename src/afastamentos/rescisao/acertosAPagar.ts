import { dataDaSaida, estaAtiva, nuncaEntrou } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { ehEmpregado } from '@/cadastro/vinculo'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { pontoDesdeDaPessoa } from '@/escalas/jornada/jornadaParaFrequencia'
import { noContratoDaSaida } from '@/folha/rescisao/noContratoDaSaida'
import { prazoDePagamentoDaRescisao } from '@/folha/rescisao/prazos'
import { contasDaRescisao, fraseDoQueMudou, liquidoPorPagar, type Rescisao } from '@/folha/rescisao/rescisaoConfirmada'

/** De quem foi readmitido, também a saída de cada contrato anterior. */
const saidasDe = (ficha: Funcionario): Funcionario[] => [
  ficha,
  ...(ficha.contratosAnteriores ?? []).map(({ desligamentoEm }) => ({
    ...noContratoDaSaida(ficha, desligamentoEm),
    status: 'Desligado' as const,
  })),
]

export const DIAS_A_LEMBRAR = 60

/** Quem saiu antes de a empresa usar o sistema recebeu por outro; e ninguém espera para sempre pelo termo que não se fez aqui. */
function recebeuPorFora(ficha: Funcionario, saida: Dia, hoje: Dia): boolean {
  const aquiDesde = pontoDesdeDaPessoa(ficha)
  return !aquiDesde || saida < aquiDesde || hoje >= somarDias(saida, DIAS_A_LEMBRAR)
}

/** Quem já saiu e ainda não recebeu, e quem ainda vai sair com um termo que já não é o que se confirmou. */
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
      : estaAtiva(ficha) || venceEm >= hoje || !recebeuPorFora(ficha, saida, hoje)
    const oQue = ficha.rescisaoId ? 'a conta da rescisão está pendente no Contas a Pagar' : 'pagar o acerto de contas'
    return falta ? { ficha, venceEm, frase: `Saiu em ${diaBr(saida)}: ${oQue}.` } : []
  })
}
