/*
 * Builds the column list for a table of stock movements, one row per item moved. The sign of delta
 * steers the quantity cells: QuantoMoveu formats it, and the entrou and saiu columns split the
 * rows between them. Names, place, balance and cost come from the movement itself, while
 * itensPorId adds the code, unit and picture when the item is found. The place column needs more
 * than one location, and the value column needs veValores.
 */
import { Selo } from '@/data/ui/avisos/Selo'
import type { Coluna } from '@/data/ui/listas/DataTable'
import { MiniaturaDoItem } from '../itens/MiniaturaDoItem'
import { QuantidadeComUnidade } from '../itens/saldoNaTela'
import { dataHoraDoAlmox, dinheiroDoAlmox } from '../itens/textosDoItem'
import { nomeDoAlmoxarifado } from '../saldos/locais'
import { formatarQuantidade } from '../saldos/quantidades'
import { rotuloDoTipo, tomDoTipo } from '../saldos/vocabulario'
import type { ItemDoAlmoxarifado, LocalDoAlmoxarifado, MovimentoDoAlmoxarifado } from '../tiposDoMaterial'
import { valorDoMovimento } from './csvDosMovimentos'

const VAZIO = <span className="text-slate-500">—</span>

interface ParaAsColunas {
  itensPorId: ReadonlyMap<string, ItemDoAlmoxarifado>
  locais: readonly LocalDoAlmoxarifado[]
  veValores: boolean
}

/**
 * The sign is written by hand and formatarQuantidade gets a positive number, so a delta of -1.5
 * passes 1.5 behind a typographic minus. Zero is a real outcome, not an error: the tooltip
 * explains it as a return that did not go back to stock or, for other types, as a balance already
 * settled by a count.
 */
function QuantoMoveu({ delta, tipo }: Pick<MovimentoDoAlmoxarifado, 'delta' | 'tipo'>) {
  if (delta > 0) return <span className="font-medium text-emerald-700">+{formatarQuantidade(delta)}</span>
  if (delta < 0) return <span className="font-normal text-slate-900">−{formatarQuantidade(-delta)}</span>
  return (
    <span
      className="text-slate-500"
      title={
        tipo === 'devolucao'
          ? 'Devolução danificada ou descartada: registrada, sem voltar ao estoque'
          : 'Uma contagem já tinha acertado o saldo sem este documento.'
      }
    >
      0
    </span>
  )
}

