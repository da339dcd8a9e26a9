/*
 * Turns a list of leads into what a seller has to look at today: dated actions grouped by urgency,
 * open leads nobody is moving, and the notice about a competitor's contract. The functions take
 * today as an argument and keep no state, so the same leads and day give the same answer. Days are
 * compared directly as values, which is also how the groups are sorted.
 */
import type { Oportunidade, TipoDeAtividade } from '@/cadastro/clientes/lead/tipos'
import { type Dia, diasEntre, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { compararTexto, pluralizar } from '@/data/texto/basico'
import { ehTipoDeAtividade } from './atividades'
import { diasParado, estaAberto, temAcaoMarcada } from './etapas'

export interface AcaoNaAgenda {
  o: Oportunidade
  data: Dia
  texto: string
  tipo?: TipoDeAtividade
  diasDeAtraso: number
}

export interface AgendaDeAcoes {
  vencidas: AcaoNaAgenda[]
  hoje: AcaoNaAgenda[]
  /** De amanhã a sete dias. */
  semana: AcaoNaAgenda[]
  semAcao: Oportunidade[]
}

const valorDe = ({ valorEstimadoCentavos = 0 }: Oportunidade) => valorEstimadoCentavos

/**
 * Earliest day first; on the same day the larger estimated value comes first, a missing value
 * counting as zero.
 */
const porDiaEValor = (a: AcaoNaAgenda, b: AcaoNaAgenda) =>
  a.data === b.data ? valorDe(b.o) - valorDe(a.o) : a.data < b.data ? -1 : 1

export function agendaDeAcoes(leads: readonly Oportunidade[], hoje: Dia): AgendaDeAcoes {
  const agenda: AgendaDeAcoes = { vencidas: [], hoje: [], semana: [], semAcao: [] }
  const fimDaSemana = somarDias(hoje, 7)
  for (const o of leads) {
    if (!estaAberto(o)) continue
    const { proximaAcao } = o
    if (!proximaAcao?.data) {
      agenda.semAcao.push(o)
      continue
    }
    const { data, tipo } = proximaAcao
    // Later actions are left out of the agenda altogether: with today on the 10th the limit is the
    // 17th, and an open lead with an action on the 18th appears in no list.
    if (data > fimDaSemana) continue
    // A stored type that is not recognised is dropped rather than shown, and the delay is clamped
    // so that future days give 0 instead of a negative number.
    const item: AcaoNaAgenda = {
      o,
      data,
      texto: proximaAcao.texto.trim(),
      ...(ehTipoDeAtividade(tipo) && { tipo }),
      diasDeAtraso: Math.max(0, diasEntre(data, hoje) ?? 0),
    }
    agenda[data < hoje ? 'vencidas' : data === hoje ? 'hoje' : 'semana'].push(item)
  }
  for (const dia of ['vencidas', 'hoje', 'semana'] as const) agenda[dia].sort(porDiaEValor)
  agenda.semAcao.sort((a, b) => valorDe(b) - valorDe(a) || compararTexto(a.nome, b.nome))
  return agenda
}

export interface LeadParado {
  o: Oportunidade
  motivo: string
}

/** Os leads de que ninguém cuida: a ação combinada passou, ou a etapa não anda e nada está marcado. */
export function leadsParados(leads: readonly Oportunidade[], hoje: Dia, limite = 14): LeadParado[] {
  return leads.filter(estaAberto).flatMap((o): LeadParado | [] => {
    const { proximaAcao, etapa } = o
    // A missed action is reported whatever the limit says, even if the lead changed stage
    // yesterday.
    if (proximaAcao?.data && proximaAcao.data < hoje)
      return { o, motivo: `Ação combinada para ${diaBr(proximaAcao.data)} não registrada: ${proximaAcao.texto}` }
    const dias = diasParado(o, hoje)
    // The limit itself is still tolerated: with 14, a lead stopped for 14 days is left out and one
    // stopped for 15 is reported. The empty array makes flatMap drop the lead.
    if (temAcaoMarcada(o, hoje) || dias <= limite) return []
    return { o, motivo: `Há ${pluralizar(dias, 'dia', 'dias')} parada em "${etapa}" sem próxima ação marcada` }
  })
}

export interface AvisoDoConcorrente {
  curto: string
  longo: string
  tom: 'vencido' | 'urgente' | 'neutro'
}

const DIAS_DE_URGENCIA = 30

export function avisoDoConcorrente(
  { fornecedorAtual, vencimentoContratoAtual }: Pick<Oportunidade, 'fornecedorAtual' | 'vencimentoContratoAtual'>,
  hoje: Dia,
): AvisoDoConcorrente | null {
  const dias = diasEntre(hoje, vencimentoContratoAtual)
  if (dias === null) return null
  const contrato = `Contrato do concorrente${fornecedorAtual?.trim() ? ` (${fornecedorAtual.trim()})` : ''}`
  // The sign is removed because the wording carries it: -5 becomes "venceu há 5 dias".
  const emDias = pluralizar(Math.abs(dias), 'dia', 'dias')
  const dia = diaBr(vencimentoContratoAtual)
  if (dias < 0)
    return { curto: `Concorrente venceu há ${emDias}`, longo: `${contrato} venceu em ${dia}`, tom: 'vencido' }
  if (dias === 0) return { curto: 'Concorrente vence hoje', longo: `${contrato} vence hoje`, tom: 'vencido' }
  // The threshold is exclusive, so 29 days left is urgent and 30 is neutral.
  return {
    curto: `Concorrente vence em ${emDias}`,
    longo: `${contrato} vence em ${dia}`,
    tom: dias < DIAS_DE_URGENCIA ? 'urgente' : 'neutro',
  }
}
