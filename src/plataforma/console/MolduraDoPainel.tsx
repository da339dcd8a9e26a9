/*
 * Lays out the panel: a section menu beside the content, with the open section's heading above
 * whatever children the caller passes. The open section is not kept here; it arrives as an id, is
 * looked up in GRUPOS_DE_SECOES, and a click reports the new id through aoEscolher for the caller
 * to act on. The same menu is rendered in two places, a collapsible one for narrow screens and a
 * side column from the lg breakpoint up, and the only local state is whether the collapsible one
 * is open.
 */
import { ChevronDown, ExternalLink } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { GRUPOS_DE_SECOES, type SecaoDoPainel } from './secoes'

/**
 * Keyed by section id; an id with no entry simply gets no badge.
 */
export type SelosDasSecoes = Readonly<Record<string, { tom: Tom; texto: string }>>

interface PropsDoMenu {
  secao: string
  aoEscolher: (id: string) => void
  selos?: SelosDasSecoes
}

const ITEM = 'alvo flex w-full items-center gap-2.5 rounded-md px-2.5 py-1.5 text-left text-sm'

function ItemDoMenu({ item, secao, aoEscolher, selos }: PropsDoMenu & { item: SecaoDoPainel }) {
  const { id, rotulo, rota, icone: Icone } = item
  const atual = id === secao
  const selo = selos?.[id]
  // Built once because the link and the button below show the same content.
  const dentro = (
    <>
      <Icone aria-hidden size={16} className={atual ? 'text-marca-700' : 'text-slate-500'} />
      <span className="min-w-0 flex-1">{rotulo}</span>
      {selo && <Selo tom={selo.tom}>{selo.texto}</Selo>}
      {rota && <ExternalLink role="img" aria-label="abre outra tela" size={14} className="text-slate-400" />}
    </>
  )
  // A section with a route belongs to the office, so its item is a real link to /app and does not
  // call aoEscolher.
  if (rota)
    return (
      <LinkDeRota to={`/app/${rota}`} className={juntarClasses(ITEM, 'text-slate-700 hover:bg-slate-100')}>
        {dentro}
      </LinkDeRota>
    )
  return (
    <button
      type="button"
      aria-current={atual ? 'page' : undefined}
      onClick={() => aoEscolher(id)}
      className={juntarClasses(
        ITEM,
        atual ? 'bg-marca-50 font-medium text-marca-800' : 'text-slate-700 hover:bg-slate-100',
      )}
    >
      {dentro}
    </button>
  )
}

const MenuDeSecoes = (props: PropsDoMenu) => (
  <nav aria-label="Seções do Painel do Dono" className="flex flex-col gap-4">
    {GRUPOS_DE_SECOES.map(({ id, rotulo, secoes }) => (
      <div key={id}>
        <p className="mb-1 px-2.5 text-xs font-medium text-slate-500">{rotulo}</p>
        {secoes.map(item => (
          <ItemDoMenu key={item.id} item={item} {...props} />
        ))}
      </div>
    ))}
  </nav>
)

interface PropsDaMoldura extends PropsDoMenu {
  /** À direita do título da página. */
  acoes?: ReactNode
  children: ReactNode
}

export function MolduraDoPainel({ secao, aoEscolher, acoes, selos, children }: PropsDaMoldura) {
  const [aberto, setAberto] = useState(false)
  // The group is found first because the heading needs its label as well as the section. An id
  // found in no group leaves both undefined: the heading block is skipped and the children still
  // render.
  const grupo = GRUPOS_DE_SECOES.find(({ secoes }) => secoes.some(({ id }) => id === secao))
  const atual = grupo?.secoes.find(({ id }) => id === secao)
  const Icone = atual?.icone
  // Closes the narrow menu before passing the id on; a change of section keeps this frame mounted,
  // so the list would otherwise stay unfolded above the new content.
  const escolher = (id: string) => {
    setAberto(false)
    aoEscolher(id)
  }
  // Both menus use escolher, and CSS hides one of them by width. The narrow list is mounted only
  // while open, so with it closed each section has a single menu item in the page.
  return (
    <Pagina>
      <TituloDaPagina
        titulo="Painel do Dono"
        subtitulo="Administração da plataforma Tarvo Control · só você vê esta área"
        acoes={acoes}
      />
      <div className="flex gap-6 max-lg:flex-col lg:items-start">
        <div className="lg:hidden">
          <button
            type="button"
            aria-expanded={aberto}
            onClick={() => setAberto(!aberto)}
            className="alvo flex w-full items-center gap-2.5 rounded-md border border-slate-300 bg-white px-3 py-2 text-left text-sm"
          >
            {Icone && <Icone aria-hidden size={16} className="text-marca-700" />}
            <span className="min-w-0 flex-1 truncate">
              <span className="block text-xs text-slate-500">{grupo?.rotulo}</span>
              <span className="font-medium text-slate-900">{atual?.rotulo}</span>
            </span>
            Seções
            <ChevronDown
              aria-hidden
              size={16}
              className={juntarClasses('transition-transform', aberto && 'rotate-180')}
            />
          </button>
          {aberto && (
            <div className="mt-2 rounded-md border border-slate-200 bg-white p-2">
              <MenuDeSecoes secao={secao} aoEscolher={escolher} selos={selos} />
            </div>
          )}
        </div>
        <aside className="sticky top-4 w-60 shrink-0 max-lg:hidden">
          <MenuDeSecoes secao={secao} aoEscolher={escolher} selos={selos} />
        </aside>
        <div className="flex min-w-0 flex-1 flex-col gap-4">
          {atual && (
            <div>
              <p className="text-xs text-slate-500 max-sm:hidden">Painel do Dono › {grupo?.rotulo}</p>
              <h3 className="text-lg font-semibold text-slate-900">{atual.rotulo}</h3>
              <p className="text-sm text-slate-600">{atual.resumo}</p>
              {atual.id !== 'visao-geral' && (
                <p className="mt-1 text-xs text-slate-600 max-sm:hidden">
                  <span className="font-medium">Para que serve:</span> {atual.paraQueServe}
                </p>
              )}
            </div>
          )}
          {children}
        </div>
      </div>
    </Pagina>
  )
}
