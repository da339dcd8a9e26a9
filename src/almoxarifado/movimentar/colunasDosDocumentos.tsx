/*
 * Builds the column list for a table of warehouse documents, with small components that draw the
 * badges, the other party, the item thumbnails and the signature mark. The first column draws two
 * versions of itself: the number with its reversal badges for wide screens, and the whole document
 * through NoCelular for narrow ones. The other columns carry the ocultarNoCartao flag, since
 * NoCelular condenses much of what they show. The place and value columns exist only when
 * variosLocais and veValores ask for them, and NoCelular follows veValores too.
 */
import { Check } from 'lucide-react'
import { juntarClasses } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import type { Coluna } from '@/data/ui/listas/DataTable'
import { Avatar } from '@/data/ui/pagina/Avatar'
import { MiniaturaDoItem } from '../itens/MiniaturaDoItem'
import { dataHoraDoAlmox, dinheiroDoAlmox } from '../itens/textosDoItem'
import { dataHoraCurtaDoAlmox } from '../saldos/comprovacao'
import { quantosPorExtenso } from '../saldos/quantidades'
import { contraparteDoDocumento } from '../saldos/textosDoDocumento'
import { rotuloDoTipo, tomDoTipo } from '../saldos/vocabulario'
import type { DocumentoDoAlmoxarifado, ItemDoAlmoxarifado } from '../tiposDoMaterial'
import { valorDoDocumento } from './valorDoDocumento'

/**
 * Caps the thumbnails and nothing else: a document with five lines shows three pictures, while the
 * count and the hover title still cover all five.
 */
const FOTOS_A_VISTA = 3

interface ParaAsColunas {
  itensPorId: ReadonlyMap<string, ItemDoAlmoxarifado>
  variosLocais: boolean
  veValores: boolean
}

type PropsDoDocumento = { documento: DocumentoDoAlmoxarifado }

/**
 * The two fields are tested separately: estornadoPor marks a document that was reversed,
 * estornaDocumentoId one that reverses another. An ordinary document has neither and gets an empty
 * fragment.
 */
const SelosDoEstorno = ({ documento }: PropsDoDocumento) => (
  <>
    {documento.estornadoPor && <Selo tom="grave">Estornado</Selo>}
    {documento.estornaDocumentoId && <Selo tom="atencao">Estorno</Selo>}
  </>
)

const SeloDoTipo = ({ documento: { tipo } }: PropsDoDocumento) => (
  <Selo tom={tomDoTipo(tipo)}>{rotuloDoTipo(tipo)}</Selo>
)

/**
 * The min-w-0 on both outer spans lets them shrink below the width of their text inside the flex
 * row; without it truncate would not cut a long name. The avatar appears when
 * contraparteDoDocumento reports a person.
 */
function Contraparte({ documento }: PropsDoDocumento) {
  const { nome, apoio, pessoa } = contraparteDoDocumento(documento)
  return (
    <span className="flex min-w-0 items-center gap-2">
      {pessoa && <Avatar nome={nome} tamanho={28} />}
      <span className="min-w-0">
        <span className="block truncate text-slate-900">{nome}</span>
        <span className="block truncate text-xs font-normal text-slate-600">{apoio}</span>
      </span>
    </span>
  )
}

function ResumoDosItens({ documento, itensPorId }: PropsDoDocumento & Pick<ParaAsColunas, 'itensPorId'>) {
  const { linhas } = documento
  return (
    <span className="flex items-center gap-1" title={linhas.map(({ nome }) => nome).join(', ')}>
      {linhas.slice(0, FOTOS_A_VISTA).map((linha, lugar) => {
        // May be undefined when the map has no such item, so the reads below use optional chaining
        // and the line's own data still draws a thumbnail.
        const item = itensPorId.get(linha.itemId)
        // The photo stored on the document line wins over the item's current ones, and the
        // category follows the same order. The key is the position because one item can fill
        // several lines, for example in two sizes, and its id would then repeat.
        const fotos = linha.foto ? [linha.foto] : item?.fotos
        return (
          <MiniaturaDoItem key={lugar} tamanho={24} item={{ categoria: linha.categoria ?? item?.categoria, fotos }} />
        )
      })}
      <span className="ml-1 text-sm font-normal text-slate-700">
        {quantosPorExtenso(linhas.length, 'item', 'itens')}
      </span>
    </span>
  )
}

/**
 * The icon has no text beside it, so the role and aria-label are what a screen reader announces.
 */
const Assinado = ({ rotulo }: { rotulo: string }) => (
  <Check role="img" aria-label={rotulo} size={16} className="text-emerald-700" />
)

