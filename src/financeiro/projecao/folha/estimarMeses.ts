/*
 * Builds, for each company and month around the requested period, the payroll, benefit purchase
 * and 13th salary that the cash projection needs. It first lays out the months with their dates,
 * charges and people, then cuts the people into small batches and estimates them through emFatias,
 * which can report progress. Parts of a month are finally joined back by the month object they
 * carry. Calculations with no due date inside the period run on an empty list and yield zeros.
 */
import { afastadaNoAno } from '@/afastamentos/decimo/afastadaNoAno'
import { encargosDaEmpresa } from '@/cadastro/empresas/encargos'
import { feriasQueAdiantamODecimo } from '@/cadastro/prazos/periodosDasFerias'
import { dataDaSaida } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { type Dia, type Mes, mesAnterior, mesesEntre, type Periodo, proximaCompetencia } from '@/data/calendario/dias'
import { diaDeReferencia } from '@/data/calendario/periodoDeApuracao'
import type { DiasDosCompromissos } from '@/data/calendario/vencimentos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { todosNaData } from '@/data/passado/passado'
import { type Acompanhamento, emFatias } from '@/data/trabalho/emFatias'
import { comSalarioMinimoEstimado } from '@/folha/adicionais/adicionaisDeRisco'
import { remuneracaoMensal } from '@/folha/adicionais/remuneracaoContratual'
import { constaNaFolha } from '@/folha/calculo/constaNaFolha'
import { type DiasDaFolha, diasDaFolha } from '@/folha/contas/diasDaFolha'
import { avosDoDecimo } from '@/folha/decimo/avos'
import { type CompraDeBeneficiosDoMes, compraDeBeneficiosDoMes } from './beneficiosDoMes'
import { type EstimativaDaFolha, estimarFolhaDoMes, somarEstimativas } from './estimarFolhaDoMes'
import { quadroDePessoal, type RegistrosDoPessoal } from './quadroDePessoal'

/** A folha de uma empresa num mês. Só se calcula o que vence no período: o resto fica em zero. */
export interface MesEstimado {
  empresaId: string
  competencia: Mes
  dias: DiasDaFolha
  folha: EstimativaDaFolha
  compra: Pick<CompraDeBeneficiosDoMes, 'vt' | 'vr' | 'va' | 'taxaVT'>
  decimo: {
    brutoCentavos: number
    encargosCentavos: number
    /** Das 1ªs parcelas, a parte que sai com os recibos de férias do ano. */
    nasFeriasCentavos: number
  }
}

const PESSOAS_POR_LEVA = 25

/**
 * Sixty people become batches of 25, 25 and 10. An empty list gives no batch, so a company month
 * with nobody on the payroll does not appear in the result.
 */
const emLevas = <T>(itens: readonly T[]): T[][] =>
  Array.from({ length: Math.ceil(itens.length / PESSOAS_POR_LEVA) }, (_, i) =>
    itens.slice(i * PESSOAS_POR_LEVA, (i + 1) * PESSOAS_POR_LEVA),
  )

/** O mês da saída, com o 13º do ano, é pago na rescisão, que entra pelo Contas a Pagar. */
const recebePelaFolha = (pessoa: Funcionario, competencia: Mes, hoje: Dia) =>
  constaNaFolha({ competencia, hoje }, pessoa) && !(pessoa.rescisaoId && dataDaSaida(pessoa)?.startsWith(competencia))

