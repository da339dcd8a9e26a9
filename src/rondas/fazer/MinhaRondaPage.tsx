/*
 * Runs the rounds of a phone that belongs to a post or to one person: lists them, starts them,
 * follows the one under way and, on a post's phone, starts by itself those that are due. Which
 * screen appears depends on escolhida, matched against the live executions on every render. A
 * manual start goes from the card to iniciando, through InicioDaRonda, and ends in identificar,
 * which writes it and selects the new execution. The automatic start runs with the clock and skips
 * the identification.
 */
import { Footprints } from 'lucide-react'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { agoraEmMs } from '@/data/calendario/fuso'
import { useAgora } from '@/data/calendario/useAgora'
import { useTemServidor } from '@/data/offline/useTemServidor'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { perdeuAHora } from '@/shell/aparelho/horaDoRelogio'
import { pendenciasDeJustificativa, type VoltaComDia } from '../programar/rondaProgramacao'
import type { ExecucaoRonda, Ronda } from '../tipos'
import { CartaoDaRonda } from './CartaoDaRonda'
import { comecarRonda, comecarSozinha, type Identificacao } from './comecarRonda'
import { InicioDaRonda } from './InicioDaRonda'
import { PontoBatido } from './PontoBatido'
import { QuemEstaNoPosto } from './QuemEstaNoPosto'
import { quandoComecar } from './quandoComecar'
import type { CandidatoDaRonda } from './quemPodeIniciar'
import { RondaEmAndamento } from './RondaEmAndamento'
import { decidirInicioAutomatico } from './rondaInicioAutomatico'
import { useDonoDasRondas, useGuardas, useMinhasRondas } from './useMinhasRondas'
import type { Batido } from './useVoltaNaRua'

export function MinhaRondaPage() {
  const { dono } = useDonoDasRondas()
  // The inner component is mounted only with an owner, so its hooks can rely on dono being a
  // string.
  if (dono) return <RondasDoTelefone dono={dono} />
  return (
    <Pagina>
      <TituloDaPagina titulo="Minha Ronda" />
      <Vazio
        icone={<Footprints />}
        titulo="Esta conta não está ligada a um posto, nem a uma ficha de funcionário"
        dica="As rondas aparecem no telefone do posto e no de quem as faz: peça a um administrador que faça a ligação."
      />
    </Pagina>
  )
}