/** Um documento inteiro, numa tela estreita. */
function NoCelular({ documento, itensPorId, veValores }: PropsDoDocumento & Omit<ParaAsColunas, 'variosLocais'>) {
  // Computed for any viewer but drawn only under veValores and above zero. Here a zero leaves the
  // space empty, whereas the table column writes a dash.
  const valor = valorDoDocumento(documento)
  return (
    <span className="flex flex-col gap-2 sm:hidden">
      <span className="flex flex-wrap items-center gap-1.5">
        <span className={juntarClasses(documento.estornadoPor && 'line-through')}>{documento.numero}</span>
        <SeloDoTipo documento={documento} />
        <SelosDoEstorno documento={documento} />
        <span className="ml-auto text-xs font-normal text-slate-600 tabular-nums">
          {dataHoraCurtaDoAlmox(documento.quando) || '—'}
        </span>
      </span>
      <Contraparte documento={documento} />
      <span className="flex items-center gap-2">
        <ResumoDosItens documento={documento} itensPorId={itensPorId} />
        {(documento.assinatura || documento.assinadoPeloRosto) && <Assinado rotulo="Assinado" />}
        {veValores && valor > 0 && (
          <span className="ml-auto text-sm font-normal text-slate-700 tabular-nums">{dinheiroDoAlmox(valor)}</span>
        )}
      </span>
    </span>
  )
}

export function colunasDosDocumentos({
  itensPorId,
  variosLocais,
  veValores,
}: ParaAsColunas): Coluna<DocumentoDoAlmoxarifado>[] {
  // Spread into every column except numero, which must stay in the card because it holds
  // NoCelular. A new column without this flag would appear in the card beside that summary.
  const soNaTabela = { ocultarNoCartao: true }
  return [
    {
      key: 'numero',
      header: 'Documento',
      // Both versions are always rendered and CSS picks one: max-sm:hidden and sm:hidden meet at
      // the same breakpoint, so exactly one is visible at any width. Changing one class without
      // the other would show both or none.
      render: documento => (
        <>
          <span className="inline-flex items-center gap-1.5 max-sm:hidden">
            <span className={juntarClasses(documento.estornadoPor && 'line-through')}>{documento.numero}</span>
            <SelosDoEstorno documento={documento} />
          </span>
          <NoCelular documento={documento} itensPorId={itensPorId} veValores={veValores} />
        </>
      ),
    },
    { ...soNaTabela, key: 'tipo', header: 'Tipo', render: documento => <SeloDoTipo documento={documento} /> },
    {
      ...soNaTabela,
      key: 'quando',
      header: 'Quando',
      sortable: true,
      // Hands over the stored instant, not the formatted text, so sorting does not depend on how
      // dataHoraDoAlmox words a date.
      accessor: ({ quando }) => quando,
      render: ({ quando, criadoPor }) => (
        <ComApoio apoio={[criadoPor?.nome && `por ${criadoPor.nome}`]}>{dataHoraDoAlmox(quando)}</ComApoio>
      ),
    },
    {
      ...soNaTabela,
      key: 'contraparte',
      header: 'Quem',
      sortable: true,
      // Takes the name from the same function that Contraparte uses, so the sort key is the name
      // on screen.
      accessor: documento => contraparteDoDocumento(documento).nome,
      cede: { peso: 2, minimoPx: 150 },
      render: documento => <Contraparte documento={documento} />,
    },
    {
      ...soNaTabela,
      key: 'itens',
      header: 'Itens',
      render: documento => <ResumoDosItens documento={documento} itensPorId={itensPorId} />,
    },
    ...(variosLocais
      ? [
          {
            ...soNaTabela,
            key: 'local',
            header: 'Almoxarifado',
            cede: { peso: 3, minimoPx: 70 },
            // Missing names are dropped before joining: a transfer reads "A → B", and a document
            // with a single place reads "A" with no arrow.
            render: ({ localNome, localDestinoNome }: DocumentoDoAlmoxarifado) =>
              [localNome, localDestinoNome].filter(Boolean).join(' → '),
          },
        ]
      : []),
    {
      ...soNaTabela,
      key: 'assinatura',
      header: 'Assinatura',
      // A written signature takes precedence for the label, because it carries a name. Face
      // confirmation is named only when there is no signature, and the dash appears when both are
      // missing.
      render: ({ assinatura, assinadoPeloRosto }) =>
        assinatura || assinadoPeloRosto ? (
          <Assinado rotulo={assinatura ? `Assinado por ${assinatura.nome}` : 'Confirmado pelo rosto'} />
        ) : (
          <span title="Sem assinatura" className="text-slate-500">
            —
          </span>
        ),
    },
    ...(veValores
      ? ([
          {
            ...soNaTabela,
            key: 'valor',
            header: 'Valor',
            align: 'right',
            sortable: true,
            accessor: valorDoDocumento,
            render: documento => {
              // The column sorts on this same number, while the cell shows a dash for zero or
              // less, so documents without a value still sort together as numbers.
              const valor = valorDoDocumento(documento)
              return valor > 0 ? dinheiroDoAlmox(valor) : '—'
            },
          },
        ] satisfies Coluna<DocumentoDoAlmoxarifado>[])
      : []),
  ]
}
