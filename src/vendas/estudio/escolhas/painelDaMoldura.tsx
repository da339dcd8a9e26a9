/*
 * Holds the studio's controls for the decoration behind the slides and for the room the content
 * leaves around it. One part edits the frame of the whole deck, two others change a single slide,
 * and the decoration gallery only reports the id that was pressed. None of them keeps state: they
 * read deck and slide from props and send mudar a function that receives the current deck and
 * returns the changed one. The previews go the other way, since they swap the frame in a copy of
 * contexto and never touch the real deck.
 */
import { memo, useMemo } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { Botao } from '@/data/ui/pagina/Botao'
import { Deslizante } from '@/documentos/editor/controles'
import { MiniaturaDoSlide } from '../../apresentacao/estudio'
import type { ContextoDoDeck, DeckDaApresentacao, RecuoDoConteudo, SlideDoDeck } from '../../apresentacao/tipos'
import { layoutsPorId } from '../../layouts/catalogo'
import { decoracaoDoEstudio, decoracoesDoEstudio, espelhaNaVertical, montarMoldura } from '../moldura/decoracoes'
import {
  ajustarMoldura,
  escolherMoldura,
  esconderMoldura,
  mesmoRecuo,
  mostrarMoldura,
  recuoDeBase,
  recuosProntos,
  temMolduraEditada,
} from '../moldura/molduraDoDeck'
import { mudarSlide, trocarSlide } from '../operacoes'
import type { MudarDeck } from '../useEstudio'
import { slideDeAmostra } from './slideDeAmostra'

const NOTA = 'text-xs leading-4 text-slate-600'

interface PropsDaAmostra {
  contexto: ContextoDoDeck
  slide: SlideDoDeck
  /**
   * With null the preview is drawn with no frame at all, which is what the "Sem moldura" card
   * needs.
   */
  decoracaoId: string | null
  largura: number
}

/** O slide só com esta decoração. */
const AmostraDaMoldura = memo(function AmostraDaMoldura({ contexto, slide, decoracaoId, largura }: PropsDaAmostra) {
  // Copies contexto and its deck rather than writing to them, because the same contexto is shared
  // by all the cards. The memo keeps the copy's identity until contexto or the decoration changes.
  const comEla = useMemo(() => {
    const { formato } = contexto
    const moldura = decoracaoId ? montarMoldura(decoracaoId, { formato }) : null
    return { ...contexto, deck: { ...contexto.deck, moldura } }
  }, [contexto, decoracaoId])
  return <MiniaturaDoSlide contexto={comEla} slide={slide} largura={largura} />
})

const cartaoDaAmostra = (escolhida: boolean) =>
  juntarClasses(
    'overflow-hidden rounded-md border text-left hover:border-marca-600',
    escolhida ? 'border-marca-600 ring-2 ring-marca-200' : 'border-slate-300',
  )

interface PropsDaEscolha {
  deck: DeckDaApresentacao
  contexto: ContextoDoDeck
  mudar: MudarDeck
}

/**
 * Shaped like a catalogue entry so that it can head the same list. Its null id is passed to
 * escolherMoldura as the choice of no frame.
 */
const SEM_MOLDURA = { id: null, nome: 'Sem moldura' }