export function colunasDosMovimentos({
  itensPorId,
  locais,
  veValores,
}: ParaAsColunas): Coluna<MovimentoDoAlmoxarifado>[] {
  return [
    {
      key: 'item',
      header: 'Item',
      sortable: true,
      accessor: ({ itemNome }) => itemNome,
      cede: { peso: 1, minimoPx: 200 },
      render: ({ itemId, itemNome, tamanho, delta, tipo }) => {
        // Undefined when the map lacks the item. The row still stands, because the movement
        // carries its own itemNome, with the item's name and then "Item" as fallbacks.
        const item = itensPorId.get(itemId)
        // Empty parts are removed before joining, so size M with code A1 gives "Tam. M · A1", and
        // size alone gives "Tam. M". With neither, the string is empty and the second line is not
        // drawn. The quantity beside it is for narrow screens, where entrou and saiu are flagged
        // to be left out of the card.
        const apoio = [tamanho && `Tam. ${tamanho}`, item?.codigo].filter(Boolean).join(' · ')
        return (
          <span className="flex min-w-0 items-center gap-2">
            <MiniaturaDoItem item={item} tamanho={32} />
            <span className="min-w-0">
              <span className="block truncate">{itemNome || item?.nome || 'Item'}</span>
              {apoio && <span className="block truncate text-xs font-normal text-slate-600">{apoio}</span>}
            </span>
            <span className="ml-auto shrink-0 tabular-nums sm:hidden">
              <QuantoMoveu delta={delta} tipo={tipo} />
            </span>
          </span>
        )
      },
    },
    {
      key: 'quando',
      header: 'Quando',
      sortable: true,
      // The raw instant is the sort key; the formatted text is for display alone.
      accessor: ({ quando }) => quando,
      render: ({ quando }) => dataHoraDoAlmox(quando),
    },
    {
      key: 'documento',
      header: 'Documento',
      render: ({ numero, tipo, estorno }) => (
        <>
          {numero}
          <span className="flex items-center gap-1.5 max-sm:justify-end">
            <Selo tom={tomDoTipo(tipo)}>{rotuloDoTipo(tipo)}</Selo>
            {estorno && <Selo tom="atencao">Estorno</Selo>}
          </span>
        </>
      ),
    },
    ...(locais.length > 1
      ? [
          {
            key: 'local',
            header: 'Almoxarifado',
            ocultarNoCartao: true,
            cede: { peso: 3, minimoPx: 90 },
            // Receives the full list of places because the movement stores just the id.
            render: ({ localId }: MovimentoDoAlmoxarifado) => nomeDoAlmoxarifado(localId, locais),
          },
        ]
      : []),
    {
      key: 'entrou',
      header: 'Entrou',
      align: 'right',
      ocultarNoCartao: true,
      // For other rows this yields false, which React draws as nothing, so the cell stays blank.
      render: ({ delta, tipo }) => delta > 0 && <QuantoMoveu delta={delta} tipo={tipo} />,
    },
    {
      key: 'saiu',
      header: 'Saiu',
      align: 'right',
      ocultarNoCartao: true,
      // Takes zero as well, so each movement fills exactly one of the two columns. With a plain
      // "less than" here, a zero movement would show in neither, and its explanatory tooltip would
      // be lost.
      render: ({ delta, tipo }) => delta <= 0 && <QuantoMoveu delta={delta} tipo={tipo} />,
    },
    {
      key: 'saldo',
      header: 'Saldo depois',
      align: 'right',
      // The balance recorded right after this movement, not the current one. It can be negative,
      // and then takes the grave tone.
      render: ({ saldoDepois, itemId }) => (
        <QuantidadeComUnidade
          valor={saldoDepois}
          unidade={itensPorId.get(itemId)?.unidade}
          tom={saldoDepois < 0 ? 'grave' : 'neutro'}
        />
      ),
    },
    {
      key: 'destino',
      header: 'Destino',
      cede: { peso: 2, minimoPx: 120 },
      render: ({ destinoNome }) => destinoNome || VAZIO,
    },
    {
      key: 'por',
      header: 'Lançado por',
      ocultarNoCartao: true,
      cede: { peso: 3, minimoPx: 90 },
      render: ({ porNome }) => porNome || '—',
    },
    ...(veValores
      ? ([
          {
            key: 'valor',
            header: 'Valor',
            align: 'right',
            ocultarNoCartao: true,
            sortable: true,
            accessor: valorDoMovimento,
            // The cell shows the total and the tooltip the unit cost. With a cost of 820 and a
            // delta of -1.5, the total is 1230 cents and the tooltip gives the price of 820 per
            // unit. With a delta of 0 the total is null and a dash appears, though the tooltip
            // still names the cost. A recorded cost of zero is an integer, so it shows as money
            // rather than as missing.
            render: movimento => {
              const { itemId, custoUnitarioCentavos: custo } = movimento
              const valor = valorDoMovimento(movimento)
              const unidade = itensPorId.get(itemId)?.unidade || 'unidade'
              return (
                <span
                  title={Number.isInteger(custo) ? `${dinheiroDoAlmox(custo)} por ${unidade}` : 'Sem custo registrado'}
                >
                  {valor === null ? VAZIO : dinheiroDoAlmox(valor)}
                </span>
              )
            },
          },
        ] satisfies Coluna<MovimentoDoAlmoxarifado>[])
      : []),
  ]
}
