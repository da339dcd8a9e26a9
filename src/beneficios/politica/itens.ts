import type { Dia } from '@/data/calendario/dias'
import type { Posto } from '@/escalas/tipos'
import type { PerfilBeneficio, RegraBeneficio, TipoDeVale } from '../tipos'
import { type ContagemDeVales, contagemVazia, contarPlantao, type PlantaoDoVale } from './contagem'
import { type DiasDoBeneficio, diasDoVale } from './dias'
import type { PoliticaDaPessoa } from './escolha'

export interface PedidoDosVales {
  politica: PoliticaDaPessoa
  dias: DiasDoBeneficio
  /** Os do plantão da lotação, nulos quando não se sabem; uma função, quando mudam com o dia: sem ele, os do último do mês. */
  minutosPorPlantao?: number | null | ((dia?: Dia) => number | null)
  /** Com eles, contam-se os plantões feitos, e não os dias da escala. */
  plantoesTrabalhados?: readonly PlantaoDoVale[]
  /** De quem passou o mês por várias regras, os dias que são desta. */
  contaODia?: (dia: Dia | null) => boolean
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

function plantoesDoVale(pedido: PedidoDosVales, tipo: TipoDeVale): readonly PlantaoDoVale[] {
  const { dias, plantoesTrabalhados, contaODia, minutosPorPlantao: minutos = null } = pedido
  const vale = VALE_DO_TIPO[tipo]
  if (!plantoesTrabalhados) {
    const quantos = diasDoVale(dias, vale)
    if (typeof minutos !== 'function' && !contaODia) return Array(quantos).fill({ data: null, minutos })
    const queDao = dias.dias.filter(dia => dia.escala && (dia[vale] ?? dia.vr))
    return Array.from({ length: quantos }, (_, i) => {
      const data = queDao[i]?.data
      return { data: data ?? null, minutos: typeof minutos === 'function' ? minutos(data) : minutos }
    })
  }
  const vaSegueOVr = dias.va === undefined && dias.dias.every(({ va }) => va === undefined)
  if (vaSegueOVr) return plantoesTrabalhados
  const semOVale = dias.dias.filter(dia => dia.escala && !(dia[vale] ?? dia.vr))
  return plantoesTrabalhados.filter(({ data }) => !semOVale.some(dia => dia.data === data))
}

export const foraPelaAdmissao = ({ ficha: { admissao } }: PedidoDosVales, regra: RegraBeneficio): boolean =>
  !!regra.admitidosAPartirDe && !!admissao && admissao < regra.admitidosAPartirDe

export function contarVales(pedido: PedidoDosVales, regra: RegraBeneficio): ContagemDeVales {
  const { posto, refeitorioNoPosto, contaODia = () => true } = pedido
  const contagem = contagemVazia()
  const noPosto = {
    foraPelaAdmissao: foraPelaAdmissao(pedido, regra),
    refeitorio: refeitorioNoPosto ?? posto?.refeitorioDoTomador === true,
    concedeComRefeitorio: posto?.valeMesmoComRefeitorio === true,
  }
  for (const plantao of plantoesDoVale(pedido, regra.tipo))
    if (contaODia(plantao.data)) contarPlantao(contagem, regra, plantao, noPosto)
  return contagem
}
