import type { Ferias } from '@/afastamentos/tipos'
import { noContratoDoMes } from '@/cadastro/contrato/noContratoDoMes'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { dataDaSaida } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { ehEmpregado } from '@/cadastro/vinculo'
import { type Dia, type Mes, mesAnterior, proximaCompetencia } from '@/data/calendario/dias'
import { competenciaPorExtenso } from '@/data/calendario/textos'
import { naData } from '@/data/passado/passado'
import type { EscalaZerada } from '@/escalas/tipos'
import { planoDaEmpresa } from '@/folha/adiantamento/planoDaEmpresa'
import {
  diaDePagamentoDoAdiantamento,
  diaDePagamentoDoDecimo,
  diaDePagamentoDoSalario,
  diaDoSalarioPelaForma,
} from '@/folha/parametros/diasDePagamento'
import { AVOS_DO_MES } from '@/folha/salario/avosDoMes'
import { efeitoDaEscalaZeradaNoSalario } from '@/folha/salario/escalaZeradaSalario'
import { type ContagensPorPeriodo, fatosDeAfastamento } from '@/folha/salario/fatosDeAfastamento'

export interface PagamentoNoPortal {
  data: Dia
  oQue: string
  origem: string
}

interface Registros {
  parametros: Partial<ParametrosDoDp>
  /** As desta pessoa. */
  ferias: readonly Ferias[]
  /** Os afastamentos dela. */
  zeradas: readonly EscalaZerada[]
  /** O que os atestados de antes de cada um já gastaram dos dias da empresa. */
  contagens?: ContagensPorPeriodo | undefined
}

interface Candidato extends PagamentoNoPortal {
  ehSalario: boolean
}

/** CLT, art. 459: até o quinto dia útil do mês seguinte. */
const DA_LEI = { forma: 'diaUtil', n: 5 } as const

const nomeDoMes = (mes: Mes) => competenciaPorExtenso(mes).split(' ')[0]!

/** O plano com que a empresa o vai pagar, perguntado só para esta pessoa. */
function recebeAdiantamento(ficha: Funcionario, dataPagamento: Dia, registros: Registros): boolean {
  const { parametros, ...dela } = registros
  const competencia = dataPagamento.slice(0, 7)
  const noMes = noContratoDoMes(ficha, competencia)
  const { linhas } = planoDaEmpresa(
    { competencia, empresaId: noMes.empresaId ?? '', dataPagamento },
    { ...dela, empresas: [], funcionarios: [noMes], config: parametros, adiantamentos: [], rescisoes: [] },
  )
  return linhas.length > 0
}

/** O mês inteiro é do INSS, ou de uma licença que ninguém paga. */
function semSalarioNoMes(competencia: Mes, { zeradas: periodos, ferias, contagens }: Registros): boolean {
  const fatos = fatosDeAfastamento({ ausencias: [], periodos, ferias, contagens })
  return efeitoDaEscalaZeradaNoSalario({ competencia, periodos, fatos }).avosNaoPagos === AVOS_DO_MES
}

/** O pagamento que vem, e se é o salário de um mês: só então a tela conta os passos dele. */
export function proximoPagamento(
  ficha: Funcionario,
  registros: Registros,
  hoje: Dia,
): { pagamento: PagamentoNoPortal | null; ehSalario: boolean } {
  const { empresaId, admissao = '' } = ficha
  const { parametros } = registros
  // Quem tem a saída marcada recebe o último mês, e o 13º, no acerto.
  const saida = dataDaSaida(ficha)
  const atual = hoje.slice(0, 7)
  const ano = Number(hoje.slice(0, 4))
  const com = (data: Dia | null, oQue: string, origem: string, ehSalario = false): Candidato[] =>
    data && data >= hoje ? [{ data, oQue, origem, ehSalario }] : []

  const salarios = [mesAnterior(atual), atual].flatMap(mes => {
    if (admissao.slice(0, 7) > mes || (saida && saida.slice(0, 7) <= mes) || semSalarioNoMes(mes, registros)) return []
    const combinado = diaDePagamentoDoSalario(parametros, empresaId, mes)
    const oQue = `Salário de ${nomeDoMes(mes)}`
    return combinado
      ? com(combinado, oQue, 'dia da sua empresa', true)
      : com(diaDoSalarioPelaForma(DA_LEI, mes, parametros), oQue, 'último dia pela lei', true)
  })
  const adiantamentos = [atual, proximaCompetencia(atual)]
    .flatMap(mes =>
      com(
        diaDePagamentoDoAdiantamento(parametros, empresaId, mes),
        `Adiantamento de ${nomeDoMes(mes)}`,
        'dia da sua empresa',
      ),
    )
    .filter(({ data }) => recebeAdiantamento(ficha, data, registros))
  const decimos = [
    ...com(diaDePagamentoDoDecimo(parametros, empresaId, ano, 'primeira'), '13º, primeira parte', 'dia da sua empresa'),
    ...com(diaDePagamentoDoDecimo(parametros, empresaId, ano, 'segunda'), '13º, segunda parte', 'dia da sua empresa'),
  ].filter(({ data }) => ehEmpregado(naData(ficha, data)))
  const atePagar = [...adiantamentos, ...decimos].filter(({ data }) => !saida || data < saida)
  const [proximo] = [...salarios, ...atePagar].sort((a, b) => (a.data < b.data ? -1 : Number(a.data > b.data)))
  if (!proximo) return { pagamento: null, ehSalario: false }
  const { ehSalario, ...pagamento } = proximo
  return { pagamento, ehSalario }
}
