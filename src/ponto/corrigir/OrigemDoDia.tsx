/*
 * Tells the reader where the day's result came from. A manual launch comes first, then a holiday,
 * and otherwise the automatic calculation from schedule and batidas.
 */
import { ROTULOS_DAS_SITUACOES } from '@/data/calendario/situacaoDoDia'
import { dataHoraBrAs } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import type { AjusteDeFrequencia } from '../tipos'

function Lancamento({ ajuste }: { ajuste: AjusteDeFrequencia }) {
  const { porNome, em, anterior, motivo, autoriaConferida } = ajuste
  // The value 'automatico' gets its own phrase, and other values go through the table of labels.
  // When anterior is absent, antes is falsy and the sentence simply ends with a full stop.
  const antes = anterior === 'automatico' ? 'o cálculo automático' : anterior && ROTULOS_DAS_SITUACOES[anterior]
  return (
    <>
      <b className="font-semibold">Lançado à mão</b>
      {porNome ? ` por ${porNome}` : ' (autor não registrado)'}
      {em && ` em ${dataHoraBrAs(em)}`}
      {antes ? ` — antes era ${antes}.` : '.'}
      {motivo && <p>Motivo: {motivo}</p>}
      {!autoriaConferida && (
        <p className="text-xs">
          Lançamento anterior ao registro de autoria — o nome acima não foi conferido contra o login.
        </p>
      )}
    </>
  )
}

interface PropsDaOrigem {
  /**
   * Has no effect when there is an ajuste, because the launch decides the day whatever the
   * calendar says.
   */
  feriado: boolean
  nomeDoFeriado?: string
  ajuste?: AjusteDeFrequencia
}

export const OrigemDoDia = ({ feriado, nomeDoFeriado, ajuste }: PropsDaOrigem) => (
  <Aviso gravidade="info">
    {ajuste ? (
      <Lancamento ajuste={ajuste} />
    ) : feriado ? (
      <>
        <b className="font-semibold">Feriado{nomeDoFeriado && `: ${nomeDoFeriado}`}.</b> Ninguém lançou nada — o
        calendário é que não cobra jornada neste dia.
      </>
    ) : (
      <>
        <b className="font-semibold">Calculado pelo sistema</b> a partir da escala e das batidas de ponto. Ninguém
        lançou nada à mão neste dia.
      </>
    )}
  </Aviso>
)