export function EscolhaDaMoldura({ deck, contexto, mudar }: PropsDaEscolha) {
  // One sample slide serves all the cards, so that only the decoration differs between them. It is
  // built once per mount and needs the 'topicos' layout to have at least one variant. If the
  // catalogue lacks that layout, the whole section renders nothing.
  const amostra = useMemo(() => {
    const layout = layoutsPorId.get('topicos')
    return layout && slideDeAmostra(layout, layout.variantes[0]!.id)
  }, [])
  if (!amostra) return null
  const { moldura } = deck
  return (
    <div className="flex flex-col gap-3">
      <p className={NOTA}>
        Decoração que vai em TODOS os slides, atrás do conteúdo, nas cores do tema. Cada slide pode esconder ou editar a
        sua.
      </p>
      <div className="flex flex-wrap gap-2">
        {[SEM_MOLDURA, ...decoracoesDoEstudio].map(({ id, nome }) => {
          // A deck without a frame gives undefined here, and turning it into null lets it match
          // the id of SEM_MOLDURA. Without that, no card would be marked as chosen.
          const escolhida = (moldura?.preset ?? null) === id
          return (
            <button
              key={nome}
              type="button"
              aria-pressed={escolhida}
              onClick={() => mudar(atual => escolherMoldura(atual, id))}
              className={cartaoDaAmostra(escolhida)}
            >
              <AmostraDaMoldura contexto={contexto} slide={amostra} decoracaoId={id} largura={136} />
              <span className="block px-2 py-1 text-xs text-slate-700">{nome}</span>
            </button>
          )
        })}
      </div>
      {moldura && decoracaoDoEstudio(moldura.preset) && (
        <>
          <Deslizante
            rotulo="Tamanho"
            sufixo="%"
            minimo={50}
            maximo={200}
            passo={10}
            valor={Math.round(moldura.escala * 100)}
            aoMudar={valor => mudar(atual => ajustarMoldura(atual, { escala: valor / 100 }), 'moldura-escala')}
          />
          <div className="flex flex-wrap gap-2">
            <Botao
              variante="escritorio"
              onClick={() => mudar(atual => ajustarMoldura(atual, { trocarCores: !moldura.trocarCores }))}
            >
              Trocar as cores
            </Botao>
            <Botao
              variante="escritorio"
              onClick={() => mudar(atual => ajustarMoldura(atual, { espelhar: !moldura.espelhar }))}
            >
              {rotuloDoEspelho(moldura.recuo, moldura.espelhar)}
            </Botao>
          </div>
          <p className={NOTA}>
            As cores seguem o tema (aba Cores). Para mexer em uma barra específica, use "Editar a decoração só neste
            slide" na aba Slide.
          </p>
        </>
      )}
    </div>
  )
}

/**
 * The words follow the axis of the mirroring, which depends on the sides the decoration takes up:
 * up and down for some, left and right for the others. The label names what the next press will
 * do, not the present state.
 */
function rotuloDoEspelho(recuo: RecuoDoConteudo, espelhada: boolean): string {
  if (espelhaNaVertical(recuo))
    return espelhada ? 'Voltar para a posição original' : 'Levar para o outro lado (cima ↔ baixo)'
  return espelhada ? 'Voltar para o lado original' : 'Levar para o outro lado (esquerda ↔ direita)'
}

interface PropsDoSlide {
  deck: DeckDaApresentacao
  slide: SlideDoDeck
  mudar: MudarDeck
}

/** A moldura neste slide. `aoEditar` a troca por formas soltas. */
export function MolduraDoSlide({ deck, slide, mudar, aoEditar }: PropsDoSlide & { aoEditar: () => void }) {
  // Showing, hiding and editing all need a frame on the deck, so without one only the hint on
  // where to choose it appears.
  if (!deck.moldura)
    return (
      <p className={NOTA}>
        A apresentação está sem moldura. Escolha uma na aba "Tema e formato", ou insira uma decoração só aqui pelo botão
        "Formas e decorações".
      </p>
    )
  // An edited decoration changes what the first button means: it then goes back to the deck's
  // frame and gives up the edit, hence the different label and the amber warning below.
  const editada = temMolduraEditada(slide)
  return (
    <div className="flex flex-col gap-2">
      <div className="flex flex-wrap gap-2">
        <Botao
          variante="escritorio"
          aria-pressed={!slide.semMoldura}
          className="aria-pressed:border-marca-600 aria-pressed:bg-marca-50"
          onClick={() => mudar(atual => mostrarMoldura(atual, slide.id))}
        >
          {editada ? 'Voltar para a moldura da apresentação' : 'Mostrar a moldura'}
        </Botao>
        <Botao
          variante="escritorio"
          aria-pressed={Boolean(slide.semMoldura)}
          className="aria-pressed:border-marca-600 aria-pressed:bg-marca-50"
          onClick={() => mudar(atual => esconderMoldura(atual, slide.id))}
        >
          Esconder neste slide
        </Botao>
        {!slide.semMoldura && (
          <Botao variante="escritorio" onClick={aoEditar}>
            Editar a decoração só neste slide
          </Botao>
        )}
      </div>
      {editada && (
        <p className="text-xs leading-4 text-amber-800">
          Este slide tem a decoração editada. "Voltar para a moldura da apresentação" descarta essa edição.
        </p>
      )}
      <p className={NOTA}>
        "Editar só neste slide" transforma as barras/ondas em formas soltas: clique nelas para arrastar, subir, descer,
        esticar ou trocar a cor. Os outros slides não mudam.
      </p>
    </div>
  )
}

