/*
 * Turns vacation records into the money that leaves the cash within a date window. Records that
 * are cancelled, belong to another company or lack a valid start are dropped first; then the pay
 * day is worked out, and what falls outside the window or already sits in the accounts payable is
 * dropped too. The net is the one stored on the record or, when there is none, an estimate; a
 * failed estimate comes back as a sentence and ends up among the warnings. What remains is sorted
 * by pay day and turned into cash movements.
 */
import type { Ferias } from '@/afastamentos/tipos'
import { descontosDosMesesSemSalario } from '@/beneficios/perfis/descontosDoMes'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { datasDasFerias, diasForaDoPrazo, prazoLegalDePagamentoDasFerias } from '@/cadastro/prazos/periodosDasFerias'
import { estaAtiva } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { calendarioDoPosto } from '@/data/calendario/calendarioDoPosto'
import { type Dia, diasEntre, ehDiaIso, type Mes, type Periodo } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { type Despesa, vencimentoDaDespesa } from '@/data/lancamentos/despesa'
import { palavras, soDigitos } from '@/data/texto/basico'
import { inteiroPositivo } from '@/data/texto/numeros'
import type { RiscoComNome } from '@/escalas/postos/riscoDoPosto'
import { comSalarioMinimoEstimado } from '@/folha/adicionais/adicionaisDeRisco'
import { remuneracaoMensal } from '@/folha/adicionais/remuneracaoContratual'
import { reciboDeFerias } from '@/folha/ferias/recibo'
import type { LancamentoDaPrevia } from '@/folha/lancamentos/tipos'
import { diaDePagamentoDasFerias } from '@/folha/parametros/diasDePagamento'
import { fichaDoIrrf } from '@/folha/tabelas/deducoesDaFicha'
import { provisaoUsadaAMao } from '../../custoDaFolha/despesaDaFolha'
import { descricaoComFornecedor, type MovimentoDeCaixa } from '../movimentos'

/**
 * `data` is the day the money leaves, `inicio` the first day of vacation, and `estimado` tells a
 * computed net from one stored on the record.
 */
export interface FeriasNoCaixa {
  id: string
  funcionarioId: string
  funcionarioNome: string
  inicio: Dia
  data: Dia
  liquidoCentavos: number
  estimado: boolean
  diasGozados: number
}

interface Pedido extends Periodo {
  funcionarios: readonly Funcionario[]
  ferias: readonly Ferias[]
  empresaId?: string | null
  config: ParametrosDoDp
  despesas?: readonly Despesa[]
  riscoDe?: (pessoa: Funcionario, mes: Mes) => RiscoComNome | null
  lancamentosDaPessoa?: (id: string) => readonly LancamentoDaPrevia[]
}

/**
 * The real date wins once paid; then the pay day from the parameters, under the record's company
 * or, if that is empty, the requested one; last, the legal deadline.
 */
function diaDoPagamento(ferias: Ferias, { config, empresaId }: Pedido): Dia {
  if (ferias.status === 'Paga' && ferias.pagoEm) return ferias.pagoEm
  const doDp = diaDePagamentoDasFerias(config, ferias.empresaId || empresaId, ferias.inicio)
  return doDp ?? prazoLegalDePagamentoDasFerias(ferias.inicio, calendarioDoPosto(null, config))
}

/** O líquido do recibo, ou a frase que diz por que ele não se calcula. */
function estimar(
  ferias: Ferias,
  pessoa: Funcionario | undefined,
  pagamentoISO: Dia,
  pedido: Pedido,
  baseLegal: BaseParaCalculo,
) {
  const { config } = pedido
  const { inicio } = ferias
  if (!pessoa)
    return `Férias de ${ferias.funcionarioNome || 'um colaborador'} começando em ${diaBr(inicio)} sem cadastro ativo — ficaram fora da projeção.`
  const quem = {
    ficha: pessoa,
    ajustes: comSalarioMinimoEstimado(config, inicio, baseLegal),
    riscoDoPosto: pedido.riscoDe?.(pessoa, inicio.slice(0, 7)),
    lancamentos: pedido.lancamentosDaPessoa?.(pessoa.id) ?? [],
    empresaId: pessoa.empresaId,
  }
  const { centavos: remuneracaoBaseCentavos } = remuneracaoMensal(quem, inicio, baseLegal)
  if (remuneracaoBaseCentavos <= 0)
    return `${pessoa.nome} tira férias em ${diaBr(inicio)} e não tem salário no cadastro — o valor não entra na projeção.`
  // The default reason covers a receipt that is invalid but gives no `motivo`.
  const incompletas = (motivo = 'datas') =>
    `${pessoa.nome} tem férias marcadas para ${diaBr(inicio)} com dados incompletos (${motivo}) — o valor não entra na projeção. Complete o período na tela de Férias.`
  // Written as a negated `>=` so that NaN is refused too; `< 1` would let it through. The test
  // precedes the rounding, so 0.6 is refused instead of becoming 1.
  if (typeof ferias.diasGozados !== 'number' || !(ferias.diasGozados >= 1)) return incompletas('dias gozados')
  const diasGozados = Math.round(ferias.diasGozados)
  const fim = ferias.fim || datasDasFerias(inicio, diasGozados).fimISO
  // The average of variable pay goes in as zero, which is why the result is called an estimate. A
  // missing `diasAbono` rounds to NaN, and `|| 0` turns it into no days.
  const recibo = reciboDeFerias(
    {
      remuneracaoBaseCentavos,
      diasGozados,
      pagamentoISO,
      inicioISO: inicio,
      mediaVariaveisCentavos: 0,
      diasAbono: Math.max(0, Math.round(ferias.diasAbono) || 0),
      adiantar13: ferias.adiantar13 === true,
      diasEmDobro: diasForaDoPrazo({ ...ferias, diasGozados }),
      ...fichaDoIrrf(pessoa),
      ...calendarioDoPosto(null, config),
      descontos: descontosDosMesesSemSalario(pessoa, inicio, fim, config.perfis, config.patPorEmpresa),
    },
    baseLegal,
  )
  // The caller tells success from failure by type alone: a number is the net in cents, a string is
  // the warning to show.
  return recibo.valido ? recibo.liquidoCentavos : incompletas(recibo.motivo)
}

