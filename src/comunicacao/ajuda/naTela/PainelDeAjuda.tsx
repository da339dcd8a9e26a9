/*
 * Draws the help drawer of one screen and decides what fills it: a loading error, a skeleton, a
 * chosen article, search results, or the screen's own article with its narrated lessons. Two
 * pieces of state steer that choice, the search text and the picked article, and both start from
 * what the caller passes in. Picking a result sets the article and typing again drops it. The
 * footer depends on the person: the platform team gets a link to client requests, and others get
 * the support actions only if they may open that screen.
 */
import { ArrowLeft, LifeBuoy } from 'lucide-react'
import { useMemo, useState } from 'react'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { useAuth } from '@/sessao/contexto'
import { abridorDeTelas } from '@/sessao/permissoes/decidir'
import { tituloDaTela } from '@/shell/casca/telaAtual'
import { NovoPedido } from '../../suporte/NovoPedido'
import { useProgressoDasAulas } from '../aulas/useProgressoDasAulas'
import { ListaDeAulas } from '../central/ListaDeAulas'
import { ResultadosDaAjuda } from '../central/ResultadosDaAjuda'
import { moduloDasTelas } from '../modulosDaAjuda'
import type { TopicoDaAjuda } from '../tipos'
import { topicosDaAjuda } from '../topicosDaAjuda'
import { useConteudoDaAjuda } from '../useConteudoDaAjuda'
import { ArtigoNaTela } from './ArtigoNaTela'

interface PropsDoPainel {
  chaveDaTela: string
  caminho: string
  /** As respostas do suporte por ler; para a equipe da plataforma, os pedidos que esperam. */
  respostasNovas: number
  aoFechar: () => void
  /** Quem está aqui é da equipe da plataforma, no ambiente de um cliente. */
  ehDono: boolean
  /**
   * These three only seed the state on the first render; changing them while the panel stays
   * mounted does not move it to another article or search.
   */
  artigoInicial?: string
  focoInicial?: string
  buscaInicial?: string
}

/**
 * `foco` names a part of the article as type and position, such as "tarefa-0", the form that
 * useFocoNoArtigo looks up in `data-foco`.
 */
interface Escolha {
  artigo: string
  foco?: string
}

function PedirAoSuporte({
  tela,
  caminho,
  respostasNovas,
  aoFechar,
}: Pick<PropsDoPainel, 'caminho' | 'respostasNovas' | 'aoFechar'> & { tela: string }) {
  const [novo, setNovo] = useState(false)
  return (
    <>
      <LinkDeRota to="/app/suporte" onClick={aoFechar} className="mr-auto font-medium text-marca-700 hover:underline">
        {respostasNovas > 0 ? `Ler as respostas (${respostasNovas})` : 'Meus pedidos'}
      </LinkDeRota>
      <Botao variante="secundario" icone={<LifeBuoy aria-hidden size={16} />} onClick={() => setNovo(true)}>
        Falar com o suporte
      </Botao>
      {novo && <NovoPedido de={`${tela} (${caminho})`} aoFechar={() => setNovo(false)} />}
    </>
  )
}

