/*
 * Renders the month's people as a table on wide screens and as cards on narrow ones, either
 * grouped by posto or as one flat list. Marks, ordering and the row limit belong to the parent,
 * which receives every change through callbacks; which groups are collapsed is kept here. Rows are
 * grouped, then cut down by paginarGrupos, and the visible part feeds both layouts. One column
 * definition drives the headings, the cells and their alignment.
 */
import { ArrowDown, ArrowUp, ChevronDown, ChevronRight } from 'lucide-react'
import { Fragment, type ReactNode, useId, useMemo } from 'react'
import { juntarClasses, pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Selo } from '@/data/ui/avisos/Selo'
import { CaixaDaLinha } from '@/data/ui/listas/CaixaDaLinha'
import { gestosDeAbrir } from '@/data/ui/listas/gestosDeAbrir'
import { NomeQueAbre } from '@/data/ui/listas/NomeQueAbre'
import { type Direcao, estilosDaTabela as estilos } from '@/data/ui/listas/tabela'
import { useMarcados } from '@/data/ui/listas/useMarcados'
import { Botao } from '@/data/ui/pagina/Botao'
import type { Beneficio } from '../../compraDeBeneficio'
import { valemTodosOMesmo } from '../../pedidos/valorDaLinha'
import { Carga, Conducao, Dias } from './celulas'
import {
  agruparPorPosto,
  type ChaveDaOrdem,
  type GrupoDoPosto,
  LINHAS_POR_VEZ,
  paginarGrupos,
  seloDaRegra,
  seloDaSituacao,
} from './linhas'
import type { LinhaDaCentral } from './pendencias'

interface Props {
  beneficio: Beneficio
  modo: 'posto' | 'lista'
  /**
   * Expected already filtered and in display order: nothing here sorts them, and ordem merely
   * draws the arrow.
   */
  linhas: readonly LinhaDaCentral[]
  /**
   * Passed to paginarGrupos to cap the rows shown; aoMostrarMais asks the parent to raise it.
   */
  limite: number
  /**
   * Holds person ids (func.id), the same ids that aoMarcar and aoAbrir send back.
   */
  marcados: ReadonlySet<string>
  ordem: { chave: ChaveDaOrdem; direcao: Direcao }
  rotuloDoDesconto: string
  nomeDoCliente: (id: string) => string | undefined
  vazio: ReactNode
  /**
   * Takes a list so that a group or the whole filter changes in one call, not one call per person.
   */
  aoMarcar: (ids: string[], marcado: boolean) => void
  aoAbrir: (id: string) => void
  aoOrdenar: (chave: ChaveDaOrdem) => void
  aoMostrarMais: () => void
}

interface Coluna {
  titulo: string
  /**
   * Without it the heading is plain text instead of a sort button.
   */
  ordem?: ChaveDaOrdem
  celula: (linha: LinhaDaCentral) => ReactNode
}

/**
 * Sortable columns other than the name are treated as numbers and right-aligned, so a new sortable
 * text column would need an exception here.
 */
const ehNumerica = ({ ordem }: Coluna) => !!ordem && ordem !== 'nome'

const Pessoa = ({ linha: { func }, apoio }: { linha: LinhaDaCentral; apoio?: string | false }) => (
  <div className="min-w-0 flex-1 md:min-w-44">
    <p>
      <NomeQueAbre>{func.nome}</NomeQueAbre>
    </p>
    <p className="text-xs text-slate-600">{[func.cargo || 'sem cargo', apoio].filter(Boolean).join(' · ')}</p>
  </div>
)

/**
 * Columns that do not apply are written as false and filtered out at the end, which keeps the
 * order readable in one place. Titles double as React keys, so rotuloDoDesconto must not repeat
 * another title.
 */
