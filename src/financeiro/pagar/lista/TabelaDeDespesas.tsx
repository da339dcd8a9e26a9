/*
 * Shows the filtered accounts as a table, one row per account even when its amount is split. Each
 * row carries the whole `conta`, the `partes` that passed the filter and the `valorCentavos` of
 * what is shown, and the small cell components choose which of these to display.
 * `TabelaDeDespesas` assembles the columns, lets `escolha` filter them and leaves row actions and
 * opening to the caller.
 */
import type { ReactNode } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { type Despesa, jaSaiuDinheiro, nomeDaDespesa, vencimentoDaDespesa } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { CaixaDaLinha } from '@/data/ui/listas/CaixaDaLinha'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import type { EscolhaDeColunas } from '@/data/ui/listas/useColunasEscolhidas'
import type { useMarcados } from '@/data/ui/listas/useMarcados'
import { type SituacaoDaAprovacao, textoDaRecusa } from '../../aprovar/aprovacaoPagamento'
import { saldoAPagar } from '../../saldoDaDespesa'
import { valorDoDestino } from '../destinos'
import { SituacaoDaDespesa } from '../SituacaoDaDespesa'
import type { NomesDasDespesas } from '../useCadastrosDasDespesas'
import type { ContaNaLista, ListaDeDespesas } from './useListaDeDespesas'

const porVencimento = ({ conta }: ContaNaLista) => vencimentoDaDespesa(conta)
/**
 * Sorts by the amount shown in the row, which for a split account may be less than its full value.
 */
const porValor = ({ valorCentavos }: ContaNaLista) => valorCentavos
const porNome = ({ conta }: ContaNaLista) => nomeDaDespesa(conta)

/**
 * Explains why a queued payment has not gone ahead, and shows nothing outside the approval queue.
 * A recorded refusal takes precedence over the message about the missing level.
 */
function Espera({ conta, aprovacao }: { conta: Despesa; aprovacao: SituacaoDaAprovacao }) {
  if (!aprovacao.naFila) return null
  if (conta.recusaDoPagamento)
    return (
      <p className="text-xs whitespace-normal text-red-700 sm:max-w-32">{textoDaRecusa(conta.recusaDoPagamento)}</p>
    )
  return (
    <p title={aprovacao.motivo} className="text-xs text-amber-800">
      {aprovacao.nivel === 2 ? 'falta o 2º nível' : 'aguarda aprovação'}
    </p>
  )
}

/**
 * Summarises the parts that passed the filter, not the whole split, so narrowing the filter can
 * turn a count back into a name.
 */
function Classificacao({ partes, nomes }: Pick<ContaNaLista, 'partes'> & { nomes: NomesDasDespesas }) {
  // One distinct text is shown as it is and several become a count: ['Luz', 'Luz'] gives 'Luz',
  // while ['Luz', 'Água'] gives '2 categorias'.
  const resumir = (textos: string[], plural: string) =>
    new Set(textos).size > 1 ? `${new Set(textos).size} ${plural}` : textos[0]
  const categorias = partes.map(parte => nomes.categoriaDe(parte) || 'Sem categoria')
  // A destination without a name becomes '', which still counts as a distinct value beside a named
  // one.
  const destinos = partes.map(parte => nomes.nomeDoDestino(valorDoDestino(parte)) ?? '')
  return <ComApoio apoio={[resumir(destinos, 'centros de custo')]}>{resumir(categorias, 'categorias')}</ComApoio>
}

function Valor({ conta, valorCentavos }: ContaNaLista) {
  // Both notes may appear together: the first when the row shows less than the full account, the
  // second when a pending account already had money paid out. The remaining balance refers to the
  // whole account, not to the visible part.
  const apoio = [
    valorCentavos !== conta.valorCentavos && `parte de ${formatarCentavos(conta.valorCentavos)}`,
    conta.status === 'Pendente' && jaSaiuDinheiro(conta) && `faltam ${formatarCentavos(saldoAPagar(conta))}`,
  ]
  return <ComApoio apoio={apoio}>{formatarCentavos(valorCentavos)}</ComApoio>
}

