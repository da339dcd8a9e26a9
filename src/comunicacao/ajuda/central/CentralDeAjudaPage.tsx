/*
 * Shows the help centre: a search box above either its home or the one place named by the address.
 * The parameters artigo, busca, modulo, trilha and ver decide what appears, and the buttons change
 * the screen by changing those parameters. Typed text is a local draft until the search is
 * submitted. Lesson progress is read once at this level and handed to the cards, lists and resume
 * links, so they agree with one another.
 */
import { ArrowLeft, Route } from 'lucide-react'
import { type ReactNode, useMemo, useState } from 'react'
import type { Artigo } from '@/data/salas/artigo'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { useAuth } from '@/sessao/contexto'
import { agruparPorSecao } from '@/shell/casca/menuDaPessoa'
import { useItensDoMenu } from '@/shell/casca/useItensDoMenu'
import { useNavegar } from '@/shell/inicio/navegar'
import { enderecoDaAula } from '../aulas/enderecos'
import { aulasEmAndamento, ordenarTrilhas } from '../aulas/progressoDasAulas'
import { useProgressoDasAulas } from '../aulas/useProgressoDasAulas'
import type { ConteudoDaAjuda } from '../conteudo/conteudo'
import { ehAdminDaAjuda, moduloDasTelas, modulosDaAjuda, tituloDoModulo } from '../modulosDaAjuda'
import { ArtigoNaTela } from '../naTela/ArtigoNaTela'
import type { Aula, TopicoDaAjuda } from '../tipos'
import { type TelaNaAjuda, topicosDaAjuda } from '../topicosDaAjuda'
import { useConteudoDaAjuda } from '../useConteudoDaAjuda'
import { CaixaDeBuscaDaAjuda } from './CaixaDeBuscaDaAjuda'
import { ListaDeAulas } from './ListaDeAulas'
import { ListaDoQuePedir } from './ListaDoQuePedir'
import { CartaoDoModulo, PaginaDoModulo } from './Modulos'
import { ResultadosDaAjuda } from './ResultadosDaAjuda'
import { RoteiroDeImplantacao } from './RoteiroDeImplantacao'
import { CartaoDaTrilha, PaginaDaTrilha } from './Trilhas'

/**
 * Flattens the person's menu into screens labelled with the title of their section's module. The
 * memo keeps the array stable, because the topics below are rebuilt whenever it changes.
 */
function useTelasDoMenu(): TelaNaAjuda[] {
  const noMenu = useItensDoMenu()
  return useMemo(
    () =>
      agruparPorSecao(noMenu).flatMap(({ id, itens }) =>
        itens.map(({ key, rotulo }) => ({ chave: key, rotulo, modulo: tituloDoModulo(id) })),
      ),
    [noMenu],
  )
}

const Secao = ({ titulo, children }: { titulo: string; children: ReactNode }) => (
  <section className="flex flex-col gap-2.5">
    <h2 className="text-base font-semibold text-slate-900">{titulo}</h2>
    {children}
  </section>
)

const EM_CARTOES = 'grid gap-3 sm:grid-cols-2 lg:grid-cols-3'

/**
 * The articles and lessons are the ones for this person, while modulo holds the full content that
 * trails and the implementation script draw on.
 */
interface PropsDoConteudo {
  modulo: ConteudoDaAjuda
  artigos: readonly Artigo[]
  aulas: readonly Aula[]
}

