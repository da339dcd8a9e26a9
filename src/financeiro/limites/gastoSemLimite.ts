/*
 * Finds where the month's spending escapes the limits. Both exported functions walk the same
 * expenses, filtered by accrual month and broken into individual charges: one groups by target
 * what no general limit watches, the other measures how much names a post or cost center at all.
 */
import { seNaoVeio } from '@/data/leituras/recebeTudo'
import { percentualSobre } from '../percentual'
import { mesDaData } from '../plano/classificacao'
import { type Alvo, alvosDoGasto, chaveDoAlvo, nomeDoAlvo, nomesPorId } from './alvos'
import { type Consumo, percorrerGastos } from './consumo'
import { type DadosDoMes, limiteAtivo } from './tipos'

export interface AlvoSemLimite extends Alvo {
  alvoNome: string
  gastoCentavos: number
  lancamentos: number
}

const semNome = (escopo: Alvo['escopo']): string =>
  ({ cliente: 'Cliente', posto: seNaoVeio('postos', 'Posto removido'), setor: 'Setor interno' })[escopo]

type ContasDoMes = Pick<DadosDoMes, 'despesas' | 'mes' | 'categorias'>

const percorrerOMes = ({ despesas, mes, categorias }: ContasDoMes, ler: (gasto: Consumo) => void) =>
  percorrerGastos({ despesas: despesas.filter(conta => mesDaData(conta.dataCompetencia) === mes), categorias }, ler)

export function gastoSemLimite(dados: Omit<DadosDoMes, 'hoje'>): AlvoSemLimite[] {
  // A limit tied to one category leaves the rest of the target's spending unwatched, so only
  // active limits without a category take a target off the list.
  const vigiados = new Set(dados.limites.filter(limite => limiteAtivo(limite) && !limite.categoriaId).map(chaveDoAlvo))
  const nomes = { ...dados, nomeDoPosto: nomesPorId(dados.postos) }
  const alvosDe = alvosDoGasto(dados.postos)
  const porAlvo = new Map<string, AlvoSemLimite>()
  percorrerOMes(dados, gasto => {
    if (gasto.centavos <= 0) return
    // A charge with a cost center is reduced to that field, so it falls on the sector alone and
    // not also on the post or its client. The charge's month goes along to resolve its targets for
    // that time.
    for (const alvo of alvosDe(gasto.centroCustoId ? { centroCustoId: gasto.centroCustoId } : gasto, gasto.mes)) {
      const chave = chaveDoAlvo(alvo)
      if (vigiados.has(chave)) continue
      const alvoNome = nomeDoAlvo(nomes, alvo) || semNome(alvo.escopo)
      const soma = porAlvo.get(chave) ?? { ...alvo, alvoNome, gastoCentavos: 0, lancamentos: 0 }
      soma.gastoCentavos += gasto.centavos
      soma.lancamentos++
      porAlvo.set(chave, soma)
    }
  })
  return [...porAlvo.values()].sort((a, b) => b.gastoCentavos - a.gastoCentavos)
}

/** Quanto do gasto do mês diz de que posto ou setor é: o resto, nenhum limite vê. */
export function coberturaDeCentros(dados: ContasDoMes) {
  let totalCentavos = 0
  let semCentroDeCustoCentavos = 0
  let lancamentosSemCentroDeCusto = 0
  percorrerOMes(dados, ({ postoId, centroCustoId, centavos }) => {
    totalCentavos += centavos
    // With 500,00 in total and 100,00 naming neither post nor cost center, pct is 80. A month with
    // no spending reports 100, as nothing is uncovered.
    if (postoId || centroCustoId) return
    semCentroDeCustoCentavos += centavos
    lancamentosSemCentroDeCusto++
  })
  const comCentroDeCustoCentavos = totalCentavos - semCentroDeCustoCentavos
  return {
    totalCentavos,
    comCentroDeCustoCentavos,
    semCentroDeCustoCentavos,
    pct: percentualSobre(comCentroDeCustoCentavos, totalCentavos) ?? 100,
    lancamentosSemCentroDeCusto,
  }
}
