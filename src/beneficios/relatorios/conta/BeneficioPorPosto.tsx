/*
 * Shows, for one month at a time, what the vouchers of each workplace cost against what was bought
 * and, when price sheets are at hand, against the budget. The months offered come from the
 * settlements received, and the chosen one filters the settlements passed to beneficioDosPostos,
 * whose rows feed the table. Price sheets are optional: without them the budget columns and the
 * sentence about them disappear together.
 */
import { useMemo, useState } from 'react'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Botao } from '@/data/ui/pagina/Botao'
import { CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { rotuloDaCompetencia, valorComSinal } from '../../contaCorrente/textos'
import type { ApuracaoBeneficio } from '../../contaCorrente/tipos'
import { lugaresDe } from '../base'
import { type BeneficioDoPosto, beneficioDosPostos, orcadoPorPosto } from '../porPosto'
import type { BaseDosRelatorios } from '../tipos'

/**
 * Each tuple holds a label, then the row fields for bought, realised and budgeted. The const
 * assertion keeps the field names as literal types, so colunasDosVales can index a
 * BeneficioDoPosto with them.
 */
const VALES = [
  ['VT', 'vtPrev', 'vtReal', 'orcVT'],
  ['VR/VA', 'aliPrev', 'aliReal', 'orcAli'],
] as const

/**
 * Null and zero differ here: null prints the "sem orçado" text, while zero prints the amount
 * without a difference, whatever was realised. With 10000 cents budgeted and 12000 realised, the
 * second line shows the signed 2000 in red; an equal amount stays green.
 */
function Orcado({ orcado, realizado }: { orcado: number | null; realizado: number }) {
  if (orcado === null) return <span className="text-slate-500">sem orçado</span>
  const cor = realizado > orcado ? 'text-red-700' : 'text-emerald-700'
  return (
    <>
      {formatarCentavos(orcado)}
      {orcado !== 0 && <div className={`text-xs ${cor}`}>({valorComSinal(realizado - orcado)})</div>}
    </>
  )
}

const colunasDosVales = (comOrcado: boolean) =>
  VALES.flatMap(([vale, comprado, realizado, orcado]) => {
    // Order matters: the slice below keeps the first entry alone when there is no budget, so the
    // budget column has to stay second. Two vouchers give four columns with a budget and two
    // without.
    const colunas: Coluna<BeneficioDoPosto>[] = [
      {
        key: realizado,
        header: `${vale} comprado → realizado`,
        align: 'right',
        render: posto => (
          <>
            <span className="whitespace-nowrap">{formatarCentavos(posto[comprado])}</span>{' '}
            <span className="whitespace-nowrap">
              → <b className="font-semibold">{formatarCentavos(posto[realizado])}</b>
            </span>
          </>
        ),
      },
      {
        key: orcado,
        header: `${vale} orçado`,
        align: 'right',
        render: posto => <Orcado orcado={posto[orcado]} realizado={posto[realizado]} />,
      },
    ]
    return comOrcado ? colunas : colunas.slice(0, 1)
  })

interface Props {
  apuracoes: readonly ApuracaoBeneficio[]
  cadastros: Pick<BaseDosRelatorios, 'postos' | 'clientes' | 'contratos' | 'planilhas'>
}

export function BeneficioPorPosto({ apuracoes, cadastros }: Props) {
  // Companies can share a month, hence the Set. The year-month strings sort by date as plain text,
  // and the spread makes a new array, so sorting leaves the prop untouched.
  const meses = [...new Set(apuracoes.map(({ competencia }) => competencia))].sort().reverse().slice(0, 12)
  const [escolhido, escolher] = useState('')
  // The empty initial choice matches no month and falls to the newest. The same happens when a
  // chosen month leaves the list, for instance after a change of company; with no settlements this
  // is undefined.
  const mes = meses.includes(escolhido) ? escolhido : meses[0]
  const lugar = useMemo(() => lugaresDe(cadastros), [cadastros])
  const nome = (postoId: string) => lugar(postoId).postoNome
  const doMes = apuracoes.filter(({ competencia }) => competencia === mes)
  // The client is looked up for the month on display, unlike the workplace name above, which is
  // asked for without a month. A client that isn't found becomes a dash.
  const cliente = ({ postoId }: BeneficioDoPosto) =>
    cadastros.clientes.find(({ id }) => id === lugar(postoId, mes).clienteId)?.nome ?? '—'
  return (
    <section className="flex min-w-0 flex-col gap-2 [&_dt]:max-w-1/2">
      <CartaoTitulo
        acoes={meses.map(opcao => (
          <Botao
            key={opcao}
            variante={opcao === mes ? 'primario' : 'secundario'}
            aria-pressed={opcao === mes}
            onClick={() => escolher(opcao)}
          >
            {rotuloDaCompetencia(opcao)}
          </Botao>
        ))}
      >
        O benefício de cada posto — {mes ? rotuloDaCompetencia(mes) : 'nenhum mês apurado'}
      </CartaoTitulo>
      <DataTable
        columns={[
          { key: 'posto', header: 'Posto', sortable: true, accessor: ({ postoId }) => nome(postoId) },
          { key: 'cliente', header: 'Cliente', accessor: cliente, cede: { peso: 1, minimoPx: 120 } },
          ...colunasDosVales(!!cadastros.planilhas),
        ]}
        data={beneficioDosPostos(doMes, orcadoPorPosto(cadastros.planilhas ?? []), nome)}
        getRowId={({ postoId }) => postoId}
        emptyMessage={mes ? 'Nenhum posto nesta apuração.' : 'Apure um mês para ver o benefício por posto.'}
      />
      <p className="max-w-4xl text-xs text-slate-600">
        Realizado = o que cada pessoa fez jus no posto onde trabalhou cada dia (a cobertura conta no posto coberto).{' '}
        {cadastros.planilhas &&
          'Orçado = o insumo de vale-transporte e de refeição/alimentação da planilha de preço do posto (Aprovada > Enviada > Rascunho), bruto e por mês — vermelho é o realizado acima do orçado. '}
        Na margem por posto do Financeiro, a conta do pedido já aparece rateada pelos postos.
      </p>
    </section>
  )
}