const colunasDe = ({ beneficio, modo, rotuloDoDesconto }: Props): Coluna[] => {
  const todas: (Coluna | false)[] = [
    {
      titulo: 'Colaborador',
      ordem: 'nome',
      // An empty matricula makes apoio falsy, and Pessoa then leaves it out together with its
      // separator.
      celula: linha => <Pessoa linha={linha} apoio={linha.func.matricula && `mat. ${linha.func.matricula}`} />,
    },
    modo === 'lista' && { titulo: 'Posto', celula: ({ posto }) => posto?.nome ?? '—' },
    beneficio === 'VT' && { titulo: 'Condução', celula: linha => <Conducao linha={linha} /> },
    {
      titulo: 'Regra',
      celula: linha => (
        <div className="max-w-48 min-w-36">
          <Selo quebra semPonto {...seloDaRegra(linha)} />
        </div>
      ),
    },
    {
      titulo: 'Valor/dia',
      ordem: 'valorDia',
      // Red marks a daily value of zero. When the days of a row do not share one value, a single
      // amount would mislead, so 'varia' takes its place.
      celula: linha => (
        <span className={linha.valorDiaCentavos ? '' : 'text-red-700'}>
          {valemTodosOMesmo(linha) ? formatarCentavos(linha.valorDiaCentavos) : 'varia'}
        </span>
      ),
    },
    { titulo: 'Dias', ordem: 'dias', celula: linha => <Dias linha={linha} /> },
    { titulo: 'A carregar', ordem: 'carregar', celula: linha => <Carga linha={linha} /> },
    {
      titulo: rotuloDoDesconto,
      ordem: 'desconto',
      celula: ({ descontoCentavos: valor }) =>
        valor > 0 ? <span className="text-red-700">− {formatarCentavos(valor)}</span> : '—',
    },
    { titulo: 'Situação', celula: linha => <Selo quebra {...seloDaSituacao(linha)} /> },
  ]
  return todas.filter(coluna => coluna !== false)
}

/**
 * Ticked when every person in de is marked; a partly marked group shows as unticked, and clicking
 * it marks the rest. de holds the full group or filter, so the click also reaches people hidden by
 * the row limit or inside a collapsed group.
 */
function Marca({ rotulo, de, lista }: { rotulo: string; de: readonly LinhaDaCentral[]; lista: Props }) {
  const ids = de.map(({ func }) => func.id)
  return (
    <CaixaDaLinha
      rotulo={rotulo}
      checked={ids.every(id => lista.marcados.has(id))}
      aoMudar={marcadas => lista.aoMarcar(ids, marcadas)}
    />
  )
}

interface PropsDaPessoa {
  linha: LinhaDaCentral
  lista: Props
}

const MarcaDaPessoa = ({ linha, lista }: PropsDaPessoa) => (
  <Marca rotulo={`Incluir ${linha.func.nome} no pedido`} de={[linha]} lista={lista} />
)

/**
 * Shared by table rows and cards so that both open the person the same way. idsDoNome is a
 * space-separated list of element ids, which must exist inside the element receiving these props.
 * A marked person gets the highlight in place of the usual clickable style.
 */
const abre = ({ linha: { func }, lista: { aoAbrir, marcados } }: PropsDaPessoa, idsDoNome: string, classes = '') => ({
  className: juntarClasses(classes, marcados.has(func.id) ? 'cursor-pointer bg-marca-50' : estilos.linhaClicavel),
  ...gestosDeAbrir(idsDoNome, () => aoAbrir(func.id)),
})

interface PropsDoGrupo {
  grupo: GrupoDoPosto
  lista: Props
  /**
   * Here checked means collapsed, which is why aria-expanded and the arrow below use its opposite.
   */
  fechado: { checked: boolean; aoMudar: (fechado: boolean) => void }
}

