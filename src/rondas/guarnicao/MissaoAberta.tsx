/*
 * Drives one mission from the crew member's phone, showing different controls while it is
 * planejada, em_rota or entregue. Starting, closing and linking an inspection go through
 * noServidor, while passing a control point goes through naEstrada, which can also end with the
 * record kept on the device. The state aberta decides which panel is mounted, and the panels close
 * themselves through fechar. The checklist reports a tapped step to tocar, which either opens a
 * panel or begins a confirmation. Below the controls come a summary and a timeline built from the
 * mission's events.
 */
import { ArrowLeft, CirclePause, MapPinCheck, PackageCheck, TriangleAlert } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { dataHoraBrAs } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { finalidadeVazia } from '@/frota/regras/vistoria'
import { NovaVistoria } from '@/frota/vistoriar/NovaVistoria'
import { quandoFoi } from '../cliente/tempos'
import { acaoDeEscolta } from '../escolta/acaoDeEscolta'
import { faltasParaEncerrar, faltasParaIniciar } from '../escolta/partidaEVolta'
import type { PendenciaDaEscolta } from '../escolta/pendencias'
import type { Escolta, EventoDeEscolta } from '../escolta/tipos'
import { estaNaRua, ROTULOS_DO_PAPEL, ROTULOS_DO_STATUS } from '../escolta/vocabulario'
import { falar } from '../fazer/voz'
import { BotaoDePanico } from './BotaoDePanico'
import { CautelaDaMissao } from './CautelaDaMissao'
import { EntregaDaCarga } from './EntregaDaCarga'
import { type AutorDoEvento, rotuloDoEvento } from './eventoDeEscolta'
import { ListaDePassos } from './ListaDePassos'
import { exigirSinal, mensagemDoCampo } from './mensagemDoCampo'
import { fraseDoRegistro, registrarNaEstrada } from './naEstrada'
import { OcorrenciaNaEstrada } from './OcorrenciaNaEstrada'
import { ParadaNaEstrada } from './ParadaNaEstrada'
import { apoioDaCautela, type PassoDaMissao, passosDaSaida, passosDaVolta, tripulanteDe } from './passosDaMissao'
import { RostosDaSaida } from './RostosDaSaida'
import type { RostoLido } from './rostoLido'
import { useEventosDaEscolta, usePendenciasDoPlano } from './useMinhasEscoltas'
import type { VistoriaPorLigar } from './vistoriasPorLigar'

/**
 * Names the one panel that may be open; null in the state means none. The vistoria form carries
 * its vehicle and kind along, so the panel and the later linking work from the same values.
 */
type Aberta =
  | { tipo: 'saida' | 'volta' | 'rostos' | 'parada' | 'ocorrencia' | 'entrega' }
  | { tipo: 'vistoria'; veiculoId: string; qual: VistoriaPorLigar['tipo'] }

/** O que se diz em dois lugares diz-se uma vez. */
const juntarFaltas = (primeiras: readonly PendenciaDaEscolta[] | null, outras: readonly PendenciaDaEscolta[]) =>
  primeiras && [...primeiras, ...outras.filter(({ chave }) => !primeiras.some(falta => falta.chave === chave))]

/**
 * Asked only when the mission has no facial confirmation; otherwise the faces panel comes in its
 * place.
 */
const SAIDA = {
  titulo: 'Iniciar a missão agora?',
  mensagem: 'Depois da saída, a guarnição e as viaturas não mudam mais.',
  confirmar: 'Iniciar a missão',
}
/**
 * Asked on each closing, before anything is sent.
 */
const FIM = {
  titulo: 'Encerrar a missão?',
  mensagem: 'O material e as viaturas já voltaram. Depois disto não há mais nada a registrar.',
  confirmar: 'Encerrar a missão',
}

