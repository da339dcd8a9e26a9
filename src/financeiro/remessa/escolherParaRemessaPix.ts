/*
 * Splits the bills ticked for payment into those that can go in a Pix file and those that stay
 * behind, each of these with a code and a reason. The bill itself is checked first and its
 * supplier after, and the first obstacle found is the one reported. The bills that pass are merged
 * by Pix key into payments, for the balance still owed rather than the full value. The payments
 * then go through the same check that montarRemessaCnab240 makes before it builds a file.
 */
import { diaBr } from '@/data/calendario/textos'
import { type Despesa, estaEmRemessa } from '@/data/lancamentos/despesa'
import { ehProvisaoDaFolha } from '@/folha/contas/categoriasDaFolha'
import { alcadasQueValem, aprovacaoPelaAlcada, type FaixaDeAlcada, type RegraDeAlcada } from '../aprovar/alcadas'
import { textoDaRecusa } from '../aprovar/aprovacaoPagamento'
import { fornecedorDaDespesa } from '../fornecedores/fornecedorDaDespesa'
import type { Fornecedor } from '../fornecedores/tipos'
import { recusaDoTermoSemEfeito } from '../pagar/recusaDaBaixa'
import { chavePixValida } from '../pix/chavePix'
import { saldoAPagar } from '../saldoDaDespesa'
import {
  agruparPorChavePix,
  conferirPagamentosDaRemessa,
  normalizarChaveDaRemessa,
  TAMANHO_DA_REFERENCIA,
  titulosDoPagamento,
} from './pagamentos'

/**
 * Without alcadas or especificas the lists count as empty. travaPorLimite goes from the id of a
 * bill to the sentence that says why it is held.
 */
interface Cadastros {
  fornecedores: readonly Fornecedor[]
  alcadas?: FaixaDeAlcada[]
  especificas?: readonly RegraDeAlcada[]
  travaPorLimite?: ReadonlyMap<string, string>
}

interface ContaEscolhida {
  despesa: Despesa
  quem: string
  valorCentavos: number
}

type ContaQueEntra = ContaEscolhida & { fornecedor: Fornecedor; chavePix: string; referencia: string }
type ContaDeFora = ContaEscolhida & { codigo: string; motivo: string }
/**
 * The code tells the cases apart and the sentence is for the person. Where a function can return
 * null instead, nothing stands in the way.
 */
type Impedimento = [codigo: string, motivo: string]

/**
 * Gives the reason for the wait, or null when the bill may go. The order counts: a refusal holds
 * even a bill that has aprovadoPor, and an approval skips both the rules and the limit lock.
 */
function esperaDaAprovacao(despesa: Despesa, { alcadas = [], especificas = [], travaPorLimite }: Cadastros) {
  const { recusaDoPagamento, aprovadoPor, empresaId, centroCustoId } = despesa
  if (recusaDoPagamento)
    return `${textoDaRecusa(recusaDoPagamento)} Corrija e use "Reenviar para aprovação" antes de mandar ao banco`
  if (aprovadoPor) return null
  const valem = alcadasQueValem(alcadas, especificas, { tipo: 'pagamento', empresaId, centroCustoId })
  // The rule looks at the full value, not the balance, so paying a part does not bring a bill
  // under a limit: 100.00 with 30.00 paid is still judged as 100.00.
  const { precisaAprovar, papeis } = aprovacaoPelaAlcada(despesa.valorCentavos, valem.alcadas)
  if (precisaAprovar) return `aguarda aprovação de ${papeis.join(' ou ')} — está na fila "Aguardando aprovação"`
  const trava = travaPorLimite?.get(despesa.id)
  return trava ? `${trava} Está na fila "Aguardando aprovação"` : null
}

/**
 * Approval comes last, so nobody is told to wait for an approver on a bill that is cancelled, paid
 * or already in a file.
 */
function impedimentoDaConta(despesa: Despesa, cadastros: Cadastros): Impedimento | null {
  const { status, remessa } = despesa
  if (status === 'Cancelada') return ['cancelada', 'lançamento cancelado']
  if (status === 'Pago') return ['ja-paga', 'já está paga']
  if (ehProvisaoDaFolha(despesa))
    return ['provisao', 'é provisão da folha (13º e férias) — não se paga, é usada quando as férias e o 13º saem']
  if (estaEmRemessa(despesa))
    return [
      'ja-em-remessa',
      `já foi mandada ao banco no arquivo ${remessa?.arquivo} (${diaBr(remessa?.dataPagamento) || '—'}) — se o banco recusou, use "Tirar da remessa" antes de mandar de novo`,
    ]
  // A discount of 100.00 on a bill of 100.00 ends here, although its status is still pending.
  if (saldoAPagar(despesa) <= 0) return ['sem-saldo', 'sem saldo a pagar']
  const semEfeito = recusaDoTermoSemEfeito(despesa)
  if (semEfeito) return ['termo-sem-efeito', semEfeito]
  const espera = esperaDaAprovacao(despesa, cadastros)
  return espera ? ['aguarda-aprovacao', espera] : null
}

