import type { Ferias } from '@/afastamentos/tipos'
import { noContratoDoMes } from '@/cadastro/contrato/noContratoDoMes'
import type {
  ConferenciaComOGoverno,
  ParteDaConferencia,
  TotaisDoMes,
  ValoresDasGuias,
} from '@/cadastro/esocial/competencia'
import { SITUACAO_ATIVO } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import type { Mes } from '@/data/calendario/dias'
import { somaDe } from '@/data/empresa/somaDe'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { percentualDe } from '@/folha/calculo/ganhos'
import type { Pagamentos } from '@/folha/calculo/outrosPagamentos'
import { linhasDaEmpresa, somaDasLinhas } from '@/folha/diferencas/folhaComplementar'
import type { FolhaComplementar } from '@/folha/diferencas/tipos'
import type { FolhaFechada, LinhaDaFolhaFechada } from '@/folha/folhaFechada'
import { mesDaDeclaracao } from '@/folha/parametros/mesJaPago'
import { mesDoPagamentoDaRescisao } from '@/folha/rescisao/prazos'
import type { Rescisao } from '@/folha/rescisao/rescisaoConfirmada'
import { centavosDaVerba, saldoDasVerbas } from '@/folha/rescisao/termo'
import { contasDosDemonstrativos } from './demonstrativos'
import { demonstrativosDasPagasAntes } from './feriasPagasAntes'
import { irrfPagoPorCpf } from './propostasDoS1210'
import { linhaDaConferencia, somarLinhasDaConferencia, valoresDasGuias } from './totaisDoMes'
import { vaiNoS1200 } from './vaiNoS1200'

export interface GuiasDoMes {
  guias: ValoresDasGuias
  totais: TotaisDoMes | null
  calculadoPor: 'servidor' | 'tela'
  comparacao: { previdencia: string | null; fgts: string | null }
}

interface DadosDasGuias {
  conferencia?: ConferenciaComOGoverno
  folhaDoMes: FolhaFechada | null
  folhaAnterior?: FolhaFechada | null
  /** As rescisões e as complementares não passam pela folha do mês: as que se pagam nele, e as que o corrigem. */
  pagamentos?: Pick<Pagamentos, 'complementares' | 'rescisoes'>
  /** As que se pagaram no mês e só começam depois: o imposto delas é deste. */
  feriasPagasAntes?: readonly Ferias[]
  inssPatronalPct?: number
}

type Pessoas = ReadonlyMap<string, Funcionario>

/**
 * O IRRF é do mês em que se paga; a previdência de quem sai, do mês da saída; a de uma complementar, com o FGTS, daquele em
 * que ela se declara. Conta a empresa de então: a pessoa pode ter mudado depois.
 */
function foraDaFolha({ folhaDoMes, pagamentos, inssPatronalPct = 0 }: DadosDasGuias, pessoas: Pessoas, mes: Mes) {
  const { complementares = [], rescisoes = [] } = pagamentos ?? {}
  const empresa = folhaDoMes?.empresaId
  const daEmpresa = (id: string | undefined) => !id || !empresa || id === empresa
  const delas = rescisoes.filter(({ funcionarioId, dtDeslig }) => {
    const ficha = pessoas.get(funcionarioId)
    return ficha && daEmpresa(noContratoDoMes(ficha, dtDeslig.slice(0, 7)).empresaId)
  })
  const pagas = delas.filter(
    ({ dtDeslig, origem }) => mesDoPagamentoDaRescisao(dtDeslig, origem.calculo.pagamentoEm) === mes,
  )
  const saidas = delas.filter(({ dtDeslig }) => dtDeslig.startsWith(mes))
  const linhasDas = (quais: (complementar: FolhaComplementar) => boolean) =>
    complementares
      .filter(uma => !uma.canceladaEm && quais(uma))
      .flatMap(uma => (empresa ? linhasDaEmpresa(uma, empresa, pessoas) : uma.linhas))
  const complementosPagos = linhasDas(({ pagamentoEm }) => pagamentoEm.startsWith(mes))
  const complementosDeclarados = linhasDas(uma => mesDaDeclaracao(uma) === mes)
  const somar = (quais: readonly Rescisao[], ...verbas: string[]) =>
    somaDe(quais, ({ termo }) => somaDe(verbas, verba => centavosDaVerba(termo, verba)))
  const salarios = somaDe(saidas, ({ termo }) =>
    saldoDasVerbas(termo.verbas.filter(({ natureza }) => natureza === 'salarial')),
  )
  return {
    irrf: somar(pagas, 'irrf', 'irrf-13') + somaDasLinhas(complementosPagos, 'irrfCentavos'),
    inssSegurados: somar(saidas, 'inss', 'inss-13') + somaDasLinhas(complementosDeclarados, 'inssCentavos'),
    inssPatronal:
      percentualDe(salarios + somar(saidas, 'decimo'), inssPatronalPct) +
      somaDasLinhas(complementosDeclarados, 'inssPatronalCentavos'),
    fgts: somaDasLinhas(complementosDeclarados, 'fgtsCentavos'),
    salarioFamilia: somar(saidas, 'salario-familia'),
  }
}

