/*
 * Frames the list with a bar that marks everyone, sorts and switches the layout. It keeps no
 * state: each control shows a value from the props and reports the wished change through a
 * callback. In the 'linhas' layout a second set of classes is laid over the base ones from the
 * `lg` width up, so the same markup serves as a loose toolbar or as the titles of a table. With
 * nobody to list, the bar and the box go away and the children stand alone.
 */
import { ArrowDown, ArrowUp, ChevronsUpDown, LayoutGrid, Rows3 } from 'lucide-react'
import type { ReactNode } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { COLUNAS_DA_LINHA } from './colunasDaLinha'
import { type ColunaDaLista, type OrdemDaLista, proximaOrdem } from './filtrarPessoas'

const ROTULOS: Record<ColunaDaLista, string> = {
  nome: 'Nome',
  cargo: 'Cargo',
  lotacao: 'Lotação',
  admissao: 'Admissão',
}
/** O que se ordena por cima de cada coluna da linha. A primeira diz o nome, depois da foto, e o cargo por baixo dele. */
const TITULOS: readonly { largura: string; ordenam: readonly ColunaDaLista[] }[] = [
  { largura: `${COLUNAS_DA_LINHA.nome} pl-10`, ordenam: ['nome', 'cargo'] },
  { largura: COLUNAS_DA_LINHA.estados, ordenam: [] },
  { largura: COLUNAS_DA_LINHA.lotacao, ordenam: ['lotacao'] },
  { largura: `${COLUNAS_DA_LINHA.admissao} justify-end`, ordenam: ['admissao'] },
]
/**
 * Covers the two directions; a column that is not the current order has none, and takes the
 * neutral two-way icon.
 */
const ICONE_DA_ORDEM = { crescente: ArrowUp, decrescente: ArrowDown }

export type Disposicao = 'cartoes' | 'linhas'

interface PropsDaMoldura {
  /** Não há ninguém de quem dizer o nome, o cargo ou a lotação. */
  semNinguem: boolean
  children: ReactNode
  /** Nula para quem não escolhe muitas fichas. */
  selecao: { todas: boolean; algumas: boolean; alternar: () => void } | null
  ordem: OrdemDaLista
  aoOrdenar: (ordem: OrdemDaLista) => void
  disposicao: Disposicao
  aoDispor: (disposicao: Disposicao) => void
}

interface PropsDaOrdem extends Pick<PropsDaMoldura, 'ordem' | 'aoOrdenar'> {
  coluna: ColunaDaLista
  className: string | undefined
}

/**
 * `direcao` is set just for the column that orders the list now, and that one value drives the
 * icon, its colour, the pressed state and the words for screen readers. The click does not sort:
 * it asks `proximaOrdem` for the next order and reports it.
 */
function BotaoDeOrdem({ coluna, ordem, aoOrdenar, className }: PropsDaOrdem) {
  const direcao = ordem.coluna === coluna ? ordem.direcao : undefined
  const Icone = direcao ? ICONE_DA_ORDEM[direcao] : ChevronsUpDown
  return (
    <button
      type="button"
      title={`Ordenar por ${ROTULOS[coluna].toLowerCase()}`}
      aria-pressed={!!direcao}
      onClick={() => aoOrdenar(proximaOrdem(ordem, coluna))}
      className={juntarClasses(
        'alvo inline-flex items-center gap-1 rounded-md px-2 max-sm:px-1 font-medium text-slate-700 hover:bg-slate-100',
        className,
      )}
    >
      {ROTULOS[coluna]}
      <Icone aria-hidden size={13} className={direcao ? 'text-marca-700' : 'text-slate-300'} />
      {direcao && <span className="sr-only">, em ordem {direcao}</span>}
    </button>
  )
}

