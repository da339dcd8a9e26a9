/*
 * Prepares what is written about contacts with a lead and reads it back as one timeline. On the
 * way in, a contact is recorded together with the next action, which is cleaned first. On the way
 * out, stage changes and activities are mapped to a common entry shape, given unique ids, and
 * sorted by instant. Stored values that are not recognised are tolerated when reading.
 */
import { type AtividadeNova, registrarAtividade } from '@/cadastro/clientes/lead/registrarAtividade'
import {
  type EventoDeEtapa,
  type Oportunidade,
  type ProximaAcao,
  TIPOS_DE_ATIVIDADE,
  type TipoDeAtividade,
} from '@/cadastro/clientes/lead/tipos'
import { ehDiaIso } from '@/data/calendario/dias'
import { paraMs } from '@/data/calendario/fuso'
import { ehHoraDigitada } from '@/data/ui/formulario/dataDigitada'
import { ordemDaEtapa } from './etapas'

export const ehTipoDeAtividade = (tipo: unknown): tipo is TipoDeAtividade =>
  TIPOS_DE_ATIVIDADE.some(conhecido => conhecido === tipo)

/** O instante de um registro que pode dizer só o dia: sem hora, vale o começo dele. */
export const instanteDe = (em: unknown): number | null => paraMs(ehDiaIso(em) ? `${em}T00:00` : em)

/** O que se escreveu na próxima ação, pronto para guardar; nulo quando falta o texto ou o dia. */
export function acaoParaGuardar(acao: Partial<ProximaAcao> | null | undefined): ProximaAcao | null {
  const texto = acao?.texto?.trim()
  if (!acao || !texto || !ehDiaIso(acao.data)) return null
  return {
    texto,
    data: acao.data,
    ...(acao.hora && ehHoraDigitada(acao.hora) && { hora: acao.hora }),
    ...(ehTipoDeAtividade(acao.tipo) && { tipo: acao.tipo }),
  }
}

/** O que se fez e o que vem depois. Sem dizer o que se fez, foi o que estava marcado. */
export function registrarContato<L extends Pick<Oportunidade, 'atividades' | 'proximaAcao'>>(
  lead: L,
  { tipo = 'Anotação', texto = '', ...resto }: Partial<AtividadeNova>,
  proxima: Partial<ProximaAcao> | null,
  agora: string,
  novoId: () => string,
): L {
  const feito = texto.trim() || lead.proximaAcao?.texto || ''
  const proximaAcao = acaoParaGuardar(proxima)
  // The next action is replaced even when the new one is incomplete: null then clears the old one,
  // whose text may just have become the recorded activity.
  return { ...registrarAtividade(lead, { tipo, texto: feito, ...resto }, agora, novoId), proximaAcao }
}

export interface EntradaDaLinhaDoTempo {
  id: string
  tipo: TipoDeAtividade | 'Etapa'
  titulo: string
  em: string
  texto?: string
  por?: string
  resultado?: string
}

function tituloDaEtapa({ etapa }: EventoDeEtapa, anterior: EventoDeEtapa | undefined): string {
  if (etapa === 'Ganhou') return 'Negócio ganho'
  if (etapa === 'Perdeu') return 'Negócio perdido'
  if (!anterior) return etapa === 'Lead' ? 'Lead aberto' : `Começou em ${etapa}`
  // A stage missing from the funnel ranks -1, so moving out of it into a known one reads as going
  // forward.
  return ordemDaEtapa(etapa) < ordemDaEtapa(anterior.etapa) ? `Voltou para ${etapa}` : `Foi para ${etapa}`
}

/** Um id curto que sai igual do mesmo conteúdo. */
function idDoConteudo(...partes: readonly unknown[]): string {
  let resumo = 0x811c9dc5
  // Missing parts become empty text but keep their separator, so a value moving from one field to
  // the next changes the input.
  for (const letra of partes.map(parte => parte ?? '').join('|'))
    resumo = Math.imul(resumo ^ letra.codePointAt(0)!, 0x01000193)
  // Math.imul leaves a signed 32-bit number; the unsigned shift keeps a minus sign out of the id.
  return (resumo >>> 0).toString(36)
}

/**
 * Blank fields are removed entirely, so the entry has no such key instead of an empty string.
 */
const preenchidos = (campos: Pick<EntradaDaLinhaDoTempo, 'texto' | 'por' | 'resultado'>) =>
  Object.fromEntries(Object.entries(campos).filter(([, valor]) => valor?.trim()))

type Historia = Pick<Oportunidade, 'etapa' | 'eventos' | 'atividades' | 'motivoPerda' | 'motivoPerdaDetalhe'>

function etapasNaLinha({ etapa, eventos = [], motivoPerda, motivoPerdaDetalhe }: Historia): EntradaDaLinhaDoTempo[] {
  // The lead stores a single loss reason, so it goes on the latest loss alone, and on none once
  // the lead is open again.
  const ultimaPerda = etapa === 'Perdeu' ? eventos.findLastIndex(evento => evento.etapa === 'Perdeu') : -1
  const porQuePerdeu = [motivoPerda, motivoPerdaDetalhe].filter(Boolean).join(' — ')
  return eventos.map((evento, i) => ({
    id: `etapa-${i}-${idDoConteudo(evento.etapa, evento.em)}`,
    tipo: 'Etapa',
    titulo: tituloDaEtapa(evento, eventos[i - 1]),
    em: evento.em,
    ...preenchidos({ por: evento.por, texto: i === ultimaPerda ? porQuePerdeu : '' }),
  }))
}

const atividadesNaLinha = ({ atividades = [] }: Historia): EntradaDaLinhaDoTempo[] =>
  atividades.map(({ id, tipo: guardado, em, texto, por, resultado }) => {
    // The shown type falls back to a note, while the generated id below still uses the stored one.
    const tipo = ehTipoDeAtividade(guardado) ? guardado : 'Anotação'
    return {
      id: id || `at-${idDoConteudo(em, guardado, texto, resultado)}`,
      tipo,
      titulo: tipo,
      em,
      ...preenchidos({ texto, por, resultado }),
    }
  })

function comIdsUnicos(entradas: readonly EntradaDaLinhaDoTempo[]): EntradaDaLinhaDoTempo[] {
  const usados = new Set<string>()
  return entradas.map(entrada => {
    let { id } = entrada
    // Strips an earlier suffix before adding a new one: for the ids a, a, a~2 the second becomes
    // a~2 and the third a~3, not a~2~2.
    for (let n = 2; usados.has(id); n++) id = `${entrada.id.replace(/~\d+$/, '')}~${n}`
    usados.add(id)
    return { ...entrada, id }
  })
}

/** O que aconteceu com o lead, do mais novo ao mais antigo. */
export function linhaDoTempoDoLead(lead: Historia): EntradaDaLinhaDoTempo[] {
  // Ids are settled before sorting, so suffixes follow stored order. Entries without a readable
  // instant are dropped, and on a tie the later one in the joined list wins, which puts an
  // activity above a stage change of the same moment.
  return comIdsUnicos([...etapasNaLinha(lead), ...atividadesNaLinha(lead)])
    .map((entrada, ordem) => ({ entrada, ordem, quando: instanteDe(entrada.em) }))
    .filter(({ quando }) => quando !== null)
    .sort((a, b) => b.quando! - a.quando! || b.ordem - a.ordem)
    .map(({ entrada }) => entrada)
}