function RondasDoTelefone({ dono }: { dono: string }) {
  const notify = useToast()
  const { uid } = useAuth()
  const { postoId } = useDonoDasRondas()
  const agora = useAgora()
  // porId holds the rounds this phone knows; the filters below use it to leave out executions
  // whose round is not among them.
  const { rondas, porId, execucoes, justificativas, conferido, carregando, erro } = useMinhasRondas(dono)
  // Antes de saber o que já se fez, "Iniciar" começaria a mesma volta outra vez. Sem sinal, vale o que o aparelho tem.
  const abrindo = useTemServidor() ? carregando : carregando && !rondas.length
  const { guardasDe, equipe, turnos, leitura: dosGuardas } = useGuardas()
  // gravando is shared by all the manual starts: it disables the cards and also holds back the
  // automatic start.
  const { gravar, gravando } = useGravacao({ frase: erro => (erro as Error).message })
  /** Com a volta de quando se tocou: entre os motivos e o rosto, o prazo dela pode passar. */
  const [iniciando, setIniciando] = useState<{ ronda: Ronda; volta?: VoltaComDia; rendidaId?: string } | null>(null)
  // Not cleared when the start ends, so it means something only together with gravando, as in the
  // card's comecando.
  const [comecando, setComecando] = useState<string | null>(null)
  const [batido, setBatido] = useState<Batido | null>(null)
  /** A que a pessoa abriu; nula, ela quis a lista; antes de escolher, vale a que começou neste login. */
  const [escolhida, setEscolhida] = useState<string | null | undefined>()

  // Newest first. The check against porId is also what makes the non-null lookups by rondaId
  // further down hold.
  const abertas = execucoes
    .filter(({ status, rondaId }) => status === 'em_andamento' && porId.has(rondaId))
    .toSorted((a, b) => (a.iniciadaEm < b.iniciadaEm ? 1 : -1))
  // Since the list is newest first, this finds the latest one begun by this login. It looks only
  // while escolhida is undefined: the null set by going back to the list does not reopen the
  // round.
  const deste = escolhida === undefined && abertas.find(({ iniciadaPorUid }) => iniciadaPorUid === uid)
  // Setting state during render makes React render again at once, before the list is painted. It
  // cannot loop, because escolhida is no longer undefined on the next pass.
  if (deste) setEscolhida(deste.id)
  // Também a que acabou de acabar: é ela que diz como, e quando a tela muda.
  const seguida = execucoes.find(({ id, rondaId }) => id === escolhida && porId.has(rondaId))

  const identificar = (guarda: CandidatoDaRonda, identificacao: Identificacao) =>
    gravar(async () => {
      // Cannot be null here: InicioDaRonda, which makes this call, is mounted only while iniciando
      // is set. The values are taken out before the next line clears it and closes the window.
      const { ronda, volta, rendidaId } = iniciando!
      setIniciando(null)
      // A que acaba agora sai da tela antes: não foi outro telefone que a encerrou.
      if (rendidaId) setEscolhida(null)
      setComecando(ronda.id)
      // rendidaId is present only when the start came from the question about who is at the post,
      // and names the execution being handed over. In that case volta is undefined.
      const { id, dizer } = await comecarRonda({ ronda, guarda, identificacao, volta, rendidaId, uid: uid ?? '' })
      // Selected only after comecarRonda resolves; if it fails, the person is left wherever they
      // were, or on the list after a handover.
      setEscolhida(id)
      return dizer
    })

  // A ref and not state, because it must block a second call at once, without waiting for a
  // render, and changing it should not cause one.
  const perguntando = useRef(false)
  // As an effect event it reads the latest rounds, executions and shifts when called, without
  // making each of them a reason to run the effect again.
  const comecarAsQueEsperam = useEffectEvent(async () => {
    // Only a post's phone starts rounds by itself, and only with everything read: deciding on
    // incomplete executions could begin a lap that was already done.
    if (!postoId || !conferido || carregando || dosGuardas.carregando || !turnos) return
    // A manual start, open or being written, takes precedence; the next turn of the clock asks
    // again.
    if (gravando || iniciando || perguntando.current) return
    perguntando.current = true
    try {
      for (const ronda of rondas.filter(daqui => daqui.postoId === postoId)) {
        // Reads the clock anew for each round, because the awaits for the earlier ones may have
        // taken time.
        const decisao = decidirInicioAutomatico(ronda, execucoes, agoraEmMs(), equipe, turnos)
        const comecou = decisao.iniciar && (await comecarSozinha(ronda, decisao, uid ?? ''))
        // Covers both the decision not to start and a start that came to nothing; either way the
        // remaining rounds still get their turn.
        if (!comecou) continue
        notify(comecou.dizer)
        // Does not pull the guard away from a round already on screen; the notice above is enough
        // there.
        if (!seguida) setEscolhida(comecou.id)
      }
    } finally {
      // In finally, so that a failed start does not leave the flag up and stop every later
      // attempt.
      perguntando.current = false
    }
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: pergunta-se de novo a cada volta do relógio
  useEffect(() => void comecarAsQueEsperam(), [agora, conferido, carregando, dosGuardas.carregando, !turnos])

  /** No telefone de uma pessoa, só ela o pode ter. */
  const quemEsta = (execucao: ExecucaoRonda) => {
    const ronda = porId.get(execucao.rondaId)!
    // Opens the same identification as a manual start, but with the current execution as the one
    // to be relieved and no lap attached.
    const aoDizer = () => setIniciando({ ronda, rendidaId: execucao.id })
    return (
      postoId && <QuemEstaNoPosto key={execucao.id} ronda={ronda} execucao={execucao} agora={agora} aoDizer={aoDizer} />
    )
  }

  // Kept apart because both screens below need it: a new person can be identified, or a scanned
  // point shown, over the list or over a round under way.
  const porCima = (
    <>
      {iniciando && (
        <InicioDaRonda
          ronda={iniciando.ronda}
          guardas={guardasDe(iniciando.ronda, agora)}
          leitura={dosGuardas}
          pendencias={pendenciasDeJustificativa(rondas, execucoes, justificativas, agoraEmMs(), {
            rondaId: iniciando.ronda.id,
          })}
          aoIdentificar={identificar}
          aoFechar={() => setIniciando(null)}
        />
      )}
      {batido && <PontoBatido batido={batido} aoFechar={() => setBatido(null)} />}
    </>
  )

  // Checked before the list, so an open round takes the whole screen. The key remounts it when the
  // execution changes, and its local state does not pass from one to the other.
  if (seguida)
    return (
      <>
        <RondaEmAndamento
          key={seguida.id}
          execucao={seguida}
          daRonda={execucoes.filter(({ rondaId }) => rondaId === seguida.rondaId)}
          ronda={porId.get(seguida.rondaId)!}
          aviso={quemEsta(seguida)}
          aoBater={setBatido}
          aoVoltar={() => setEscolhida(null)}
        />
        {porCima}
      </>
    )

  return (
    <Pagina>
      <div className="mx-auto flex w-full max-w-2xl flex-col gap-4">
        {abertas.map(quemEsta)}
        <TituloDaPagina titulo="Minha Ronda" />
        {erro && <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as rondas')} />}
        {abrindo && <Esqueleto linhas={3} altura="h-24" />}
        {!abrindo && !erro && !rondas.length && (
          <Vazio
            icone={<Footprints />}
            titulo="Nenhuma ronda neste telefone."
            dica="A central programa em Operações → Rondas. Sem horários, a ronda não aparece aqui."
          />
        )}
        {!abrindo &&
          rondas.map(ronda => {
            // Worked out again with the clock, but the tap stores the volta of that moment in
            // iniciando, and that is the lap that gets started.
            const quando = quandoComecar(ronda, execucoes, agora, perdeuAHora())
            return (
              <CartaoDaRonda
                key={ronda.id}
                ronda={ronda}
                quando={quando}
                emAndamento={abertas.filter(({ rondaId }) => rondaId === ronda.id)}
                comecando={gravando && comecando === ronda.id}
                ocupado={gravando}
                aoIniciar={() => setIniciando({ ronda, volta: quando.volta })}
                aoContinuar={setEscolhida}
              />
            )
          })}
      </div>
      {porCima}
    </Pagina>
  )
}