export async function estimarMeses(
  registros: RegistrosDoPessoal,
  pedido: Periodo & { dias: DiasDosCompromissos },
  baseLegal: BaseParaCalculo,
  acompanhamento?: Acompanhamento,
): Promise<MesEstimado[]> {
  const { config } = registros
  const quadro = quadroDePessoal(registros, baseLegal)
  // Both ends of the period count, and an empty date never falls inside a filled period.
  const vence = (...dias: Dia[]) => dias.some(dia => dia >= pedido.de && dia <= pedido.ate)
  // Goes one month beyond each end because a month's payroll can fall due in a neighbouring month.
  // A period from 10 March to 20 April asks for February to May.
  const competencias = mesesEntre(mesAnterior(pedido.de.slice(0, 7)), proximaCompetencia(pedido.ate.slice(0, 7)))
  // The `config` stored per month has the minimum wage estimated for that month and feeds the pay
  // calculations, while due dates and charges are taken from the registered one. The start of the
  // period stands for today when deciding who is on the payroll.
  const meses = [...agruparPor(registros.funcionarios, quadro.empresaDe)].flatMap(([empresaId, todas]) =>
    competencias.map(competencia => ({
      empresaId,
      competencia,
      config: comSalarioMinimoEstimado(config, competencia, baseLegal),
      dias: diasDaFolha(competencia, empresaId, config, pedido.dias),
      encargos: encargosDaEmpresa(todosNaData(registros.empresas, diaDeReferencia(competencia)), config, empresaId),
      pessoas: todas.filter(pessoa => recebePelaFolha(pessoa, competencia, pedido.de)),
    })),
  )

  // The `config` here is the month's own, hiding the outer one, so the 13th follows the estimated
  // minimum wage.
  function decimoDe(pessoa: Funcionario, { competencia: mes, config }: (typeof meses)[number]): number {
    const contrato = { ano: Number(mes.slice(0, 4)), admissao: pessoa.admissao, desligamento: dataDaSaida(pessoa) }
    const [periodos, ferias] = [quadro.licencasDaPessoa(pessoa.id), quadro.feriasDaPessoa(pessoa.id)]
    const { afastamentos } = afastadaNoAno({ periodos, ferias, ausencias: [] }, contrato)
    const { avos } = avosDoDecimo({ ...contrato, afastamentos })
    const quem = {
      ficha: pessoa,
      ajustes: config,
      riscoDoPosto: quadro.riscoDe(pessoa, mes),
      lancamentos: quadro.lancamentosDaPessoa(pessoa.id),
      empresaId: pessoa.empresaId,
    }
    // Proportional to the twelfths earned in the year: a pay of 300000 with 7 twelfths gives
    // 175000.
    return Math.round((remuneracaoMensal(quem, `${mes}-15`, baseLegal).centavos * avos) / 12)
  }

  // Takes half of the person's 13th when a holiday of that year brings it forward. It becomes
  // `nasFeriasCentavos`, which is later subtracted from the first instalment.
  const adiantadoNasFerias = (pessoa: Funcionario, mes: Mes, decimoCentavos: number): number =>
    feriasQueAdiantamODecimo(quadro.feriasDaPessoa(pessoa.id), mes.slice(0, 4), pessoa.admissao)
      ? Math.round(decimoCentavos / 2)
      : 0

  function estimarLeva({ mes, leva }: { mes: (typeof meses)[number]; leva: Funcionario[] }) {
    const { competencia, config, dias, encargos } = mes
    // Gives the batch if at least one of the dates falls in the period, or nobody otherwise. One
    // date is enough to compute the whole payroll, so dates outside the period still have to be
    // filtered by whoever uses the result.
    const se = (...quando: Dia[]) => (vence(...quando) ? leva : [])
    const riscoDoPosto = (pessoa: Funcionario) => quadro.riscoDe(pessoa, competencia)
    // The month's values come after the spread so that they win over anything of the same name in
    // `quadro`.
    const fontes = { ...quadro, config, riscoDoPosto, encargosDe: () => encargos }
    const decimos = se(dias.primeiraDoDecimo, dias.segundaDoDecimo).map(pessoa => {
      const decimo = decimoDe(pessoa, mes)
      return { decimo, nasFerias: adiantadoNasFerias(pessoa, competencia, decimo) }
    })
    return {
      mes,
      folha: estimarFolhaDoMes(se(dias.salario, dias.fgts, dias.inss, dias.irrf), competencia, fontes, baseLegal),
      ...compraDeBeneficiosDoMes(se(dias.beneficios), fontes, competencia, baseLegal),
      decimo: somaDe(decimos, ({ decimo }) => decimo),
      decimoNasFerias: somaDe(decimos, ({ nasFerias }) => nasFerias),
    }
  }

  const levas = meses.flatMap(mes => emLevas(mes.pessoas).map(leva => ({ mes, leva })))
  const partes = await emFatias(levas, estimarLeva, acompanhamento)
  // Grouping is by the identity of the `mes` object, which the batches share; copying it in
  // estimarLeva would split a month into several.
  return [...agruparPor(partes, ({ mes }) => mes)].map(([{ empresaId, competencia, dias, encargos }, doMes]) => {
    const somar = (campo: keyof MesEstimado['compra'] | 'decimo' | 'decimoNasFerias') =>
      doMes.reduce((soma, parte) => soma + parte[campo], 0)
    // Charges are rounded once over the summed gross, not per person: 1000000 with 8% and 20%
    // gives 280000.
    const brutoCentavos = somar('decimo')
    return {
      empresaId,
      competencia,
      dias,
      folha: somarEstimativas(
        competencia,
        doMes.map(({ folha }) => folha),
      ),
      compra: { vt: somar('vt'), vr: somar('vr'), va: somar('va'), taxaVT: somar('taxaVT') },
      decimo: {
        brutoCentavos,
        nasFeriasCentavos: somar('decimoNasFerias'),
        encargosCentavos: Math.round((brutoCentavos * (encargos.fgtsPct + encargos.inssPatronalPct)) / 100),
      },
    }
  })
}
