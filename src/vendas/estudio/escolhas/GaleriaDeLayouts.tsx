/*
 * Shows the catalogue of layouts in a window, each with a live thumbnail per variant, and reports
 * the layout and variant that were pressed. Search text and group are local state, and the visible
 * list is worked out from both on each render. The gallery neither inserts nor replaces a slide:
 * modo only changes the wording, and the caller acts on aoEscolher and closes the window.
 */
import { memo, useMemo, useState } from 'react'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Janela } from '@/data/ui/janelas/Janela'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { MiniaturaDoSlide } from '../../apresentacao/estudio'
import type { ContextoDoDeck, LayoutDeSlide } from '../../apresentacao/tipos'
import { catalogoDeLayouts } from '../../layouts/catalogo'
import { slideDeAmostra } from './slideDeAmostra'

const TODOS = 'Todos'
/**
 * The Set drops repeated groups and keeps the order in which they first appear in the catalogue,
 * so reordering the catalogue can reorder these options.
 */
const GRUPOS = [TODOS, ...new Set(catalogoDeLayouts.map(({ grupo }) => grupo))]

interface Props {
  contexto: ContextoDoDeck
  modo: 'inserir' | 'trocar'
  aoEscolher: (layout: LayoutDeSlide, variante: string) => void
  aoFechar: () => void
}

export function GaleriaDeLayouts({ contexto, modo, aoEscolher, aoFechar }: Props) {
  const [busca, setBusca] = useState('')
  const [grupo, setGrupo] = useState(TODOS)
  // Only case and outer spaces are levelled, so "  Foto " searches for "foto" while accents must
  // be typed as they stand in the layout's text. A blank search matches every layout of the chosen
  // group.
  const procurado = busca.trim().toLowerCase()
  const layouts = catalogoDeLayouts.filter(
    layout =>
      (grupo === TODOS || layout.grupo === grupo) &&
      `${layout.nome} ${layout.descricao}`.toLowerCase().includes(procurado),
  )
  return (
    <Janela
      open
      size="xl"
      aoFechar={aoFechar}
      title={modo === 'inserir' ? 'Novo slide' : 'Trocar o layout deste slide'}
      subtitulo="Galeria de layouts"
    >
      <div data-sem-aviso className="mb-4 flex flex-col gap-3">
        {modo === 'trocar' && (
          <p className="text-sm text-slate-700">
            O conteúdo vai junto onde couber; o que não couber fica guardado no slide.
          </p>
        )}
        <CampoTexto
          type="search"
          aria-label="Procurar layout"
          placeholder="Procurar layout"
          value={busca}
          aoMudar={setBusca}
        />
        <Segmentos rotulo="Grupo" valor={grupo} opcoes={GRUPOS} aoMudar={setGrupo} />
      </div>
      {!layouts.length && <MensagemVazia message="Nenhum layout com esse nome." aoLimpar={() => setBusca('')} />}
      <ul className="flex flex-col gap-6">
        {layouts.map(layout => (
          <LayoutNaGaleria key={layout.id} layout={layout} contexto={contexto} aoEscolher={aoEscolher} />
        ))}
      </ul>
    </Janela>
  )
}

/**
 * Memoized so that typing in the search does not redraw the thumbnails of layouts that stay in the
 * list. This works only while the caller keeps contexto and aoEscolher the same between renders.
 */
const LayoutNaGaleria = memo(function LayoutNaGaleria({
  layout,
  contexto,
  aoEscolher,
}: Pick<Props, 'contexto' | 'aoEscolher'> & { layout: LayoutDeSlide }) {
  const { nome, descricao, variantes } = layout
  // Built in the order of variantes, because the buttons below pair the two lists by index.
  const amostras = useMemo(() => variantes.map(variante => slideDeAmostra(layout, variante.id)), [layout, variantes])
  // The browser skips rendering items far from view and reserves 14rem for each until its real
  // height is known, which keeps a long gallery light to open.
  return (
    <li className="[contain-intrinsic-size:auto_14rem] [content-visibility:auto]">
      <h4 className="text-sm font-semibold text-slate-900">{nome}</h4>
      <p className="mb-2 text-sm text-slate-600">{descricao}</p>
      <div className="flex flex-wrap gap-3">
        {variantes.map((variante, i) => (
          <button
            key={variante.id}
            type="button"
            title={variante.nome}
            aria-label={`${nome}: ${variante.nome}`}
            onClick={() => aoEscolher(layout, variante.id)}
            className="max-w-full overflow-hidden rounded-md border border-slate-300 text-left hover:border-marca-600 hover:ring-2 hover:ring-marca-200"
          >
            <MiniaturaDoSlide contexto={contexto} slide={amostras[i]!} largura={variantes.length > 1 ? 200 : 300} />
            <span className="block border-t border-slate-200 px-2 py-1 text-xs text-slate-700">{variante.nome}</span>
          </button>
        ))}
      </div>
    </li>
  )
})
