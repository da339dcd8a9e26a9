import { FONTE_DO_VALE } from '@/afastamentos/rescisao/mesDaSaida'
import type { Rescisao } from '@/afastamentos/rescisao/rescisaoConfirmada'
import type { Ferias } from '@/afastamentos/tipos'
import { estaDesligada } from '@/cadastro/situacaoDaPessoa'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import { ehEmpregado } from '@/cadastro/vinculo'
import { type Dia, type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { ultimoDiaUtilAte } from '@/data/calendario/diasUteis'
import { leitorDaEmpresa } from '../calculo/leitorDaEmpresa'
import type { ParametrosDoDp } from '../parametros'
import { diaDePagamentoDoAdiantamento } from '../parametros/diasDePagamento'
import { adiantamentosPagos } from './adiantamentosPagos'
import { planoDoAdiantamento } from './planoDoAdiantamento'
import type { AdiantamentoFechado, PlanoDoAdiantamento } from './tipos'

export const CORTE_DE_ADMISSAO_PADRAO = 15

export const diaPropostoDoAdiantamento = (config: ParametrosDoDp, empresaId: string, competencia: Mes): Dia =>
  diaDePagamentoDoAdiantamento(config, empresaId, competencia) ?? ultimoDiaUtilAte(`${competencia}-20`)

export interface RegistrosDoAdiantamento {
  empresas: readonly Empresa[]
  funcionarios: readonly Funcionario[]
  ferias: readonly Ferias[]
  config: Pick<ParametrosDoDp, 'adiantamento'> | null
  /** Os do mês, de todas as empresas: quem mudou de uma para outra só recebe uma vez. */
  adiantamentos: readonly AdiantamentoFechado[]
  /** As de quem saiu no mês. */
  rescisoes: readonly Rescisao[]
}

/** O reaberto ainda é de quem o recebeu e o teve descontado no termo. */
function descontadosNoTermo(rescisoes: readonly Rescisao[], competencia: Mes, reaberto?: AdiantamentoFechado) {
  const descontou = ({ situacao, dtDeslig, origem }: Rescisao) =>
    situacao === 'confirmada' &&
    dtDeslig.startsWith(competencia) &&
    origem.calculo.descontos?.some(({ fonte }) => fonte === FONTE_DO_VALE)
  const quem = new Set(rescisoes.filter(descontou).map(({ funcionarioId }) => funcionarioId))
  const linhas = reaberto?.linhas.filter(({ funcionarioId }) => quem.has(funcionarioId)) ?? []
  return new Map(linhas.map(linha => [linha.funcionarioId, linha]))
}

/** Quem saiu antes do mês, ou só entra depois dele, nem aparece entre os que ficam de fora. */
const temVinculoNoMes = (pessoa: Funcionario, competencia: Mes) =>
  (pessoa.admissao ?? '') <= ultimoDiaDoMes(competencia) && !estaDesligada(pessoa, `${competencia}-01`)

/** O plano a partir do que está gravado: a tela e o servidor fazem esta mesma conta. */
export function planoDaEmpresa(
  { competencia, empresaId, dataPagamento }: { competencia: Mes; empresaId: string; dataPagamento: Dia },
  { empresas, funcionarios, ferias, config, adiantamentos, rescisoes }: RegistrosDoAdiantamento,
): PlanoDoAdiantamento {
  const empresaDe = leitorDaEmpresa(empresas)
  const deFerias = new Set(
    ferias
      .filter(({ status, inicio, fim }) => status !== 'Cancelada' && inicio <= dataPagamento && dataPagamento <= fim)
      .map(({ funcionarioId }) => funcionarioId),
  )
  const dasOutras = adiantamentosPagos(
    adiantamentos.filter(registro => registro.empresaId !== empresaId),
    competencia,
  )
  const noTermo = descontadosNoTermo(
    rescisoes,
    competencia,
    adiantamentos.find(registro => registro.empresaId === empresaId && registro.competencia === competencia),
  )
  return planoDoAdiantamento({
    competencia,
    dataPagamento,
    regra: { corteAdmissao: config?.adiantamento?.corteAdmissao ?? CORTE_DE_ADMISSAO_PADRAO },
    pessoas: funcionarios.filter(
      pessoa => empresaDe(pessoa) === empresaId && ehEmpregado(pessoa) && temVinculoNoMes(pessoa, competencia),
    ),
    feriasNaData: id => deFerias.has(id),
    jaRecebeu: id => dasOutras.has(id),
    noTermo: id => noTermo.get(id),
  })
}