/**
 * The order here is the order of the sliders, and each key is the field of the recuo that its
 * slider writes.
 */
const LADOS: readonly (readonly [keyof RecuoDoConteudo, string])[] = [
  ['e', 'Afastar da esquerda'],
  ['d', 'Afastar da direita'],
  ['t', 'Afastar do topo'],
  ['b', 'Afastar de baixo'],
]

export function PosicaoDoConteudo({ deck, slide, mudar }: PropsDoSlide) {
  // The base is what applies while the slide has no recuo of its own. It feeds both the ready-made
  // options and the starting position of the sliders.
  const base = recuoDeBase(deck, slide)
  const mostrado = slide.recuo ?? base
  // Null stands for "Normal", which is marked only when the slide has no recuo of its own. A slide
  // that stores values equal to the base therefore does not count as normal.
  const marcado = (recuo: RecuoDoConteudo | null) =>
    recuo ? Boolean(slide.recuo && mesmoRecuo(slide.recuo, recuo)) : !slide.recuo
  // Removes the key instead of storing a value, because the absence of recuo is what makes the
  // slide follow the base again.
  const semRecuo = () => mudar(atual => trocarSlide(atual, slide.id, ({ recuo: _, ...resto }) => resto))
  const opcao = (nome: string, recuo: RecuoDoConteudo | null) => (
    <Botao
      key={nome}
      variante="escritorio"
      aria-pressed={marcado(recuo)}
      className="aria-pressed:border-marca-600 aria-pressed:bg-marca-50"
      onClick={() => (recuo ? mudar(atual => mudarSlide(atual, slide.id, { recuo })) : semRecuo())}
    >
      {nome}
    </Botao>
  )
  // The sliders show values rounded to tens, so 84 appears as 80, but the rounding is for display
  // only. Moving one slider writes all four sides: the new value for its own and the unrounded
  // ones for the rest. The first move therefore gives the slide its own recuo and unmarks
  // "Normal".
  return (
    <div className="flex flex-col gap-3">
      <div className="flex flex-wrap gap-2">
        {opcao('Normal', null)}
        {recuosProntos(base).map(({ nome, recuo }) => opcao(nome, recuo))}
      </div>
      {LADOS.map(([lado, rotulo]) => (
        <Deslizante
          key={lado}
          rotulo={rotulo}
          sufixo="%"
          minimo={0}
          maximo={450}
          passo={10}
          vezes={10}
          valor={Math.round(mostrado[lado] / 10) * 10}
          aoMudar={valor =>
            mudar(
              atual => mudarSlide(atual, slide.id, { recuo: { ...mostrado, [lado]: valor } }),
              `recuo-${slide.id}-${lado}`,
            )
          }
        />
      ))}
      <p className={NOTA}>
        O conteúdo do layout se reorganiza no espaço que sobra — bom para abrir lugar para uma foto, uma barra ou um
        elemento solto ao lado.
      </p>
    </div>
  )
}

interface PropsDaGaleria {
  contexto: ContextoDoDeck
  slide: SlideDoDeck
  aoInserir: (decoracaoId: string) => void
}

export function GaleriaDeDecoracoes({ contexto, slide, aoInserir }: PropsDaGaleria) {
  // The preview must show the decoration even on a slide that hides its frame, so semMoldura is
  // left out, and the loose elements are emptied so they don't cover it. The slide itself is not
  // changed.
  const { semMoldura: _, ...semLivres } = { ...slide, livres: [] }
  return (
    <div className="flex flex-wrap gap-2">
      {decoracoesDoEstudio.map(({ id, nome, descricao }) => (
        <button
          key={id}
          type="button"
          title={descricao}
          onClick={() => aoInserir(id)}
          className={cartaoDaAmostra(false)}
        >
          <AmostraDaMoldura contexto={contexto} slide={semLivres} decoracaoId={id} largura={150} />
          <span className="block px-2 py-1 text-xs text-slate-700">{nome}</span>
        </button>
      ))}
    </div>
  )
}
