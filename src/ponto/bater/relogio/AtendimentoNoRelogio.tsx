/*
 * Takes one person from the camera to the receipt on a clock. useAtendimento holds the state of
 * the visit, and the component picks one screen from it: camera, receipt, registering, cover
 * question or punch buttons. The order of those returns is what decides between states that
 * overlap. A punch goes through bater, which registers it, shows the outcome and notes the person
 * in the recentes map shared with the parent.
 */
import { useMemo, useState } from 'react'
import { agoraEmMs } from '@/data/calendario/fuso'
import { VisorDoRosto } from '@/data/rosto/VisorDoRosto'
import { Dito, ditoAoAparecer } from '@/data/ui/avisos/Dito'
import { agoraDoRelogio } from '@/shell/aparelho/horaDoRelogio'
import type { AparenciaDoRelogio } from '../../aparencia/aparencia'
import type { BiometriaFacial, TipoDeBatida } from '../../tipos'
import { candidatosDe, type QuemSeAtende } from '../atendimento'
import { BotoesDaBatida } from '../BotoesDaBatida'
import { turnoNoAparelho } from '../turnoNoAparelho'
import { useAtendimento } from '../useAtendimento'
import { useUltimasBatidas } from '../useUltimasBatidas'
import { aprenderRosto } from './aprenderRosto'
import { Comprovante } from './Comprovante'
import { PerguntaDeCobertura } from './PerguntaDeCobertura'
import { AvisoDoRelogio, BotaoDoRelogio, IdentidadeConfirmada } from './pecas'
import { type ComprovanteDaBatida, registrarBatida } from './registrarBatida'
import { postosDoAparelho, quemBateAgora, quemFaltaAgora, type Relogio, recusaNoRelogio } from './relogio'

interface Props {
  relogio: Relogio
  rostos: readonly BiometriaFacial[]
  aparencia: AparenciaDoRelogio
  /**
   * Person id to the performance.now() of the last punch. It is changed in place, so the parent
   * sees new entries without a render.
   */
  recentes: Map<string, number>
  aoDescansar: () => void
  /** Ninguém chegou a bater: com o que se diz a quem estava à frente da câmera. */
  aoDesistir: (porQue: string) => void
}

function useQuemSeAtende({ relogio, rostos, recentes }: Props): QuemSeAtende {
  const todos = useMemo(() => candidatosDe(rostos), [rostos])
  // A hora pode achar-se com a pessoa já à frente da câmera.
  const semHora = Number.isNaN(agoraDoRelogio())
  // The allowed set is worked out once and stays until a dependency changes, while recusa reads
  // the time at each call. semHora is a dependency so that the set is rebuilt when the clock finds
  // its time.
  return useMemo(() => {
    const liberados = quemBateAgora(relogio, agoraEmMs())
    return {
      daqui: todos.filter(({ funcionarioId }) => liberados.has(funcionarioId)),
      deFora: { rostos: todos, recusa: id => recusaNoRelogio(relogio, id, agoraEmMs(), semHora) },
      recentes,
    }
  }, [relogio, todos, recentes, semHora])
}

/** Da câmera ao comprovante, para uma pessoa. */
export function AtendimentoNoRelogio(props: Props) {
  const { relogio, rostos, aparencia, recentes, aoDescansar, aoDesistir } = props
  const quem = useQuemSeAtende(props)
  const { atendimento, mudar, comecarABatida, camera } = useAtendimento({ quem, comProvaDeVida: true, aoDesistir })
  const { estado, linha, pessoa, escolha, naoLiberado, paraAprender } = atendimento
  // Without a person the list is empty and this is undefined. Undefined with a person means the
  // punches have not arrived yet.
  const batidas = useUltimasBatidas(pessoa ? [pessoa.id] : []).get(pessoa?.id ?? '')
  const [batendo, setBatendo] = useState('')
  // Receipt and warning share one state, so each outcome replaces both and an old warning does not
  // outlive a later punch.
  const [{ comprovante, aviso }, mostrar] = useState<{ comprovante?: ComprovanteDaBatida; aviso?: string }>({})
  const cancelar = <BotaoDoRelogio onClick={aoDescansar}>Cancelar</BotaoDoRelogio>

  // The person can be known while the camera is still working, as in the liveness step, so having
  // a name is not enough to leave this screen. Hooks must stay above this return.
  if (camera.procurando || !pessoa)
    return (
      <>
        <div className="w-full max-w-[min(40rem,70cqh)]">
          <VisorDoRosto videoRef={camera.videoRef} situacao={estado === 'liveness' ? 'ok' : undefined} />
        </div>
        <div role="status" className="min-h-16 max-w-2xl">
          <div ref={ditoAoAparecer}>
            {estado === 'liveness' && <p className="text-lg text-(--textoSuave)">{pessoa?.nome}</p>}
            <p className="text-2xl font-medium text-balance">{camera.erro ?? linha}</p>
          </div>
        </div>
        {naoLiberado && <AvisoDoRelogio>{naoLiberado.motivo}</AvisoDoRelogio>}
        {cancelar}
      </>
    )

  const oAviso = aviso && <AvisoDoRelogio>{aviso}</AvisoDoRelogio>
  // Tested before 'success': bater leaves estado alone when there is a receipt, so the opposite
  // order could keep "Registrando" on screen.
  if (comprovante)
    return (
      <>
        <Comprovante
          funcionarioId={pessoa.id}
          comprovante={comprovante}
          nomeDaBatida={batendo}
          recado={aparencia.textos.aposBatida}
          aoSair={aoDescansar}
        />
        {oAviso}
      </>
    )
  if (estado === 'success') return <Dito className="animate-pulse text-3xl font-semibold">Registrando {batendo}…</Dito>
  // Someone who covers must choose first, because the choice affects the turn and goes along with
  // the registration.
  if (pessoa.cobertura && !escolha)
    return (
      <PerguntaDeCobertura
        nome={pessoa.nome}
        faltantes={quemFaltaAgora(relogio, pessoa.id, agoraEmMs())}
        postoExtraId={postosDoAparelho(relogio)[0]?.id}
        aoEscolher={escolha => mudar({ escolha })}
        aoCancelar={aoDescansar}
      />
    )

  // A function, not a value: it runs for the buttons and again at the tap, so the punch uses the
  // turn of that moment rather than of the last render.
  const turnoDeAgora = () =>
    turnoNoAparelho(relogio, { id: pessoa.id, batidas: batidas ?? [], cobrindo: !!escolha }, aparencia.botoes)

  const bater = async (tipo: TipoDeBatida) => {
    // A false answer stops here, before anything is registered.
    if (!comecarABatida()) return
    const turno = turnoDeAgora()
    setBatendo(turno.nomeDe(tipo))
    const desfecho = await registrarBatida(tipo, { relogio, pessoa, turno, escolha })
    mostrar(desfecho)
    // Without a receipt the visit goes back to 'confirm', which brings the buttons back along with
    // the warning.
    if (!desfecho.comprovante) return mudar({ estado: 'confirm' })
    recentes.set(pessoa.id, performance.now())
    // Not awaited, so learning the face does not hold up the receipt. Skipped for covers.
    if (!desfecho.cobrindo) void aprenderRosto(pessoa.id, paraAprender, rostos)
  }

  return (
    <>
      <IdentidadeConfirmada nome={pessoa.nome} />
      {batidas ? (
        <BotoesDaBatida turno={turnoDeAgora()} botao={aparencia.botao} aoBater={bater} />
      ) : (
        <p role="status">Buscando as suas batidas…</p>
      )}
      {oAviso}
      {cancelar}
    </>
  )
}
