/*
 * Edits how one paper is printed: whether it follows its own drawing, the theme or the system, and
 * its header, footer, style and words. Two separate pieces of work live side by side, `edicao` for
 * the layout and `textos` for the words, each with its own unsaved state and save bar. The open
 * tab decides which bar appears and whether undo works. Tabs change the drawing through `edicao`,
 * which keeps a working copy until someone saves. Leaving the paper, by the menu or by navigation,
 * first asks about what is unsaved.
 */
import { Redo2, Undo2 } from 'lucide-react'
import { type KeyboardEvent, type ReactNode, useMemo, useRef } from 'react'
import { dataHoraBr } from '@/data/calendario/textos'
import type { DesenhoDoLayout, FaixaDoLayout } from '@/data/papel/desenho'
import { LAYOUT_GERAL, layoutQueSegue, origemDoLayout } from '@/data/papel/layouts'
import { papelTemTextos } from '@/data/papel/textosDosPapeis'
import { gruposDePapeis, tipoDePapel, tiposDePapel } from '@/data/papel/tiposDePapel'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { BarraDeSalvar } from '@/data/ui/formulario/BarraDeSalvar'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { confirmarSaidaSemSalvar } from '@/data/ui/janelas/sairSemSalvar'
import { usePerguntaAoSair } from '@/data/ui/janelas/usePerguntaAoSair'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { marcaDaIdentidade } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { dadosDaAmostra } from './amostra'
import { NOMES_DOS_MODOS } from './copiaDeTrabalho'
import { EstiloDoPapel } from './EstiloDoPapel'
import { EditorDaFaixa } from './faixa/EditorDaFaixa'
import { type AssinaturaSalva, colocarNoMeio, TEXTO_NOVO } from './faixa/novosElementos'
import { GaleriaDeModelos } from './GaleriaDeModelos'
import { layoutInicial } from './modelosDeLayout'
import { nomeDoPapel, papelDoEndereco, perguntaDeOutroPapel } from './perguntas'
import { PreviaDoLayout } from './previa/PreviaDoLayout'
import { EditorDeTextos } from './textos/EditorDeTextos'
import { useTextosDoPapel } from './textos/useTextosDoPapel'
import type { Autor, LayoutGuardado, ModoDoLayout, TextosGuardados } from './tipos'
import { useCopiaDoPapel } from './useCopiaDoPapel'
import { VersoesDoLayout } from './VersoesDoLayout'

/**
 * `as const` keeps each `valor` as a literal type, and `CONTEUDO` is typed from them: a tab added
 * here without its content there does not compile. The order is the one seen on the screen.
 */
const ABAS = [
  { valor: 'topo', rotulo: 'Cabeçalho' },
  { valor: 'rodape', rotulo: 'Rodapé' },
  { valor: 'estilo', rotulo: 'Estilo' },
  { valor: 'textos', rotulo: 'Textos' },
  { valor: 'previa', rotulo: 'Folha inteira' },
  { valor: 'modelos', rotulo: 'Modelos prontos' },
  { valor: 'versoes', rotulo: 'Versões' },
] as const

/**
 * The keys are the origins that `origemDoLayout` answers. `sistema` and `padrao` end in the same
 * look, but only the second has to explain that the theme is off.
 */
const DE_ONDE_VEM = {
  proprio: 'com o layout próprio',
  sistema: 'com o padrão do sistema',
  irmao: 'com o layout do papel irmão',
  geral: 'com o tema geral',
  padrao: 'com o padrão do sistema (o tema geral está desligado)',
}

/**
 * Receives the stored record and not the working copy, so the sentence tells what is printed today
 * even while another mode is being tried.
 */
function comoSaiHoje(papel: string, registro: LayoutGuardado | undefined): string {
  if (papel === LAYOUT_GERAL)
    return registro?.modo === 'proprio'
      ? 'Hoje o tema vale para todo papel que não tem layout próprio.'
      : 'Hoje o tema está desligado: os papéis saem com o padrão do sistema.'
  // Only the `irmao` origin adds a name in parentheses, taken from the paper named in `herdaDe`;
  // the other origins say everything in their own sentence.
  const origem = origemDoLayout(papel)
  const irmao = origem === 'irmao' ? ` (${nomeDoPapel(tipoDePapel(papel)?.herdaDe ?? '')})` : ''
  return `Hoje este papel sai ${DE_ONDE_VEM[origem]}${irmao}.`
}

/**
 * A function, so that each new footer has its own objects. The 80 appears twice, as the height of
 * the strip and as the height used to place the text, and the two must change together. The words
 * in double braces are filled in by the paper.
 */
