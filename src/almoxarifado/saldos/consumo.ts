/*
 * Turns stock movements into daily consumption, purchase suggestions and a ranking of items by
 * cost. The rate per item from consumosPorDia fits the `consumoDia` that sugestaoDeCompra takes,
 * while curvaAbc works straight from the movement lines. Deltas of consumption are negative, so
 * both totals subtract them, and a reversal lowers what was counted.
 */
import { type Dia, somarDias } from '@/data/calendario/dias'
import { inteiroOuNulo } from '@/data/texto/numeros'
import type { ItemDoAlmoxarifado, MovimentoDoAlmoxarifado } from '../tiposDoMaterial'
import { emMilesimos } from './quantidades'

/** Uma saída ou perda: `delta` é negativo, e o estorno de uma é positivo. */
export type LinhaDeConsumo = Pick<MovimentoDoAlmoxarifado, 'itemId' | 'tipo' | 'delta' | 'quando'> & {
  custoUnitarioCentavos?: number | null
}

const consome = ({ tipo }: Pick<LinhaDeConsumo, 'tipo'>): boolean => tipo === 'saida' || tipo === 'perda'

/** O que sai por dia de cada item, nos últimos `dias` dias, com hoje; não traz o item que não saiu. */
export function consumosPorDia(linhas: readonly LinhaDeConsumo[], hoje: Dia, dias: number): Map<string, number> {
  // The window includes both ends: 30 days up to 31 March start on 2 March. The upper limit is the
  // next day, exclusive, so that movements made during today still count.
  const desde = somarDias(hoje, 1 - dias)
  const ateHoje = somarDias(hoje, 1)
  const totais = new Map<string, number>()
  for (const linha of linhas)
    if (consome(linha) && linha.quando >= desde && linha.quando < ateHoje)
      totais.set(linha.itemId, emMilesimos((totais.get(linha.itemId) ?? 0) - linha.delta))
  // The divisor is the whole window, not the days with movement: 15 units in 30 days give 0.5.
  // Items whose reversals cancel their consumption are dropped.
  return new Map([...totais].filter(([, total]) => total > 0).map(([itemId, total]) => [itemId, total / dias]))
}

export interface SugestaoDeCompra {
  itemId: string
  consumoDia: number | null
  /** Quantos dias o que há ainda dura; nulo sem consumo. */
  duraDias: number | null
  pontoDePedido: number | null
  comprar: number
  motivo: string
}

const PRAZO_DO_FORNECEDOR = 7

/**
 * Zero, negative and missing numbers all become null, so `??` can replace them with a default.
 */
const positivo = (numero: number | null | undefined): number | null => (numero && numero > 0 ? numero : null)

/** 93 em 90 dias, por 30 dias, dá 31,000000000000004: arredonda-se antes de subir ao inteiro. */
const paraCima = (quantidade: number): number => Math.ceil(emMilesimos(quantidade))

type ItemComEstoque = Pick<ItemDoAlmoxarifado, 'id' | 'minimo' | 'maximo' | 'multiploCompra' | 'prazoEntregaDias'>

export function sugestaoDeCompra(
  item: ItemComEstoque,
  disponivel: number,
  consumoDia: number | null | undefined,
  folgaDias = 7,
): SugestaoDeCompra {
  const consumo = positivo(consumoDia)
  const prazo = positivo(item.prazoEntregaDias) ?? PRAZO_DO_FORNECEDOR
  const pontoDePedido = consumo && paraCima(consumo * (prazo + folgaDias))
  const minimo = positivo(item.minimo)
  // A registered minimum wins over the calculated point. Without one, 2 a day with the default 7
  // days of delivery and 7 of slack triggers below 28.
  const gatilho = minimo ?? pontoDePedido
  const sugestao = {
    itemId: item.id,
    consumoDia: consumo,
    duraDias: consumo && Math.floor(emMilesimos(Math.max(disponivel, 0) / consumo)),
    pontoDePedido,
    comprar: 0,
  }
  if (gatilho === null) return { ...sugestao, motivo: 'Sem mínimo e sem histórico de consumo' }
  if (disponivel >= gatilho) return { ...sugestao, motivo: 'Em dia' }
  // With no maximum the target is twice the trigger. For a trigger of 28 and 10 available, 46 are
  // lacking, and a multiple of 12 raises the purchase to 48. The clamp prevents a negative
  // purchase when the maximum is below what is available.
  const falta = Math.max(emMilesimos((positivo(item.maximo) ?? 2 * gatilho) - disponivel), 0)
  const multiplo = Math.max(item.multiploCompra ?? 1, 1)
  return {
    ...sugestao,
    comprar: Math.ceil(falta / multiplo) * multiplo,
    motivo: minimo ? 'Abaixo do mínimo' : 'Abaixo do ponto de pedido sugerido',
  }
}

export interface LinhaDaCurvaAbc {
  itemId: string
  valorCentavos: number
  percentual: number
  acumulado: number
  classe: 'A' | 'B' | 'C'
}

const classeDe = (acumuladoAntes: number): LinhaDaCurvaAbc['classe'] => {
  if (acumuladoAntes < 0.8) return 'A'
  return acumuladoAntes < 0.95 ? 'B' : 'C'
}

/** Os itens que mais custaram, do maior ao menor. O que cruza os 80% ainda é "A". */
export function curvaAbc(linhas: readonly LinhaDeConsumo[]): LinhaDaCurvaAbc[] {
  const valores = new Map<string, number>()
  for (const linha of linhas.filter(consome)) {
    const { itemId, delta, custoUnitarioCentavos: custo } = linha
    // A line without a whole-number cost adds nothing, so an item with no known cost stays out of
    // the curve.
    const valor = Number.isInteger(custo) ? inteiroOuNulo(-delta * (custo as number)) : 0
    valores.set(itemId, (valores.get(itemId) ?? 0) + (valor ?? 0))
  }
  // Keeping only positive values also keeps `total` above zero whenever the shares below are
  // computed.
  const comValor = [...valores].filter(([, valor]) => valor > 0).sort(([, a], [, b]) => b - a)
  const total = comValor.reduce((soma, [, valor]) => soma + valor, 0)
  let somado = 0
  return comValor.map(([itemId, valorCentavos]) => {
    // The class comes from the share before the item is added. Values of 70, 20 and 10 start at 0,
    // 0.7 and 0.9, giving A, A and B.
    const antes = somado / total
    somado += valorCentavos
    const classe = classeDe(antes)
    return { itemId, valorCentavos, percentual: valorCentavos / total, acumulado: somado / total, classe }
  })
}
