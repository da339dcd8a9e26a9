/*
 * Describes a sales lead with its contacts and activity history, and offers one function that adds
 * an activity by returning a new lead, leaving the one received as it was.
 */
import { novoId } from '@nuvem/comum/caminhos'

export interface AtividadeDoLead {
  id: string
  tipo: string
  texto: string
  em: string
  por?: string
  resultado?: string
}

export interface ContatoDaOportunidade {
  id?: string
  nome?: string
  cargo?: string
  telefone?: string
  email?: string
  principal?: boolean
}

/** Coleção `oportunidades`: uma empresa que ainda pode virar cliente. */
export interface Oportunidade {
  id: string
  nome?: string
  /** CNPJ ou CPF. */
  cnpj?: string
  cidade?: string
  uf?: string
  etapa?: string
  contatos?: ContatoDaOportunidade[]
  /** Nome e telefone do contato principal. */
  contato?: string
  telefone?: string
  clienteId?: string
  atividades?: AtividadeDoLead[]
}

/**
 * The new entry goes last, and a lead without a history starts one. em is written after the
 * spread, so the date given by the caller prevails. The generic type keeps whatever other fields
 * the lead has.
 */
export const acrescentarAtividadeAoLead = <L extends Pick<Oportunidade, 'atividades'>>(
  lead: L,
  atividade: Pick<AtividadeDoLead, 'tipo' | 'texto' | 'por'>,
  em: string,
): L & { atividades: AtividadeDoLead[] } => ({
  ...lead,
  atividades: [...(lead.atividades ?? []), { id: novoId(), ...atividade, em }],
})
