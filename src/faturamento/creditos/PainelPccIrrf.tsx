/*
 * Lists the PCC or IRRF withheld on the invoices, for checking only: nothing here marks or saves.
 * The page passes credits of a single kind, and the kind picks the label and the explanation. The
 * summary gives the two totals above the table.
 */
import { type TipoDeAntecipacao, TRIBUTOS_RETIDOS } from '@/data/base/tributosRetidos'
import { diaBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Painel } from '@/data/ui/pagina/Pagina'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import type { CreditoNaTela } from './csvDosCreditos'
import { resumoDosCreditos } from './resumoDosCreditos'

/**
 * Each text completes the sentence 'abate …' in the panel, so it starts with its article. The
 * Record type demands one for each kind.
 */
const O_QUE_ABATE: Record<TipoDeAntecipacao, string> = {
  pcc: 'o PIS, a COFINS e a CSLL do período (Lei 10.833/2003, art. 36)',
  irrf: 'o IRPJ do período',
}

const COLUNAS: Coluna<CreditoNaTela>[] = [
  { key: 'fatura', header: 'Fatura', render: ({ numero }) => numero || '—' },
  {
    key: 'cliente',
    header: 'Cliente',
    sortable: true,
    accessor: um => um.clienteNome,
    cede: { peso: 1, minimoPx: 160 },
  },
  {
    key: 'em',
    header: 'Retido em',
    sortable: true,
    // The accessor hands over the raw date, while render formats it and shows 'não paga' when
    // there is none.
    accessor: um => um.retidoEm,
    render: um => diaBr(um.retidoEm) || 'não paga',
  },
  {
    key: 'valor',
    header: 'Valor',
    align: 'right',
    sortable: true,
    accessor: um => um.valorCentavos,
    render: um => formatarCentavos(um.valorCentavos),
  },
]

export function PainelPccIrrf({ tipo, creditos }: { tipo: TipoDeAntecipacao; creditos: readonly CreditoNaTela[] }) {
  const { rotulo } = TRIBUTOS_RETIDOS[tipo]
  // Leaving here avoids showing zero totals above an empty table.
  if (!creditos.length)
    return (
      <Painel>
        <MensagemVazia message={`Nenhum ${rotulo} retido nas faturas deste recorte.`} />
      </Painel>
    )
  // The summary's groups take on another meaning here: disponivel is shown as already withheld,
  // and previsto as still waiting for payment.
  const { disponivelCentavos, previstoCentavos } = resumoDosCreditos(creditos)
  return (
    <>
      <p className="max-w-3xl text-sm text-slate-600">
        O {rotulo} retido pelo tomador é <b>antecipação</b>: abate {O_QUE_ABATE[tipo]}. Nasce no PAGAMENTO (é quando o
        tomador retém) e a projeção de caixa já o desconta da guia. Aqui é para conferir com o contador.
      </p>
      <p className="font-medium tabular-nums">
        Retido: {formatarCentavos(disponivelCentavos)} · previsto (fatura não paga):{' '}
        {formatarCentavos(previstoCentavos)}
      </p>
      <DataTable columns={COLUNAS} data={creditos} getRowId={({ faturaId }) => faturaId} />
    </>
  )
}