function TituloDoGrupo({ grupo, lista, fechado }: PropsDoGrupo) {
  // Totals come from the group and not from the visible rows, so they stay the same when the group
  // is collapsed or cut by the limit. With 12 people and 9 in the order the title reads "12
  // pessoas · 9 no pedido"; when the numbers match, the second part is dropped.
  const { posto, clienteId, linhas, noPedido, carregarCentavos, descontoCentavos } = grupo
  const Seta = fechado.checked ? ChevronRight : ChevronDown
  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-1 border-b border-slate-200 bg-slate-100 px-3 py-2 text-xs text-slate-700 tabular-nums">
      <Marca rotulo={`Marcar as ${linhas.length} pessoas de ${posto}`} de={linhas} lista={lista} />
      <button
        type="button"
        aria-expanded={!fechado.checked}
        className="flex items-center gap-1 text-left text-sm font-semibold text-slate-900 max-md:basis-4/5"
        onClick={() => fechado.aoMudar(!fechado.checked)}
      >
        <Seta aria-hidden size={16} className="shrink-0" />
        {[posto, clienteId && lista.nomeDoCliente(clienteId)].filter(Boolean).join(' · ')}
      </button>
      <span className="mr-auto">
        {pluralizar(linhas.length, 'pessoa', 'pessoas')}
        {noPedido < linhas.length && ` · ${noPedido} no pedido`}
      </span>
      <b className="font-semibold">{formatarCentavos(carregarCentavos)} a carregar</b>
      {descontoCentavos > 0 && <span>{`${lista.rotuloDoDesconto}: ${formatarCentavos(descontoCentavos)}`}</span>}
    </div>
  )
}

function Titulo({ coluna, lista: { ordem, aoOrdenar } }: { coluna: Coluna; lista: Props }) {
  // Undefined for unsortable columns. ordem.chave always has a value, so such a column can never
  // match it and gets neither aria-sort nor an arrow.
  const chave = coluna.ordem
  const sentido = ordem.direcao === 'crescente' ? 'ascending' : 'descending'
  const Seta = ordem.direcao === 'crescente' ? ArrowUp : ArrowDown
  return (
    <th
      scope="col"
      aria-sort={chave === ordem.chave ? sentido : undefined}
      className={juntarClasses(estilos.th, ehNumerica(coluna) && 'text-right')}
    >
      {chave ? (
        <button type="button" className="inline-flex items-center gap-1" onClick={() => aoOrdenar(chave)}>
          {coluna.titulo}
          {chave === ordem.chave && <Seta aria-hidden size={12} />}
        </button>
      ) : (
        coluna.titulo
      )}
    </th>
  )
}

function LinhaDaPessoa({ colunas, ...pessoa }: PropsDaPessoa & { colunas: readonly Coluna[] }) {
  const id = useId()
  // The ids joined here must follow the same pattern as the id of each cell below: with useId as
  // prefix, column 0 is id-0, column 1 is id-1. The checkbox cell has no id and stays out of the
  // list.
  return (
    <tr {...abre(pessoa, colunas.map((_, i) => `${id}-${i}`).join(' '))}>
      <td className={estilos.td}>
        <MarcaDaPessoa {...pessoa} />
      </td>
      {colunas.map((coluna, i) => (
        <td
          key={coluna.titulo}
          id={`${id}-${i}`}
          className={juntarClasses(estilos.td, ehNumerica(coluna) && estilos.numero)}
        >
          {coluna.celula(pessoa.linha)}
        </td>
      ))}
    </tr>
  )
}

function CartaoDaPessoa({ linha, lista }: PropsDaPessoa) {
  const id = useId()
  // The two ids cover the person and the status line, leaving out the checkbox, as in the table.
  // The posto is added under the name in list mode alone, since grouped cards already sit below
  // its title. The multiplication is shown when all days share one value, so that value times days
  // explains the amount.
  return (
    <li
      {...abre(
        { linha, lista },
        `${id}-pessoa ${id}-estado`,
        'flex flex-col gap-2 border-b border-slate-100 p-3 text-sm',
      )}
    >
      <div className="flex items-start gap-3">
        <MarcaDaPessoa linha={linha} lista={lista} />
        <div id={`${id}-pessoa`} className="flex min-w-0 flex-1 items-start gap-3">
          <Pessoa linha={linha} apoio={lista.modo === 'lista' && linha.posto?.nome} />
          <div className={estilos.numero}>
            <b className="font-semibold">{formatarCentavos(linha.carregarCentavos)}</b>
            <p className="text-xs text-slate-600">
              {valemTodosOMesmo(linha) && `${formatarCentavos(linha.valorDiaCentavos)} × `}
              {linha.dias} dias
            </p>
          </div>
        </div>
      </div>
      <div id={`${id}-estado`} className="flex flex-wrap items-center gap-2 text-xs text-slate-600">
        <Selo {...seloDaSituacao(linha)} />
        <Selo quebra {...seloDaRegra(linha)} />
        {linha.descontoCentavos > 0 && `desconto ${formatarCentavos(linha.descontoCentavos)}`}
      </div>
    </li>
  )
}

