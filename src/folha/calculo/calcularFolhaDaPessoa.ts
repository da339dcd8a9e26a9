import { fgtsPctDaPessoa } from '@/cadastro/empresas/encargos'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { dataDaSaida } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { calendarioDoPosto } from '@/data/calendario/calendarioDoPosto'
import type { Mes } from '@/data/calendario/dias'
import { somaDe } from '@/data/empresa/somaDe'
import { salarioFamiliaDoMes } from '../familia/salarioFamilia'
import { lerLancamentos, totaisDosLancamentos } from '../lancamentos/lancamentosDoMes'
import type { LancamentoDaConta } from '../lancamentos/tipos'
import { AVOS_DO_MES, avosQueFaltamAFevereiro, emAvos } from '../salario/avosDoMes'
import { beneficiosDaFolha } from './beneficiosDaFolha'
import { type DescontosDoMes, descontar, type MesADescontar } from './descontos'
import { type GanhosDoMes, ganhosDoMes, percentualDe } from './ganhos'
import type { OpcoesDoCalculo } from './opcoesDoCalculo'
import { basesDoInssEDoFgts } from './resultado'
import type { ResultadoDaFolha } from './tipos'

/** Os dias em que havia contrato: faltas, doença e férias não tiram nenhum. */
function avosDaCota(competencia: Mes, { campos, ficha }: GanhosDoMes): number {
  const saida = dataDaSaida(ficha)
  const queFaltam = saida?.startsWith(competencia) ? avosQueFaltamAFevereiro(saida) : 0
  return campos.avosDeVinculo + queFaltam
}

/**
 * O teto se mede no mês inteiro, mesmo de quem só trabalhou parte dele, e sem o que só agora se paga de meses anteriores. A cota
 * paga-se pelos dias de contrato, e o mês em que um benefício acaba é do INSS (Decreto 3.048, art. 86).
 */
function familia(
  config: ParametrosDoDp,
  { competencia, afastamento }: OpcoesDoCalculo,
  ganhos: GanhosDoMes,
  lancamentos: readonly LancamentoDaConta[],
  baseLegal: BaseParaCalculo,
) {
  const { avosPagos, avosFerias, remuneracaoMensal } = ganhos.campos
  const filhos = ganhos.ficha.filhosSalarioFamilia ?? []
  if (filhos.length && (!(avosPagos + avosFerias) || !ganhos.salario))
    return { centavos: 0, explicacao: 'Sem salário da empresa neste mês, não há cota a pagar.' }
  const deOutrosMeses = totaisDosLancamentos(lancamentos.filter(({ referencia }) => referencia)).salarioProvento
  const doMes = salarioFamiliaDoMes(
    {
      competencia,
      faixaDaEmpresa: config.salarioFamilia,
      remuneracaoCentavos: remuneracaoMensal + ganhos.variavel - deOutrosMeses,
      filhos,
    },
    baseLegal,
  )
  if (!doMes.temDireito) return doMes
  if (afastamento?.voltouDoInss)
    return { centavos: 0, explicacao: 'No mês em que o benefício acaba, quem paga a cota é o INSS.' }
  const avos = avosDaCota(competencia, ganhos)
  return avos < AVOS_DO_MES
    ? { centavos: emAvos(doMes.centavos, avos), explicacao: doMes.explicacao.replace(' —', `, ${avos}/30 avos —`) }
    : doMes
}

/** Nunca mais do que a base do mês: não se compensa o que uma falta já tirou do salário. */
function salarioMaternidade({ ganhos, lancamentos, opcoes }: MesADescontar, baseInss: number) {
  const { avosPagos } = ganhos.campos
  const { avosDeMaternidade = 0, avosDeProrrogacao = 0 } = opcoes.afastamento ?? {}
  const avos = Math.min(avosDeMaternidade, avosPagos)
  if (!avos) return 0
  const media = somaDe(
    lancamentos.filter(({ natureza }) => natureza === 'mediaDaMaternidade'),
    ({ valorCentavos }) => valorCentavos,
  )
  const daMedia = Math.round((media * avosDeMaternidade) / (avosDeMaternidade + avosDeProrrogacao))
  return Math.min(baseInss, Math.round((ganhos.fixo * avos) / avosPagos) + daMedia)
}

/** O desconto que aqui se devolve não tinha baixado o custo, e a folha que afinal devia o dinheiro já o conta. */
const jaNoCustoDeOutroMes = (lancamentos: readonly LancamentoDaConta[]): number =>
  somaDe(lancamentos, ({ natureza, valorCentavos }) =>
    natureza === 'estornoRecebidoAMaisAnterior' ? valorCentavos : 0,
  )

