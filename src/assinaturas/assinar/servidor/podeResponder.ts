import { estaNaLixeira } from '../../envelope/guarda'
import { entregaOSistema, jaRespondeu, quemEstaNaVez, situacaoAtual } from '../../envelope/situacao'
import { linkMorto } from '../../servidor/links'
import { contatoPor } from '../../servidor/mandarCodigo'
import type { DocumentoNaMesa } from '../../servidor/naMesa'
import type { Envelope, Signatario, SituacaoDoEnvelope } from '../../tipos'
import type { CodigoConfirmado } from './acaoDoLink'

const JA_ACABOU: Readonly<Record<Exclude<SituacaoDoEnvelope, 'em_curso'>, string>> = {
  selando: 'Todos já responderam a este documento.',
  concluido: 'Todos já responderam a este documento.',
  recusado: 'Este documento foi recusado e já não recebe respostas.',
  cancelado: 'Este documento foi cancelado por quem o enviou.',
  expirado: 'O prazo deste documento venceu. Peça outro a quem o enviou.',
}

/** O que se diz a quem ainda espera por outro, e nulo a quem tem a vez. Onde quem enviou entrega o link, não chega um segundo. */
export function esperaAVez(envelope: Envelope, { id, canalDoLink }: Signatario): string | null {
  if (quemEstaNaVez(envelope).some(quem => quem.id === id)) return null
  const volta = entregaOSistema(canalDoLink)
    ? 'Quando for, o link chega de novo.'
    : 'Abra de novo este mesmo link mais tarde.'
  return `Ainda não é a sua vez: outra pessoa responde antes. ${volta}`
}

/** O que impede esta pessoa de responder agora; nulo, nada. */
export function oQueImpede(envelope: Envelope, quem: Signatario, agora: string): string | null {
  if (estaNaLixeira(envelope)) return JA_ACABOU.cancelado
  if (jaRespondeu(quem)) return 'Você já respondeu a este documento.'
  const situacao = situacaoAtual(envelope, agora)
  return situacao === 'em_curso' ? esperaAVez(envelope, quem) : JA_ACABOU[situacao]
}

/** Quem confirmou o código, na hora de gravar: o lugar no documento pode ter acabado de passar a outra pessoa. */
export function quemConfirmouNaMesa(
  mesa: Pick<DocumentoNaMesa, 'signatario'>,
  signatarioId: string,
  { canal, contato }: CodigoConfirmado,
): Signatario {
  const pessoa = mesa.signatario(signatarioId)
  if (contatoPor(pessoa, canal) !== contato) throw linkMorto()
  return pessoa
}
