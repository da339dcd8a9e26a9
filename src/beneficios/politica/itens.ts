import type { Dia } from '@/data/calendario/dias'
import type { Posto } from '@/escalas/tipos'
import type { PerfilBeneficio, RegraBeneficio, TipoDeVale } from '../tipos'
import { type ContagemDeVales, contagemVazia, contarPlantao, type PlantaoDoVale } from './contagem'
import { type DiasDoBeneficio, diasDoVale } from './dias'
import type { PoliticaDaPessoa } from './escolha'

export interface PedidoDosVales {
  politica: PoliticaDaPessoa
  dias: DiasDoBeneficio
  /** Sem o dia, os do último do mês. */
  minutosPorPlantao: (dia?: Dia) => number | null
  /** Com eles, contam-se os plantões feitos, e não os dias da escala. */
  plantoesTrabalhados?: readonly PlantaoDoVale[]
  ficha: { admissao?: Dia | null; desligamentoEm?: Dia | null; salarioBaseCentavos: number | null }
  perfil: PerfilBeneficio | null
  /** Vale no lugar do que o posto diz. */
  refeitorioNoPosto?: boolean
  posto: Posto | null
}

/** O que uma regra dá no mês. */
export interface ItemDeAlimentacao {
  tipo: TipoDeVale
  origem: 'convencao' | 'perfil'
  unidade: RegraBeneficio['unidade']
  dias: number
  vales: number
  valorUnitarioCentavos: number
  brutoCentavos: number
  descontoPct: number
  descontoCentavos: number
  empresaCentavos: number
  explicacao: string
  /** A condição da própria regra que a deixou sem nenhum vale. */
  foraPorque: string | null
}

export const VALE_DO_TIPO = { VR: 'vr', VA: 'va' } as const

function plantoesDoVale({ dias, plantoesTrabalhados, minutosPorPlantao }: PedidoDosVales, tipo: TipoDeVale) {
  const vale = VALE_DO_TIPO[tipo]
  const deEscala = dias.dias.filter(({ escala }) => escala)
  if (!plantoesTrabalhados) {
    const queDao = deEscala.filter(dia => dia[vale] ?? dia.vr)
    return Array.from({ length: diasDoVale(dias, vale) }, (_, i): PlantaoDoVale => {
      const data = queDao[i]?.data
      return { data: data ?? null, minutos: minutosPorPlantao(data) }
    })
  }
  const vaSegueOVr = dias.va === undefined && dias.dias.every(({ va }) => va === undefined)
  if (vaSegueOVr) return plantoesTrabalhados
  const semOVale = deEscala.filter(dia => !(dia[vale] ?? dia.vr))
  return plantoesTrabalhados.filter(({ data }) => !semOVale.some(dia => dia.data === data))
}

export const foraPelaAdmissao = ({ ficha: { admissao } }: PedidoDosVales, regra: RegraBeneficio): boolean =>
  !!regra.admitidosAPartirDe && !!admissao && admissao < regra.admitidosAPartirDe

export function contarVales(pedido: PedidoDosVales, regra: RegraBeneficio): ContagemDeVales {
  const { posto, refeitorioNoPosto } = pedido
  const contagem = contagemVazia()
  const noPosto = {
    foraPelaAdmissao: foraPelaAdmissao(pedido, regra),
    refeitorio: refeitorioNoPosto ?? posto?.refeitorioDoTomador === true,
    concedeComRefeitorio: posto?.valeMesmoComRefeitorio === true,
  }
  for (const plantao of plantoesDoVale(pedido, regra.tipo)) contarPlantao(contagem, regra, plantao, noPosto)
  return contagem
}