/** As férias saem da provisão, e o salário-família volta na guia: nenhum dos dois é custo do mês. */
function custos(mes: MesADescontar, descontos: DescontosDoMes, baseLegal: BaseParaCalculo) {
  const { opcoes, ganhos, beneficios } = mes
  const { encargos, afastamento, competencia } = opcoes
  const { baseInssCentavos: base } = descontos.campos
  const doAcidente = emAvos(ganhos.campos.remuneracaoMensal, afastamento?.avosDoAcidente ?? 0)
  const bases = basesDoInssEDoFgts({ ...descontos.campos, baseFgtsDoAcidente: doAcidente })
  const fgts = percentualDe(bases.fgts, fgtsPctDaPessoa(encargos, ganhos.ficha, competencia, baseLegal))
  const inssPatronal = percentualDe(bases.inss, encargos.inssPatronalPct)
  const daLicenca = salarioMaternidade(mes, base)
  const patronalDaLicenca = inssPatronal - percentualDe(bases.inss - daLicenca, encargos.inssPatronalPct)
  const provisoes = percentualDe(base, encargos.provisao13Pct) + percentualDe(base, encargos.provisaoFeriasPct)
  const daEmpresa = (vale: 'vt' | 'vr' | 'va') => Math.max(0, beneficios[vale].brutoCentavos - descontos.vales[vale])
  const custoVTEmpresa = daEmpresa('vt')
  const custoVAEmpresa = daEmpresa('va')
  const custoVREmpresa = daEmpresa('vr') + custoVAEmpresa
  const custoBeneficios = custoVTEmpresa + custoVREmpresa + descontos.custoDosOutrosBeneficios
  const { premio, liquidoProvento } = ganhos.lancado
  const pago = base + premio + liquidoProvento - jaNoCustoDeOutroMes(mes.lancamentos)
  return {
    fgts,
    inssPatronal,
    provisoes,
    custoVTEmpresa,
    custoVREmpresa,
    custoVAEmpresa,
    custoBeneficios,
    ...(doAcidente > 0 && { baseFgtsDoAcidente: doAcidente }),
    ...(daLicenca > 0 && { maternidade: { centavos: daLicenca, inssPatronal: patronalDaLicenca } }),
    inssPatronalEstimado: encargos.patronalEstimado ?? '',
    custoTotal: pago + fgts + inssPatronal + provisoes + custoBeneficios,
  }
}

const semLugar = (config: ParametrosDoDp): NonNullable<OpcoesDoCalculo['lugar']> => ({
  posto: null,
  escala: null,
  ferias: [],
  ocorrencias: [],
  calendario: calendarioDoPosto(null, config),
})

/** O resultado, com as contas que o explicam. */
export function contaDaPessoa(
  func: Funcionario,
  config: ParametrosDoDp,
  opcoes: OpcoesDoCalculo,
  baseLegal: BaseParaCalculo,
) {
  const { afastamento, lugar = semLugar(config) } = opcoes
  const { validos: lancamentos, avisos: dosLancamentos } = lerLancamentos(opcoes.lancamentos)
  const ganhos = ganhosDoMes(func, config, opcoes, lancamentos, baseLegal)
  const { risco, noturno, extra, explicacaoDoSalario } = ganhos
  const beneficios = beneficiosDaFolha(ganhos.ficha, config, lugar, opcoes, baseLegal)
  const cotas = familia(config, opcoes, ganhos, lancamentos, baseLegal)
  const mes = { config, opcoes, ganhos, lancamentos, beneficios, salarioFamilia: cotas.centavos }
  const descontos = descontar(mes, baseLegal)
  const r: ResultadoDaFolha = {
    ...ganhos.campos,
    ...descontos.campos,
    ...custos(mes, descontos, baseLegal),
    percentuais: {
      periculosidade: risco.periculosidade ? risco.percentualPericulosidade : 0,
      insalubridade: risco.insalubridade ? risco.insalubridadePct : 0,
      adiantamentoQuinzenal: descontos.pctDoAdiantamento,
    },
    salarioFamilia: cotas.centavos,
    salarioFamiliaExplicacao: cotas.explicacao,
    vtDiasPagos: beneficios.vt.pagos,
    diasComBeneficio: beneficios.vr.pagos,
    avisos: [risco.avisos, afastamento?.avisos ?? [], dosLancamentos, beneficios.avisos, descontos.avisos].flat(),
  }
  return {
    r,
    noturno,
    extra,
    beneficios,
    explicacaoDoSalario,
    salarioContratualCentavos: ganhos.salario,
    adicionalSemBase: risco.semBase,
    adicionalMudouNoMes: risco.mudouNoMes,
    insalubridadeInteira: risco.insalubridadeInteira,
  }
}

/** A folha de uma pessoa num mês. Não lê nada além do que recebe: a página e o servidor chegam ao mesmo centavo. */
export const calcularFolhaDaPessoa = (
  func: Funcionario,
  config: ParametrosDoDp,
  opcoes: OpcoesDoCalculo,
  baseLegal: BaseParaCalculo,
): ResultadoDaFolha => contaDaPessoa(func, config, opcoes, baseLegal).r
