import { diasEntre } from '@/data/calendario/dias'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import {
  competenciaDaDespesa,
  type Despesa,
  type LancamentoDaDespesa,
  vencimentoDaDespesa,
} from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { numeroDaNota } from '@/data/texto/numeroDaNota'
import type { LancamentoDaPrevia } from '@/folha/lancamentos/tipos'
import { compraDaConta } from '../../comprar/receberCompra'
import { nomeAparece } from '../../conciliacao/linhas/memo'
import { dizOFornecedor, mesmoFornecedor, procuradorPorFornecedor } from '../../fornecedores/mesmoFornecedor'
import type { EmpresaQueDeve } from '../../recorrentes/empresaQueDeve'
import { aindaSeLanca, ehValorEstimado, valorDoMes } from '../../recorrentes/mesesDaContaFixa'
import type { ContaFixa } from '../../recorrentes/tipos'
import { pareceOMesmoReembolso } from '../../reembolsar/reembolsoNaFolha'

export interface AvisoDoLancamento {
  tipo: 'duplicata' | 'reembolso' | 'sem-nota' | 'por-lancar' | 'debitada' | 'anomalia'
  despesaId?: string
  /** O que há, sem o que fazer a quem lança. */
  oQueHa?: string
  texto: string
}

const LANCAMENTOS_PARA_UM_PADRAO = 3
const FATOR_DA_ANOMALIA = 3
const DIAS_ATE_O_DEBITO = 5
const DIFERENCA_DO_FRETE = 0.25
const DIAS_ATE_O_REEMBOLSO = 20
/** Menos de uma semana: há quem abasteça sempre o mesmo. */
const DIAS_DO_GASTO_QUE_SE_REPETE = 6

function duplicata(nova: LancamentoDaDespesa, candidatas: readonly Despesa[]): AvisoDoLancamento | null {
  const nota = numeroDaNota(nova.referencia)
  const mesmaReferencia = ({ referencia }: Despesa) => !!nota && numeroDaNota(referencia) === nota
  const mesmoBoleto = ({ valorCentavos, dataVencimento }: Despesa) =>
    !!dataVencimento && dataVencimento === nova.dataVencimento && valorCentavos === nova.valorCentavos
  const outra = candidatas.find(uma => mesmaReferencia(uma) || mesmoBoleto(uma))
  if (!outra) return null
  const nome = outra.fornecedorNome || outra.descricao
  const paga = outra.status === 'Pago'
  const valor = formatarCentavos(outra.valorCentavos)
  const data = diaBr(vencimentoDaDespesa(outra))
  const [oQueHa, oQueFazer] = mesmaReferencia(outra)
    ? [
        `Já existe um lançamento de ${nome} com a MESMA referência nº ${outra.referencia} (${valor}, venc. ${data}${paga ? ', JÁ PAGO' : ''}).`,
        'Confira antes de gravar — pagar duas vezes é o erro mais caro deste módulo.',
      ]
    : [
        `Já existe um lançamento de ${nome} com o MESMO valor (${valor}) e o MESMO vencimento (${data})${paga ? ' — e JÁ PAGO' : ''}.`,
        'Se for outra conta de verdade, siga; se for o mesmo boleto por outro caminho, não grave.',
      ]
  return { tipo: 'duplicata', despesaId: outra.id, oQueHa, texto: `${oQueHa} ${oQueFazer}` }
}

const quandoSePaga = (conta: Despesa): string =>
  conta.status === 'Pago' ? `JÁ PAGA em ${diaBr(conta.dataPagamento)}` : `vence em ${diaBr(vencimentoDaDespesa(conta))}`

export const lancouSeSozinha = ({ origem, contaFixaId, comissao }: Despesa): boolean =>
  !!(origem || contaFixaId || comissao)

/**
 * Quem gastou do bolso pede-o no aplicativo, e entrega também o cupom a quem lança a conta à mão, com outro vencimento. Dois pedidos do
 * aplicativo comparam-se pelos cupons.
 */
