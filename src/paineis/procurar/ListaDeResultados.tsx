/*
 * Draws the search results as one listbox whose options share a running number across the groups.
 * It holds no state of its own: the parent passes the marked number, and pointer moves and clicks
 * go back to it through callbacks. Option ids are made from the list id and that number, so the
 * marked row can be found again in the page and scrolled into view.
 */
import {
  AppWindow,
  ArrowRight,
  Building2,
  ChevronDown,
  FileText,
  ListChecks,
  type LucideIcon,
  MapPin,
  ReceiptText,
  User,
} from 'lucide-react'
import { useEffect } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import type { GrupoNaLista, Opcao } from './listaDeOpcoes'
import type { GrupoDaBusca } from './tipos'

const ICONE: Record<GrupoDaBusca, LucideIcon> = {
  telas: AppWindow,
  acoes: ListChecks,
  pessoas: User,
  postos: MapPin,
  clientes: Building2,
  contratos: FileText,
  faturas: ReceiptText,
}

/**
 * The id follows the position, not the item: option 3 of list "busca" is "busca-3". Code that
 * points at an option must count the same way as the list does when it draws.
 */
export const idDaOpcao = (lista: string, numero: number) => `${lista}-${numero}`

function ConteudoDaOpcao({ opcao, marcada }: { opcao: Opcao; marcada: boolean }) {
  // Both kinds of non-item option share the chevron, pointing down to expand and turned to the
  // right for a link. Returning here also narrows the type, which the reading of grupo and item
  // below depends on.
  if (opcao.tipo !== 'item')
    return (
      <>
        <ChevronDown
          aria-hidden
          size={15}
          className={juntarClasses('shrink-0', opcao.tipo === 'link' && '-rotate-90')}
        />
        <span className="text-marca-700">{opcao.rotulo}</span>
      </>
    )
  const { grupo, item } = opcao
  const Icone = ICONE[grupo]
  return (
    <>
      <Icone aria-hidden size={16} className="shrink-0 text-slate-500" />
      <span className="min-w-0 flex-1">
        <span className="block truncate" title={item.rotulo}>
          {item.rotulo}
        </span>
        {item.apoio && <span className="block truncate text-xs leading-4 text-slate-600">{item.apoio}</span>}
      </span>
      {marcada && <ArrowRight aria-hidden size={15} className="shrink-0 text-marca-700" />}
    </>
  )
}

interface PropsDaLista {
  id: string
  grupos: readonly GrupoNaLista[]
  /**
   * Counted from zero through all the groups. A number that no option has leaves nothing marked.
   */
  marcada: number
  aoMarcar: (numero: number) => void
  aoEscolher: (opcao: Opcao) => void
}

/** As opções de todos os grupos, numa numeração só: as setas passam de um grupo ao outro. */
export function ListaDeResultados({ id, grupos, marcada, aoMarcar, aoEscolher }: PropsDaLista) {
  // Runs after the draw, when the row is already in the page. With "nearest" a row in full view
  // does not move, and a number without a row does nothing.
  useEffect(() => {
    document.getElementById(idDaOpcao(id, marcada))?.scrollIntoView({ block: 'nearest' })
  }, [id, marcada])

  // Starts over at each draw and rises inside the nested maps, so groups of 3 and 2 options get 0
  // to 2 and 3 to 4. The row with the remainder takes no number, so the arrows must not count it.
  let numero = 0
  return (
    <div
      id={id}
      role="listbox"
      tabIndex={-1}
      aria-label="Resultados da busca"
      // Apertar uma opção não tira o foco do campo.
      onMouseDown={evento => evento.preventDefault()}
      className="min-h-0 overflow-y-auto overscroll-contain p-1"
    >
      {grupos.map(grupo => (
        // biome-ignore lint/a11y/useSemanticElements: um fieldset não pode ficar dentro de uma lista de opções.
        <div key={grupo.id} role="group" aria-labelledby={grupo.id} className="not-first:mt-1.5">
          <p
            id={grupo.id}
            className={juntarClasses(
              'px-2.5 pt-1.5 pb-0.5 text-xs font-medium text-slate-600',
              grupo.tituloOculto && 'sr-only',
            )}
          >
            {grupo.titulo}
          </p>
          {grupo.opcoes.map(opcao => {
            // A constant for this row: its handlers run later, when the shared counter has already
            // gone past the last option.
            const daqui = numero++
            return (
              // biome-ignore lint/a11y: o teclado da lista fica no campo, que anuncia a opção marcada.
              <div
                key={opcao.tipo === 'item' ? opcao.item.id : opcao.tipo}
                id={idDaOpcao(id, daqui)}
                role="option"
                aria-selected={daqui === marcada}
                onPointerMove={() => daqui !== marcada && aoMarcar(daqui)}
                onClick={() => aoEscolher(opcao)}
                className={juntarClasses(
                  'alvo flex cursor-pointer items-center gap-2.5 rounded-md px-2.5 py-1 leading-5',
                  daqui === marcada && 'opcao-marcada',
                )}
              >
                <ConteudoDaOpcao opcao={opcao} marcada={daqui === marcada} />
              </div>
            )
          })}
          {grupo.resto && (
            // biome-ignore lint/a11y/useFocusableInteractive: não se escolhe, só se lê.
            <div role="option" aria-disabled aria-selected={false} className="px-2.5 py-1.5 text-xs text-slate-600">
              {grupo.resto}
            </div>
          )}
        </div>
      ))}
    </div>
  )
}