export function PainelDeAjuda(props: PropsDoPainel) {
  const { chaveDaTela, caminho, respostasNovas, aoFechar, ehDono, artigoInicial, focoInicial, buscaInicial } = props
  const { role, permissoes, isSuperAdmin, orgId } = useAuth()
  const { modulo, visiveis, aulas, erro, tentarDeNovo } = useConteudoDaAjuda()
  const progresso = useProgressoDasAulas()
  const [busca, setBusca] = useState(buscaInicial ?? '')
  const [escolha, setEscolha] = useState<Escolha | null>(
    artigoInicial ? { artigo: artigoInicial, foco: focoInicial } : null,
  )
  const topicos = useMemo(() => topicosDaAjuda(visiveis, [], [], moduloDasTelas), [visiveis])

  const tela = tituloDaTela(chaveDaTela, role)
  // Null both while the module is still loading and when this screen has no article; conteudo()
  // tells the two apart by testing `modulo` first.
  const daTela = modulo?.artigoDaTela(chaveDaTela) ?? null
  // The id is looked up among the visible articles, so an id from outside that the person cannot
  // see, or that does not exist, finds nothing and the panel falls back to the search or to the
  // screen's help.
  const escolhido = escolha && visiveis.find(({ id }) => id === escolha.artigo)
  const aulasDaTela = aulas.filter(({ telas }) => telas.includes(chaveDaTela))

  function escolher({ artigoId, tipo, posicao }: TopicoDaAjuda) {
    // Position 0 is a real part, hence the comparison with undefined: type "tarefa" at position 0
    // gives "tarefa-0". A topic without an article is ignored.
    if (artigoId) setEscolha({ artigo: artigoId, foco: posicao === undefined ? undefined : `${tipo}-${posicao}` })
  }

  // The order of the cases matters: a chosen article comes before the search, so it can open over
  // the results while the search text stays there to go back to.
  function conteudo() {
    if (erro) return <ErroComTentar mensagem={erro} aoTentar={tentarDeNovo} />
    if (!modulo) return <Esqueleto linhas={6} />
    // The back button is left out when the article is the screen's own and there is no search,
    // because going back would show the same article again.
    if (escolhido)
      return (
        <>
          {(busca.trim() || escolhido !== daTela) && (
            <Botao
              variante="fantasma"
              icone={<ArrowLeft aria-hidden size={16} />}
              onClick={() => setEscolha(null)}
              className="-ml-3.5 self-start"
            >
              {busca.trim() ? 'Voltar aos resultados' : 'Ajuda desta tela'}
            </Botao>
          )}
          <ArtigoNaTela compacto artigo={escolhido} foco={escolha?.foco} />
        </>
      )
    // Trimmed, so a search made only of spaces still shows the screen's help.
    if (busca.trim())
      return (
        <ResultadosDaAjuda valor={busca} topicos={topicos} escolher={escolher} seNada="Tente com outras palavras." />
      )
    return (
      <>
        {daTela ? (
          <ArtigoNaTela compacto artigo={daTela} />
        ) : (
          <p className="text-slate-600">
            Ainda não há um texto sobre "{tela}". Procure acima pelo que você precisa fazer.
          </p>
        )}
        {aulasDaTela.length > 0 && (
          <section className="flex flex-col gap-2">
            <h3 className="font-semibold text-slate-900">Aulas com narração</h3>
            <ListaDeAulas aulas={aulasDaTela} empresa={orgId} progresso={progresso} rotulo="Aulas desta tela" semPara />
          </section>
        )}
      </>
    )
  }

  return (
    <Gaveta
      aberto
      aoFechar={aoFechar}
      titulo="Ajuda"
      subtitulo={tela}
      rodape={
        ehDono ? (
          <LinkDeRota to="/console?secao=pedidos" onClick={aoFechar}>
            Pedidos dos clientes{respostasNovas > 0 && ` (${respostasNovas})`}
          </LinkDeRota>
        ) : (
          abridorDeTelas(role, permissoes, isSuperAdmin)('suporte') && (
            <PedirAoSuporte tela={tela} caminho={caminho} respostasNovas={respostasNovas} aoFechar={aoFechar} />
          )
        )
      }
    >
      <div className="flex flex-col gap-5">
        <div className="flex">
          <CaixaDeBusca
            valor={busca}
            aoMudar={texto => {
              setBusca(texto)
              // Without this the open article would keep covering the results of the new search.
              setEscolha(null)
            }}
            placeholder="O que você precisa fazer?"
          />
        </div>
        {conteudo()}
        <LinkDeRota to="/app/central-ajuda" onClick={aoFechar}>
          Abrir a Central de Ajuda
        </LinkDeRota>
      </div>
    </Gaveta>
  )
}
