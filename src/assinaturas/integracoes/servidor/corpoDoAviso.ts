import { situacaoAtual, tituloDo } from '../../envelope/situacao'
import type { Envelope, EventoDoDocumento, EventoGuardado } from '../../tipos'

/** O que o outro sistema recebe de um acontecimento. Os campos novos entram ao lado destes, que não mudam de nome. */
export interface CorpoDoAviso {
  /** O mesmo em cada repetição do mesmo aviso. */
  id: string
  evento: EventoDoDocumento | 'teste'
  em: string
  documento?: {
    id: string
    titulo: string
    situacao: string
    /** Só nos criados pela API. */
    codigoVerificacao?: string
    sha256?: string
  }
  pessoa?: { nome: string; resposta?: string }
}

export const ehDaApi = ({ origem }: Pick<Envelope, 'origem'>): boolean => origem?.tipo === 'api'

export function corpoDoAviso(
  id: string,
  evento: EventoDoDocumento,
  { em, signatarioId }: EventoGuardado,
  envelope: Envelope,
): CorpoDoAviso {
  const pessoa = envelope.signatarios?.find(quem => quem.id === signatarioId)
  const { final, codigoVerificacao } = envelope
  return {
    id,
    evento,
    em,
    documento: {
      id: envelope.id,
      titulo: tituloDo(envelope),
      situacao: situacaoAtual(envelope, em),
      ...(ehDaApi(envelope) && { codigoVerificacao, ...(final && { sha256: final.hash }) }),
    },
    ...(pessoa && { pessoa: { nome: pessoa.nome, ...(pessoa.resposta && { resposta: pessoa.resposta }) } }),
  }
}
