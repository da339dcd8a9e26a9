/*
 * Shows a battery alert over the current screen and calls attention outside it too.
 * `AvisoDeBateria` decides whether the alert is still to be seen; `AlertaAberto` draws it and,
 * while mounted, notifies, vibrates or beeps according to `intensidade`.
 */
import { apitar, avisarNoAparelho, vibrar } from '@nuvem/cliente/aparelho'
import { useEffect, useState } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Botao } from '@/data/ui/pagina/Botao'
import { TelaCheia, TextoDaTela } from '../inicio/telasDeBloqueio'
import type { AlertaDeBateria } from './aparelho'

const LIGUE = 'Ligue o aparelho na tomada.'
const ENTRE_ALARMES_MS = 60_000

function chamarAtencao({ pct, intensidade }: AlertaDeBateria): void {
  // A failed notification is ignored, so that it does not stop the vibration or the sound.
  avisarNoAparelho(`Bateria em ${pct}%`, LIGUE).catch(() => {})
  if (intensidade !== 'aviso') vibrar([400, 200, 400])
  if (intensidade === 'alarme') apitar()
}

function AlertaAberto({ alerta: { pct, intensidade, em }, aoConfirmar }: PropsDoAlerta) {
  useEffect(() => {
    const chamar = () => chamarAtencao({ pct, intensidade, em })
    chamar()
    // Weaker alerts call once. An `alarme` repeats every minute until confirmed, when unmounting
    // clears the timer. A new `em` calls again even with the same charge.
    if (intensidade !== 'alarme') return
    const relogio = setInterval(chamar, ENTRE_ALARMES_MS)
    return () => clearInterval(relogio)
  }, [pct, intensidade, em])

  const entendi = <Botao onClick={aoConfirmar}>Entendi</Botao>
  return intensidade === 'alarme' ? (
    <div role="alert" className="relative camada-alarme">
      <TelaCheia icone="🪫" titulo={`Bateria em ${pct}%`}>
        <TextoDaTela>{LIGUE} Ele pode desligar a qualquer momento.</TextoDaTela>
        {entendi}
      </TelaCheia>
    </div>
  ) : (
    <div className="fixed inset-x-3 top-3 camada-alarme mx-auto max-w-md shadow-lg">
      <Aviso papel="alert" gravidade={intensidade === 'aviso' ? 'atencao' : 'impede'} acoes={entendi}>
        Bateria em {pct}%. {LIGUE}
      </Aviso>
    </div>
  )
}

interface PropsDoAlerta {
  alerta: AlertaDeBateria
  aoConfirmar: () => void
}

/** Por cima da tela, que continua como estava; confirmado, só volta com o próximo alerta. */
export function AvisoDeBateria({ alerta }: { alerta: AlertaDeBateria | null }) {
  // Keeps the `em` of the confirmed alert rather than a yes or no, so an alert with another `em`
  // shows up.
  const [confirmado, setConfirmado] = useState<string | null>(null)
  if (!alerta || alerta.em === confirmado) return null
  return <AlertaAberto alerta={alerta} aoConfirmar={() => setConfirmado(alerta.em)} />
}
