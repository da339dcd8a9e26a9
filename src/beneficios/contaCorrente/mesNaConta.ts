import type { Funcionario } from '@/cadastro/tipos'
import type { Mes } from '@/data/calendario/dias'
import type { RegistrosDoPonto } from '@/escalas/batidas/registrosDoPonto'
import { situacaoLancadaSemTrabalho } from '@/escalas/batidas/tiposDeBatida'
import { diaEmQueFoiEncerrada } from '@/escalas/jornada/lotacao'
import type { DiaApurado } from '@/ponto/frequencia/apurarMes'
import { frequenciaDaPessoa } from '@/ponto/frequencia/frequenciaDaPessoa'
import type { Batida } from '@/ponto/tipos'
import type { BaseDoPedido } from '../pedidos/baseDoPedido'
import type { DiaDaFrequencia } from './diasRealizados'

/** O que falta à base do pedido para saber como o mês correu. */
export type PontoDoMes = Pick<RegistrosDoPonto, 'pontos' | 'ajustes'>

const bateuAlgumDia = (batidas: readonly Batida[]): boolean => batidas.some(({ desconsiderada }) => !desconsiderada)

export function frequenciaNaConta(base: BaseDoPedido, ponto: PontoDoMes, func: Funcionario, mes: Mes, agora: Date) {
  const { config, escalas, calendarios, ocorrPorPessoa: ocorrencias, feriasPorPessoa: ferias } = base
  const tolerancias = { toleranciaAtrasoMin: config.toleranciaAtrasoMin, minutosParaFalta: config.minutosParaFalta }
  const contexto = { ...ponto, mes, config, escalas, calendarios, ocorrencias, ferias, tolerancias }
  const { freq, meusPontos, escalaInfo, meusAjustes } = frequenciaDaPessoa(contexto, func, agora)
  // Num dia de escala zerada só se julga quem bateu o ponto: a falta lançada de manhã é de antes de a pessoa chegar.
  const chegouDepois = ({ data, status, escalaZerada }: DiaApurado) =>
    escalaZerada && status === 'falta' && !situacaoLancadaSemTrabalho(meusAjustes.get(data))
  // Entre dois postos ninguém esperava a pessoa. Antes do primeiro estava talvez no escritório, e de quem não batia o ponto não se sabe.
  const { semLotacao = [], pontoDesde = '' } = escalaInfo
  const [primeiraSaida] = (escalas.get(func.id) ?? []).flatMap(lotacao => diaEmQueFoiEncerrada(lotacao) || []).sort()
  const desde = bateuAlgumDia(meusPontos) && primeiraSaida && [primeiraSaida, pontoDesde].sort()[1]!
  const entrePostos = ({ data, status }: DiaApurado) =>
    !!desde && desde <= data && status === 'neutro' && semLotacao.some(({ de, ate }) => de <= data && data <= ate)
  const dias = freq.dias.map(dia => {
    if (chegouDepois(dia)) return { ...dia, status: 'presente' }
    return entrePostos(dia) ? { ...dia, status: 'folga' } : dia
  })
  return { dias: freq.apuravel ? dias : undefined, batidas: meusPontos, escalaInfo }
}

/** A frequência de quem bate ponto. Quem não bate pareceria ter faltado o mês inteiro; a margem lida é de outros meses. */
export function frequenciaDeQuemBate(
  ...[base, ponto, func, mes, agora]: Parameters<typeof frequenciaNaConta>
): DiaDaFrequencia[] | undefined {
  if (!ponto.pontos.has(func.id)) return undefined
  const { dias, batidas } = frequenciaNaConta(base, ponto, func, mes, agora)
  if (!bateuAlgumDia(batidas)) return undefined
  return dias?.map(({ data, status, trabalhadoMin }) => ({ data, status, trabalhadoMin }))
}
