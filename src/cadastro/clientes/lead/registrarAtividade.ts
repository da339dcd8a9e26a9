import type { AtividadeDoLead, Oportunidade, TipoDeAtividade } from './tipos'

export interface AtividadeNova {
  tipo: TipoDeAtividade
  texto: string
  resultado?: string
  por?: string
  /** Sem ele, foi agora. */
  em?: string
}

/** O lead com a atividade; o mesmo lead, quando ela não diz nada. */
export function registrarAtividade<L extends Pick<Oportunidade, 'atividades'>>(
  lead: L,
  { tipo, texto, resultado, por, em }: AtividadeNova,
  agora: string,
  novoId: () => string,
): L {
  if (!texto.trim()) return lead
  const atividade: AtividadeDoLead = { id: novoId(), tipo, texto: texto.trim(), em: em || agora }
  if (resultado?.trim()) atividade.resultado = resultado.trim()
  if (por) atividade.por = por
  return { ...lead, atividades: [...(lead.atividades ?? []), atividade] }
}
