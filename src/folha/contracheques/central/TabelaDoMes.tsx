/*
 * Draws the month's table of payslips, one row per person, with a mark box and a button to open
 * the document. It keeps no state: marks come in as a set of ids, and clicks go back to the caller
 * as ids. Columns that depend only on the row are fixed in `DADOS`, while the two that need props
 * are built in the component.
 */
import { Check } from 'lucide-react'
import { comPontos } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Selo } from '@/data/ui/avisos/Selo'
import { CaixaDaLinha } from '@/data/ui/listas/CaixaDaLinha'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Avatar } from '@/data/ui/pagina/Avatar'
import { Botao } from '@/data/ui/pagina/Botao'
import { detalheDaEntrega, ENTREGAS, type LinhaDaCentral } from './entrega'

interface Props {
  linhas: readonly LinhaDaCentral[]
  marcadas: ReadonlySet<string>
  aoMarcar: (id: string) => void
  aoVer: (id: string) => void
}

/**
 * Kept outside the component since nothing here reads props, so the same column objects serve
 * every render.
 */
const DADOS: Coluna<LinhaDaCentral>[] = [
  {
    key: 'empresa',
    header: 'Empresa e local',
    sortable: true,
    accessor: linha => linha.empresaNome,
    cede: { peso: 1, minimoPx: 180 },
    // The second line joins the workplace and the word "importado" for imported documents; when
    // neither exists, a dash takes its place.
    render: ({ empresaNome, posto, doc }) => (
      <ComApoio apoio={[comPontos(posto, doc.origem === 'importado' && 'importado') || '—']}>
        {empresaNome || 'Sem empresa'}
      </ComApoio>
    ),
  },
  {
    key: 'liquido',
    header: 'Líquido',
    align: 'right',
    sortable: true,
    // The column's value remains the net amount in cents, even on rows where the cell shows "não
    // fecha" instead of the money.
    accessor: ({ doc }) => doc.liquido,
    // A payslip that does not close hides its amount behind a badge, with the reasons in the
    // badge's title.
    render: ({ naoFecha, motivosNaoFecha, doc }) =>
      naoFecha ? (
        <Selo tom="grave" title={motivosNaoFecha.join(' ')}>
          não fecha
        </Selo>
      ) : (
        formatarCentavos(doc.liquido)
      ),
  },
  {
    key: 'entrega',
    header: 'Entrega',
    sortable: true,
    // Uses the label the reader sees, not the internal key such as `naoPublicado`.
    accessor: ({ entrega }) => ENTREGAS[entrega].rotulo,
    // `ciente` swaps the badge's dot for a check mark, which is hidden from screen readers because
    // the label already says it.
    render: linha => (
      <ComApoio
        apoio={[
          <span key="quando" className="whitespace-nowrap">
            {detalheDaEntrega(linha)}
          </span>,
        ]}
      >
        <Selo tom={ENTREGAS[linha.entrega].tom} semPonto={linha.entrega === 'ciente'}>
          {linha.entrega === 'ciente' && <Check size={12} aria-hidden className="mr-1 inline" />}
          {ENTREGAS[linha.entrega].rotulo}
        </Selo>
      </ComApoio>
    ),
  },
]

export function TabelaDoMes({ linhas, marcadas, aoMarcar, aoVer }: Props) {
  // Built on each render because the checkbox reads `marcadas` and calls `aoMarcar`.
  const pessoa: Coluna<LinhaDaCentral> = {
    key: 'pessoa',
    header: 'Colaborador',
    sortable: true,
    accessor: ({ doc }) => doc.pessoa.nome,
    // The guard on `matricula` keeps a bare "mat." from showing for people without a number.
    render: ({ id, doc: { pessoa } }) => (
      <div className="flex items-center gap-3">
        <CaixaDaLinha rotulo={`Marcar ${pessoa.nome}`} checked={marcadas.has(id)} aoMudar={() => aoMarcar(id)} />
        <Avatar nome={pessoa.nome} />
        <div className="min-w-0 font-medium">
          <ComApoio apoio={[comPontos(pessoa.matricula && `mat. ${pessoa.matricula}`, pessoa.cargo)]}>
            {pessoa.nome}
          </ComApoio>
        </div>
      </div>
    ),
  }
  const ver: Coluna<LinhaDaCentral> = {
    key: 'ver',
    header: <span className="sr-only">Documento</span>,
    align: 'right',
    // Every button reads "Ver", so the `aria-label` adds the person's name to tell them apart.
    render: ({ id, doc }) => (
      <Botao variante="secundario" aria-label={`Ver o contracheque de ${doc.pessoa.nome}`} onClick={() => aoVer(id)}>
        Ver
      </Botao>
    ),
  }
  return (
    <DataTable
      noEndereco
      columns={[pessoa, ...DADOS, ver]}
      data={linhas}
      getRowId={({ id }) => id}
      emptyMessage="Ninguém neste filtro."
    />
  )
}
