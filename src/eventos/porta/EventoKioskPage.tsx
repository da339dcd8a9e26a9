/*
 * Runs the door screen of a house, either on its own tablet or in an administrator's browser. The
 * page settles which house it is, and PortaDaCasa then loads the door's data and picks one view
 * per render: error, loading, no event, closed event, rest or attendance. Choosing check-in or
 * check-out at rest sets acao, which opens the attendance; finishing clears it and brings the rest
 * screen back for the next person. Data comes from usePorta and is handed down.
 */
import { LogIn, LogOut, RefreshCw } from 'lucide-react'
import { useEffect, useState } from 'react'
import { Navigate } from 'react-router'
import { agoraEmMs, diaNoFuso, horaDoInstante } from '@/data/calendario/fuso'
import { diaEMes } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { useTemServidor } from '@/data/offline/useTemServidor'
import { useModelosDoRosto } from '@/data/rosto/useModelosDoRosto'
import { juntarClasses, pluralizar } from '@/data/texto/basico'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { APARENCIA_ORIGINAL, type AparenciaDoRelogio } from '@/ponto/aparencia/aparencia'
import { HoraDoRelogio, MolduraDoRelogio } from '@/ponto/aparencia/TelaDoRelogio'
import { AvisoDoRelogio, BotaoDoRelogio } from '@/ponto/bater/relogio/pecas'
import { useVigiaDoRelogio } from '@/ponto/bater/relogio/useVigiaDoRelogio'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { semSaida } from '../encerrar/transicoes'
import { equipeNasVagas } from '../noite/contasDaNoite'
import { horaDaApresentacao, janelaDoCheckin } from '../noite/horasDaNoite'
import type { Evento } from '../tipos'
import { AtendimentoNaPorta } from './AtendimentoNaPorta'
import { useEnvioDasNegadas } from './negadas'
import { estaEncerrado, portaAtende, quandoLiberaASaida } from './noitesDaPorta'
import { situacaoDoServidor } from './situacaoDoServidor'
import type { AcaoNaPorta } from './tentativas'
import { type Porta, type PortaAberta, usePorta } from './usePorta'

/**
 * Starts from the original clock look and changes just the size of the hour and the title.
 */
const NO_PORTAO: AparenciaDoRelogio = {
  ...APARENCIA_ORIGINAL,
  hora: { ...APARENCIA_ORIGINAL.hora, tamanho: 'p' },
  textos: { ...APARENCIA_ORIGINAL.textos, titulo: 'Check-in do evento' },
}
const CONFERIR_MS = 15_000

/** Quando o servidor respondeu por último; nulo até a primeira vez. */
function useUltimaResposta(): number | null {
  const online = useTemServidor()
  const [respondeuEm, anotar] = useState<number | null>(null)
  useEffect(() => {
    // While offline nothing is noted and the interval has been cleared, so the last time stays
    // frozen and grows older.
    if (!online) return
    // Noted at once as well, or the first 15 s online would still look like no answer.
    anotar(agoraEmMs())
    const relogio = setInterval(() => anotar(agoraEmMs()), CONFERIR_MS)
    return () => clearInterval(relogio)
  }, [online])
  return respondeuEm
}

/**
 * Warns when the server has been silent. It is shown while no action is chosen, so it doesn't get
 * in the way of an attendance, and it offers a reload only in the 'sem-conexao' state.
 */
function LinhaDoServidor({ agora }: { agora: number }) {
  const respondeuEm = useUltimaResposta()
  // The two times tick separately, so the answer may be newer than agora. With agora at 10:00:00
  // and an answer at 10:00:05, the maximum gives a silence of 0 s instead of -5 s.
  const { estado, texto } = situacaoDoServidor(respondeuEm, Math.max(agora, respondeuEm ?? 0))
  if (!texto) return null
  return (
    <div className="flex max-w-3xl flex-wrap items-center justify-center gap-3">
      <p
        role="status"
        className={juntarClasses(
          'rounded-xl px-4 py-2 font-medium text-balance',
          estado === 'atencao' ? 'bg-amber-100 text-amber-950' : 'bg-red-700 text-white',
        )}
      >
        {texto}
      </p>
      {estado === 'sem-conexao' && (
        <BotaoDoRelogio className="flex items-center gap-2" onClick={() => location.reload()}>
          <RefreshCw aria-hidden size={18} /> ATUALIZAR
        </BotaoDoRelogio>
      )}
    </div>
  )
}

const quandoComeca = ({ data, horaInicio }: Evento) => `${diaEMes(data)}${horaInicio && ` às ${horaInicio}`}`
const nomeDaNoite = (evento: Evento) => [evento.nome, quandoComeca(evento)].filter(Boolean).join(' · ')

/**
 * Explains why there is nothing to attend. A cancelled night that the door would be serving now
 * takes the headline, so staff who turn up learn of it, and the next night is still shown below.
 */