function reembolso(nova: LancamentoDaDespesa, candidatas: readonly Despesa[]): AvisoDoLancamento | null {
  const ateDias = (dias: number) => (uma: Despesa) =>
    Math.abs(diasEntre(competenciaDaDespesa(nova), competenciaDaDespesa(uma)) ?? Infinity) <= dias
  const iguais = candidatas
    .filter(uma => uma.valorCentavos === nova.valorCentavos && !lancouSeSozinha(uma))
    .filter(ateDias(DIAS_ATE_O_REEMBOLSO))
  const perto = iguais.length > 1 ? iguais.filter(ateDias(DIAS_DO_GASTO_QUE_SE_REPETE)) : iguais
  const outra = perto.find(uma => !!uma.origemCampo !== !!nova.origemCampo)
  if (!outra) return null
  const oQue = outra.origemCampo ? 'uma despesa de campo' : 'uma conta'
  const texto = `Já há ${oQue} de ${formatarCentavos(outra.valorCentavos)} a ${outra.fornecedorNome || outra.descricao} (${quandoSePaga(outra)}). Se é o mesmo gasto, seria reembolsado duas vezes.`
  return { tipo: 'reembolso', despesaId: outra.id, texto }
}

function reembolsoNaFolha(
  nova: LancamentoDaDespesa,
  lancados: readonly LancamentoDaPrevia[],
): AvisoDoLancamento | null {
  const lancado = lancados.find(um => pareceOMesmoReembolso(nova, um))
  if (!lancado) return null
  const texto = `Já há um reembolso de ${formatarCentavos(lancado.valorCentavos)} a ${lancado.funcionarioNome} na folha de ${mesBr(lancado.competencia)}. Se é o mesmo gasto, seria reembolsado duas vezes.`
  return { tipo: 'reembolso', texto }
}

/** A nota chega depois da conta que o pedido de compra lançou pela entrega, ou a conta fixa, por uma estimativa. */
function semNota(nova: LancamentoDaDespesa, candidatas: readonly Despesa[]): AvisoDoLancamento | null {
  const mes = vencimentoDaDespesa(nova)?.slice(0, 7)
  const valorPerto = ({ valorCentavos }: Despesa) =>
    Math.abs(nova.valorCentavos - valorCentavos) <= valorCentavos * DIFERENCA_DO_FRETE
  // O vencimento da conta fixa passa para o dia útil, e o do boleto não.
  const daFixa = (uma: Despesa) =>
    !!uma.contaFixaId &&
    uma.competenciaFixa === mes &&
    (ehValorEstimado(uma) || uma.valorCentavos === nova.valorCentavos)
  const outra = candidatas.find(
    uma =>
      !numeroDaNota(uma.referencia) &&
      (compraDaConta(uma.id) ? uma.status === 'Pendente' && valorPerto(uma) : daFixa(uma)),
  )
  if (!outra) return null
  const texto = `Já há uma conta de ${formatarCentavos(outra.valorCentavos)} a ${outra.fornecedorNome || outra.descricao}, sem o número da nota (${quandoSePaga(outra)}). Se é esta, complete aquela em vez de lançar outra.`
  return { tipo: 'sem-nota', despesaId: outra.id, texto }
}

/** O boleto chega antes do mês dele, e a conta fixa ainda se lança sozinha quando ele começa. */
function porLancar(nova: LancamentoDaDespesa, modelos: readonly Omit<ContaFixa, 'id'>[]): AvisoDoLancamento | null {
  const modelo = modelos.find(
    conta => mesmoFornecedor(nova, conta) && (conta.valorEstimado || valorDoMes(conta) === nova.valorCentavos),
  )
  if (!modelo) return null
  const texto = `${aindaSeLanca(modelo.descricao, vencimentoDaDespesa(nova)?.slice(0, 7))} complete aquela, em vez de lançar outra.`
  return { tipo: 'por-lancar', texto }
}

/** Quem gastou na rua recebe muitas vezes logo, por Pix, e só dias depois alguém lhe aprova o reembolso. */
const adiantouSe = ({ origemCampo, fornecedorNome = '', dataCompetencia = '' }: LancamentoDaDespesa, saida: Despesa) =>
  !!origemCampo &&
  (saida.dataPagamento ?? '') >= dataCompetencia &&
  (diasEntre(dataCompetencia, saida.dataPagamento) ?? Infinity) <= DIAS_ATE_O_REEMBOLSO &&
  nomeAparece(fornecedorNome, saida.descricao ?? '')

/** O débito automático chega pelo extrato antes do papel, e a despesa que ele criou não sabe de que fornecedor é. */
function debitada(nova: LancamentoDaDespesa, existentes: readonly Despesa[]): AvisoDoLancamento | null {
  const outra = existentes.find(
    uma =>
      uma.criadoPelaLinha &&
      !dizOFornecedor(uma) &&
      uma.valorCentavos === nova.valorCentavos &&
      (Math.abs(diasEntre(nova.dataVencimento, uma.dataPagamento) ?? Infinity) <= DIAS_ATE_O_DEBITO ||
        adiantouSe(nova, uma)),
  )
  if (!outra) return null
  const oQueHa = `O banco já debitou ${formatarCentavos(outra.valorCentavos)} em ${diaBr(outra.dataPagamento)} (${outra.descricao}), e a despesa existe.`
  const texto = `${oQueHa} Se é esta conta, complete aquela em vez de lançar outra.`
  return { tipo: 'debitada', despesaId: outra.id, oQueHa, texto }
}

