/*
 * Draws a document of the list in two shapes, as table columns and as a card for narrow screens.
 * Both take the same `ParaALinha` and share the helpers for the checkbox, the tags and the answer
 * count, so the two shapes agree. Nothing is kept here: the marks live in the `marcados` received,
 * and the situation is worked out from the `agora` received.
 */
import { Folder } from 'lucide-react'
import { diaBr } from '@/data/calendario/textos'
import { CaixaDaLinha } from '@/data/ui/listas/CaixaDaLinha'
import type { Coluna } from '@/data/ui/listas/DataTable'
import type { useMarcados } from '@/data/ui/listas/useMarcados'
import { jaRespondeu, nomeDe, participantes, situacaoAtual, tituloDo } from '../../envelope/situacao'
import { SeloDaEtiqueta } from '../../organizar/SeloDaEtiqueta'
import { ChipDaSituacao } from '../../pecas/ChipDaSituacao'
import type { Envelope, EtiquetaDeAssinatura } from '../../tipos'

/**
 * Follows whatever the hook returns; the import is of the type alone, so no hook runs here.
 */
type Marcados = ReturnType<typeof useMarcados>

interface ParaALinha {
  marcados: Marcados
  etiquetas: ReadonlyMap<string, EtiquetaDeAssinatura>
  /**
   * An ISO instant shared by the rows. When it moves past a deadline the chip changes, though the
   * document itself did not.
   */
  agora: string
  /** Ausente para quem só olha. */
  podeMarcar: boolean
}

/**
 * A title that is missing or made of spaces falls back to 'documento', so the label still says
 * what is being selected.
 */
const CaixaDoDocumento = ({ envelope, marcados }: { envelope: Envelope; marcados: Marcados }) => (
  <CaixaDaLinha rotulo={`Selecionar ${envelope.titulo?.trim() || 'documento'}`} {...marcados.marca(envelope.id)} />
)

const Etiquetas = ({ envelope, etiquetas }: { envelope: Envelope } & Pick<ParaALinha, 'etiquetas'>) => {
  // An id with no entry in the map gives an empty array, which `flatMap` dissolves: ids a and b
  // with only a in the map yield one tag, and no undefined reaches the `map` below.
  const dele = (envelope.etiquetas ?? []).flatMap(id => etiquetas.get(id) ?? [])
  return dele.map(etiqueta => <SeloDaEtiqueta key={etiqueta.id} pequena etiqueta={etiqueta} />)
}

/**
 * Answered over total, counted on `participantes`: two answers among three people give "2/3", and
 * nobody gives "0/0".
 */
const respostasDe = (envelope: Envelope): string => {
  const todos = participantes(envelope)
  return `${todos.filter(jaRespondeu).length}/${todos.length}`
}

/**
 * The default covers an absent `signatarios`; no names join into an empty text, which becomes the
 * dash.
 */
const nomesDe = ({ signatarios = [] }: Envelope): string => signatarios.map(nomeDe).join(', ') || '—'

/** As colunas da lista, quando cabem lado a lado. */
export function colunasDosDocumentos(
  { marcados, etiquetas, agora, podeMarcar }: ParaALinha,
  visiveis: readonly Envelope[],
): Coluna<Envelope>[] {
  // The length test is needed because `every` is true for an empty list, which would tick the
  // header with nothing to mark. Comparing sizes first spares the walk when there are too few
  // marks: 2 marked against 500 visible ends there. It is `>=` because marks hidden by a filter
  // may add to the size.
  const todos =
    visiveis.length > 0 && marcados.ids.size >= visiveis.length && visiveis.every(({ id }) => marcados.ids.has(id))
  // The header hands `definir` the visible ids, or an empty list when they are all marked already.
  // Marks on documents that the filter hides are in neither list.
  const marcar: Coluna<Envelope> = {
    key: 'marcar',
    header: (
      <CaixaDaLinha
        rotulo="Marcar todos os documentos da lista"
        checked={todos}
        aoMudar={() => marcados.definir(todos ? [] : visiveis.map(({ id }) => id))}
      />
    ),
    render: envelope => <CaixaDoDocumento envelope={envelope} marcados={marcados} />,
  }
  // Without `podeMarcar` the marking column is left out altogether, not shown disabled.
  return [
    ...(podeMarcar ? [marcar] : []),
    {
      key: 'titulo',
      header: 'Documento',
      sortable: true,
      accessor: tituloDo,
      cede: { peso: 3, minimoPx: 200 },
      // The cell adds names and tags, but the `accessor` above gives the title alone.
      render: envelope => (
        <div className="min-w-0 py-1">
          <div className="truncate">{tituloDo(envelope)}</div>
          <div className="flex min-w-0 items-center gap-1.5">
            <span className="truncate text-xs font-normal text-slate-600">{nomesDe(envelope)}</span>
            <Etiquetas envelope={envelope} etiquetas={etiquetas} />
          </div>
        </div>
      ),
    },
    {
      key: 'pasta',
      header: 'Pasta',
      sortable: true,
      // The dash for no folder belongs to `render`; the accessor hands over the raw value, so the
      // dash is not taken for a folder name.
      accessor: ({ pasta }) => pasta,
      cede: { peso: 1, minimoPx: 130 },
      render: ({ pasta }) => <span title={pasta || undefined}>{pasta || '—'}</span>,
    },
    { key: 'respostas', header: 'Respostas', align: 'right', accessor: respostasDe },
    {
      key: 'situacao',
      header: 'Situação',
      render: envelope => <ChipDaSituacao situacao={situacaoAtual(envelope, agora)} />,
    },
    {
      key: 'criadoEm',
      header: 'Enviado',
      sortable: true,
      // Gives the full instant while the cell shows just the day, so two documents sent on the
      // same day still differ here.
      accessor: ({ criadoEm }) => criadoEm,
      render: ({ criadoEm, criadoPorNome }) => (
        <>
          <span className="tabular-nums">{diaBr(criadoEm) || '—'}</span>
          <div className="max-w-40 truncate text-xs text-slate-600">{criadoPorNome || '—'}</div>
        </>
      ),
    },
  ]
}

/** O mesmo documento, numa tela estreita. */
export const CartaoDoDocumento = ({
  envelope,
  marcados,
  etiquetas,
  agora,
  podeMarcar,
}: ParaALinha & { envelope: Envelope }) => (
  <div className="flex min-w-0 items-start gap-2.5 text-sm">
    {podeMarcar && <CaixaDoDocumento envelope={envelope} marcados={marcados} />}
    <div className="flex min-w-0 flex-1 flex-col gap-1">
      <div className="flex items-start justify-between gap-2">
        <span className="line-clamp-2 min-w-0 font-medium break-words text-marca-700">{tituloDo(envelope)}</span>
        <ChipDaSituacao situacao={situacaoAtual(envelope, agora)} />
      </div>
      <p className="flex flex-wrap items-center gap-x-2 text-xs text-slate-600">
        <span className="tabular-nums">{respostasDe(envelope)} respostas</span>
        {envelope.pasta && (
          <span className="inline-flex min-w-0 items-center gap-1">
            <Folder aria-hidden size={12} className="shrink-0" />
            <span className="truncate">{envelope.pasta}</span>
          </span>
        )}
        <span className="tabular-nums">{diaBr(envelope.criadoEm)}</span>
        {envelope.criadoPorNome && <span>por {envelope.criadoPorNome}</span>}
      </p>
      <div className="flex flex-wrap gap-1 empty:hidden">
        <Etiquetas envelope={envelope} etiquetas={etiquetas} />
      </div>
    </div>
  </div>
)