interface Props {
  missao: Escolta
  autor: AutorDoEvento
  /**
   * esperando may hold inspections of other missions as well, which is why the component filters
   * it by escoltaId before showing the notice.
   */
  vistorias: { esperando: readonly VistoriaPorLigar[]; ligar: (vistoria: VistoriaPorLigar) => Promise<void> }
  /** Para escolher outra missão, quando há mais de uma. */
  aoVoltar?: () => void
}

/** A missão no telefone de quem vai nela, da retirada do material ao encerramento. */
export function MissaoAberta({ missao, autor, vistorias, aoVoltar }: Props) {
  const { uid } = autor
  const { id, status } = missao
  // May be undefined when the person is not found in the crew. The role text and the cautela hint
  // are then left out, and souChefe is false.
  const eu = tripulanteDe(missao, uid)
  const souChefe = eu?.papel === 'chefe'
  const naRua = estaNaRua(missao)
  const { eventos } = useEventosDaEscolta(id)
  // The flag is true only for the chief of a mission that is still planejada. A null result passes
  // through juntarFaltas as null, even if faltasParaIniciar found something. Otherwise the lists
  // are joined by chave: a and b from the plan with b and c from the mission give a, b, c, and the
  // plan's version of b is the one kept.
  const doPlano = usePendenciasDoPlano(missao, souChefe && status === 'planejada')
  // Setting a new value replaces the earlier panel, so two panels are never mounted together.
  const [aberta, setAberta] = useState<Aberta | null>(null)
  const fechar = () => setAberta(null)
  // Two separate recorders, because each turns errors into text in its own way: mensagemDoCampo
  // for server actions, fraseDoRegistro for records made on the road.
  const noServidor = useGravacao({ frase: erro => mensagemDoCampo(erro) })
  const naEstrada = useGravacao({ frase: fraseDoRegistro })

  // Joins the points stored on the mission with those found in its events, so a point counts as
  // passed if either source has it. With points A, B and C, pontosCumpridos holding A and an event
  // for B, the next point is C.
  const cumpridos = new Set([
    ...missao.pontosCumpridos,
    ...eventos.flatMap(({ tipo, pontoId }) => (tipo === 'ponto' ? pontoId : [])),
  ])
  // Follows the order of missao.pontos and takes the first one not yet passed. When all are done
  // it is undefined: the point button disappears and delivering the cargo becomes the primary
  // button for the chief.
  const ponto = missao.pontos.find(dele => !cumpridos.has(dele.id))
  // Falls back from name to address to the mission's code, so the button and the spoken text still
  // have something to say for a point without a name.
  const nomeDoPonto = ponto && (ponto.nome || ponto.endereco || missao.codigo)

  // Used with no argument after the plain question, and with the collected faces when
  // RostosDaSaida calls aoConferir.
  const iniciar = (rostos: RostoLido[] = []) =>
    noServidor.gravar(async () => {
      // Comes before the request, so that if it throws nothing has been sent.
      exigirSinal()
      await acaoDeEscolta<typeof import('./servidor/iniciar.acao')>({ acao: 'iniciar', escoltaId: id, rostos })
      // Runs only after the action has succeeded. If it fails, the faces panel stays mounted and
      // the faces already read are kept for another try.
      fechar()
      return 'Missão iniciada. Boa viagem.'
    })

  async function encerrar() {
    // Declining ends here with nothing sent and no message.
    if (!(await pedirConfirmacao(FIM))) return
    await noServidor.gravar(async () => {
      exigirSinal()
      await acaoDeEscolta<typeof import('./servidor/encerrar.acao')>({ acao: 'encerrar', escoltaId: id })
      return 'Missão encerrada.'
    })
  }

  async function comecar() {
    // The faces panel stands in for the confirmation question, so the mission is not started here;
    // that happens once the panel hands the faces back.
    if (missao.confirmacaoFacial) return setAberta({ tipo: 'rostos' })
    if (await pedirConfirmacao(SAIDA)) await iniciar()
  }

  // veiculoId matters only to the two inspection steps; the default covers steps that come without
  // one.
  function tocar({ tipo, veiculoId = '' }: PassoDaMissao) {
    // Typing the map as a Record over the step kinds makes the compiler reject a new kind of step
    // until it has a handler here.
    const passos: Record<PassoDaMissao['tipo'], () => void> = {
      cautela: () => setAberta({ tipo: 'saida' }),
      devolver: () => setAberta({ tipo: 'volta' }),
      // The step names and the inspection kinds differ: vistoria opens a Retirada and devolucao
      // opens a Devolução.
      vistoria: () => setAberta({ tipo: 'vistoria', veiculoId, qual: 'Retirada' }),
      devolucao: () => setAberta({ tipo: 'vistoria', veiculoId, qual: 'Devolução' }),
      iniciar: () => void comecar(),
      encerrar: () => void encerrar(),
    }
    passos[tipo]()
  }

  // Called once NovaVistoria has registered the inspection and given its id. The second argument
  // is the panel state captured at render, so its vehicle and kind remain usable after fechar
  // clears the state.
  async function ligarVistoria(vistoriaId: string, { veiculoId, qual }: Extract<Aberta, { tipo: 'vistoria' }>) {
    // Closes before linking, because the inspection already exists by then; a failure in linking
    // is reported by noServidor and does not bring the form back.
    fechar()
    await noServidor.gravar(async () => {
      // Ties the inspection to this mission, vehicle and kind; all four values are needed, since
      // one mission can have several vehicles, each with a Retirada and a Devolução.
      await vistorias.ligar({ escoltaId: id, veiculoId, vistoriaId, tipo: qual })
      return `Vistoria de ${qual.toLowerCase()} ligada à missão.`
    })
  }

  // The button that calls this is rendered only while ponto exists, which is what the non-null
  // assertion below relies on. Any other caller has to check that first.
  const confirmarPonto = () =>
    naEstrada.gravar(async () => {
      // True and false are both successes: the first means the record reached the server, the
      // second that it waits on the device. A refusal arrives as an exception and skips the spoken
      // confirmation.
      const chegou = await registrarNaEstrada(
        { missao, autor },
        { tipo: 'ponto', pontoId: ponto!.id },
        {
          rotulo: `Ponto de controle (${nomeDoPonto})`,
          recusa: 'O sistema recusou o registro do ponto. Avise a central pelo rádio ou telefone.',
        },
      )
      falar(`Ponto de controle registrado: ${nomeDoPonto}.`)
      return chegou
        ? `Ponto registrado: ${nomeDoPonto}.`
        : `Ponto guardado no aparelho (${nomeDoPonto}). Ele sobe sozinho quando o sinal voltar.`
    })

  // Either recorder blocks the checklist and the point button, so a second tap cannot send the
  // same thing twice. The stop, occurrence and delivery buttons stay usable because they only open
  // a panel.
  const ocupado = noServidor.gravando || naEstrada.gravando
  // Only an entregue mission reads the return record; any other status reads the departure one. In
  // both, the entry is the one stored under this person's uid.
  const cautela = status === 'entregue' ? missao.cautelaVolta[uid] : missao.cautelaSaida[uid]
  const daMissao = { missao, autor, aoFechar: fechar }
  // Keeps just this mission's inspections, so one waiting for another mission does not raise the
  // notice here.
  const porLigar = vistorias.esperando.filter(({ escoltaId }) => escoltaId === id)

  // The status blocks exclude one another, so a status outside the three leaves only the header,
  // summary and timeline, plus the panic button when naRua is true. Panels depend on aberta and
  // not on the status, so an open panel is not unmounted when the status changes underneath it.
  return (
    <div className="mx-auto flex w-full max-w-2xl flex-col gap-4">
      <header className="flex items-start gap-3">
        {aoVoltar && (
          <BotaoIcone title="Ver todas as missões" onClick={aoVoltar}>
            <ArrowLeft aria-hidden size={20} />
          </BotaoIcone>
        )}
        <div className="min-w-0 flex-1">
          <h2 className="text-lg leading-tight font-semibold text-slate-900">{missao.codigo || 'Escolta'}</h2>
          <p className="text-sm text-slate-600">
            {[missao.clienteNome, eu && ROTULOS_DO_PAPEL[eu.papel]].filter(Boolean).join(' · ')}
          </p>
          {status === 'planejada' && missao.saidaPrevista && (
            <p className="text-sm text-slate-600">Saída em {dataHoraBrAs(missao.saidaPrevista)}</p>
          )}
        </div>
        <Selo tom={naRua ? 'info' : 'atencao'}>{ROTULOS_DO_STATUS[status]}</Selo>
      </header>

      {porLigar.length > 0 && (
        <Aviso gravidade="info" papel="status">
          A vistoria da viatura está guardada e se liga à missão assim que chegar ao servidor.
        </Aviso>
      )}
      {status === 'planejada' && (
        <ListaDePassos
          passos={passosDaSaida(missao, uid)}
          apoio={eu ? apoioDaCautela(eu, cautela) : ''}
          faltas={juntarFaltas(doPlano, faltasParaIniciar(missao))}
          ocupado={ocupado}
          aoTocar={tocar}
        />
      )}
      {status === 'em_rota' && (
        <div className="flex flex-col gap-3">
          {ponto && (
            <BotaoDaEstrada
              icone={<MapPinCheck aria-hidden size={22} />}
              principal
              disabled={ocupado}
              onClick={() => void confirmarPonto()}
            >
              Passei por {nomeDoPonto}
            </BotaoDaEstrada>
          )}
          <div className="grid grid-cols-2 gap-3">
            <BotaoDaEstrada icone={<CirclePause aria-hidden size={22} />} onClick={() => setAberta({ tipo: 'parada' })}>
              Parei
            </BotaoDaEstrada>
            <BotaoDaEstrada
              icone={<TriangleAlert aria-hidden size={22} />}
              onClick={() => setAberta({ tipo: 'ocorrencia' })}
            >
              Ocorrência
            </BotaoDaEstrada>
          </div>
          {souChefe && (
            <BotaoDaEstrada
              icone={<PackageCheck aria-hidden size={22} />}
              principal={!ponto}
              onClick={() => setAberta({ tipo: 'entrega' })}
            >
              Entregar a carga
            </BotaoDaEstrada>
          )}
        </div>
      )}
      {status === 'entregue' && (
        <>
          <ListaDePassos
            passos={passosDaVolta(missao, uid)}
            apoio={eu ? apoioDaCautela(eu, cautela) : ''}
            faltas={faltasParaEncerrar(missao)}
            ocupado={ocupado}
            aoTocar={tocar}
          />
          <BotaoDaEstrada
            icone={<TriangleAlert aria-hidden size={22} />}
            onClick={() => setAberta({ tipo: 'ocorrencia' })}
          >
            Ocorrência
          </BotaoDaEstrada>
        </>
      )}
      {naRua && <BotaoDePanico missao={missao} autor={autor} />}
      <ResumoDaMissao missao={missao} />
      <LinhaDoTempo missao={missao} eventos={eventos} />

      {(aberta?.tipo === 'saida' || aberta?.tipo === 'volta') && (
        <CautelaDaMissao missao={missao} uid={uid} momento={aberta.tipo} aoFechar={fechar} />
      )}
      {aberta?.tipo === 'rostos' && (
        <RostosDaSaida
          missao={missao}
          iniciando={noServidor.gravando}
          aoConferir={rostos => void iniciar(rostos)}
          aoFechar={fechar}
        />
      )}
      {aberta?.tipo === 'parada' && <ParadaNaEstrada {...daMissao} />}
      {aberta?.tipo === 'ocorrencia' && <OcorrenciaNaEstrada {...daMissao} />}
      {aberta?.tipo === 'entrega' && <EntregaDaCarga missao={missao} aoFechar={fechar} />}
      {aberta?.tipo === 'vistoria' && (
        <NovaVistoria
          veiculoInicial={aberta.veiculoId}
          tipoInicial={aberta.qual}
          finalidadeInicial={
            aberta.qual === 'Retirada'
              ? {
                  ...finalidadeVazia('escolta'),
                  escoltaId: id,
                  codigo: missao.codigo,
                  clienteId: missao.clienteId,
                  clienteNome: missao.clienteNome,
                }
              : null
          }
          aoFechar={fechar}
          aoRegistrar={vistoriaId => void ligarVistoria(vistoriaId, aberta)}
        />
      )}
    </div>
  )
}