function SemNoite({ eventos, agora }: Pick<Porta, 'eventos' | 'agora'>) {
  const hoje = diaNoFuso(agora)
  const cancelada = eventos.find(evento => evento.status === 'Cancelado' && portaAtende(evento, agora, hoje))
  // Keeps nights from today on that are neither cancelled nor closed, earliest date first and then
  // earliest presentation time. The filter makes a new array, so the sort doesn't reorder eventos;
  // with nothing left, proxima is undefined and its line disappears.
  const proxima = eventos
    .filter(e => e.data >= hoje && e.status !== 'Cancelado' && !estaEncerrado(e))
    .sort((a, b) => a.data.localeCompare(b.data) || horaDaApresentacao(a).localeCompare(horaDaApresentacao(b)))[0]
  const abre = proxima && janelaDoCheckin(proxima, agora, hoje).abreHHMM
  return (
    <div className="text-balance">
      <p className="text-3xl font-semibold">{cancelada ? 'Evento cancelado' : 'Nenhum evento agora'}</p>
      {cancelada && <p className="mt-2 text-xl">{nomeDaNoite(cancelada)}</p>}
      {proxima && (
        <p className="mt-2 text-xl text-(--textoSuave)">
          Próximo: {nomeDaNoite(proxima)}.{abre && ` A porta abre às ${abre}.`}
        </p>
      )}
    </div>
  )
}

function NoiteEncerrada({ evento }: { evento: Evento }) {
  const { encerradoMotivo, encerradoEm } = evento
  return (
    <div className="max-w-2xl rounded-2xl bg-(--superficie) p-8 text-balance">
      <p className="text-3xl font-semibold">Evento encerrado</p>
      <p className="mt-2 text-xl">
        {nomeDaNoite(evento)}
        {encerradoEm && ` — encerrado às ${horaDoInstante(encerradoEm)}`}
      </p>
      {encerradoMotivo && <p className="mt-2 text-lg text-(--textoSuave)">Motivo: {encerradoMotivo}</p>}
    </div>
  )
}

const BOTOES = {
  entrada: { rotulo: 'CHECK-IN', cor: 'bg-emerald-700', Icone: LogIn },
  saida: { rotulo: 'CHECK-OUT', cor: 'bg-blue-700', Icone: LogOut },
} as const

/**
 * The screen between people: the event, or a selector when several nights are open, the two
 * buttons and a headcount.
 */
function Descanso({ porta, aoEscolher }: { porta: PortaAberta; aoEscolher: (acao: AcaoNaPorta) => void }) {
  const { evento, noites, presencas, escolher } = porta
  // Anyone with a presence has arrived, even if already gone, so leaving doesn't make a person
  // missing again. With 10 on the team, 8 present in the list and 6 of those kept by semSaida, it
  // shows 6 in the house and 2 missing.
  const chegaram = new Set(presencas.map(({ prestadorId }) => prestadorId))
  const faltam = equipeNasVagas(evento).filter(({ prestadorId }) => !chegaram.has(prestadorId)).length
  const dentro = presencas.filter(semSaida).length
  // Null means there is no release time to announce, and the check-out hour is left out.
  const libera = quandoLiberaASaida(evento)
  return (
    <>
      <HoraDoRelogio hora={NO_PORTAO.hora} />
      {noites.length > 1 ? (
        <div className="w-full max-w-md text-left">
          <Selecao
            aria-label="Evento"
            value={evento.id}
            opcoes={noites.map(noite => ({ id: noite.id, nome: nomeDaNoite(noite) }))}
            aoEscolher={escolher}
          />
        </div>
      ) : (
        <p className="text-xl text-(--textoSuave) text-balance">
          {evento.nome && <b className="block text-2xl font-semibold text-(--texto)">{evento.nome}</b>}
          {quandoComeca(evento)}
        </p>
      )}
      <div className="grid w-full max-w-3xl gap-4 sm:grid-cols-2">
        {(['entrada', 'saida'] as const).map(acao => {
          const { rotulo, cor, Icone } = BOTOES[acao]
          return (
            <button
              key={acao}
              type="button"
              onClick={() => aoEscolher(acao)}
              className={juntarClasses(
                'flex min-h-28 items-center justify-center gap-4 rounded-3xl px-6 text-3xl font-semibold text-white transition-transform active:scale-[0.98] sm:min-h-44',
                cor,
              )}
            >
              <Icone aria-hidden size={40} />
              {rotulo}
            </button>
          )
        })}
      </div>
      <p className="text-lg text-(--textoSuave) tabular-nums">
        {pluralizar(dentro, 'pessoa', 'pessoas')} na casa · {faltam ? `faltam ${faltam}` : 'a equipe chegou toda'}
        {libera !== null && ` · check-out às ${horaDoInstante(libera)}`}
      </p>
    </>
  )
}

interface PropsDaPorta {
  localId: string
  dispositivoId: string
  ehTablet: boolean
}

/**
 * Joins the data, the face models and the chosen action for one house. The same component serves
 * the tablet and the administrator; ehTablet tells them apart.
 */