const rodapeNovo = (): FaixaDoLayout => ({
  altura: 80,
  fundo: null,
  elementos: [
    colocarNoMeio(
      { ...TEXTO_NOVO, w: 1900, h: 50, conteudo: '{{empresa}} · {{empresa.linha}}', tamanho: 70, alinhar: 'centro' },
      80,
    ),
  ],
})

interface Props {
  /** O tipo, ou o tema geral. */
  papel: string
  /**
   * Undefined while nothing has been stored for this paper.
   */
  registro: LayoutGuardado | undefined
  textosGuardados: TextosGuardados | undefined
  assinaturas: readonly AssinaturaSalva[]
  /**
   * Made by the page from the organisation and the user, and passed on to `useCopiaDoPapel`
   * untouched.
   */
  contexto: string
  autor: Autor
  /** Quem só consulta vê a folha como ela sai. */
  podeMudar: boolean
  /**
   * Only asks for the change of paper; it is the page that changes the address and mounts the
   * other editor.
   */
  aoAbrir: (papel: string) => void
}

export function EditorDoPapel(props: Props) {
  const { papel, registro, textosGuardados, assinaturas, contexto, autor, podeMudar, aoAbrir } = props
  const identidade = useIdentidadeVisual()
  const edicao = useCopiaDoPapel({ papel, registro, contexto, autor })
  const textos = useTextosDoPapel(papel, textosGuardados, autor)
  const geral = papel === LAYOUT_GERAL
  // Whoever cannot edit keeps just the preview. Whoever can loses only "Textos", and only on a
  // paper that has no words to change. The preview stays in both cases, so the list is never
  // empty.
  const abas = ABAS.filter(({ valor }) =>
    podeMudar ? valor !== 'textos' || papelTemTextos(papel) : valor === 'previa',
  )
  const [aba, mudarAba] = useVistaDaTela('aba', abas)
  const { copia, alterada, salvando, oferta, historico } = edicao
  const { modo } = copia
  // Null outside the `proprio` mode even when `copia.layout` still holds a drawing, which is kept
  // for whoever comes back to that mode. In `sistema` the sheet below also gets null; in `geral`
  // it gets the layout the paper follows.
  const desenho = modo === 'proprio' ? copia.layout : null
  // O que a folha mostra: o desenho em edição, ou o que o papel segue sem ter o seu.
  const naFolha = modo === 'geral' ? layoutQueSegue(papel) : desenho
  const titulo = nomeDoPapel(papel)
  // Keeps the same object between renders; a new one each time would make the memo below rebuild
  // the sample data without need.
  const marca = useMemo(() => marcaDaIdentidade(identidade), [identidade])
  // Depends on the drawing too, so the sample is rebuilt at each change made to it.
  const dados = useMemo(() => dadosDaAmostra(papel, titulo, marca, desenho), [papel, titulo, marca, desenho])

  // Set once the questions of `abrirOutro` have been answered, so that the change of address does
  // not ask again. It is a ref because the navigation reads it at once, before a new render could
  // bring a new state.
  const saindo = useRef(false)
  usePerguntaAoSair({
    alterada: alterada || textos.alterados,
    salvando: salvando || textos.gravando,
    // O menu leva de volta ao tema geral, sem sair da tela.
    saiDoRegistro: ({ search }) => !saindo.current && papelDoEndereco(new URLSearchParams(search)) !== papel,
    // Runs when the person tries to leave with something unsaved. The drawing goes to the draft
    // that can later be recovered; nothing here stores the edited texts, so confirming the exit
    // gives them up.
    perguntar: async () => {
      const sai = await confirmarSaidaSemSalvar()
      // Whoever decides to stay goes on with the working copy, and no draft is written.
      if (sai && alterada) edicao.guardarRascunho()
      return sai
    },
  })

  // The order matters: both questions come before anything changes paper, and a refusal to either
  // leaves the person where they were, with the work intact. With texts and drawing both unsaved,
  // two questions are asked, because the texts would be lost and the drawing is kept as a draft.
  async function abrirOutro(outro: string) {
    // Choosing the paper already open must not ask anything or write a draft.
    if (outro === papel) return
    if (textos.alterados && !(await confirmarSaidaSemSalvar())) return
    if (alterada) {
      if (!(await pedirConfirmacao(perguntaDeOutroPapel(papel)))) return
      // Has to come before `aoAbrir`: the page then mounts another editor and this working copy
      // goes away.
      edicao.guardarRascunho()
    }
    // Never goes back to false here; the editor mounted for the next paper starts with a new ref.
    saindo.current = true
    aoAbrir(outro)
  }

  // Keeps the drawing when the mode changes, so going from `proprio` to `sistema` and back finds
  // it again. A paper without one that goes to `proprio` starts from the layout it follows or, if
  // there is none, from the initial one. In the other modes a missing drawing stays null.
  const usarModo = (novo: ModoDoLayout) =>
    edicao.carregar({
      modo: novo,
      layout: copia.layout ?? (novo === 'proprio' ? (layoutQueSegue(papel) ?? layoutInicial()) : null),
    })
  // Turns the mode to `proprio` along with the drawing; in another mode the applied model would be
  // in the copy but `desenho` would go on being null.
  const aplicar = (layout: DesenhoDoLayout) => edicao.carregar({ modo: 'proprio', layout })

  // O desenho não se vê daqui: desfazê-lo passaria despercebido.
  const nosTextos = aba === 'textos'
  // Hears the keys from the whole editor, since the event rises from whatever element has the
  // focus.
  function aoTeclar(evento: KeyboardEvent) {
    // Inside a field, Ctrl+Z belongs to the browser, which undoes the typing.
    const campo = (evento.target as HTMLElement).matches('input, textarea')
    // With Shift held the key arrives as "Z", hence the lower case. `metaKey` is the Command key
    // on a Mac.
    if (campo || nosTextos || !(evento.ctrlKey || evento.metaKey) || evento.key.toLowerCase() !== 'z') return
    // Keeps the browser from running its own undo on top of this one.
    evento.preventDefault()
    if (evento.shiftKey) historico.refazer()
    else historico.desfazer()
  }

  // Shared by the three tabs that need a drawing. "Desenhar" goes to `proprio` straight away, and
  // the gallery gets there when a model is applied, so both ways out lead to a drawing to edit.
  const semDesenho = (oQue: string) => (
    <Vazio
      titulo={geral ? 'O tema geral está desligado.' : `Este papel não tem ${oQue} próprio.`}
      dica="Comece do que ele mostra hoje, ou escolha um dos modelos prontos."
      acao={
        <>
          <Botao onClick={() => usarModo('proprio')}>Desenhar</Botao>
          <Botao variante="secundario" onClick={() => mudarAba('modelos')}>
            Ver os modelos prontos
          </Botao>
        </>
      }
    />
  )

  // Holds functions and not ready elements, so that only the content of the open tab is built,
  // when `CONTEUDO[aba]()` is called at the end.
  const CONTEUDO: Record<(typeof ABAS)[number]['valor'], () => ReactNode> = {
    // Header and footer use the same component in the same place of the tree. The different `key`
    // makes React mount a new one when the tab changes, instead of carrying the inner state of one
    // strip to the other.
    topo: () =>
      desenho ? (
        <EditorDaFaixa
          key="topo"
          desenho={desenho}
          qual="topo"
          dados={dados}
          assinaturas={assinaturas}
          aoMudar={edicao.mudarDesenho}
        />
      ) : (
        semDesenho('cabeçalho')
      ),
    // Two different absences: with no drawing the paper has to get one first; with a drawing but
    // no footer, only the strip is added. The function given to `mudarDesenho` starts from the
    // current drawing, so the rest of it is preserved.
    rodape: () => {
      if (!desenho) return semDesenho('rodapé')
      return desenho.rodape ? (
        <EditorDaFaixa
          key="rodape"
          desenho={desenho}
          qual="rodape"
          dados={dados}
          assinaturas={assinaturas}
          aoMudar={edicao.mudarDesenho}
        />
      ) : (
        <Vazio
          titulo="Este desenho não tem rodapé."
          dica="O texto de rodapé que cada papel traz continua a sair."
          acao={
            <Botao onClick={() => edicao.mudarDesenho(atual => ({ ...atual, rodape: rodapeNovo() }))}>
              Desenhar um rodapé
            </Botao>
          }
        />
      )
    },
    // The brand colour comes from the sample data, the same used by the header and footer editors.
    estilo: () =>
      desenho ? (
        <EstiloDoPapel desenho={desenho} corDaMarca={dados.corDaMarca} aoMudar={edicao.mudarDesenho} />
      ) : (
        semDesenho('estilo')
      ),
    // Gets the whole `textos` edit, which lives up here so that what was typed survives a change
    // of tab and also reaches the preview and the save bar.
    textos: () => <EditorDeTextos papel={papel} edicao={textos} assinaturas={assinaturas} />,
    // Uses `naFolha` and not `desenho`, so a paper that follows the theme shows the theme instead
    // of an empty sheet. The texts being edited go in too, before they are saved.
    previa: () => (
      <PreviaDoLayout
        relatorio={papel}
        formato="lista"
        titulo={titulo}
        marca={marca}
        layout={naFolha}
        textos={textos}
      />
    ),
    // Marks the model the drawing came from, and none while the paper has no drawing of its own in
    // use.
    modelos: () => <GaleriaDeModelos dados={dados} aplicado={desenho?.modelo ?? null} aoAplicar={aplicar} />,
    // Going back loads the old version into the working copy; it only takes effect on paper once
    // the save bar is used.
    versoes: () => <VersoesDoLayout papel={papel} aoVoltar={edicao.carregar} />,
  }

  // The theme is not offered the `geral` mode, since it would be following itself. Only one save
  // bar appears at a time, the one for the texts in their tab and the one for the drawing in the
  // others. Saving in one tab therefore leaves the other work pending, and the question on leaving
  // looks at both. Undo and redo are disabled in the texts tab to agree with the keyboard rule.
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: só ouve o desfazer do teclado.
    <div className="flex flex-col gap-4" onKeyDown={aoTeclar}>
      <SecaoDaPagina className="flex flex-col gap-4">
        <div className="flex flex-wrap items-end gap-4" data-sem-aviso>
          <CampoForm label="Papel" className="w-full sm:w-80">
            <Selecao buscar value={papel} onChange={({ target }) => void abrirOutro(target.value)}>
              <option value={LAYOUT_GERAL}>Tema geral</option>
              {gruposDePapeis.map(grupo => (
                <optgroup key={grupo} label={grupo}>
                  {tiposDePapel
                    .filter(({ modulo }) => modulo === grupo)
                    .map(({ id, nome }) => (
                      <option key={id} value={id}>
                        {nome}
                      </option>
                    ))}
                </optgroup>
              ))}
            </Selecao>
          </CampoForm>
          {podeMudar && (
            <GrupoForm label="Como ele sai">
              <Segmentos
                rotulo="Como ele sai"
                valor={modo}
                opcoes={(['proprio', 'sistema', ...(geral ? [] : (['geral'] as const))] as const).map(valor => ({
                  id: valor,
                  nome: NOMES_DOS_MODOS[valor],
                }))}
                aoMudar={usarModo}
              />
            </GrupoForm>
          )}
        </div>
        <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2">
          <p className="min-w-0 flex-1 basis-56 text-sm text-slate-600">{comoSaiHoje(papel, registro)}</p>
          {podeMudar && (
            <div className="flex items-center gap-1">
              <BotaoIcone title="Desfazer" disabled={nosTextos || !historico.podeDesfazer} onClick={historico.desfazer}>
                <Undo2 aria-hidden size={18} />
              </BotaoIcone>
              <BotaoIcone title="Refazer" disabled={nosTextos || !historico.podeRefazer} onClick={historico.refazer}>
                <Redo2 aria-hidden size={18} />
              </BotaoIcone>
              {!geral && desenho && (
                <Botao variante="secundario" disabled={salvando} onClick={edicao.usarComoTema}>
                  Usar como tema geral
                </Botao>
              )}
            </div>
          )}
        </div>
        {oferta && podeMudar && (
          <Aviso
            gravidade="info"
            papel="status"
            acoes={
              <>
                <Botao variante="secundario" onClick={edicao.recuperar}>
                  Recuperar
                </Botao>
                <Botao variante="fantasma" onClick={edicao.dispensarOferta}>
                  Descartar
                </Botao>
              </>
            }
          >
            Há um trabalho por salvar neste papel, de {dataHoraBr(oferta.em)}, guardado neste navegador.
          </Aviso>
        )}
        {edicao.deOutro && (
          <Aviso>
            Outra pessoa salvou este layout enquanto você desenhava. Se você salvar, vale o seu; o dela fica em Versões.
          </Aviso>
        )}
      </SecaoDaPagina>
      {podeMudar && <Segmentos rotulo="Parte do papel" valor={aba} opcoes={abas} aoMudar={mudarAba} />}
      <SecaoDaPagina className="flex flex-col gap-5">
        {CONTEUDO[aba]()}
        {!podeMudar ? null : nosTextos ? (
          <BarraDeSalvar
            rotulo="Salvar os textos"
            mudou={textos.alterados}
            salvando={textos.gravando}
            podeGravar
            aoSalvar={() => void textos.salvar()}
            aoDescartar={textos.descartar}
          />
        ) : (
          <BarraDeSalvar
            rotulo="Salvar"
            mudou={alterada}
            salvando={salvando}
            podeGravar
            aoSalvar={() => void edicao.salvar()}
            aoDescartar={edicao.descartar}
          />
        )}
      </SecaoDaPagina>
    </div>
  )
}
