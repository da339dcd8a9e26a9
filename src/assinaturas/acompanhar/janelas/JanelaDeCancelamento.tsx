/*
 * Confirms the cancellation of a document and collects the reason for it. The button stays
 * disabled until motivoServe accepts the text, so aoConfirmar receives a trimmed reason and,
 * unlike in the archiving window, never null.
 */
import { useState } from 'react'
import { JanelaDoDocumento, type PropsDaJanela } from './JanelaDoDocumento'
import { MotivoObrigatorio, motivoServe } from './MotivoObrigatorio'

export function JanelaDeCancelamento({
  aoConfirmar,
  ...janela
}: PropsDaJanela & { aoConfirmar: (motivo: string) => void }) {
  // Kept untrimmed while typing; spaces at the ends go only on confirmation.
  const [motivo, setMotivo] = useState('')
  return (
    <JanelaDoDocumento
      {...janela}
      titulo="Cancelar este documento?"
      rotulo="Cancelar o documento"
      fazendo="Cancelando…"
      perigo
      vale={motivoServe(motivo)}
      aoConfirmar={() => aoConfirmar(motivo.trim())}
    >
      <p>
        Os links param de funcionar na hora e ninguém mais consegue assinar. O que já foi respondido continua no
        histórico. Não dá para desfazer — para mandar de novo, crie outro envio.
      </p>
      <MotivoObrigatorio
        nome="Motivo"
        linhas={3}
        valor={motivo}
        aoMudar={setMotivo}
        placeholder="Ex.: documento enviado com o valor errado"
      />
    </JanelaDoDocumento>
  )
}
