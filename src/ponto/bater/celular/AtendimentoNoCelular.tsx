/*
 * Takes one person from the camera to a finished clocking on the phone. While nobody is identified
 * it shows the viewfinder; then it loads that person's latest clockings, offers the steps of the
 * shift and hands the chosen one to baterPeloCelular. A refusal brings the buttons back, and a
 * success notes the person in the shared recentes map and tells the page.
 */
import { useMemo } from 'react'
import { VisorDoRosto } from '@/data/rosto/VisorDoRosto'
import { Dito } from '@/data/ui/avisos/Dito'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao } from '@/data/ui/pagina/Botao'
import { APARENCIA_ORIGINAL } from '../../aparencia/aparencia'
import { useNomesDosBotoes } from '../../aparencia/useAparencia'
import type { BiometriaFacial, TipoDeBatida } from '../../tipos'
import { candidatosDe } from '../atendimento'
import { BotoesDaBatida } from '../BotoesDaBatida'
import { turnoNoAparelho } from '../turnoNoAparelho'
import { useAtendimento } from '../useAtendimento'
import { useUltimasBatidas } from '../useUltimasBatidas'
import { baterPeloCelular, type Celular } from './baterPeloCelular'

interface Props {
  celular: Celular
  rostos: readonly BiometriaFacial[]
  recentes: Map<string, number>
  aoParar: () => void
  aoBater: () => void
  /** Ninguém chegou a bater: com o que se diz a quem estava à frente da câmera. */
  aoDesistir: (porQue: string) => void
}

export function AtendimentoNoCelular({ celular, rostos, recentes, aoParar, aoBater, aoDesistir }: Props) {
  const notify = useToast()
  const nomes = useNomesDosBotoes()
  const quem = useMemo(() => ({ daqui: candidatosDe(rostos), recentes }), [rostos, recentes])
  const { atendimento, mudar, comecarABatida, camera } = useAtendimento({
    quem,
    comProvaDeVida: false,
    aoDesistir,
  })
  const { estado, linha, pessoa } = atendimento
  // Hooks must run on every render, so this comes before the early return and asks for an empty
  // list while there is no person.
  const batidas = useUltimasBatidas(pessoa ? [pessoa.id] : []).get(pessoa?.id ?? '')
  const cancelar = (
    <Botao variante="secundario" onClick={aoParar}>
      Cancelar
    </Botao>
  )

  if (camera.procurando || !pessoa)
    return (
      <>
        <div className="w-full max-w-64">
          <VisorDoRosto videoRef={camera.videoRef} emPe />
        </div>
        <Dito className="min-h-12 font-medium">{camera.erro ?? linha}</Dito>
        {cancelar}
      </>
    )

  // A function, so that the shift is worked out again at the moment of the press and not reused
  // from an earlier render.
  const turnoDeAgora = () => turnoNoAparelho(celular, { id: pessoa.id, batidas: batidas ?? [] }, nomes)

  const bater = async (tipo: TipoDeBatida) => {
    // A false answer ends the press here, before anything is written.
    if (!comecarABatida()) return
    const { registrada, aviso, tom } = await baterPeloCelular(tipo, { celular, pessoa, turno: turnoDeAgora() })
    notify(aviso, tom)
    if (!registrada) return mudar({ estado: 'confirm' })
    // Measured on the monotonic clock, which a change of the phone's time does not move. Whoever
    // reads this map must compare with performance.now() too.
    recentes.set(pessoa.id, performance.now())
    aoBater()
  }

  return (
    <>
      <h2 className="text-xl font-semibold">{pessoa.nome}</h2>
      {estado === 'confirm' && batidas ? (
        <BotoesDaBatida turno={turnoDeAgora()} botao={APARENCIA_ORIGINAL.botao} aoBater={bater} />
      ) : (
        <Dito className="animate-pulse py-16 text-lg text-slate-600">
          {batidas ? 'Registrando…' : 'Buscando as batidas…'}
        </Dito>
      )}
      {estado === 'confirm' && cancelar}
    </>
  )
}
