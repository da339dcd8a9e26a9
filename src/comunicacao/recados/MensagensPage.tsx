/*
 * Offers the messages screen in two forms, chosen by whether the person may read the whole message
 * collection. Those who may get the list of conversations beside the open one; the others get just
 * their own conversation with the central. Which conversation is open lives in the URL parameter
 * "com", and the list rows and the conversation panel both follow from it.
 */
import { limitar, ordenarPor } from '@nuvem/cliente/banco'
import { MessagesSquare } from 'lucide-react'
import { useMemo } from 'react'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { normalizarTexto } from '@/data/texto/basico'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useFiltrosDaTela, useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { comParametros, useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { DuasColunas } from '../conversas/tela/DuasColunas'
import { type ConversaNaLinha, LinhaDaConversa } from '../conversas/tela/LinhaDaConversa'
import { abreTela } from '../conversas/visibilidade'
import { ConversaDaPessoa } from './ConversaDaPessoa'
import type { ConversaComACentral } from './tipos'

const VISTAS = { todas: 'Todas', 'por-ler': 'Por ler' }

/** As que cabem numa lista; quem procura um nome procura em todas. */
const MAIS_RECENTES = 200
const A_CENTRAL = 'Central'
/** Quem atende na central também anda na rua, e tem a conversa dele. */
const COM_VOCE = `${A_CENTRAL} (com você)`

/**
 * The user's own conversation is seen from the field side, all others from the central. With
 * porLer at central 3 and campo 1, the row shows 1 and the name COM_VOCE if it is the user's own,
 * and 3 with the stored name otherwise.
 */
const naLinha = (conversa: ConversaComACentral, uid: string): ConversaNaLinha => {
  const minha = conversa.threadUid === uid
  const lado = minha ? 'campo' : 'central'
  return {
    conversaId: conversa.threadUid,
    nome: minha ? COM_VOCE : conversa.nome,
    naoLidas: conversa.porLer[lado],
    ultimaMsgEm: conversa.ultimaEm,
    ultimaMsgTexto: conversa.ultimoTexto,
    ultimaMsgDirecao: conversa.ultimaOrigem === 'central' ? 'saida' : 'entrada',
    atribuidoA: null,
  }
}

export function MensagensPage() {
  const { ator, uid } = useAuth()
  // Without a uid there is no conversation to point at, so nothing is drawn until both values
  // exist.
  if (!ator || !uid) return null
  return (
    <Pagina>
      {leColecaoInteira('mensagens', ator) ? (
        <ConversasDaCentral uid={uid} />
      ) : (
        <DuasColunas
          lista={null}
          aberta
          conversa={<ConversaDaPessoa threadUid={uid} nome={A_CENTRAL} lado="campo" />}
        />
      )}
    </Pagina>
  )
}

function ConversasDaCentral({ uid }: { uid: string }) {
  const { ator } = useAuth()
  const [parametros, trocar] = useParametrosDaUrl()
  const [{ busca }, mudar] = useFiltrosDaTela({ busca: '' })
  const [vista, setVista] = useVistaDaTela('vista', VISTAS)
  // An empty string means that no conversation is open. The layout, the title and the panel below
  // all test for it, and going back is done with abrir('').
  const abertaId = parametros.get('com') ?? ''
  const abrir = (com: string) => trocar(comParametros({ com }))
  // The search and the names go through the same normalisation, which is what makes them
  // comparable further down.
  const procurado = normalizarTexto(busca)
  // Names are matched here and not in the query, so a limit would hide older matches. It is
  // therefore dropped as soon as something is searched: with 500 conversations, an empty search
  // reads the latest 200 and a typed name reads all 500.
  const { data, carregando, erro } = useCollection(
    'mensagens_conversas',
    ordenarPor('ultimaEm', 'desc'),
    ...(procurado ? [] : [limitar(MAIS_RECENTES)]),
  )
  const conversas = useMemo(() => data.map(conversa => naLinha(conversa, uid)), [data, uid])
  // An empty search matches every name. Under "por-ler" the open conversation stays listed even
  // with nothing unread; otherwise its row would vanish as soon as reading it brought the count to
  // zero.
  const visiveis = conversas.filter(
    ({ conversaId, nome, naoLidas }) =>
      normalizarTexto(nome).includes(procurado) && (vista === 'todas' || naoLidas > 0 || conversaId === abertaId),
  )
  // Supplies a name when the open person is not among the conversations read, either because
  // nobody has written yet or because theirs falls outside the latest 200.
  const { data: perfil } = useDoc('usuarios', abertaId)
  // Looked up in conversas and not in visiveis, so a filter or search that hides the row does not
  // take the name from the open panel.
  const aberta = conversas.find(({ conversaId }) => conversaId === abertaId)

  const lista = (
    <>
      <div className="flex flex-col gap-2 border-b border-slate-200 p-3">
        <CaixaDeBusca valor={busca} aoMudar={texto => mudar({ busca: texto })} placeholder="Nome da pessoa" />
        <Segmentos rotulo="Quais conversas" valor={vista} opcoes={VISTAS} aoMudar={setVista} />
      </div>
      <nav tabIndex={-1} aria-label="Conversas" className="min-h-0 flex-1 overflow-y-auto outline-none">
        {carregando && !conversas.length && (
          <div className="p-3">
            <Esqueleto linhas={6} altura="h-12" />
          </div>
        )}
        {visiveis.map(conversa => (
          <LinhaDaConversa
            key={conversa.conversaId}
            conversa={conversa}
            aberta={conversa.conversaId === abertaId}
            aoAbrir={() => abrir(conversa.conversaId)}
          />
        ))}
        {!carregando && !visiveis.length && (
          <Vazio
            aoLimpar={busca ? () => mudar({ busca: '' }) : undefined}
            titulo={conversas.length ? 'Nenhuma conversa neste filtro' : 'Nenhuma conversa ainda'}
            dica={
              conversas.length
                ? 'Veja em "Todas", ou procure por outro nome.'
                : 'Uma conversa começa quando a central chama alguém no mapa da equipe, ou quando a pessoa escreve.'
            }
            acao={
              !conversas.length &&
              ator &&
              abreTela(ator, 'equipe-mapa') && <LinkDeRota to="/app/equipe-mapa">Abrir o mapa da equipe</LinkDeRota>
            }
          />
        )}
      </nav>
    </>
  )
  // On narrow screens the page title gives way to the open conversation. The key on
  // ConversaDaPessoa makes a fresh panel for each person, so a draft typed to one is not carried
  // over to the next.
  return (
    <>
      <div className={abertaId ? 'max-lg:hidden' : undefined}>
        <TituloDaPagina subtitulo="As conversas da central com quem está na rua." />
      </div>
      {erro && <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as conversas')} />}
      <DuasColunas
        lista={lista}
        aberta={abertaId !== ''}
        conversa={
          abertaId ? (
            <ConversaDaPessoa
              key={abertaId}
              threadUid={abertaId}
              nome={abertaId === uid ? COM_VOCE : (aberta?.nome ?? perfil?.nome ?? 'Conversa')}
              lado={abertaId === uid ? 'campo' : 'central'}
              aoVoltar={() => abrir('')}
            />
          ) : (
            <Vazio icone={<MessagesSquare />} titulo="Escolha uma conversa" />
          )
        }
      />
    </>
  )
}
