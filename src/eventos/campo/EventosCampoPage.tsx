/*
 * The coordinator's phone screen, switching between the agenda, the houses' route, face capture,
 * the figures and a single night. The address holds the state: with a night in it, that night's
 * parts replace the tabs; otherwise the chosen tab shows. Rights filter both tabs and parts, and a
 * value in the address that isn't permitted falls back to the first one that is. The agenda lays
 * local crew changes over the last list read from the server, until the next list arrives.
 */
import { onde } from '@nuvem/cliente/banco'
import { ArrowLeft, Plus } from 'lucide-react'
import { type ComponentType, lazy, Suspense, useLayoutEffect, useState } from 'react'
import { canalDoAparelho } from '@/data/aparelho/canalDoAparelho'
import { copiarQuandoChegar, NAO_COPIOU } from '@/data/aparelho/copiar'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { useRepetirEnquantoVisivel } from '@/data/leituras/useRepetirEnquantoVisivel'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { useTelaDeCelular, VoltarFechaJanelas } from '@/data/ui/janelas/voltarFechaJanela'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { comParametros, useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { useAuth } from '@/sessao/contexto'
import { useChaveDaTela } from '@/shell/casca/telaAtual'
import { nomeDoEvento } from '../agenda/alertas'
import { abreAba, temAba } from '../direitos'
import { ConferenciaDaCasa } from '../equipe/ConferenciaDaCasa'
import { linkDoConvite, textoDoConvite } from '../noite/mensagens'
import { FechamentoDaNoite } from '../relatorio/FechamentoDaNoite'
import { OcorrenciasDaNoite } from '../relatorio/OcorrenciasDaNoite'
import { SemEvento } from '../relatorio/SemEvento'
import { RotaDaNoiteNoApp } from '../rotas/naRua/RotaDaNoiteNoApp'
import type { Evento } from '../tipos'
import { BiDoCampo } from './BiDoCampo'
import { CartaoDoEvento } from './CartaoDoEvento'
import { EscolherPrestador } from './EscolherPrestador'
import type { EventoNoCampo } from './eventoNoCampo'
import { eventosAcao } from './eventosAcao'
import { FormularioDoEventoNoApp } from './FormularioDoEventoNoApp'
import { fraseDoServidor } from './fraseDoServidor'
import { JanelaDaFila } from './JanelaDaFila'
import type { PessoaDoCampo } from './servidor/eventosAcao.funcao'
import { TermoNoApp } from './TermoNoApp'
import { useAgendaDoCampo } from './useAgendaDoCampo'

/**
 * The capture module is loaded when it is first rendered, not with the page. React's lazy expects
 * a default export, so the named one is wrapped as such.
 */
const FaceCaptureModal = lazy(async () => ({
  default: (await import('@/ponto/rosto/cadastro/FaceCaptureModal')).FaceCaptureModal,
}))

/**
 * One section of a night: valor is what the address stores, and Conteudo receives the event
 * already read.
 */
interface ParteDaNoite {
  valor: string
  rotulo: string
  /** Qualquer destas abas a abre. */
  abas: readonly string[]
  Conteudo: ComponentType<{ evento: Evento }>
}

function NaCasa({ evento }: { evento: Evento }) {
  // Only this read holds the screen back. The people's records may still be loading, and that is
  // passed on as lendoFichas instead.
  const { data: presencas, ...leitura } = useCollection('eventos_presencas', onde('eventoId', '==', evento.id))
  const { data: prestadores, carregando } = useCollection('prestadores')
  // Sem elas, toda a equipe "não chegou", e alguém seria chamado no lugar de quem está lá.
  return (
    <AguardarLeitura leitura={estadoDasLeituras(leitura)} oQue="quem está na casa">
      <ConferenciaDaCasa evento={evento} presencas={presencas} prestadores={prestadores} lendoFichas={carregando} />
    </AguardarLeitura>
  )
}

function Termo({ evento }: { evento: Evento }) {
  const { ator } = useAuth()
  // Showing this part goes by abreAba, in usePartes; acting in it goes by temAba. The two answers
  // can differ, so keep both checks.
  return <TermoNoApp eventoId={evento.id} age={!!ator && temAba(ator, 'eventos-campo-termo')} />
}

/**
 * Order matters: the first part a person may open is the one shown when the address names none.
 */
const PARTES_DA_NOITE: readonly ParteDaNoite[] = [
  { valor: 'casa', rotulo: 'Na casa', abas: ['eventos-campo', 'eventos-campo-escala'], Conteudo: NaCasa },
  { valor: 'ocorrencias', rotulo: 'Ocorrências', abas: ['eventos-campo-ocorrencias'], Conteudo: OcorrenciasDaNoite },
  { valor: 'relatorio', rotulo: 'Relatório', abas: ['eventos-campo-relatorio'], Conteudo: FechamentoDaNoite },
  { valor: 'termo', rotulo: 'Termo', abas: ['eventos-campo-termo'], Conteudo: Termo },
]

function usePartes() {
  const { ator } = useAuth()
  // Without a signed-in ator the list is empty, which also takes away the button that opens a
  // night.
  return PARTES_DA_NOITE.filter(({ abas }) => !!ator && abas.some(aba => abreAba(ator, aba)))
}

interface PropsDaNoite {
  id: string
  parte: string
  aoTrocar: (parte: string) => void
  aoVoltar: () => void
}

function NoiteNoApp({ id, parte, aoTrocar, aoVoltar }: PropsDaNoite) {
  const { data: evento, ...leitura } = useDoc('eventos', id)
  const partes = usePartes()
  // The part comes from the address and may be empty or not permitted. For someone with just
  // 'casa' and 'termo', both '' and 'relatorio' open 'casa'. With no permitted part this is
  // undefined.
  const aberta = partes.find(({ valor }) => valor === parte) ?? partes[0]
  // SemEvento covers every case without content, and gets the read's state to tell them apart. The
  // key by event id remounts the part when the night changes, so state typed for one night doesn't
  // carry over to another.
  return (
    <>
      <div className="flex items-center gap-2">
        <Botao variante="fantasma" icone={<ArrowLeft aria-hidden size={16} />} onClick={aoVoltar}>
          Agenda
        </Botao>
        {evento && <h2 className="min-w-0 truncate font-semibold text-slate-900">{nomeDoEvento(evento)}</h2>}
      </div>
      {evento && aberta ? (
        <>
          <Segmentos rotulo="Parte da noite" valor={aberta.valor} opcoes={partes} aoMudar={aoTrocar} />
          <aberta.Conteudo key={evento.id} evento={evento} />
        </>
      ) : (
        <SemEvento {...leitura} />
      )}
    </>
  )
}

function AgendaDoCampo({ aoAbrir }: { aoAbrir: ((id: string) => void) | null }) {
  const { ator } = useAuth()
  // A counter handed to the agenda hook; raising it asks for another read.
  const [vez, setVez] = useState(0)
  // Crew changes by event id, tied through desde to the very list they were made on.
  const [mudados, setMudados] = useState<{ desde?: readonly EventoNoCampo[]; porId: Record<string, EventoNoCampo> }>({
    porId: {},
  })
  // Holds the id, not the event, so the window follows the newest version in the list, and goes
  // away if the event leaves it. The form below holds the event itself, as it was when editing
  // began.
  const [vendoEquipe, setVendoEquipe] = useState('')
  const [editando, setEditando] = useState<EventoNoCampo | 'novo' | null>(null)
  const [convidando, setConvidando] = useState('')
  const { eventos: lidos, erro: semLer } = useAgendaDoCampo(vez)
  const { gravar } = useGravacao({ frase: erro => fraseDoServidor(erro, 'Não consegui copiar o convite.') })
  const recarregar = () => setVez(v => v + 1)
  // The periodic reread pauses while the crew window or the form is open, so the list isn't
  // swapped under someone at work. Saving the form still rereads at once, through recarregar.
  useRepetirEnquantoVisivel(!vendoEquipe && !editando, recarregar)
  const cria = !!ator && temAba(ator, 'eventos-campo-criar')
  const escala = !!ator && temAba(ator, 'eventos-campo-escala')
  // Just the absence of any list takes over the screen. Once there is one, a failed reread becomes
  // a notice above it and the cards stay. Hooks must stay above this return, because React needs
  // the same ones on each render.
  if (!lidos)
    return semLer ? (
      <ErroComTentar mensagem={fraseDoServidor(semLer, 'Não consegui abrir a agenda.')} aoTentar={recarregar} />
    ) : (
      <Esqueleto linhas={4} altura="h-28" />
    )
  // O que se mudou aqui vale até chegar a leitura seguinte, que já o traz.
  const daqui = mudados.desde === lidos ? mudados.porId : {}
  // The list is compared by identity, so any new array drops the local changes, even if its
  // contents are equal. Until then, a card changed here from 3 to 4 confirmed shows 4, in the same
  // position as before.
  const eventos = lidos.map(evento => daqui[evento.id] ?? evento)
  const daEquipe = eventos.find(({ id }) => id === vendoEquipe)

  // Fetches the invitation's link data and builds the message. Times in the reply win over the
  // card's, which fill in for empty ones: a reply with no horaInicio and a card with 22:00 writes
  // 22:00.
  async function lerConvite(evento: EventoNoCampo): Promise<string> {
    const { convite } = await eventosAcao({ acao: 'linkConvite', eventoId: evento.id })
    const { orgId, token, empresa, descricaoConvite, endereco, modo, evento: noite } = convite!
    return textoDoConvite({
      empresa,
      localNome: evento.localNome,
      nomeEvento: evento.nome,
      descricao: descricaoConvite,
      data: evento.data,
      horaInicio: noite.horaInicio || evento.horaInicio,
      horaFim: noite.horaFim || evento.horaFim,
      horaChegada: noite.horaChegada || evento.horaChegada,
      endereco,
      url: linkDoConvite(orgId, evento.id, token),
      modo,
    })
  }
  async function convidar(evento: EventoNoCampo) {
    setConvidando(evento.id)
    await gravar(
      async () => {
        // The promise goes in still pending: some browsers refuse a clipboard write that starts
        // only after waiting on the network, no longer tied to the tap. A false result is thrown,
        // so that a copy that didn't happen isn't announced as done.
        if (!(await copiarQuandoChegar(lerConvite(evento)))) throw new Error(NAO_COPIOU)
        return 'Convite copiado com o link — cole no grupo do WhatsApp.'
      },
      '',
      evento.id,
    )
    setConvidando('')
  }

  // A null callback removes the card's button, so rights are applied here and not in the card.
  // When the crew window reports a change, daqui is spread first: earlier changes on the same list
  // are kept, and those from an older list are left behind.
  return (
    <>
      {semLer && (
        <Aviso papel="status">A agenda pode ter mudado: {fraseDoServidor(semLer, 'não consegui lê-la de novo.')}</Aviso>
      )}
      {cria && (
        <Botao className="self-start" icone={<Plus aria-hidden size={16} />} onClick={() => setEditando('novo')}>
          Novo evento
        </Botao>
      )}
      {eventos.length ? (
        <ul className="grid gap-3 lg:grid-cols-2">
          {eventos.map(evento => (
            <CartaoDoEvento
              key={evento.id}
              evento={evento}
              convidando={convidando === evento.id}
              aoAbrir={aoAbrir && (({ id }) => aoAbrir(id))}
              aoEditar={cria ? setEditando : null}
              aoVerEquipe={escala ? ({ id }) => setVendoEquipe(id) : null}
              aoConvidar={escala ? noite => void convidar(noite) : null}
            />
          ))}
        </ul>
      ) : (
        <Vazio titulo="Nenhum evento nas próximas semanas." />
      )}
      {daEquipe && (
        <JanelaDaFila
          evento={daEquipe}
          aoMudar={evento => setMudados({ desde: lidos, porId: { ...daqui, [evento.id]: evento } })}
          aoFechar={() => setVendoEquipe('')}
        />
      )}
      {editando && (
        <FormularioDoEventoNoApp
          evento={editando === 'novo' ? null : editando}
          aoSalvar={recarregar}
          aoFechar={() => setEditando(null)}
        />
      )}
    </>
  )
}

/** Quem a porta não reconhece se fotografa de novo. O retrato da ficha fica, e a central sabe que está velho. */
function RefazerRosto() {
  const [procurando, setProcurando] = useState(false)
  // Setting a person is what opens the capture; finishing and closing both clear it, which
  // unmounts the window.
  const [pessoa, setPessoa] = useState<PessoaDoCampo | null>(null)
  return (
    <>
      <p className="text-sm text-slate-700">Fotografe de novo quem a porta não reconhece.</p>
      <Botao className="self-start" onClick={() => setProcurando(true)}>
        Escolher a pessoa
      </Botao>
      {procurando && (
        <EscolherPrestador
          titulo="Refazer o rosto de quem?"
          aoFechar={() => setProcurando(false)}
          aoEscolher={escolhida => {
            // The search closes as the person is set, so the two windows aren't open together.
            setProcurando(false)
            setPessoa(escolhida)
          }}
        />
      )}
      {pessoa && (
        <Suspense>
          <FaceCaptureModal
            colecao="biometria_eventos"
            pessoaId={pessoa.id}
            nome={pessoa.nome}
            mantemRetrato
            aoConcluir={() => setPessoa(null)}
            aoFechar={() => setPessoa(null)}
          />
        </Suspense>
      )}
    </>
  )
}

const DA_AGENDA = ['eventos-campo', 'eventos-campo-agenda', 'eventos-campo-criar', 'eventos-campo-escala']

/**
 * The agenda also accepts the tabs of every night part, because a night is reached through it:
 * someone with just 'eventos-campo-relatorio' still needs the list to get there. The order decides
 * which tab opens by default.
 */
const ABAS = [
  { valor: 'agenda', rotulo: 'Agenda', abas: [...DA_AGENDA, ...PARTES_DA_NOITE.flatMap(({ abas }) => abas)] },
  { valor: 'casas', rotulo: 'Casas', abas: ['eventos-campo-rota'] },
  { valor: 'rosto', rotulo: 'Rosto', abas: ['eventos-campo-rosto'] },
  { valor: 'bi', rotulo: 'BI', abas: ['eventos-campo-bi'] },
]

/** O celular inteiro, com as janelas que se abrem por cima: na porta da casa, uma só clara já ofuscaria. */
function usePaginaNoturna(): void {
  // A layout effect runs before the browser paints, so the light page doesn't flash first. The
  // class sits on the body, outside this component, and has to be removed on leaving or other
  // screens would stay dark.
  useLayoutEffect(() => {
    if (canalDoAparelho() === 'web-computador') return
    const { classList } = document.body
    classList.add('noturno')
    return () => classList.remove('noturno')
  }, [])
}

/** O celular do coordenador, na porta da casa. */
export function EventosCampoPage() {
  usePaginaNoturna()
  useTelaDeCelular(true)
  const { ator } = useAuth()
  // Cada função do aplicativo tem o seu endereço, que o abre nela.
  const funcao = useChaveDaTela()
  // The screen key 'eventos-campo-bi' gives 'bi'; a key in no tab gives 'agenda'. This is the
  // default used when the address has no aba.
  const deSempre = ABAS.find(({ abas }) => abas.includes(funcao))?.valor ?? 'agenda'
  const [{ aba, noite, parte }, mudar] = useFiltrosDaTela({ aba: deSempre, noite: '', parte: '' })
  const [, irPara] = useParametrosDaUrl()
  const partes = usePartes()
  const minhas = ABAS.filter(({ abas }) => !!ator && abas.some(uma => abreAba(ator, uma)))
  // The address may name a tab this person can't open, so it is looked up among the permitted
  // ones. With none permitted the value is undefined and no tab content is drawn.
  const aberta = minhas.find(({ valor }) => valor === aba)?.valor ?? minhas[0]?.valor
  // Com uma entrada no histórico: o botão de voltar do celular traz da noite para a agenda.
  const abrirNoite = (id: string) => irPara(comParametros({ noite: id, parte: '' }))
  // A night in the address wins over the tab. Going back clears parte along with noite, so the
  // next night starts at its first part.
  return (
    <VoltarFechaJanelas value={true}>
      <div className="mx-auto flex w-full max-w-4xl flex-col gap-4 p-4">
        <TituloDaPagina />
        {noite ? (
          <NoiteNoApp
            id={noite}
            parte={parte}
            aoTrocar={nova => mudar({ parte: nova })}
            aoVoltar={() => mudar({ noite: '', parte: '' })}
          />
        ) : (
          <>
            {minhas.length > 1 && (
              <Segmentos
                rotulo="O que fazer"
                valor={aberta ?? ''}
                opcoes={minhas}
                aoMudar={nova => mudar({ aba: nova })}
              />
            )}
            {aberta === 'agenda' && <AgendaDoCampo aoAbrir={partes.length ? abrirNoite : null} />}
            {aberta === 'casas' && <RotaDaNoiteNoApp />}
            {aberta === 'rosto' && <RefazerRosto />}
            {aberta === 'bi' && <BiDoCampo />}
          </>
        )}
      </div>
    </VoltarFechaJanelas>
  )
}
