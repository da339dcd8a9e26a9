/*
 * Builds the columns of the stock item table, from the selection box to the money columns.
 * colunasDosItens receives the rows, the selection, the locations and the right to see values, and
 * returns definitions whose accessors give raw values while the renderers give what is shown. On
 * cards most columns are hidden, so the name cell carries the available quantity and the status
 * seal itself. The tone helpers build on one another, so cards and table colour a row by the same
 * base rule.
 */
import { juntarClasses } from '@/data/texto/basico'
import type { Tom } from '@/data/ui/avisos/Selo'
import { CaixaDaLinha } from '@/data/ui/listas/CaixaDaLinha'
import type { Coluna } from '@/data/ui/listas/DataTable'
import type { useMarcados } from '@/data/ui/listas/useMarcados'
import { detalheDoItem } from '../itens/BuscaDeItem'
import { MiniaturaDoItem } from '../itens/MiniaturaDoItem'
import { QuantidadeComUnidade, SeloDaSituacao } from '../itens/saldoNaTela'
import { dinheiroDoAlmox, quantidadeComUnidade } from '../itens/textosDoItem'
import { nomeDoAlmoxarifado } from '../saldos/locais'
import { formatarQuantidade } from '../saldos/quantidades'
import { rotuloDaNatureza } from '../saldos/vocabulario'
import type { LocalDoAlmoxarifado } from '../tiposDoMaterial'
import { caPedeAtencao, type LinhaDoItem } from './linhaDoItem'

/**
 * Zero and negative count alike here; both lead to the gravest tone.
 */
const semSaldo = ({ situacao }: LinhaDoItem): boolean => situacao === 'zerado' || situacao === 'negativo'

/**
 * The order matters: an empty item is also likely to be under its minimum, and lack of stock must
 * win over the milder warning.
 */
export const tomNoCartao = (linha: LinhaDoItem): Tom =>
  semSaldo(linha) ? 'grave' : linha.abaixoDoMinimo ? 'atencao' : 'neutro'

/** Na tabela, o que já se prometeu além do que há também conta. */
const tomNaTabela = (linha: LinhaDoItem): Tom => (linha.disponivel < 0 ? 'grave' : tomNoCartao(linha))

/**
 * Renders nothing when the CA needs no attention. Otherwise an expired one is red, and any other
 * shows the days left in amber, such as "vence em 12 d".
 */
const AvisoDoCa = ({ linha }: { linha: LinhaDoItem }) =>
  caPedeAtencao(linha) && (
    <>
      {' · CA '}
      {linha.ca.situacao === 'vencido' ? (
        <span className="text-red-700">vencido</span>
      ) : (
        <span className="whitespace-nowrap text-amber-800">vence em {linha.ca.dias} d</span>
      )}
    </>
  )

/**
 * The seal is judged by saldoTotal against the minimum, while the number beside it is disponivel,
 * so the two can differ for the same row.
 */
function Saldo({ linha }: { linha: LinhaDoItem }) {
  const { item, saldo, reservado, disponivel, saldoTotal } = linha
  // The second line appears only when the available figure does not tell the whole story. With
  // saldo 10, reservado 3 and disponivel 7 it reads "10 no saldo · 3 reservado"; with 10, 0 and 10
  // it is left out.
  const comDetalhe = reservado > 0 || saldo !== disponivel || saldo < 0
  return (
    <>
      <span className="inline-flex items-center gap-2">
        <SeloDaSituacao curto saldo={saldoTotal} minimo={item.minimo} />
        <QuantidadeComUnidade valor={disponivel} unidade={item.unidade} tom={tomNaTabela(linha)} />
      </span>
      {comDetalhe && (
        <div className={juntarClasses('text-xs', saldo < 0 ? 'text-red-700' : 'text-slate-600')}>
          {formatarQuantidade(saldo)} no saldo
          {reservado > 0 && ` · ${formatarQuantidade(reservado)} reservado`}
        </div>
      )}
    </>
  )
}

interface ParaAsColunas {
  marcados: ReturnType<typeof useMarcados>
  /** As linhas da lista, para marcar todas. */
  linhas: readonly LinhaDoItem[]
  locais: readonly LocalDoAlmoxarifado[]
  /**
   * When false, the cost and value columns are not built at all, rather than built and hidden.
   */
  veValores: boolean
}