function Vencimento({ conta }: ContaNaLista) {
  const [vencimento, { status, previstoPara, dataPagamento }] = [vencimentoDaDespesa(conta), conta]
  // The planned day is mentioned when it differs from the due date, and the payment day once the
  // account is paid; the status makes the two exclusive.
  const apoio = [
    status === 'Pendente' && previstoPara && previstoPara !== vencimento && `pagar em ${diaBr(previstoPara)}`,
    status === 'Pago' && dataPagamento && `paga em ${diaBr(dataPagamento)}`,
  ]
  return <ComApoio apoio={apoio}>{diaBr(vencimento) || '—'}</ComApoio>
}

/**
 * The keys must match those in `colunas` below. 'conta', 'valor' and 'acoes' are left out, so they
 * are not offered as optional.
 */
export const COLUNAS_OPCIONAIS = [
  { key: 'classificacao', header: 'Classificação', dica: 'Categoria e centro de custo' },
  { key: 'vencimento', header: 'Vencimento' },
  { key: 'situacao', header: 'Situação', dica: 'Também diz se falta aprovar' },
]

interface Props {
  escolha: EscolhaDeColunas
  lista: ListaDeDespesas
  nomes: NomesDasDespesas
  hoje: Dia
  /** Sem eles, a pessoa só lê. */
  marcados?: ReturnType<typeof useMarcados>
  acoesDe: (conta: Despesa) => ReactNode
  aoAbrir: (conta: Despesa) => void
}

/**
 * Without `marcados` the 'conta' column gets no `marca`, so the rows have no selection checkbox.
 */
export function TabelaDeDespesas({ lista, nomes, hoje, marcados, acoesDe, aoAbrir, escolha }: Props) {
  const colunas: Coluna<ContaNaLista>[] = [
    {
      key: 'conta',
      header: 'Conta',
      sortable: true,
      temApoio: true,
      accessor: porNome,
      marca:
        marcados &&
        (({ conta }) => <CaixaDaLinha rotulo={`Escolher ${nomeDaDespesa(conta)}`} {...marcados.marca(conta.id)} />),
      // The supplier comes first in the supporting line, with the company name in its place when
      // there is none. Empty pieces are removed before joining, so no stray ' · ' is left.
      render: ({ conta }) => (
        <div className="font-medium whitespace-normal xl:min-w-81">
          <ComApoio
            apoio={[
              [
                conta.fornecedorNome || nomes.nomeDaEmpresa(conta.empresaId ?? ''),
                conta.referencia && `nº ${conta.referencia}`,
              ]
                .filter(Boolean)
                .join(' · '),
            ]}
          >
            {nomeDaDespesa(conta)}
          </ComApoio>
        </div>
      ),
    },
    {
      key: 'classificacao',
      header: 'Classificação',
      cede: { peso: 1, minimoPx: 140 },
      render: ({ partes }) => <Classificacao partes={partes} nomes={nomes} />,
    },
    { key: 'vencimento', header: 'Vencimento', sortable: true, accessor: porVencimento, render: Vencimento },
    { key: 'valor', header: 'Valor', align: 'right', sortable: true, accessor: porValor, render: Valor },
    {
      key: 'situacao',
      header: 'Situação',
      // Status and approval are separate texts: an account can be open or overdue and also wait in
      // the queue.
      render: ({ conta }) => (
        <>
          <SituacaoDaDespesa despesa={conta} hoje={hoje} />
          <Espera conta={conta} aprovacao={lista.situacaoDe(conta)} />
        </>
      ),
    },
    {
      key: 'acoes',
      header: <span className="sr-only">Ações</span>,
      align: 'right',
      render: ({ conta }) => acoesDe(conta),
    },
  ]
  // Rows are identified by the account id, the same id that `marcados.marca` receives.
  return (
    <DataTable
      noEndereco
      columns={escolha.filtrar(colunas)}
      data={lista.contas}
      getRowId={({ conta }) => conta.id}
      aoAbrir={({ conta }) => aoAbrir(conta)}
      emptyMessage='Nenhuma conta neste filtro. Das pagas, só se leem as deste mês: para outras, escolha as datas em "Mais filtros".'
    />
  )
}