/** O lugar da Central está no endereço: voltar e mandar o link a um colega funcionam em todos. */
function Conteudo({ modulo, artigos, aulas }: PropsDoConteudo) {
  const { role, permissoes, isSuperAdmin, orgId } = useAuth()
  const navegar = useNavegar()
  const [endereco, irPara] = useParametrosDaUrl()
  const progresso = useProgressoDasAulas()
  const telas = useTelasDoMenu()
  const buscado = endereco.get('busca') ?? ''
  // Besides the draft, this remembers which searched text it was typed over, so that a change of
  // address can be told apart from typing.
  const [digitado, setDigitado] = useState({ texto: buscado, de: buscado })
  // When the address brings another search, through the back button for instance, the draft is
  // replaced during render. With "ferias" in the address, typing "pagar" keeps de as "ferias";
  // submitting makes the address "pagar" and both fields follow. The condition is then false, so
  // it does not loop.
  if (digitado.de !== buscado) setDigitado({ texto: buscado, de: buscado })
  const texto = digitado.texto

  // Each keystroke renders this component again; the memo keeps the same array, on which the
  // suggestions of the search box also depend.
  const topicos = useMemo(() => topicosDaAjuda(artigos, aulas, telas, moduloDasTelas), [artigos, aulas, telas])
  const modulos = useMemo(
    () => modulosDaAjuda(role, permissoes, isSuperAdmin, artigos, aulas),
    [role, permissoes, isSuperAdmin, artigos, aulas],
  )
  // Trails list their lessons from the full catalogue, and the person's own lessons serve to rank
  // them.
  const trilhas = ordenarTrilhas(modulo.TRILHAS, aulas, modulo.AULAS, progresso)
  const comRoteiro = ehAdminDaAjuda(role, isSuperAdmin)
  const abrirArtigo = (artigo: string) => irPara({ artigo })

  // A topic leads to one of three destinations, tried in this order: an article, a screen of the
  // system, or a lesson.
  function escolher({ tipo, artigoId, posicao, endereco: daAula, tela }: TopicoDaAjuda) {
    // Position 0 is valid, so it is compared with undefined; a truthiness test would lose the
    // focus on the first item.
    if (artigoId) irPara({ artigo: artigoId, ...(posicao !== undefined && { foco: `${tipo}-${posicao}` }) })
    else if (tela) void navegar(`/app/${tela}`)
    else {
      // The topic carries the lesson's address, but the resume point needs the lesson itself; if
      // none matches, nothing opens.
      const aula = aulas.find(({ endereco }) => endereco === daAula)
      // The lesson opens in another tab, and the progress made there reaches this page through the
      // progress hook.
      if (aula) open(enderecoDaAula(aula, progresso, orgId), '_blank', 'noreferrer')
    }
  }

  // An id that is unknown or not available to this person finds nothing, and the address then
  // falls through to the next case or to the home.
  const artigo = artigos.find(({ id }) => id === endereco.get('artigo'))
  const aberto = modulos.find(({ id }) => id === endereco.get('modulo'))
  const trilha = trilhas.find(t => t.trilha.id === endereco.get('trilha'))
  // For anyone who is not a help administrator this is false, so "ver=roteiro" typed in the
  // address shows the home.
  const ver = comRoteiro && endereco.get('ver')
  const emAndamento = aulasEmAndamento(aulas, progresso)

  // The order sets the precedence when several parameters are present: an article wins over a
  // search, a search over a module, and so on. Null means the home.
  function lugar(): ReactNode {
    if (artigo) return <ArtigoNaTela artigo={artigo} foco={endereco.get('foco') ?? undefined} />
    // Uses the submitted text and not the draft, so the results stay put while the person types a
    // new search.
    if (buscado) return <ResultadosDaAjuda valor={buscado} topicos={topicos} escolher={escolher} />
    if (aberto)
      return (
        <>
          <h2 className="text-xl font-semibold text-slate-900">{aberto.titulo}</h2>
          <PaginaDoModulo m={aberto} telas={telas} empresa={orgId} progresso={progresso} abrirArtigo={abrirArtigo} />
        </>
      )
    if (trilha) return <PaginaDaTrilha t={trilha} empresa={orgId} progresso={progresso} />
    if (ver === 'pedir')
      return <ListaDoQuePedir fases={modulo.ROTEIRO_DE_IMPLANTACAO} voltar={() => irPara({ ver: 'roteiro' })} />
    if (ver === 'roteiro')
      return (
        <RoteiroDeImplantacao
          fases={modulo.ROTEIRO_DE_IMPLANTACAO}
          aulas={modulo.AULAS}
          progresso={progresso}
          empresa={orgId}
          abrirArtigo={abrirArtigo}
          verOQuePedir={() => irPara({ ver: 'pedir' })}
        />
      )
    return null
  }

  // Called as a function and not rendered as a component: the null has to be tested below, and a
  // component defined inside this one would be a new type on each render, remounting its children
  // and losing their state.
  const daqui = lugar()
  return (
    <>
      <div className="print:hidden">
        <CaixaDeBuscaDaAjuda
          topicos={topicos}
          valor={texto}
          mudar={novo => setDigitado({ texto: novo, de: buscado })}
          escolher={escolher}
          buscarTudo={() => irPara({ busca: texto.trim() })}
        />
      </div>
      {daqui ? (
        <>
          <Botao
            variante="fantasma"
            icone={<ArrowLeft aria-hidden size={16} />}
            onClick={() => irPara({})}
            className="-ml-3.5 self-start print:hidden"
          >
            Início da ajuda
          </Botao>
          {daqui}
        </>
      ) : (
        <>
          {emAndamento.length > 0 && (
            <Secao titulo="Continue de onde parou">
              <ListaDeAulas aulas={emAndamento} empresa={orgId} progresso={progresso} rotulo="Aulas em andamento" />
            </Secao>
          )}
          <Secao titulo="Por assunto">
            <div className={EM_CARTOES}>
              {modulos.map(m => (
                <CartaoDoModulo key={m.id} m={m} abrir={() => irPara({ modulo: m.id })} />
              ))}
            </div>
          </Secao>
          <Secao titulo="Aulas com narração">
            <div className={EM_CARTOES}>
              {trilhas.map(t => (
                <CartaoDaTrilha
                  key={t.trilha.id}
                  t={t}
                  progresso={progresso}
                  abrir={() => irPara({ trilha: t.trilha.id })}
                />
              ))}
            </div>
          </Secao>
        </>
      )}
    </>
  )
}

/**
 * Waits for the content before mounting the part that depends on it, which can therefore assume it
 * is loaded. The skeleton appears only while there is neither content nor error, and the button to
 * the implementation script is limited to help administrators.
 */
export function CentralDeAjudaPage() {
  const { role, isSuperAdmin } = useAuth()
  const [, irPara] = useParametrosDaUrl()
  const { modulo, visiveis, aulas, erro, tentarDeNovo } = useConteudoDaAjuda()
  return (
    <Pagina>
      <div className="print:hidden">
        <TituloDaPagina
          subtitulo="Como se faz cada coisa no sistema, passo a passo."
          acoes={
            ehAdminDaAjuda(role, isSuperAdmin) && (
              <Botao
                variante="secundario"
                icone={<Route aria-hidden size={16} />}
                onClick={() => irPara({ ver: 'roteiro' })}
              >
                Roteiro de implantação
              </Botao>
            )
          }
        />
      </div>
      {erro && <ErroComTentar mensagem={erro} aoTentar={tentarDeNovo} />}
      {modulo ? <Conteudo modulo={modulo} artigos={visiveis} aulas={aulas} /> : !erro && <Esqueleto linhas={6} />}
    </Pagina>
  )
}