/** Numa tela larga, as linhas são uma tabela, e o que há por cima delas, os títulos das colunas. */
const EM_TABELA = {
  caixa: 'lg:overflow-clip lg:rounded-lg lg:border lg:border-slate-200 lg:bg-white lg:shadow-xs',
  corpo: 'lg:pt-0',
  barra: 'lg:sticky lg:top-0 lg:z-2 lg:flex-nowrap lg:gap-x-3 lg:bg-slate-50 lg:px-3 lg:py-1 lg:text-xs',
  marcar: 'lg:-mx-2.5 lg:px-2.5',
  marcarTodos: 'lg:sr-only',
  titulos: 'lg:contents',
  titulo: 'lg:flex lg:gap-4',
  ordem: 'lg:-mx-2 lg:font-semibold lg:text-slate-600',
}

interface PropsDoCabecalho extends Omit<PropsDaMoldura, 'semNinguem' | 'children'> {
  /**
   * Partial because the cards layout passes an empty object: each lookup then gives undefined and
   * the base classes stand alone.
   */
  tabela: Partial<typeof EM_TABELA>
}

/**
 * Besides being a class, `tabela.titulo` tells that the table layout is on: the layout switch then
 * takes the width of the buttons column, and the titles stay in line with the cells below them.
 */
function Cabecalho({ tabela, selecao, ordem, aoOrdenar, disposicao, aoDispor }: PropsDoCabecalho) {
  return (
    <div
      className={juntarClasses(
        'flex flex-wrap items-center gap-x-4 gap-y-2 border-b border-slate-200 pb-2 text-sm',
        tabela.barra,
      )}
    >
      {selecao && (
        <label
          title="Marcar todos"
          className={juntarClasses(
            'flex cursor-pointer items-center gap-2 py-1.5 pl-3.5 font-medium text-slate-700',
            tabela.marcar,
          )}
        >
          <input
            type="checkbox"
            ref={caixa => {
              // `indeterminate` is a DOM property with no HTML attribute, so it has to be set
              // through the ref. This inline function is new at each render, so React calls it
              // again and the mark follows the selection; the null check covers the call made on
              // detaching. With 3 of 10 chosen it is true, with 10 of 10 false.
              if (caixa) caixa.indeterminate = selecao.algumas && !selecao.todas
            }}
            checked={selecao.todas}
            onChange={selecao.alternar}
            className="size-4 accent-marca-600"
          />
          <span className={tabela.marcarTodos}>Marcar todos</span>
        </label>
      )}
      <div
        className={juntarClasses(
          'flex items-center gap-x-1 max-sm:order-last max-sm:w-full max-sm:justify-between',
          tabela.titulos,
        )}
      >
        {TITULOS.map(({ largura, ordenam }) => (
          <div key={largura} className={juntarClasses('contents', tabela.titulo, largura)}>
            {ordenam.map(coluna => (
              <BotaoDeOrdem key={coluna} coluna={coluna} ordem={ordem} aoOrdenar={aoOrdenar} className={tabela.ordem} />
            ))}
          </div>
        ))}
      </div>
      <div className={juntarClasses('ml-auto flex justify-end', tabela.titulo && COLUNAS_DA_LINHA.botoes)}>
        <Segmentos
          rotulo="Como mostrar"
          valor={disposicao}
          aoMudar={aoDispor}
          opcoes={{
            cartoes: { rotulo: <LayoutGrid aria-label="Cartões" size={16} />, titulo: 'Cartões' },
            linhas: { rotulo: <Rows3 aria-label="Linhas" size={16} />, titulo: 'Linhas' },
          }}
        />
      </div>
    </div>
  )
}

export function MolduraDaLista({ semNinguem, children, ...cabecalho }: PropsDaMoldura) {
  // The children go out with no wrapper, so they change place in the tree when this flips, and
  // React mounts them anew.
  if (semNinguem) return children
  // The classes in `EM_TABELA` carry the `lg:` prefix, so on a narrower screen 'linhas' still
  // shows the loose toolbar. A class added there without the prefix would break that.
  const tabela: PropsDoCabecalho['tabela'] = cabecalho.disposicao === 'linhas' ? EM_TABELA : {}
  return (
    <div className={tabela.caixa}>
      <Cabecalho {...cabecalho} tabela={tabela} />
      <div className={juntarClasses('pt-3', tabela.corpo)}>{children}</div>
    </div>
  )
}
