/*
 * Summarises the state of an eSocial month for a company: one overall state, the reasons behind it
 * in words, and the counts they come from. mesesPorEmpresa sorts the events by company and month
 * and calls estadoDoMes for each pair, which weighs the month's record against the events still
 * open. Open events and events already read are separate lists that must not overlap, because the
 * personnel movement is counted over both.
 */
import { type CompetenciaDoEsocial, registroDoMes } from '@/cadastro/esocial/competencia'
import { agruparPor } from '@/data/empresa/agruparPor'
import { pluralizar } from '@/data/texto/basico'
import type { EventoEsocial } from '../tipos'
import { fraseDoMovimento, movimentoDePessoal, selosDoMovimento } from './movimentoDePessoal'
import { diferencasForaDaTolerancia } from './textosDaConferencia'

export interface EstadoDoMes {
  competencia: string
  estado: 'pendencia' | 'reaberto' | 'fechado_conferido' | 'fechado_sem_conferencia' | 'andamento' | 'vazio'
  motivos: string[]
  recusados: number
  aCaminho: number
  divergencias: number
  movimento: { selo: string; seloCurto: string; quantos: number; completo: boolean } | null
}

interface DadosDoMes {
  competencia: string
  registro?: CompetenciaDoEsocial | null
  abertos: readonly EventoEsocial[]
  lidos?: readonly EventoEsocial[]
  /** Todos os eventos do mês foram lidos. */
  completo?: boolean
}

/**
 * Reached when nothing was refused, nothing diverges and the month isn't reopened. A closed month
 * counts as checked only if its conference has the company's totals. With events on the way no
 * text is returned, because the caller adds that reason with the number.
 */
function semPendencia(registro: DadosDoMes['registro'], aCaminho: number): [EstadoDoMes['estado'], string?] {
  if (registro?.situacao === 'fechada')
    return registro.conferencia?.empresa
      ? ['fechado_conferido', 'fechado e conferido com o governo']
      : ['fechado_sem_conferencia', 'fechado — os totais do governo ainda não foram conferidos']
  if (registro?.situacao === 'fechando') return ['andamento', 'fechamento enviado ao governo']
  if (aCaminho) return ['andamento']
  return registro ? ['andamento', 'em andamento — ainda não fechado'] : ['vazio', 'nada gerado para este mês']
}

export function estadoDoMes({ competencia, registro, abertos, lidos = [], completo = false }: DadosDoMes): EstadoDoMes {
  const recusados = abertos.filter(({ situacao }) => situacao === 'rejeitado').length
  // Whatever is open and not rejected counts as on the way: three open events with one rejected
  // give 1 refused and 2 on the way.
  const aCaminho = abertos.length - recusados
  const divergencias = diferencasForaDaTolerancia(registro?.conferencia).length
  const reaberto = registro?.situacao === 'reaberta' || registro?.situacao === 'reabrindo'
  // The order is the priority: a refusal or a difference outweighs a reopening, and that outweighs
  // the rest. A reopened month with a refusal shows as pendencia, but the reopening still appears
  // among the reasons.
  const [estado, primeiro]: ReturnType<typeof semPendencia> =
    recusados || divergencias ? ['pendencia'] : reaberto ? ['reaberto'] : semPendencia(registro, aCaminho)
  const movimento = movimentoDePessoal([...lidos, ...abertos])
  const emParte = completo ? '' : ' (a caminho ou recusado — toque para ver o mês inteiro)'
  // Conditions that don't apply leave 0, false or undefined in the list, and the filter on text
  // removes them. The order here is the order shown.
  const motivos = [
    primeiro,
    recusados && pluralizar(recusados, 'evento recusado', 'eventos recusados'),
    divergencias && pluralizar(divergencias, 'diferença com o governo', 'diferenças com o governo'),
    reaberto && 'reaberto no governo — o débito antigo continua até fechar de novo',
    aCaminho && pluralizar(aCaminho, 'evento a caminho', 'eventos a caminho'),
    movimento.total && `movimento de pessoal: ${fraseDoMovimento(movimento)}${emParte}`,
  ].filter(motivo => typeof motivo === 'string')
  return {
    competencia,
    estado,
    motivos,
    recusados,
    aCaminho,
    divergencias,
    movimento: movimento.total ? { ...selosDoMovimento(movimento), quantos: movimento.total, completo } : null,
  }
}

interface DadosDaFaixa {
  empresas: readonly { id: string }[]
  ambienteDe: (empresaId: string) => string | null | undefined
  registros: readonly CompetenciaDoEsocial[]
  abertos: readonly EventoEsocial[]
  lidos?: readonly EventoEsocial[]
  meses: readonly string[]
  /** "{empresaId}|{mês}". */
  completos?: ReadonlySet<string>
}

export function mesesPorEmpresa({
  empresas,
  ambienteDe,
  registros,
  abertos,
  lidos = [],
  meses,
  completos,
}: DadosDaFaixa): Map<string, EstadoDoMes[]> {
  // An event present in both lists is kept as open and dropped from the read ones, or the movement
  // would count it twice.
  const emAberto = new Set(abertos.map(({ id }) => id))
  // Only events from the environment the company uses now go in, so those left from another one
  // don't affect the month.
  const porMes = (eventos: readonly EventoEsocial[]) =>
    agruparPor(
      eventos.filter(({ empresaId = '', ambiente }) => ambiente === ambienteDe(empresaId)),
      ({ empresaId, competencia }) => `${empresaId}|${competencia}`,
    )
  const abertosDe = porMes(abertos)
  const lidosDe = porMes(lidos.filter(({ id }) => !emAberto.has(id)))
  function doMes(empresaId: string, competencia: string) {
    // Must have the same form as the keys of porMes and of completos, or the month would look
    // empty or incomplete.
    const par = `${empresaId}|${competencia}`
    const registro = registroDoMes(registros, competencia, empresaId, ambienteDe(empresaId))
    return estadoDoMes({
      competencia,
      registro,
      abertos: abertosDe.get(par) ?? [],
      lidos: lidosDe.get(par),
      completo: completos?.has(par),
    })
  }
  // A month without a record or events still gets an entry, with state vazio, so each company has
  // as many entries as there are months, in the same order.
  return new Map(empresas.map(({ id }) => [id, meses.map(mes => doMes(id, mes))]))
}