function estimar(dados: DadosDasGuias, pessoas: Pessoas | null, mesDoPagamento: Mes) {
  const { folhaDoMes, folhaAnterior, feriasPagasAntes = [] } = dados
  if (!folhaDoMes) return null
  const foraDoS1200 = ({ funcionarioId }: LinhaDaFolhaFechada) => {
    const ficha = pessoas?.get(funcionarioId)
    const veredito = ficha && vaiNoS1200(ficha, mesDoPagamento)
    return veredito?.vai === false ? veredito.tipo : null
  }
  // Quem saiu depois de a folha o pagar declara-se no S-2299, e paga a mesma guia.
  const sairam = folhaDoMes.linhas.filter(linha => foraDoS1200(linha) === 'desligado')
  const linhas = folhaDoMes.linhas.filter(linha => !foraDoS1200(linha) || sairam.includes(linha))
  const daFolha = somarLinhasDaConferencia(
    linhas.map(linha => linhaDaConferencia(linha, pessoas?.get(linha.funcionarioId)?.cpf)),
  )
  if (!pessoas) return { totais: daFolha, guias: valoresDasGuias({ folha: daFolha }) }

  const { irrf, ...aParte } = foraDaFolha(dados, pessoas, mesDoPagamento)
  const totais = {
    ...daFolha,
    inssSegurados: daFolha.inssSegurados + aParte.inssSegurados,
    inssPatronal: daFolha.inssPatronal + aParte.inssPatronal,
    salarioFamilia: daFolha.salarioFamilia + aParte.salarioFamilia,
    fgts: daFolha.fgts + aParte.fgts,
  }
  const folhas = folhaAnterior ? [folhaAnterior, folhaDoMes] : [folhaDoMes]
  // O imposto do que a folha pagou a quem já saiu vai na mesma guia.
  const noQuadro = Array.from(pessoas, ([id, ficha]): [string, Funcionario] => [
    id,
    { ...ficha, status: SITUACAO_ATIVO, admissao: '', desligamentoEm: '', contratosAnteriores: [] },
  ])
  const demonstrativos = [
    ...contasDosDemonstrativos({ folhas }).flatMap(fazer => fazer()),
    ...demonstrativosDasPagasAntes(folhaDoMes, feriasPagasAntes, pessoas),
  ]
  const retidos = irrfPagoPorCpf({ mesDoPagamento, folhas, demonstrativos, pessoas: new Map(noQuadro) }).values()
  const irrfFolhaCentavos = somaDe([...retidos], centavos => centavos) + irrf
  return { totais, guias: valoresDasGuias({ folha: totais, irrfFolhaCentavos }) }
}

function comparar(empresa: ParteDaConferencia | undefined, item: string, daFolha: number | undefined, rotulo: string) {
  const diferenca = empresa?.diferencas.find(conferido => conferido.item === item)
  if (diferenca) {
    const { folhaCentavos, governoCentavos, diferencaCentavos, dentroDaTolerancia, causaProvavel = '' } = diferenca
    const [folha, governo, valor] = [folhaCentavos, governoCentavos, diferencaCentavos].map(formatarCentavos)
    const conclusao = dentroDaTolerancia
      ? `${valor} de arredondamento esperado.`
      : `diferença de ${valor}. ${causaProvavel}`
    return `Folha ${folha} × governo ${governo}: ${conclusao}`.trim()
  }
  if (daFolha === undefined) return null
  const valor = `${formatarCentavos(daFolha)} (${rotulo})`
  return empresa
    ? `Bateu com a folha: ${valor}.`
    : `Folha: ${valor} — o governo ainda não devolveu o total para comparar.`
}

/** As guias que o governo calculou; antes disso, a estimativa pela folha fechada. Sem as fichas, ela sai sem o IRRF. */
export function guiasDoMes(dados: DadosDasGuias, pessoas: Pessoas | null, mesDoPagamento: Mes): GuiasDoMes | null {
  const { conferencia } = dados
  const calculadoPor = conferencia?.guias ? 'servidor' : 'tela'
  const { guias, totais = null } = (conferencia?.guias ? conferencia : estimar(dados, pessoas, mesDoPagamento)) ?? {}
  if (!guias) return null
  if (guias.origem !== 'governo') return { guias, totais, calculadoPor, comparacao: { previdencia: null, fgts: null } }
  const inss = totais ? totais.inssSegurados + totais.inssPatronal : undefined
  const { empresa } = conferencia ?? {}
  const comparacao = {
    previdencia: comparar(empresa, 'previdencia_total', inss, 'INSS dos empregados + patronal pela ficha da empresa'),
    fgts: comparar(empresa, 'fgts', totais?.fgts, 'FGTS da folha'),
  }
  return { guias, totais, calculadoPor, comparacao }
}
