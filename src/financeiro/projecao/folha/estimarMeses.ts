import { avosDoDecimo } from '@/afastamentos/decimo/avos'
import { contaNoMes, dataDaSaida } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { ehFreelancer } from '@/cadastro/vinculo'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { type Dia, type Mes, mesAnterior, mesesEntre, type Periodo, proximaCompetencia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { todosNaData } from '@/data/passado/passado'
import { type Acompanhamento, emFatias } from '@/data/trabalho/emFatias'
import { comSalarioMinimoEstimado } from '@/folha/adicionais/adicionaisDeRisco'
import { remuneracaoBaseNaData } from '@/folha/adicionais/remuneracaoContratual'
import { diaDeReferencia } from '@/folha/calculo/periodoDeApuracao'
import { encargosDaEmpresa } from '@/folha/parametros/encargos'
import type { DiasDosCompromissos } from '../vencimentos'
import { type CompraDeBeneficiosDoMes, compraDeBeneficiosDoMes } from './beneficiosDoMes'
import { type DiasDaFolha, diasDaFolha } from './diasDaFolha'
import { type EstimativaDaFolha, estimarFolhaDoMes, somarEstimativas } from './estimarFolhaDoMes'
import { quadroDePessoal, type RegistrosDoPessoal } from './quadroDePessoal'

/** A folha de uma empresa num mês. Só se calcula o que vence no período: o resto fica em zero. */
export interface MesEstimado {
  empresaId: string
  competencia: Mes
  dias: DiasDaFolha
  folha: EstimativaDaFolha
  compra: Pick<CompraDeBeneficiosDoMes, 'vt' | 'vr' | 'va' | 'taxaVT'>
  decimo: { brutoCentavos: number; encargosCentavos: number }
}

const PESSOAS_POR_LEVA = 25

const emLevas = <T>(itens: readonly T[]): T[][] =>
  Array.from({ length: Math.ceil(itens.length / PESSOAS_POR_LEVA) }, (_, i) =>
    itens.slice(i * PESSOAS_POR_LEVA, (i + 1) * PESSOAS_POR_LEVA),
  )

/** O mês da saída, com o 13º do ano, é pago na rescisão, que entra pelo Contas a Pagar. */
const estaNaFolha = (pessoa: Funcionario, mes: Mes, hoje: Dia) =>
  !ehFreelancer(pessoa) &&
  contaNoMes(pessoa, mes, hoje) &&
  (pessoa.admissao ?? '').slice(0, 7) <= mes &&
  !(pessoa.rescisaoId && dataDaSaida(pessoa)?.startsWith(mes))

export async function estimarMeses(
  registros: RegistrosDoPessoal,
  pedido: Periodo & { dias: DiasDosCompromissos },
  baseLegal: BaseParaCalculo,
  acompanhamento?: Acompanhamento,
): Promise<MesEstimado[]> {
  const { config } = registros
  const quadro = quadroDePessoal(registros, baseLegal)
  const vence = (...dias: Dia[]) => dias.some(dia => dia >= pedido.de && dia <= pedido.ate)
  const competencias = mesesEntre(mesAnterior(pedido.de.slice(0, 7)), proximaCompetencia(pedido.ate.slice(0, 7)))
  const meses = [...agruparPor(registros.funcionarios, quadro.empresaDe)].flatMap(([empresaId, todas]) =>
    competencias.map(competencia => ({
      empresaId,
      competencia,
      config: comSalarioMinimoEstimado(config, competencia, baseLegal),
      dias: diasDaFolha(competencia, empresaId, config, pedido.dias),
      encargos: encargosDaEmpresa(todosNaData(registros.empresas, diaDeReferencia(competencia)), config, empresaId),
      pessoas: todas.filter(pessoa => estaNaFolha(pessoa, competencia, pedido.de)),
    })),
  )

  function decimoDe(pessoa: Funcionario, { competencia: mes, config }: (typeof meses)[number]): number {
    const { avos } = avosDoDecimo({
      ano: Number(mes.slice(0, 4)),
      admissao: pessoa.admissao,
      desligamento: dataDaSaida(pessoa),
    })
    return Math.round(
      (remuneracaoBaseNaData(pessoa, config, quadro.riscoDe(pessoa, mes), `${mes}-15`, baseLegal) * avos) / 12,
    )
  }

  function estimarLeva({ mes, leva }: { mes: (typeof meses)[number]; leva: Funcionario[] }) {
    const { competencia, config, dias, encargos } = mes
    const se = (...quando: Dia[]) => (vence(...quando) ? leva : [])
    const riscoDoPosto = (pessoa: Funcionario) => quadro.riscoDe(pessoa, competencia)
    const fontes = { ...quadro, config, riscoDoPosto, encargosDe: () => encargos }
    return {
      mes,
      folha: estimarFolhaDoMes(se(dias.salario, dias.fgts, dias.inss, dias.irrf), competencia, fontes, baseLegal),
      ...compraDeBeneficiosDoMes(se(dias.beneficios), fontes, competencia, baseLegal),
      decimo: se(dias.primeiraDoDecimo, dias.segundaDoDecimo).reduce((soma, pessoa) => soma + decimoDe(pessoa, mes), 0),
    }
  }

  const levas = meses.flatMap(mes => emLevas(mes.pessoas).map(leva => ({ mes, leva })))
  const partes = await emFatias(levas, estimarLeva, acompanhamento)
  return [...agruparPor(partes, ({ mes }) => mes)].map(([{ empresaId, competencia, dias, encargos }, doMes]) => {
    const somar = (campo: keyof MesEstimado['compra'] | 'decimo') =>
      doMes.reduce((soma, parte) => soma + parte[campo], 0)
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
        encargosCentavos: Math.round((brutoCentavos * (encargos.fgtsPct + encargos.inssPatronalPct)) / 100),
      },
    }
  })
}