/**
 * The result depends on the current selection as well as on the rows, so the columns must be
 * rebuilt when either changes, or the header box goes stale.
 */
export function colunasDosItens({ marcados, linhas, locais, veValores }: ParaAsColunas): Coluna<LinhaDoItem>[] {
  // The length test is needed because every() is true for an empty list, which would show the
  // header box ticked with no rows. The box then works as a switch: all ticked clears the
  // selection, anything less selects every row in linhas.
  const todos = linhas.length > 0 && linhas.every(({ item }) => marcados.ids.has(item.id))
  return [
    {
      key: 'marcar',
      ocultarNoCartao: true,
      header: (
        <CaixaDaLinha
          rotulo="Marcar todos os itens da lista"
          checked={todos}
          aoMudar={() => marcados.definir(todos ? [] : linhas.map(({ item }) => item.id))}
        />
      ),
      render: ({ item }) => <CaixaDaLinha rotulo={`Marcar ${item.nome}`} {...marcados.marca(item.id)} />,
    },
    {
      key: 'nome',
      header: 'Item',
      sortable: true,
      // The accessor gives the plain name because the rendered cell is a tree of elements that
      // cannot be compared.
      accessor: ({ item }) => item.nome,
      cede: { peso: 1, minimoPx: 240 },
      // The sm:hidden parts stand in for the columns left out on cards and disappear from the sm
      // breakpoint upwards, where those columns show the same data. The min-w-0 classes let a long
      // name shrink and truncate instead of pushing the cell wider.
      render: linha => (
        <span className="flex min-w-0 items-center gap-3">
          <MiniaturaDoItem item={linha.item} />
          <span className="min-w-0">
            <span className="block truncate">{linha.item.nome}</span>
            <span className="block text-xs font-normal whitespace-normal text-slate-600">
              {detalheDoItem(linha.item)}
              <span className="sm:hidden"> · disp. {quantidadeComUnidade(linha.disponivel, linha.item.unidade)}</span>
              <AvisoDoCa linha={linha} />
            </span>
            <span className="sm:hidden">
              <SeloDaSituacao curto saldo={linha.saldoTotal} minimo={linha.item.minimo} />
            </span>
          </span>
        </span>
      ),
    },
    {
      key: 'natureza',
      header: 'Natureza',
      ocultarNoCartao: true,
      sortable: true,
      // Uses the label, not the stored code, so the column follows the words the user reads.
      accessor: ({ item }) => rotuloDaNatureza(item.natureza),
    },
    ...(locais.length > 1
      ? [
          {
            key: 'locais',
            header: 'Onde há',
            ocultarNoCartao: true,
            cede: { peso: 3, minimoPx: 90 },
            // Turns location ids into names and shows a dash when the item has stock nowhere. With
            // a single location the whole column is dropped, as it would say nothing.
            render: ({ locaisComSaldo }: LinhaDoItem) =>
              locaisComSaldo.map(id => nomeDoAlmoxarifado(id, locais)).join(', ') || '—',
          },
        ]
      : []),
    {
      key: 'disponivel',
      header: 'Disponível',
      align: 'right',
      ocultarNoCartao: true,
      sortable: true,
      // Stays a number, so 9 comes before 10; as formatted text the order would be wrong.
      accessor: ({ disponivel }) => disponivel,
      render: linha => <Saldo linha={linha} />,
    },
    {
      key: 'minimo',
      header: 'Mínimo',
      align: 'right',
      ocultarNoCartao: true,
      render: ({ item }) => formatarQuantidade(item.minimo),
    },
    ...(veValores
      ? ([
          {
            key: 'custo',
            header: 'Custo médio',
            align: 'right',
            ocultarNoCartao: true,
            sortable: true,
            // The raw cents go to the accessor and the formatted money only to the renderer, here
            // and in the value column below.
            accessor: ({ custoMedioCentavos }) => custoMedioCentavos,
            render: ({ custoMedioCentavos }) => dinheiroDoAlmox(custoMedioCentavos),
          },
          {
            key: 'valor',
            header: 'Valor',
            align: 'right',
            ocultarNoCartao: true,
            sortable: true,
            accessor: ({ valorCentavos }) => valorCentavos,
            render: ({ valorCentavos }) => dinheiroDoAlmox(valorCentavos),
          },
        ] satisfies Coluna<LinhaDoItem>[])
      : []),
  ]
}
