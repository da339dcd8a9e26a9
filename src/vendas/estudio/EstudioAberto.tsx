/*
 * Draws the full-screen slide editor as a modal dialog and connects its parts. useEstudio holds
 * the editing state; the drawing context, the overflow map and the actions are derived from it on
 * render and passed down to the slide list, the sheet and the side panels. Edits go back through
 * estudio or acoes, and the deck leaves through salvar, which calls aoSalvar. In read-only mode
 * the list, the sheet, the preview and the PDF stay, while the editing tools and the save button
 * are not drawn.
 */
import { ArrowLeft, Eye, FileDown, Redo2, Type, Undo2 } from 'lucide-react'
import { type RefCallback, useCallback, useEffect, useMemo, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { useCamada, useFocoDeVolta } from '@/data/ui/janelas/camadas'
import { travarRolagem } from '@/data/ui/janelas/travarRolagem'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { formatosDoDeck } from '../apresentacao/formatos'
import { aparenciaDoSlide } from '../apresentacao/fundos'
import { slidesDoDeck } from '../apresentacao/slidesDoDeck'
import type { DadosDaProposta, DeckDaApresentacao } from '../apresentacao/tipos'
import { layoutsPorId } from '../layouts/catalogo'
import { BotaoDeImagem } from './escolhas/BotaoDeImagem'
import { EscolhaDeIcone } from './escolhas/EscolhaDeIcone'
import { GaleriaDeLayouts } from './escolhas/GaleriaDeLayouts'
import { FormasEDecoracoes } from './FormasEDecoracoes'
import { Folha } from './folha/Folha'
import { BotaoDoEstudio, GestosDosSlides } from './GestosDosSlides'
import { BarraDosElementos } from './paineis/BarraDosElementos'
import { ListaDeSlides } from './paineis/ListaDeSlides'
import { PainelDoConteudo } from './paineis/PainelDoConteudo'
import { PainelDoSlide } from './paineis/PainelDoSlide'
import { PainelDasCores, PainelDoTema } from './paineis/PainelDoTema'
import { useAcoesDoEstudio } from './useAcoesDoEstudio'
import { useAtalhos } from './useAtalhos'
import { useDesenhoDoDeck } from './useDesenhoDoDeck'
import { useEstudio } from './useEstudio'
import { useSaidasDoEstudio } from './useSaidasDoEstudio'
import { useSairDoEstudio } from './useSairDoEstudio'
import { useTransbordos } from './useTransbordos'

/**
 * The keys are also the type of the open tab, and the labels feed the segmented control. A new key
 * here needs its own branch in the side panel, or its tab opens empty.
 */
const ABAS = { conteudo: 'Conteúdo', slide: 'Slide', tema: 'Tema e formato', cores: 'Cores' }

export interface PropsDoEstudio {
  deck: DeckDaApresentacao
  /** O nome da apresentação. */
  nome: string
  /** Com que proposta os slides se mostram: a de verdade, ou uma de exemplo. */
  dados: DadosDaProposta
  /**
   * When true, salvar stops before it calls aoSalvar, the slides get no drag handler, and the flag
   * goes on to the shortcuts and the sheet so that they can follow it too.
   */
  soLe?: boolean
  /** Guarda o deck; o que lançar se mostra, e nada se perde. Devolve a frase a dizer, ou nulo se a pessoa desistiu. */
  aoSalvar: (deck: DeckDaApresentacao) => Promise<string | null>
  aoFechar: () => void
}

/** O lugar da folha, para ela caber inteira. */
function useCaixa(): [caixa: RefCallback<HTMLDivElement>, tamanho: { w: number; h: number }] {
  const [tamanho, setTamanho] = useState({ w: 0, h: 0 })
  // The empty dependency list keeps this ref callback the same between renders. With a new
  // function each time, React would detach and attach it again on every render, and each
  // attachment would measure and set state.
  const caixa = useCallback((elemento: HTMLDivElement) => {
    const medir = () => setTamanho({ w: elemento.clientWidth, h: elemento.clientHeight })
    // Measured at once, so the first size is there without waiting for the observer's first call.
    medir()
    const observador = new ResizeObserver(medir)
    observador.observe(elemento)
    // React runs this function when the element goes away, which ends the observation along with
    // it.
    return () => observador.disconnect()
  }, [])
  return [caixa, tamanho]
}

export function EstudioAberto({ deck: inicial, nome, dados, soLe = false, aoSalvar, aoFechar }: PropsDoEstudio) {
  const raiz = useRef<HTMLDivElement>(null)
  const estudio = useEstudio(inicial)
  const { deck, slide, selecionados, porSalvar } = estudio
  const contexto = useDesenhoDoDeck(deck, dados)
  // Keyed by the slide object, not by its id: the lookups further down pass the current slide
  // itself, and the warnings read the id from the key.
  const transbordos = useTransbordos(contexto, deck.slides)
  const layout = layoutsPorId.get(slide.layout)
  const aparencia = aparenciaDoSlide(contexto, slide, layout)
  // The actions get the colours of the current slide's appearance plus one deep tone of the theme,
  // so they are built again from what the slide looks like in this render.
  const acoes = useAcoesDoEstudio(estudio, { ...aparencia, primProfundo: contexto.tema.primProfundo })
  const [aba, setAba] = useState<keyof typeof ABAS>('conteudo')
  // Holds both whether the gallery is open and what a choice in it will do: null is closed,
  // 'inserir' adds a slide and 'trocar' changes the layout of the current one.
  const [galeria, setGaleria] = useState<'inserir' | 'trocar' | null>(null)
  const [caixa, tamanho] = useCaixa()
  const { gravar, gravando } = useGravacao()
  const { ver, baixarPdf, gerandoPdf } = useSaidasDoEstudio({ estudio, contexto, dados, nome })

  // Handed over as the effect itself, so a function it returns serves as the cleanup when the
  // studio closes. The empty list makes it run on opening only.
  useEffect(travarRolagem, [])
  useCamada(raiz)
  useFocoDeVolta()

  const { w, h } = formatosDoDeck[deck.formato]
  // Takes the tighter of the two ratios, after leaving 24 pixels free in each direction. A 1280 by
  // 720 slide in a 984 by 744 box gives 960/1280 = 0.75 and 720/720 = 1, so the zoom is 0.75.
  // Before the box is measured both ratios are negative and the floor of 0.05 applies, but the
  // sheet is not drawn until the width is above zero.
  const zoom = Math.max(0.05, Math.min((tamanho.w - 24) / w, (tamanho.h - 24) / h))

  // One warning per slide, keyed by slide id. The slides that stay out go in first, and an
  // overflow is added only where there is no entry yet, so a slide with both problems shows why it
  // does not come out.
  const avisos = useMemo(() => {
    const { fora } = slidesDoDeck({ ...contexto, deck }, layoutsPorId)
    const porSlide = new Map(fora.map(({ slide: este, motivo }) => [este.id, `não sai: ${motivo}`]))
    for (const [este] of transbordos) if (!porSlide.has(este.id)) porSlide.set(este.id, 'não cabe tudo')
    return porSlide
  }, [contexto, deck, transbordos])

  // Receives gravando as well, so that leaving can take a save in progress into account.
  const sair = useSairDoEstudio({ estudio, nome, gravando, aoFechar })

  // In read-only mode the expression ends at soLe and nothing is sent. Otherwise the work runs
  // inside gravar, which also supplies the gravando flag that disables the button meanwhile. Both
  // the button and the keyboard shortcut come through here.
  const salvar = () =>
    soLe ||
    gravar(async () => {
      // Must come before the deck is read: what is still being edited has to be closed first, or
      // the copy sent could lack it.
      estudio.terminarEdicao()
      // The deck taken from this render is fixed in the closure and would not show what the line
      // above has just changed, so the current one is asked for.
      const enviado = estudio.deckDeAgora()
      const frase = await aoSalvar(enviado)
      // Marks exactly the deck that was sent, since the person may go on editing during the wait
      // and those later changes were not in it. A null answer means they gave up, and an error
      // skips this line, so in both cases nothing is marked as saved.
      if (frase !== null) estudio.marcarSalvo(enviado)
      return frase
    })

  // Opens the content tab and then selects the text of the chosen element, so that typing replaces
  // it. If no such field is on screen by the next frame, nothing is selected and no error is
  // thrown.
  function escreverNoElemento() {
    setAba('conteudo')
    // O campo só existe depois que o painel mostra o elemento.
    requestAnimationFrame(() => raiz.current?.querySelector<HTMLTextAreaElement>('[data-texto-do-elemento]')?.select())
  }
  // The focus moves to the text field only when the action reports that it did add a text.
  const porTexto = () => acoes.porTexto() && escreverNoElemento()

  // The shortcuts share the handlers of the visible buttons, so both ways lead to the same result.
  // The two flags say whether there is a selection to act on and something copied to paste.
  useAtalhos(raiz, {
    temSelecao: selecionados.length > 0,
    temCopiados: acoes.copiados.length > 0,
    soLe,
    desfazer: estudio.desfazer,
    refazer: estudio.refazer,
    salvar: () => void salvar(),
    duplicar: acoes.duplicar,
    copiar: acoes.copiar,
    colar: () => void acoes.colar(),
    apagar: acoes.apagar,
    // Lets go of both kinds of focus at once: the selected elements and the active space. Clearing
    // just one would leave the other still marked.
    largar() {
      estudio.selecionar([])
      estudio.ativarEspaco(null)
    },
    passar: acoes.passar,
    andar: acoes.andar,
    porTexto,
  })

  // Drawn directly in the body, so that the fixed layer is not clipped or displaced by the styles
  // of the page that opened it. React events still bubble to the component that rendered it.
  return createPortal(
    <div
      ref={raiz}
      role="dialog"
      aria-modal="true"
      aria-label={`Estúdio: ${nome || 'apresentação'}`}
      className="camada-janela fixed inset-0 flex flex-col bg-slate-100 max-lg:overflow-y-auto"
    >
      <header className="flex flex-wrap items-center gap-2 border-b border-slate-200 bg-white px-2 py-1.5 pt-[max(0.375rem,env(safe-area-inset-top))]">
        <BotaoIcone title="Sair do estúdio" onClick={() => void sair()}>
          <ArrowLeft aria-hidden size={18} />
        </BotaoIcone>
        <h2 className="min-w-0 flex-1 truncate font-semibold text-slate-900">{nome || 'Apresentação'}</h2>
        {porSalvar && <span className="text-sm text-amber-800 max-sm:sr-only">Por salvar</span>}
        <Botao variante="secundario" icone={<Eye aria-hidden size={16} />} onClick={() => void ver()}>
          Ver
        </Botao>
        <Botao
          variante="secundario"
          icone={<FileDown aria-hidden size={16} />}
          disabled={gerandoPdf}
          onClick={() => void baixarPdf()}
        >
          {gerandoPdf ? 'Gerando…' : 'PDF'}
        </Botao>
        {/* Também sem mudanças: um modelo novo só existe depois de salvo. */}
        {!soLe && (
          <Botao disabled={gravando} onClick={() => void salvar()}>
            {gravando ? 'Salvando…' : 'Salvar'}
          </Botao>
        )}
      </header>
      <div className="flex min-h-0 flex-1 flex-col lg:flex-row">
        <aside className="flex shrink-0 flex-col gap-1 border-slate-200 bg-white p-1.5 max-lg:order-2 max-lg:border-y lg:w-[12.25rem] lg:border-r">
          {!soLe && <GestosDosSlides estudio={estudio} acoes={acoes} aoInserir={() => setGaleria('inserir')} />}
          <ListaDeSlides
            slides={deck.slides}
            atualId={slide.id}
            contexto={contexto}
            avisos={avisos}
            irPara={estudio.irPara}
            aoLevar={soLe ? undefined : acoes.levarSlide}
          />
        </aside>
        <div className="flex min-w-0 flex-col max-lg:order-1 lg:flex-1">
          {!soLe && (
            <div className="flex items-center gap-1.5 overflow-x-auto px-2 pt-2 lg:flex-wrap">
              <BotaoDoEstudio
                titulo="Desfazer"
                icone={Undo2}
                desligado={!estudio.podeDesfazer}
                aoApertar={estudio.desfazer}
              />
              <BotaoDoEstudio
                titulo="Refazer"
                icone={Redo2}
                desligado={!estudio.podeRefazer}
                aoApertar={estudio.refazer}
              />
              <Botao variante="secundario" icone={<Type aria-hidden size={16} />} onClick={porTexto}>
                Texto
              </Botao>
              <FormasEDecoracoes
                contexto={contexto}
                slide={slide}
                aoPorForma={acoes.porForma}
                aoPorDecoracao={acoes.porDecoracao}
              />
              <EscolhaDeIcone rotulo="Ícone" aoMudar={icone => icone && acoes.porIcone(icone)} />
              <BotaoDeImagem rotulo="Imagem" aoEnviar={acoes.porImagem} />
            </div>
          )}
          <div
            ref={caixa}
            className="relative grid min-h-0 place-items-center overflow-hidden max-lg:max-h-[60dvh] max-lg:w-full lg:flex-1"
            style={{ aspectRatio: `${w} / ${h}` }}
          >
            {tamanho.w > 0 && (
              <Folha
                key={slide.id}
                estudio={estudio}
                contexto={contexto}
                transbordos={transbordos.get(slide) ?? null}
                zoom={zoom}
                soLe={soLe}
                aoApertar={() => setAba('conteudo')}
                aoEscreverNoElemento={escreverNoElemento}
              />
            )}
          </div>
          {/* O lugar da barra fica guardado: o slide não pula quando ela aparece. */}
          {!soLe && (
            <div className="flex h-12 shrink-0 justify-center px-2 pb-2 max-sm:h-14">
              {selecionados.length > 0 && (
                <BarraDosElementos estudio={estudio} aoDuplicar={acoes.duplicar} aoApagar={acoes.apagar} />
              )}
            </div>
          )}
        </div>
        {!soLe && (
          <aside className="flex min-h-0 shrink-0 flex-col border-slate-200 bg-white max-lg:order-3 lg:w-[23.5rem] lg:border-l">
            <div className="shrink-0 p-3">
              <Segmentos rotulo="Painel" valor={aba} opcoes={ABAS} aoMudar={setAba} />
            </div>
            <div className="min-h-0 px-3 pt-1 pb-6 lg:flex-1 lg:overflow-y-auto">
              {aba === 'conteudo' && (
                <PainelDoConteudo
                  estudio={estudio}
                  contexto={contexto}
                  dados={dados}
                  transbordos={transbordos.get(slide) ?? null}
                />
              )}
              {aba === 'slide' && (
                <PainelDoSlide
                  estudio={estudio}
                  contexto={contexto}
                  aoTrocarLayout={() => setGaleria('trocar')}
                  aoEditarMoldura={acoes.editarMoldura}
                />
              )}
              {aba === 'tema' && <PainelDoTema estudio={estudio} contexto={contexto} />}
              {aba === 'cores' && <PainelDasCores estudio={estudio} contexto={contexto} />}
            </div>
          </aside>
        )}
      </div>
      {galeria && (
        <GaleriaDeLayouts
          contexto={contexto}
          modo={galeria}
          aoFechar={() => setGaleria(null)}
          aoEscolher={(escolhido, variante) => {
            // Closing first does not disturb the test below: galeria is a constant of this render
            // and keeps its value after the state is set. With 'inserir' open, the choice still
            // goes to inserirDoLayout.
            setGaleria(null)
            if (galeria === 'inserir') acoes.inserirDoLayout(escolhido, variante)
            else acoes.trocarLayout(escolhido, variante)
          }}
        />
      )}
    </div>,
    document.body,
  )
}
