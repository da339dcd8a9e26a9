import type { Funcionario } from '@/cadastro/tipos'
import type { Mes } from '@/data/calendario/dias'
import type { RegistrosDoPonto } from '@/escalas/batidas/registrosDoPonto'
import { situacaoLancadaSemTrabalho } from '@/escalas/batidas/tiposDeBatida'
import type { DiaApurado } from '@/ponto/frequencia/apurarMes'
import { diasEntrePostos } from '@/ponto/frequencia/diasSemLotacao'
import { frequenciaDaPessoa } from '@/ponto/frequencia/frequenciaDaPessoa'
import type { BaseDoPedido } from '../pedidos/baseDoPedido'
import type { DiaDaFrequencia } from './diasRealizados'

/** O que falta à base do pedido para saber como o mês correu. */
export type PontoDoMes = Pick<RegistrosDoPonto, 'pontos' | 'ajustes'>

export function frequenciaNaConta(base: BaseDoPedido, ponto: PontoDoMes, func: Funcionario, mes: Mes, agora: Date) {
  const { config, escalas, calendarios, ocorrPorPessoa: ocorrencias, feriasPorPessoa: ferias } = base
  const tolerancias = { toleranciaAtrasoMin: config.toleranciaAtrasoMin, minutosParaFalta: config.minutosParaFalta }
  const contexto = { ...ponto, mes, config, escalas, calendarios, ocorrencias, ferias, tolerancias }
  const frequencia = frequenciaDaPessoa(contexto, func, agora)
  const { freq, meusPontos, escalaInfo, meusAjustes } = frequencia
  // Num dia de escala zerada só se julga quem bateu o ponto: a falta lançada de manhã é de antes de a pessoa chegar.
  const chegouDepois = ({ data, status, escalaZerada }: DiaApurado) =>
    escalaZerada && status === 'falta' && !situacaoLancadaSemTrabalho(meusAjustes.get(data))
  const livres = new Set(diasEntrePostos(frequencia, escalas.get(func.id)))
  const dias = freq.dias.map(dia => {
    if (chegouDepois(dia)) return { ...dia, status: 'presente' }
    return livres.has(dia.data) ? { ...dia, status: 'folga' } : dia
  })
  return { dias: freq.apuravel ? dias : undefined, batidas: meusPontos, escalaInfo }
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
