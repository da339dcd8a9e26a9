/*
 * Asks for confirmation before a judicial hold is switched on or off, with ligar choosing the
 * texts and the rule for the reason. Switching on requires a trimmed reason of at least the
 * minimum length, while switching off accepts none. The busy state, the last error and the closing
 * callback pass straight through to JanelaDoDocumento.
 */
import { useState } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { MOTIVO_DA_GUARDA } from '../../envelope/guarda'
import { JanelaDoDocumento, type PropsDaJanela, RotuloComApoio } from './JanelaDoDocumento'

interface Props extends PropsDaJanela {
  ligar: boolean
  /** Sem artigo, porque também vem depois de "de": "documentos de Ana Lima". */
  alvo: string
  /**
   * An empty text shows no notice.
   */
  aviso: string
  /**
   * Receives the trimmed reason, or null when nothing but spaces was typed.
   */
  aoConfirmar: (motivo: string | null) => void
}

export function JanelaDaGuardaJudicial({ ligar, alvo, aviso, aoConfirmar, ...janela }: Props) {
  // Lives only while the window is mounted; a failed attempt that leaves it open keeps the typed
  // text for another try.
  const [motivo, setMotivo] = useState('')
  const { minimo, maximo } = MOTIVO_DA_GUARDA
  return (
    <JanelaDoDocumento
      {...janela}
      titulo={ligar ? 'Guardar por processo judicial' : 'Desligar a guarda por processo judicial'}
      rotulo={ligar ? 'Ligar a guarda' : 'Desligar a guarda'}
      fazendo="Gravando…"
      vale={!ligar || motivo.trim().length >= minimo}
      aoConfirmar={() => aoConfirmar(motivo.trim() || null)}
    >
      <p>
        {ligar
          ? `Com a guarda ligada, ninguém consegue excluir ${alvo} — nem o Administrador — até ela ser desligada. Ligar e desligar ficam no histórico do documento.`
          : `Desligar volta a permitir a exclusão de ${alvo}. Faça isso só quando o processo tiver terminado. Fica no histórico do documento.`}
      </p>
      {aviso && <Aviso>{aviso}</Aviso>}
      <CampoForm
        label={
          ligar ? (
            <RotuloComApoio nome="Processo ou motivo" apoio={`obrigatório · mínimo ${minimo}`} />
          ) : (
            <RotuloComApoio nome="Motivo para desligar" apoio="opcional" />
          )
        }
      >
        <CampoTexto
          maxLength={maximo}
          placeholder={
            ligar ? 'Ex.: Reclamação trabalhista nº 0100123-45.2026.5.01.0001' : 'Ex.: processo arquivado em 10/2026'
          }
          value={motivo}
          aoMudar={setMotivo}
        />
      </CampoForm>
    </JanelaDoDocumento>
  )
}
