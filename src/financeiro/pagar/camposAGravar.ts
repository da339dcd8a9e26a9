import type { Despesa, EscritaDeDespesa } from '@/data/lancamentos/despesa'
import { limparAprovacao } from '../aprovar/aprovacaoPagamento'
import { ehValorEstimado, semAEstimativa } from '../recorrentes/mesesDaContaFixa'
import { camposDoQueDesce, desceAoPago } from './descerAoPago'

type Campo = keyof EscritaDeDespesa['campos']

export const CAMPOS_DO_FORNECEDOR = ['fornecedorId', 'fornecedorNome', 'fornecedorDocumento'] as const

const QUANTO_E_A_QUEM: readonly Campo[] = ['valorCentavos', ...CAMPOS_DO_FORNECEDOR, 'linhaDigitavel']
const O_QUE_SE_APROVA: readonly Campo[] = [...QUANTO_E_A_QUEM, 'empresaId', 'centroCustoId']

const comparavel = (valor: unknown) => JSON.stringify(Array.isArray(valor) && !valor.length ? null : valor || null)

/** O formulário manda tudo de volta: só conta o que ficou diferente, e vazio é o mesmo que ausente. */
export const camposAlterados = (atual: Despesa, campos: Partial<Despesa>): Campo[] =>
  (Object.keys(campos) as Campo[]).filter(campo => comparavel(campos[campo]) !== comparavel(atual[campo]))

const setoresDoRateio = ({ rateio = [] }: Pick<Despesa, 'rateio'>) =>
  comparavel(
    rateio.flatMap(({ centroCustoId, centavos }) => (centroCustoId ? `${centroCustoId}:${centavos}` : [])).sort(),
  )

export const camposDaCriacao = ({ campos, jaPaga, criadoPorUid }: EscritaDeDespesa, uid: string) => ({
  status: 'Pendente',
  ...(campos.dataVencimento && { previstoPara: campos.dataVencimento }),
  ...campos,
  ...(jaPaga && {
    status: 'Pago',
    dataPagamento: jaPaga.em,
    ultimoPagamentoEm: jaPaga.em,
    valorPagoCentavos: campos.valorCentavos,
    ...(jaPaga.contaBancariaId && { contaBancariaId: jaPaga.contaBancariaId }),
  }),
  criadoPorUid: uid || (criadoPorUid ?? ''),
})

/** Sem `uid`, é o servidor que age sozinho. */
export function camposDaMudanca({ campos: pedidos }: EscritaDeDespesa, atual: Despesa, uid: string) {
  const adiada = atual.previstoPara !== atual.dataVencimento
  const { valorCentavos, ...semValor } = pedidos
  const campos: Partial<Despesa> = {
    ...(!adiada && pedidos.dataVencimento && { previstoPara: pedidos.dataVencimento }),
    ...(pedidos.postoId && atual.centroCustoId && { centroCustoId: '' }),
    ...(pedidos.centroCustoId && atual.postoId && { postoId: '' }),
    ...(valorCentavos !== undefined && desceAoPago(atual)
      ? { ...semValor, ...camposDoQueDesce(atual, valorCentavos) }
      : pedidos),
  }
  // Quem aprovou, aprovou outra conta, ou o que o pedido de benefício era antes de mudar.
  const alterados = camposAlterados(atual, campos)
  const outraConta =
    alterados.some(campo => O_QUE_SE_APROVA.includes(campo)) ||
    setoresDoRateio({ ...atual, ...campos }) !== setoresDoRateio(atual)
  const outroPedido = !!atual.beneficioPedido && !uid
  const aprovadaEAberta = atual.status !== 'Pago' && (atual.aprovadoPor || atual.aprovacao1)
  // A que o servidor lançou não é de ninguém: quem diz quanto se paga, e a quem, responde por ela, e não a aprova.
  const responde = !!uid && !atual.criadoPorUid && alterados.some(campo => QUANTO_E_A_QUEM.includes(campo))
  return {
    ...campos,
    // Era sobre o valor de antes, e ficou de um pagamento que se desfez.
    ...(alterados.includes('valorCentavos') && atual.descontoCentavos && { descontoCentavos: 0 }),
    ...(uid &&
      alterados.includes('valorCentavos') &&
      ehValorEstimado(atual) && { observacao: semAEstimativa(campos.observacao ?? atual.observacao) }),
    ...(responde && { criadoPorUid: uid }),
    ...((outraConta || outroPedido) && aprovadaEAberta && limparAprovacao({})),
    ...(atual.exclusao && campos.status === 'Pendente' && { exclusao: null }),
  }
}
