/*
 * Confirms the archiving of one or several documents. The number still in progress decides
 * everything else: above zero, the window turns into a dangerous action, warns that the links stop
 * and demands a reason. At zero it is a plain confirmation with no field to fill.
 */
import { useState } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { JanelaDoDocumento, type PropsDaJanela } from './JanelaDoDocumento'
import { MotivoObrigatorio, motivoServe } from './MotivoObrigatorio'

interface Props extends PropsDaJanela {
  /** Quantos se arquivam de uma vez. */
  quantos?: number
  /** Quantos deles ainda esperam respostas: estes, arquivar cancela. */
  emCurso: number
  /**
   * The reason is null when nothing was in progress, since no cancellation needs explaining.
   */
  aoConfirmar: (motivo: string | null) => void
}

const ARQUIVAR_CANCELA = 'arquivar cancela — os links param de funcionar na hora.'

/**
 * Called only with emCurso above zero. One document gets the singular sentence whatever the count;
 * for 5 documents, emCurso 1 gives "1 deles ainda está" and emCurso 2 gives "2 deles ainda estão".
 */
function avisoDosEmCurso(emCurso: number, quantos: number): string {
  if (quantos === 1) return `Este documento ainda está em curso: ${ARQUIVAR_CANCELA}`
  return emCurso === 1
    ? `1 deles ainda está em curso e será cancelado: ${ARQUIVAR_CANCELA}`
    : `${emCurso} deles ainda estão em curso e serão cancelados: ${ARQUIVAR_CANCELA}`
}

export function JanelaDeArquivamento({ quantos = 1, emCurso, aoConfirmar, ...janela }: Props) {
  const [motivo, setMotivo] = useState('')
  const um = quantos === 1
  return (
    <JanelaDoDocumento
      {...janela}
      titulo={um ? 'Arquivar este documento?' : `Arquivar ${quantos} documentos?`}
      rotulo={emCurso ? 'Cancelar e arquivar' : 'Arquivar'}
      fazendo="Arquivando…"
      perigo={emCurso > 0}
      vale={!emCurso || motivoServe(motivo)}
      aoConfirmar={() => aoConfirmar(emCurso ? motivo.trim() : null)}
    >
      <p>
        {um
          ? 'Arquivar só tira da lista principal: o documento, o que foi assinado e o histórico continuam guardados e dá para restaurar depois.'
          : 'Arquivar só tira da lista principal: os documentos, o que foi assinado e o histórico continuam guardados e dá para restaurar depois.'}
      </p>
      {emCurso > 0 && (
        <>
          <Aviso>{avisoDosEmCurso(emCurso, quantos)}</Aviso>
          <MotivoObrigatorio
            nome="Motivo do cancelamento"
            linhas={2}
            valor={motivo}
            aoMudar={setMotivo}
            placeholder="Ex.: enviado em duplicidade"
          />
        </>
      )}
    </JanelaDoDocumento>
  )
}