const semFornecedor = ({ fornecedorNome }: Despesa): Impedimento => [
  'sem-fornecedor',
  fornecedorNome
    ? `"${fornecedorNome}" não está no cadastro de fornecedores (ou há mais de um parecido) — escolha o fornecedor no lançamento`
    : 'sem fornecedor no lançamento — o banco precisa saber quem recebe',
]

function impedimentoDoFornecedor({ nome, chavePix, banco, agencia, conta }: Fornecedor): Impedimento | null {
  // A valid key settles the matter whether or not there is a bank account. A key that is filled in
  // but wrong is reported as such even beside complete bank details, and the sentence quotes it as
  // registered, not as normalised.
  const chave = normalizarChaveDaRemessa(chavePix)
  if (chavePixValida(chave)) return null
  if (chave)
    return [
      'chave-invalida',
      `a chave PIX de ${nome} ("${chavePix}") não é CPF, CNPJ, celular, e-mail nem chave aleatória — corrija no cadastro`,
    ]
  // All three are needed, and spaces count as missing: a supplier with bank 001 but no agencia or
  // conta gets the second reason.
  return [banco, agencia, conta].every(dado => dado?.trim())
    ? [
        'so-conta-bancaria',
        `${nome} só tem conta bancária cadastrada — o arquivo do sistema é PIX; cadastre a chave PIX dele ou pague por transferência`,
      ]
    : ['sem-dados-bancarios', `${nome} não tem chave PIX nem dados bancários no cadastro`]
}

/**
 * The cut comes after the prefix is added, so 'NF ' uses three of the positions.
 */
const referenciaDaConta = ({ referencia, descricao }: Despesa) =>
  (referencia ? `NF ${referencia}` : descricao || 'PAGAMENTO').slice(0, TAMANHO_DA_REFERENCIA)

/** Das contas marcadas, as que podem ir ao banco, já juntas por chave, e o motivo de cada uma que fica. */
export function escolherParaRemessaPix(despesas: readonly Despesa[], cadastros: Cadastros) {
  const [entram, fora]: [ContaQueEntra[], ContaDeFora[]] = [[], []]
  for (const despesa of despesas) {
    const quem = despesa.fornecedorNome || despesa.descricao || 'sem fornecedor'
    // The full value steps in only when the balance is zero, and such a bill stays out, because
    // impedimentoDaConta stops any balance that is not above zero. What goes to the bank is
    // therefore the balance.
    const conta = { despesa, quem, valorCentavos: saldoAPagar(despesa) || despesa.valorCentavos }
    const fornecedor = fornecedorDaDespesa(despesa, cadastros.fornecedores)
    // The supplier is judged only when the bill has no obstacle of its own: a paid bill without a
    // supplier is reported as paid.
    const impedimento =
      impedimentoDaConta(despesa, cadastros) ??
      (fornecedor ? impedimentoDoFornecedor(fornecedor) : semFornecedor(despesa))
    if (impedimento) fora.push({ ...conta, codigo: impedimento[0], motivo: impedimento[1] })
    else if (fornecedor)
      entram.push({ ...conta, fornecedor, chavePix: fornecedor.chavePix ?? '', referencia: referenciaDaConta(despesa) })
  }
  // Name and document come from the supplier's record, not from what was typed on the bill. The
  // field called cpf receives the supplier's cnpj.
  const pagamentos = agruparPorChavePix(
    entram.map(({ despesa, fornecedor, chavePix, valorCentavos, referencia }) => ({
      id: despesa.id,
      nome: fornecedor.nome,
      cpf: fornecedor.cnpj ?? '',
      chavePix,
      valorCentavos,
      referencia,
    })),
  ).map(pagamento => {
    // Merging leaves a reference such as '2 DIARIAS', which is replaced here by '2 TITULOS'. A
    // payment for a single bill keeps its own reference.
    const titulos = titulosDoPagamento(pagamento).length
    return titulos > 1 ? { ...pagamento, referencia: `${titulos} TITULOS` } : pagamento
  })
  // favorecidosAgrupados counts payments, not bills: two bills merged into one payment count as 1.
  // Problems are returned rather than thrown, so the caller still gets both lists.
  return {
    entram,
    fora,
    pagamentos,
    totalCentavos: pagamentos.reduce((soma, { valorCentavos }) => soma + valorCentavos, 0),
    favorecidosAgrupados: pagamentos.filter(pagamento => titulosDoPagamento(pagamento).length > 1).length,
    problemas: conferirPagamentosDaRemessa(pagamentos),
  }
}
