/*
 * Shows the people of the month in collapsible groups, each with its net and cost subtotals. The
 * groups arrive ready made; the only state here is which of them are open. Opening a group renders
 * its people, and clicking a person hands the whole row to `aoAbrir`.
 */
import { ChevronRight } from 'lucide-react'
import { useState } from 'react'
import { juntarClasses, pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { ChipsDeMarcadores } from './ChipsDeMarcadores'
import type { LinhaDaPrevia } from './linhasDaPrevia'
import type { GrupoDaPrevia } from './recorte'

/**
 * Up to this number of groups the list starts with all of them open; with four or more it starts
 * with all closed.
 */
const GRUPOS_QUE_CABEM_ABERTOS = 3

interface Props {
  grupos: readonly GrupoDaPrevia[]
  /**
   * Singular name of the grouping. The plural is made by adding "s", so it must be a word that
   * accepts that, as "posto" does.
   */
  rotulo: string
  aoAbrir: (linha: LinhaDaPrevia) => void
}

/**
 * `faltas` goes along with the markers because the absence badge shows the count instead of a
 * fixed label.
 */
function PessoaDoGrupo({ linha, aoAbrir }: { linha: LinhaDaPrevia } & Pick<Props, 'aoAbrir'>) {
  const { func, r, postoNome, marcadores, faltas } = linha
  return (
    <button
      type="button"
      onClick={() => aoAbrir(linha)}
      className="flex w-full items-start justify-between gap-3 border-t border-slate-100 px-3 py-2 text-left text-sm hover:bg-slate-50"
    >
      <span className="min-w-0">
        <span className="block font-medium">{func.nome}</span>
        <span className="block text-xs text-slate-600">
          {func.cargo || 'Sem cargo'} · {postoNome}
        </span>
        <span className="mt-1 flex flex-wrap gap-1 empty:hidden">
          <ChipsDeMarcadores marcadores={marcadores} faltas={faltas} />
        </span>
      </span>
      <span className="shrink-0 text-right tabular-nums">
        <span className="block font-semibold text-emerald-700">{formatarCentavos(r.liquido)}</span>
        <span className="block text-xs text-slate-600">custo {formatarCentavos(r.custoTotal)}</span>
      </span>
    </button>
  )
}

/**
 * The fixed width keeps the figures of one group aligned with those of the next.
 */
const Subtotal = ({ rotulo, centavos }: { rotulo: string; centavos: number }) => (
  <span className="w-28 text-right tabular-nums">
    <span className="block text-xs text-slate-600">{rotulo}</span>
    <span className="font-semibold">{formatarCentavos(centavos)}</span>
  </span>
)

export function ListaAgrupada({ grupos, rotulo, aoAbrir }: Props) {
  // Null means that nobody has chosen yet, and the default then follows the number of groups on
  // every render. From the first click on, the chosen set rules, even when it is empty.
  const [escolhidos, setEscolhidos] = useState<ReadonlySet<string> | null>(null)
  // This return must stay below `useState`: React requires the same hooks in the same order on
  // each render, with or without groups.
  if (!grupos.length) return <MensagemVazia message="Ninguém neste recorte." />
  const todos = grupos.map(({ id }) => id)
  const abertos = escolhidos ?? new Set(grupos.length <= GRUPOS_QUE_CABEM_ABERTOS ? todos : [])
  // Only the groups present now are tested, so an open id that a filter has removed does not
  // affect the button's label.
  const todosAbertos = todos.every(id => abertos.has(id))
  const alternar = (id: string) => setEscolhidos(new Set(todos.filter(outro => abertos.has(outro) !== (outro === id))))
  return (
    <div className="space-y-2">
      <p className="flex flex-wrap items-center gap-x-3 text-sm text-slate-600">
        <button
          type="button"
          className="alvo font-medium text-marca-700 hover:underline"
          onClick={() => setEscolhidos(new Set(todosAbertos ? [] : todos))}
        >
          {todosAbertos ? 'Fechar todos' : 'Abrir todos'}
        </button>
        {pluralizar(grupos.length, rotulo, `${rotulo}s`)}, com o subtotal de cada um
      </p>
      <ListaLonga itens={grupos} idDe={({ id }) => id} className="space-y-2">
        {({ id, nome, itens, pessoas, comAlerta, liquido, custo }) => (
          <section className="overflow-hidden rounded-lg border border-slate-200 bg-white shadow-xs">
            <button
              type="button"
              aria-expanded={abertos.has(id)}
              onClick={() => alternar(id)}
              className="flex w-full flex-wrap items-center justify-end gap-2 px-3 py-2 text-left text-sm hover:bg-slate-50"
            >
              <ChevronRight
                aria-hidden
                size={16}
                className={juntarClasses('text-slate-500 transition', abertos.has(id) && 'rotate-90')}
              />
              <span className="min-w-0 flex-1 basis-48">
                <span className="block font-semibold">{nome}</span>
                <span className="text-xs text-slate-600">
                  {pluralizar(pessoas, 'pessoa', 'pessoas')}
                  {comAlerta > 0 && ` · ${comAlerta} com alerta`}
                </span>
              </span>
              <Subtotal rotulo="Líquido" centavos={liquido} />
              <Subtotal rotulo="Custo" centavos={custo} />
            </button>
            {abertos.has(id) && (
              <ListaLonga itens={itens} idDe={({ func }) => func.id}>
                {linha => <PessoaDoGrupo linha={linha} aoAbrir={aoAbrir} />}
              </ListaLonga>
            )}
          </section>
        )}
      </ListaLonga>
    </div>
  )
}
