import type { Funcionario } from '@/cadastro/tipos'
import type { Mes } from '@/data/calendario/dias'
import { frequenciaDaPessoa } from '@/ponto/frequencia/frequenciaDaPessoa'
import type { RegistrosDoPonto } from '@/ponto/frequencia/registrosDoPonto'
import type { BaseDoPedido } from '../pedidos/baseDoPedido'
import type { DiaDaFrequencia } from './diasRealizados'

/** O que falta à base do pedido para saber como o mês correu. */
export type PontoDoMes = Pick<RegistrosDoPonto, 'pontos' | 'ajustes'>

export function frequenciaNaConta(base: BaseDoPedido, ponto: PontoDoMes, func: Funcionario, mes: Mes, agora: Date) {
  const { config, escalas, calendarios, ocorrPorPessoa: ocorrencias, feriasPorPessoa: ferias } = base
  const tolerancias = { toleranciaAtrasoMin: config.toleranciaAtrasoMin, minutosParaFalta: config.minutosParaFalta }
  const contexto = { ...ponto, mes, config, escalas, calendarios, ocorrencias, ferias, tolerancias }
  const { freq, meusPontos, escalaInfo } = frequenciaDaPessoa(contexto, func, agora)
  return { dias: freq.apuravel ? freq.dias : undefined, batidas: meusPontos, escalaInfo }
}

/** A frequência de quem bate ponto. Quem não bate pareceria ter faltado o mês inteiro; a margem lida é de outros meses. */
export function frequenciaDeQuemBate(
  ...[base, ponto, func, mes, agora]: Parameters<typeof frequenciaNaConta>
): DiaDaFrequencia[] | undefined {
  if (!ponto.pontos.has(func.id)) return undefined
  const { dias, batidas } = frequenciaNaConta(base, ponto, func, mes, agora)
  if (!batidas.some(({ desconsiderada }) => !desconsiderada)) return undefined
  return dias?.map(({ data, status, trabalhadoMin }) => ({ data, status, trabalhadoMin }))
}