/**
 * The amount stays positive; `entrada: false` is what makes it an outflow.
 */
const movimentoDoRecibo = (recibo: FeriasNoCaixa): MovimentoDeCaixa => ({
  id: recibo.id,
  data: recibo.data,
  valorCentavos: recibo.liquidoCentavos,
  origem: 'folha',
  entrada: false,
  situacao: 'previsto',
  categoriaId: 'cus-folha',
  descricao: `Férias de ${recibo.funcionarioNome} (${recibo.diasGozados} dias)`,
  nota: recibo.estimado ? 'Líquido estimado, sem a média das variáveis.' : 'Valor congelado no pagamento.',
})

const DIAS_EM_VOLTA = 10
/**
 * An 11-digit document is a person's CPF; a company's CNPJ has 14.
 */
const DIGITOS_DO_CPF = 11
const LIGAM_NOMES = /^(e|d[aeo]s?)$/

/** Quem lança raras vezes escreve o nome inteiro: bastam o primeiro e um dos outros. */
function falaDela(texto: ReadonlySet<string>, nome: string): boolean {
  // Linking words go first, or "de" would count as one of the other names. "Ana Paula de Souza"
  // becomes ana + [paula, souza]: "Férias Ana Souza" matches, "Férias de Ana Costa" does not. A
  // single name is enough by itself, and an empty one matches nothing.
  const [primeiro, ...outros] = palavras(nome).filter(palavra => !LIGAM_NOMES.test(palavra))
  return !!primeiro && texto.has(primeiro) && (!outros.length || outros.some(um => texto.has(um)))
}

/** As férias que alguém lançou no Contas a Pagar saem por lá: pelo nome ou pelo CPF, perto do dia em que se pagam. */
function procuradorDeContas(despesas: readonly Despesa[] = []) {
  // The word sets are built once and reused by the returned function for each vacation.
  const contas = despesas.filter(provisaoUsadaAMao).flatMap(despesa => {
    const texto = new Set(palavras(descricaoComFornecedor(despesa)))
    return texto.has('ferias') ? { despesa, texto } : []
  })
  return (nome: string, cpf: string | undefined, dia: Dia) =>
    contas.some(({ despesa, texto }) => {
      const dias = diasEntre(dia, vencimentoDaDespesa(despesa) ?? '')
      const documento = soDigitos(despesa.fornecedorDocumento)
      // A CPF on the account decides alone, even against the name in the description; otherwise
      // the name decides.
      const ehDela = documento.length === DIGITOS_DO_CPF ? documento === soDigitos(cpf) : falaDela(texto, nome)
      return ehDela && dias !== null && Math.abs(dias) <= DIAS_EM_VOLTA
    })
}

export function feriasNoCaixa(pedido: Pedido, baseLegal: BaseParaCalculo) {
  const temConta = procuradorDeContas(pedido.despesas)
  const ativas = mapaPorId(pedido.funcionarios.filter(estaAtiva))
  const [ferias, avisos]: [FeriasNoCaixa[], string[]] = [[], []]
  for (const registro of pedido.ferias) {
    const { id, funcionarioId, inicio, diasGozados } = registro
    if (registro.status === 'Cancelada' || !passaNaEmpresa(registro.empresaId, pedido.empresaId) || !ehDiaIso(inicio))
      continue
    const data = diaDoPagamento(registro, pedido)
    // ISO days compare as text in calendar order, and both ends of the window are included.
    if (data < pedido.de || data > pedido.ate) continue
    const pessoa = ativas.get(funcionarioId)
    if (temConta(registro.funcionarioNome || pessoa?.nome || '', pessoa?.cpf, data)) continue
    const congelado = registro.valores?.liquidoCentavos
    // A stored net needs no active registration, so it still goes out for someone who has left;
    // only the estimate requires the person.
    const estimado = typeof congelado !== 'number'
    const liquido = estimado ? estimar(registro, pessoa, data, pedido, baseLegal) : inteiroPositivo(congelado)
    const funcionarioNome = registro.funcionarioNome || pessoa?.nome || 'colaborador'
    if (typeof liquido === 'string') avisos.push(liquido)
    else
      ferias.push({
        id: `ferias-${id}`,
        funcionarioId,
        funcionarioNome,
        inicio,
        data,
        liquidoCentavos: liquido,
        estimado,
        diasGozados,
      })
  }
  ferias.sort((a, b) => a.data.localeCompare(b.data))
  // One general warning serves however many estimates there are, after the individual ones.
  if (ferias.some(({ estimado }) => estimado))
    avisos.push(
      'Férias ainda não pagas entram ESTIMADAS (sem a média de horas extras e adicional noturno). A folha do mês já não paga os dias de férias — eles saem aqui, no recibo.',
    )
  // A net of zero stays in `ferias` but makes no movement.
  const movimentos = ferias.filter(({ liquidoCentavos }) => liquidoCentavos > 0).map(movimentoDoRecibo)
  return {
    ferias,
    movimentos,
    avisos,
    totalCentavos: ferias.reduce((soma, { liquidoCentavos }) => soma + liquidoCentavos, 0),
  }
}
