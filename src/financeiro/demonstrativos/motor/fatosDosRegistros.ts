import { ratearContasDeBeneficio, rateioValidoDoBeneficio } from '@/beneficios/pagar/rateioDoBeneficio'
import { SEM_POSTO } from '@/beneficios/pedidos/tipos'
import { repartirProporcional } from '@/data/texto/numeros'
import type { Despesa } from '../../despesa'
import type { ItemDeTributoEstimado } from '../../projecao/tributos/tributosEstimados'
import { abrirRateios } from '../../rateio'
import { type ContextoDosFatos, fatosDaDespesa } from './fatos'
import type { FatoDoDemonstrativo as Fato } from './tipos'

/** O pedido de benefício é pago de uma vez, mas o dinheiro é de todos os postos dele. */
function repartirPelosPostos(despesa: Despesa, fatos: Fato[]): Fato[] {
  const partes = fatos.length > 0 && rateioValidoDoBeneficio(despesa)
  if (!partes) return fatos
  const pesos: Record<string, number> = {}
  for (const { postoId, centavos } of partes) pesos[postoId] = (pesos[postoId] ?? 0) + centavos
  return fatos.flatMap(fato => {
    const quinhoes = repartirProporcional(fato.valorCentavos, pesos)
    if (!quinhoes) return fato
    return Object.entries(quinhoes).map(([postoId, valorCentavos]) => ({
      ...fato,
      valorCentavos,
      postoId: postoId === SEM_POSTO ? undefined : postoId,
    }))
  })
}

export function fatosDasDespesas(despesas: readonly Despesa[], contexto: ContextoDosFatos) {
  const peloCaixa = contexto.regime === 'caixa'
  const { despesas: linhas, avisos } = (peloCaixa ? abrirRateios : ratearContasDeBeneficio)(despesas)
  const provisoes: Despesa[] = []
  const fatos = linhas.flatMap(linha => {
    const daLinha = fatosDaDespesa(linha, contexto)
    if (daLinha.foraDoCaixa) provisoes.push(linha)
    return peloCaixa ? repartirPelosPostos(linha, daLinha.fatos) : daLinha.fatos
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
