/*
 * Lists the facts of one envelope as label and value pairs. Sending, deadline, type and folder
 * have a row in every case, with a dash for an empty deadline or folder, while conclusion,
 * cancellation, hold and verification code get a row only when the envelope has them. An envelope
 * without a mode is labelled as the "assinatura" mode.
 */
import { dataHoraBr, diaBr } from '@/data/calendario/textos'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { codigoParaLer, linkDaVerificacao, ROTULOS_DO_MODO } from '../../envelope/situacao'
import type { Envelope } from '../../tipos'
import { Fato } from '../Fato'

/** Quem enviou o documento, quando, e como ele está guardado. */
export function FatosDoDocumento({ envelope }: { envelope: Envelope }) {
  // The hold object alone is not enough for its row, which also needs ligadaEm. That row covers
  // the hold recorded on this envelope.
  const { guardaJudicial, codigoVerificacao } = envelope
  return (
    <dl className="flex flex-col gap-3 text-sm">
      <Fato rotulo="Enviado">
        {dataHoraBr(envelope.criadoEm)}
        {envelope.criadoPorNome && ` por ${envelope.criadoPorNome}`}
      </Fato>
      <Fato rotulo="Prazo">{diaBr(envelope.prazoEm) || '—'}</Fato>
      {envelope.concluidoEm && <Fato rotulo="Concluído">{dataHoraBr(envelope.concluidoEm)}</Fato>}
      {envelope.canceladoEm && (
        <Fato rotulo="Cancelado">
          {dataHoraBr(envelope.canceladoEm)}
          {envelope.motivoDoCancelamento && ` — ${envelope.motivoDoCancelamento}`}
        </Fato>
      )}
      <Fato rotulo="Tipo">{ROTULOS_DO_MODO[envelope.modo ?? 'assinatura']}</Fato>
      <Fato rotulo="Pasta">{envelope.pasta || '—'}</Fato>
      {guardaJudicial?.ligadaEm && (
        <Fato rotulo="Guarda por processo">
          {guardaJudicial.motivo} ({dataHoraBr(guardaJudicial.ligadaEm)}, {guardaJudicial.porNome})
        </Fato>
      )}
      {codigoVerificacao && (
        <Fato rotulo="Código de verificação">
          <LinkDeRota to={linkDaVerificacao(codigoVerificacao)} target="_blank">
            {codigoParaLer(codigoVerificacao)}
          </LinkDeRota>
        </Fato>
      )}
    </dl>
  )
}