function PortaDaCasa({ localId, dispositivoId, ehTablet }: PropsDaPorta) {
  const porta = usePorta(localId, ehTablet)
  const modelos = useModelosDoRosto()
  const online = useTemServidor()
  // Null means rest; a value means someone is being attended.
  const [acao, escolher] = useState<AcaoNaPorta | null>(null)
  // Kept here so the marks survive from one attendance to the next. The initialiser runs once, and
  // the Map is changed in place, which causes no render and needs none.
  const [recentes] = useState(() => new Map<string, number>())
  // Hooks can't be skipped conditionally, so an administrator's browser calls these two with an
  // empty id in place of its own.
  useVigiaDoRelogio(ehTablet ? dispositivoId : '', modelos.erro)
  useEnvioDasNegadas(ehTablet ? dispositivoId : '')
  const { evento, abriu, erro, agora } = porta

  // The order of the tests matters. Errors come before the loading text, which would otherwise
  // hide them while the data or models fail to arrive. The closed test comes before acao, so an
  // event closed during an attendance takes the screen at once.
  const miolo = () => {
    if (erro)
      return (
        <>
          <AvisoDoRelogio>{mensagemDeErro(erro, 'carregar os dados da porta')}</AvisoDoRelogio>
          <BotaoDoRelogio onClick={() => location.reload()}>Tentar de novo</BotaoDoRelogio>
        </>
      )
    // Retrying the models needs no page reload, unlike a failure of the door's data above.
    if (modelos.erro)
      return (
        <>
          <AvisoDoRelogio>{modelos.erro}</AvisoDoRelogio>
          <BotaoDoRelogio onClick={modelos.tentarDeNovo}>Tentar de novo</BotaoDoRelogio>
        </>
      )
    if (!abriu || !modelos.prontos)
      return (
        <p role="status" className="animate-pulse text-xl text-(--textoSuave)">
          {abriu ? 'Preparando o reconhecimento…' : 'Abrindo a porta…'}
        </p>
      )
    if (!evento) return <SemNoite {...porta} />
    if (estaEncerrado(evento)) return <NoiteEncerrada evento={evento} />
    // Rebuilt with the event already tested, which gives the children a door whose event can't be
    // null.
    const aberta = { ...porta, evento }
    if (!acao) return <Descanso porta={aberta} aoEscolher={escolher} />
    return (
      <AtendimentoNaPorta
        porta={aberta}
        acao={acao}
        dispositivoId={dispositivoId}
        recentes={recentes}
        aoDescansar={() => escolher(null)}
      />
    )
  }

  return (
    <main className="h-dvh">
      <MolduraDoRelogio aparencia={NO_PORTAO} cliente={porta.casa?.nome} online={online}>
        {miolo()}
        {!acao && <LinhaDoServidor agora={agora} />}
      </MolduraDoRelogio>
    </main>
  )
}

/** A administração abre a porta de qualquer casa, para socorrer uma em que o tablet falhou. */
function EscolhaDaCasa({ aoEscolher }: { aoEscolher: (id: string) => void }) {
  // Only active houses are offered, though the collection holds the others too.
  const { data: casas } = useCollection('eventos_locais')
  return (
    <main className="flex h-dvh flex-col items-center justify-center gap-4 p-5">
      <h1 className="text-2xl font-semibold">De que casa é esta porta?</h1>
      <div className="w-full max-w-sm">
        <Selecao
          aria-label="Casa"
          ordenar
          value=""
          vazio="Escolha a casa…"
          opcoes={casas.filter(({ status }) => status === 'Ativo')}
          aoEscolher={aoEscolher}
        />
      </div>
    </main>
  )
}

/**
 * Decides who may open a door and for which house. A tablet is bound to the house in its profile
 * and never sees the selector; an administrator picks one; everybody else is sent to the home
 * page.
 */
export function EventoKioskPage() {
  const { profile, role, isSuperAdmin, user } = useAuth()
  const [casa, escolherCasa] = useState('')
  // Tested first and always returning, so a tablet missing its house gets an explanation and not a
  // redirect.
  if (profile?.role === 'Dispositivo') {
    const { eventoLocalId, dispositivoId } = profile
    return eventoLocalId && dispositivoId ? (
      <PortaDaCasa ehTablet localId={eventoLocalId} dispositivoId={dispositivoId} />
    ) : (
      <main className="flex h-dvh items-center justify-center p-5 text-center text-xl text-balance">
        Este tablet não tem casa. Peça à central para criar outro em "Aparelhos de Check-in".
      </main>
    )
  }
  if (!user || !(role === 'Admin' || isSuperAdmin)) return <Navigate to="/" replace />
  if (!casa) return <EscolhaDaCasa aoEscolher={escolherCasa} />
  // The key ties the state to the house: another id would mount a fresh door, with no action or
  // recent marks carried over. The user's uid stands in for the device id.
  return <PortaDaCasa key={casa} ehTablet={false} localId={casa} dispositivoId={user.uid} />
}