export function ListaDaCentral(lista: Props) {
  const { modo, linhas, limite } = lista
  // The same helper used for marking serves here as the set of collapsed group keys.
  const fechados = useMarcados()
  // List mode is one group with key '*' and no doPosto, so both modes follow the same path and the
  // flat list gets no title row.
  const grupos = useMemo(
    (): { chave: string; linhas: readonly LinhaDaCentral[]; doPosto?: GrupoDoPosto }[] =>
      modo === 'posto' ? agruparPorPosto(linhas).map(doPosto => ({ ...doPosto, doPosto })) : [{ chave: '*', linhas }],
    [modo, linhas],
  )
  // Must come after the hooks above, since React needs them to run in the same order on every
  // render. It also keeps the "mark all" box from appearing ticked over an empty list.
  if (!linhas.length) return lista.vazio
  const { visiveis, escondidas } = paginarGrupos(grupos, fechados.ids, limite)
  const colunas = colunasDe(lista)
  // Called once per layout, so the table and the cards share the same collapsed state for a group.
  const titulo = (grupo: GrupoDoPosto) => (
    <TituloDoGrupo grupo={grupo} lista={lista} fechado={fechados.marca(grupo.chave)} />
  )
  // Both layouts are in the document at once and CSS shows one of them, so a query by text can
  // find each person twice. The group title spans one column more than colunas because of the
  // checkbox column. The button offers the smaller of what is hidden and LINHAS_POR_VEZ: with 7
  // hidden and a larger step it reads "Mostrar mais 7 (7 ainda não aparecem)".
  return (
    <>
      <div data-lista className={estilos.caixa}>
        <table
          className={juntarClasses(estilos.tabela, 'max-md:hidden [&_:is(th,[tabindex]>td):not(:first-child)]:px-1.5')}
        >
          <thead>
            <tr>
              <th className={juntarClasses(estilos.th, 'w-10')}>
                <Marca rotulo="Marcar todos do filtro" de={linhas} lista={lista} />
              </th>
              {colunas.map(coluna => (
                <Titulo key={coluna.titulo} coluna={coluna} lista={lista} />
              ))}
            </tr>
          </thead>
          {visiveis.map(({ grupo, aVista }) => (
            <tbody key={grupo.chave}>
              {grupo.doPosto && (
                <tr>
                  <td colSpan={colunas.length + 1}>{titulo(grupo.doPosto)}</td>
                </tr>
              )}
              {aVista.map(linha => (
                <LinhaDaPessoa key={linha.func.id} linha={linha} lista={lista} colunas={colunas} />
              ))}
            </tbody>
          ))}
        </table>
        <div className="md:hidden">
          {visiveis.map(({ grupo, aVista }) => (
            <Fragment key={grupo.chave}>
              {grupo.doPosto && titulo(grupo.doPosto)}
              <ul>
                {aVista.map(linha => (
                  <CartaoDaPessoa key={linha.func.id} linha={linha} lista={lista} />
                ))}
              </ul>
            </Fragment>
          ))}
        </div>
      </div>
      {escondidas > 0 && (
        <Botao variante="secundario" className="self-center" onClick={lista.aoMostrarMais}>
          Mostrar mais {Math.min(escondidas, LINHAS_POR_VEZ)} ({escondidas} ainda não aparecem)
        </Botao>
      )}
    </>
  )
}
