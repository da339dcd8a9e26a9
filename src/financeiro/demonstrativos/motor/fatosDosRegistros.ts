/*
 * Turns expenses and estimated taxes into the facts a statement adds up. Expenses are first
 * apportioned, by abrirRateios under the cash regime and by ratearContasDeBeneficio otherwise, and
 * each resulting line then yields its facts through fatosDaDespesa. Only the cash regime divides
 * those facts once more among posts.
 */
import { ratearContasDeBeneficio, repartirPelosPostos } from '@/beneficios/pagar/rateioDoBeneficio'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { ItemDeTributoEstimado } from '../../projecao/tributos/tributosEstimados'
import { abrirRateios } from '../../rateio'
import { type ContextoDosFatos, fatosDaDespesa } from './fatos'
import type { FatoDoDemonstrativo as Fato } from './tipos'

/**
 * A fact stays whole when repartirPelosPostos gives null or undefined; otherwise each share copies
 * it with its own centavos and postoId.
 */
const porPosto = (despesa: Despesa, fatos: readonly Fato[]): Fato[] =>
  fatos.flatMap(
    fato =>
      repartirPelosPostos(despesa, fato.valorCentavos)?.map(
        ({ postoId, centavos }): Fato => ({ ...fato, valorCentavos: centavos, postoId }),
      ) ?? fato,
  )

export function fatosDasDespesas(despesas: readonly Despesa[], contexto: ContextoDosFatos) {
  const peloCaixa = contexto.regime === 'caixa'
  const { despesas: linhas, avisos } = (peloCaixa ? abrirRateios : ratearContasDeBeneficio)(despesas)
  const provisoes: Despesa[] = []
  const fatos = linhas.flatMap(linha => {
    const daLinha = fatosDaDespesa(linha, contexto)
    // The line is set aside for the provision notice, yet its facts are still returned with the
    // others.
    if (daLinha.foraDoCaixa) provisoes.push(linha)
    return peloCaixa ? porPosto(linha, daLinha.fatos) : daLinha.fatos
  })
  return { fatos, provisoes, avisos }
}

export const fatoDoTributo = ({ competencia, tipo, empresaId, ...item }: ItemDeTributoEstimado): Fato => ({
  origem: 'estimativa',
  docId: '',
  descricao: item.explicacao,
  data: `${competencia}-01`,
  competencia,
  valorCentavos: item.devidoCentavos,
  linhaId: `trib:${tipo}`,
  grupo: 'tributo',
  categoriaId: tipo,
  previsto: false,
  empresaId,
})
