/*
 * Builds demonstration documents that fill the approvals area: the policy in force, approval marks
 * on pending expenses and a history of past decisions. Expenses are read from the collection
 * already generated and split in two by whether they have an `origem`. Each expense in the decided
 * group becomes one or two decision records, with the policy choosing the signatures and
 * `novaDecisao` shaping the record. Times and channels come from the expense's position in the
 * list and not from chance, so the same input in the same order gives the same history.
 */
import { type Dia, somarDias } from '@/data/calendario/dias'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import type { Despesa } from '@/data/lancamentos/despesa'
import { naManhaDe } from '@/faturamento/demonstracao/historia'
import { ehProvisaoDaFolha } from '@/folha/contas/categoriasDaFolha'
import { aprovacaoPelaPolitica } from './alcadas'
import { novaDecisao } from './historico/novaDecisao'
import type { Desfecho } from './historico/tipos'
import { alcadasAGravar, rascunhoDasAlcadas } from './politica/rascunhoDasAlcadas'

const ADMIN = 'Helena Duarte'
const FINANCEIRO = 'Otávio Leal'
/**
 * Picked by position modulo 4; the repeated entry gives the desktop browser half of the turns.
 */
const CANAIS = ['web-computador', 'app', 'web-computador', 'web-celular'] as const
const UMA_HORA = 3_600_000

/**
 * Limits are in centavos, so 5_000_00 is R$ 5.000,00. The same object is saved as configuration
 * and used to work out who signed, which keeps the history in step with the policy on display.
 */
const POLITICA = rascunhoDasAlcadas({
  alcadas: [
    { ateCentavos: 5_000_00, papel: 'Financeiro' },
    { ateCentavos: 50_000_00, papel: 'Admin' },
    { ateCentavos: 500_000_00, papel: 'Financeiro', segundoPapel: 'Admin' },
  ],
  especificas: [
    {
      id: 'compras',
      nome: 'Compras de material',
      tipo: 'compra',
      alcadas: [
        { ateCentavos: 2_000_00, papel: 'Suprimentos' },
        { ateCentavos: 50_000_00, papel: 'Admin' },
      ],
    },
  ],
})

/**
 * Outcomes come in the order they happened. A refusal yields a single entry; a value that needs
 * two signatures yields `nivel1` and then `aprovado`.
 */
function desfechosDe(despesa: Despesa): Desfecho[] {
  if (despesa.recusaDoPagamento) {
    const { porNome, motivo } = despesa.recusaDoPagamento
    return [{ decisao: 'recusado', porNome, motivo }]
  }
  const { papeis, segundoPapel } = aprovacaoPelaPolitica(despesa.valorCentavos, POLITICA, { tipo: 'pagamento' })
  // A recorded approver wins. Otherwise FINANCEIRO signs only when that role alone is enough; with
  // a second signature it has already signed the first level, so ADMIN closes.
  const porNome = despesa.aprovadoPor ?? (papeis.includes('Financeiro') && !segundoPapel ? FINANCEIRO : ADMIN)
  return [
    ...(segundoPapel ? [{ decisao: 'nivel1' as const, porNome: FINANCEIRO }] : []),
    { decisao: 'aprovado', porNome },
  ]
}

function decisoesDe(despesa: Despesa, i: number, hoje: Dia) {
  const { id, descricao = '', fornecedorNome = '', empresaId = '', valorCentavos } = despesa
  const dia = despesa.aprovadoEm || despesa.dataPagamento || hoje
  // Today or a future day is pulled back to yesterday. The index then spreads the decisions over
  // up to 399 minutes: i = 10 gives 470 % 400, or 70 minutes after the base time.
  const manha = +new Date(naManhaDe(dia < hoje ? dia : somarDias(hoje, -1))) + ((i * 47) % 400) * 60_000
  // The request enters the queue between 0.5 and 59.5 hours before the first decision: i = 5 gives
  // 0.5 + 5 = 5.5 hours.
  const pedido = {
    tipo: 'pagamento' as const,
    alvoId: id,
    titulo: descricao,
    detalhe: '',
    contraparte: fornecedorNome,
    solicitanteNome: 'Renata Campos',
    empresaId,
    valorCentavos,
    desde: new Date(manha - (0.5 + ((i * 13) % 60)) * UMA_HORA).toISOString(),
  }
  // The suffix keeps the ids of two decisions on one expense apart. The second falls an hour after
  // the first but counts from the same `desde`, so waits of 5.5 and 6.5 hours come out.
  return desfechosDe(despesa).map((desfecho, n) =>
    documento('aprovacoes_decisoes', {
      id: `${id}-${n + 1}`,
      ...novaDecisao(pedido, { ...desfecho, canal: CANAIS[i % CANAIS.length]! }, new Date(manha + n * UMA_HORA)),
    }),
  )
}

/** O que a folha, os benefícios e as rescisões deixaram em aberto já foi aprovado: na fila ficam as contas do dia a dia. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['financeiro/pagar'],
  gerar(hoje, acervo) {
    const despesas = acervo<Despesa>('despesas').filter(despesa => !ehProvisaoDaFolha(despesa))
    const deOutrasSalas = despesas.filter(
      ({ status, origem, aprovadoPor }) => status === 'Pendente' && origem && !aprovadoPor,
    )
    // A pending expense needs an approver or a refusal to count as decided; any other status needs
    // a payment within the last 60 days. A missing payment date becomes an empty text, which sorts
    // before every day and is left out.
    const decididas = despesas.filter(
      ({ origem, status, dataPagamento, aprovadoPor, recusaDoPagamento }) =>
        !origem &&
        (status === 'Pendente' ? aprovadoPor || recusaDoPagamento : (dataPagamento ?? '') >= somarDias(hoje, -60)),
    )
    const autoria = {
      em: new Date(naManhaDe(somarDias(hoje, -90))).toISOString(),
      porNome: ADMIN,
      porUid: '',
      motivo: 'Pagamentos acima de R$ 50 mil passam a pedir duas assinaturas.',
    }
    return [
      documento('config', { id: 'dp', compras: alcadasAGravar({}, POLITICA, autoria) }),
      ...deOutrasSalas.map(({ id }) => documento('despesas', { id, aprovadoPor: ADMIN, aprovadoEm: hoje })),
      ...decididas.flatMap((despesa, i) => decisoesDe(despesa, i, hoje)),
    ]
  },
}