function anomalia({ valorCentavos }: LancamentoDaDespesa, candidatas: readonly Despesa[]): AvisoDoLancamento | null {
  const valores = candidatas.flatMap(uma => (uma.valorCentavos > 0 ? uma.valorCentavos : [])).sort((a, b) => a - b)
  const n = valores.length
  if (n < LANCAMENTOS_PARA_UM_PADRAO) return null
  const mediana = Math.round((valores[(n - 1) >> 1]! + valores[n >> 1]!) / 2)
  if (valorCentavos < mediana * FATOR_DA_ANOMALIA) return null
  const texto = `Este valor (${formatarCentavos(valorCentavos)}) está ${Math.round(valorCentavos / mediana)}× acima do típico deste fornecedor (${formatarCentavos(mediana)} em ${n} lançamentos). Pode ser legítimo — só confira se não sobrou um zero.`
  return { tipo: 'anomalia', texto }
}

/** De muitas contas, as que vale a pena comparar com cada uma das que se lançam: as do fornecedor, e o débito que só tem o valor. */
export function procuradorDeParecidas(existentes: readonly Despesa[]): (nova: LancamentoDaDespesa) => Despesa[] {
  const doFornecedor = procuradorPorFornecedor(existentes)
  const doValor = agruparPor(existentes, ({ valorCentavos }) => valorCentavos)
  return nova => [...new Set([...doFornecedor(nova), ...(doValor.get(nova.valorCentavos) ?? [])])]
}

interface Pedido {
  nova: LancamentoDaDespesa
  existentes: readonly Despesa[]
  lancadosNaFolha?: readonly LancamentoDaPrevia[]
  editandoId?: string
}

const asOutras = ({ existentes, editandoId }: Pedido) =>
  existentes.filter(({ id, status }) => status !== 'Cancelada' && id !== editandoId)

/** Se a conta parece repetir outra: lê-o quem a lança e, depois, quem a aprova. */
export function contasRepetidas(pedido: Pedido): AvisoDoLancamento[] {
  const { nova, lancadosNaFolha = [], editandoId } = pedido
  if (!(nova.valorCentavos > 0)) return []
  const outras = asOutras(pedido)
  const doFornecedor = outras.filter(outra => mesmoFornecedor(nova, outra))
  // O que alguém gastou na rua não tem boleto.
  const mesma = nova.origemCampo ? null : duplicata(nova, doFornecedor)
  // Quem já completa uma conta não está a lançar outra.
  const reembolsada = editandoId ? null : (reembolso(nova, doFornecedor) ?? reembolsoNaFolha(nova, lancadosNaFolha))
  return [mesma ?? reembolsada, debitada(nova, outras)].filter(aviso => aviso !== null)
}

/** Avisa, e nunca impede. */
export function conferirDuplicidade(
  pedido: Pedido & {
    /** Os modelos que ainda vão lançar a conta do mês em que esta vence. */
    modelosPorLancar?: readonly Omit<ContaFixa, 'id'>[]
    empresaDe: EmpresaQueDeve
  },
): AvisoDoLancamento[] {
  const { nova, modelosPorLancar = [], empresaDe, editandoId } = pedido
  const repetidas = contasRepetidas(pedido)
  // O que alguém gastou na rua não tem conta a completar, nem valor típico.
  if (nova.origemCampo || !(nova.valorCentavos > 0)) return repetidas
  const doFornecedor = asOutras(pedido).filter(outra => mesmoFornecedor(nova, outra))
  const empresaId = empresaDe(nova)
  // Duas empresas do grupo pagam muitas vezes o mesmo a um fornecedor. O mesmo boleto, esse, diz-se ainda que lançado noutra.
  const daEmpresa = (conta: Despesa | Omit<ContaFixa, 'id'>) => passaNaEmpresa(empresaDe(conta), empresaId)
  const ehNova = !editandoId && repetidas.every(({ tipo }) => tipo === 'debitada')
  return [
    ehNova
      ? (semNota(nova, doFornecedor.filter(daEmpresa)) ?? porLancar(nova, modelosPorLancar.filter(daEmpresa)))
      : null,
    ...repetidas,
    dizOFornecedor(nova) ? anomalia(nova, doFornecedor) : null,
  ].filter(aviso => aviso !== null)
}