/**
 * Everything except principal is spread onto Botao, so a prop added here reaches it without
 * further work.
 */
interface PropsDoBotao {
  icone: ReactNode
  principal?: boolean
  disabled?: boolean
  onClick: () => void
  children: ReactNode
}

/** Para o dedo de quem está numa viatura em movimento. */
const BotaoDaEstrada = ({ principal, ...resto }: PropsDoBotao) => (
  <Botao variante={principal ? 'primario' : 'secundario'} className="min-h-16 w-full text-base" {...resto} />
)

/**
 * With a name and an address, both are shown, the address in smaller type below. With only an
 * address, it takes the main line and is not repeated; with neither, a dash fills the place.
 */
const Lugar = ({ rotulo, nome, endereco }: { rotulo: string; nome: string; endereco: string }) => (
  <div>
    <dt className="text-sm text-slate-600">{rotulo}</dt>
    <dd className="text-slate-900">
      {nome || endereco || '—'}
      {nome && endereco && <span className="block text-sm text-slate-600">{endereco}</span>}
    </dd>
  </div>
)

/**
 * Cargo and notes reuse Lugar by passing their text as nome and leaving the address blank. Notes
 * get no row when there are none, while a cargo without a description still shows its label and a
 * dash.
 */
const ResumoDaMissao = ({ missao: { origem, destino, carga, observacoes } }: { missao: Escolta }) => (
  <dl className="cartao flex flex-col gap-3">
    <Lugar rotulo="De" {...origem} />
    <Lugar rotulo="Para" {...destino} />
    <Lugar rotulo="Carga" nome={carga.descricao} endereco="" />
    {observacoes && <Lugar rotulo="Observações" nome={observacoes} endereco="" />}
  </dl>
)

/**
 * Limits the rows drawn, not the events read.
 */
const NA_TELA = 30

function LinhaDoTempo({ missao, eventos }: { missao: Escolta; eventos: readonly EventoDeEscolta[] }) {
  // Events for which rotuloDoEvento gives no text are dropped here, before the cut. Out of 40
  // events with 15 lacking text, all 25 others appear; cutting first could have lost some of them.
  const linhas = eventos.flatMap(evento => {
    const texto = rotuloDoEvento(evento, missao)
    return texto ? { id: evento.id, em: evento.em, texto } : []
  })
  // Avoids a card with a title and nothing under it, both when there are no events and when none
  // of them has a text.
  if (!linhas.length) return null
  return (
    <section className="cartao">
      <h3 className="mb-2 font-semibold text-slate-900">O que já aconteceu</h3>
      <ol className="flex flex-col gap-2 text-sm">
        {linhas.slice(0, NA_TELA).map(({ id, em, texto }) => (
          <li key={id} className="flex gap-3">
            <time dateTime={em} className="shrink-0 text-slate-600 tabular-nums">
              {quandoFoi(em)}
            </time>
            <span className="min-w-0 break-words text-slate-900">{texto}</span>
          </li>
        ))}
      </ol>
    </section>
  )
}
