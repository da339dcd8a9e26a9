/**
 * Splits the free text of an audit trail entry into what was done, the reason and the event id,
 * with a reader chosen by the action.
 */
export interface TextoDaTrilha {
  oQue: string
  motivo: string | null
  eventoId: string | null
}

function lerDescarte(texto: string): TextoDaTrilha | null {
  const comNome = /^(.*?) — (.*) \[([\w-]+)\]$/s.exec(texto)
  if (comNome) return { oQue: comNome[1]!, motivo: comNome[2]!.trim() || null, eventoId: comNome[3]! }
  // "S-2230_abc: duplicado" gives S-2230, the reason duplicado and the id S-2230_abc.
  const [, eventoId, motivo = ''] = /^([\w-]+): (.*)$/s.exec(texto) ?? []
  return eventoId ? { oQue: eventoId.split('_')[0] || eventoId, motivo: motivo.trim() || null, eventoId } : null
}

function lerComMotivo(texto: string): TextoDaTrilha | null {
  // Cuts at the first colon followed by a space; without a reason it returns null, and the whole
  // text becomes oQue.
  const [, oQue = '', motivo = ''] = /^(.*?):\s(.*)$/s.exec(texto) ?? []
  return motivo.trim() ? { oQue: oQue.trim(), motivo: motivo.trim(), eventoId: null } : null
}

const LEITORES = new Map([
  ['descartar', lerDescarte],
  ['excluir', lerComMotivo],
  ['ambiente', lerComMotivo],
  ['cancelarDesligamento', lerComMotivo],
  ['cancelarContratacao', lerComMotivo],
  ['desfazerCancelamentoDaContratacao', lerComMotivo],
  ['alterarDataDeAdmissao', lerComMotivo],
  ['desfazerTransferencia', lerComMotivo],
])

export const lerTextoDaTrilha = (acao: string, texto: string): TextoDaTrilha =>
  LEITORES.get(acao)?.(texto) ?? { oQue: texto, motivo: null, eventoId: null }
