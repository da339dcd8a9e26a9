/*
 * Stops a person's record from being erased while a document in progress still waits for that
 * person's answer. One matching citation is enough to return the refusal text; no match, or an
 * empty list, gives undefined.
 */
import type { Esquecimento } from '@/cadastro/servidor/esquecimentos'
import type { Citacao } from '@/cadastro/servidor/rastro'
import { agoraEmISO } from '@/data/calendario/fuso'
import { estaNaLixeira } from '../envelope/guarda'
import { faltaResponder, situacaoAtual } from '../envelope/situacao'
import type { Envelope } from '../tipos'

const esperaPorEla = ({ colecao, registro }: Citacao, fichaId: string): boolean => {
  const envelope = registro as unknown as Envelope
  // The collection test stays first: the cast above checks nothing, and the helpers below read the
  // record as an envelope.
  return (
    colecao === 'assinaturas' &&
    !estaNaLixeira(envelope) &&
    situacaoAtual(envelope, agoraEmISO()) === 'em_curso' &&
    faltaResponder(envelope).some(({ funcionarioId }) => funcionarioId === fichaId)
  )
}

export const esquecer: Esquecimento = {
  /** Apagada a ficha, os lembretes do documento continuariam a ir a quem pediu para ser esquecido. */
  impede: (citacoes, fichaId) =>
    citacoes.some(citacao => esperaPorEla(citacao, fichaId))
      ? 'Há um documento à espera da assinatura desta pessoa: cancele-o antes, em Documentos para assinar.'
      : undefined,
}
