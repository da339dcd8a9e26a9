/*
 * Generates example advances: it gives a percentage to some employees of one company, then closes
 * the months already paid. The closings go through `planoDaEmpresa` and
 * `montarAdiantamentoFechado`, so the examples follow the same rules as a real plan.
 */
import { separarLinhas } from '@nuvem/comum/linhas'
import type { DadosCrus } from '@nuvem/comum/valores'
import type { Ferias } from '@/afastamentos/tipos'
import { SERVICOS } from '@/cadastro/demonstracao/empresas'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import { ehEmpregado } from '@/cadastro/vinculo'
import { type Dia, type Mes, somarMeses } from '@/data/calendario/dias'
import { type DocumentoDeExemplo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { ADIANTAMENTO_COM_LINHAS, idDoAdiantamento } from './adiantamentoGuardado'
import { planoDaEmpresa, type RegistrosDoAdiantamento } from './planoDaEmpresa'
import { montarAdiantamentoFechado } from './planoDoAdiantamento'

/**
 * Two-digit text, because it is compared as text with the day of `hoje` and pasted into dates: on
 * the 20th the current month is still left out, on the 21st it comes in.
 */
const DIA_DO_PAGAMENTO = '20'

/** O deste mês, só depois do dia dele. */
const mesesJaPagos = (hoje: Dia): number[] => [-3, -2, -1, ...(hoje.slice(8) > DIA_DO_PAGAMENTO ? [0] : [])]

function jaPago(competencia: Mes, registros: RegistrosDoAdiantamento): DocumentoDeExemplo[] {
  const doMes = { competencia, empresaId: SERVICOS, dataPagamento: `${competencia}-${DIA_DO_PAGAMENTO}` }
  const { corpo } = montarAdiantamentoFechado({
    ...doMes,
    plano: planoDaEmpresa(doMes, registros),
    quem: 'Departamento Pessoal',
    agoraISO: `${competencia}-19T17:00:00.000Z`,
  })
  // A month whose closing is refused, for instance with nobody to pay, yields no documents and
  // does not stop the others.
  if (!corpo) return []
  const documentos = separarLinhas(ADIANTAMENTO_COM_LINHAS, idDoAdiantamento(doMes), corpo, 'exemplo')
  return documentos.map(({ dados, ...lugar }) => ({ ...lugar, dados: dados as DadosCrus }))
}

/** Um terço da empresa de serviços recebe. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro'],
  // The filter index counts the company's employees, while the one in the last `map` counts those
  // kept: positions 0, 4 and 8 get 30%, the rest 40%. Those on vacation or leave come in whatever
  // their position.
  gerar(hoje, acervo) {
    const funcionarios = acervo<Funcionario>('funcionarios')
      .filter(pessoa => pessoa.empresaId === SERVICOS && ehEmpregado(pessoa))
      .filter(({ status }, i) => i % 3 === 0 || status === 'Férias' || status === 'Afastado')
      .map((pessoa, i) => ({ ...pessoa, adiantamentoQuinzenalPct: i % 4 ? 40 : 30 }))
    // The plan reads the percentage from these copies, not from the `acervo` records. With
    // `adiantamentos` empty, each month is calculated as a first closing, with nothing reopened to
    // preserve.
    const registros = {
      funcionarios,
      empresas: acervo<Empresa>('empresas'),
      ferias: acervo<Ferias>('ferias'),
      config: null,
      adiantamentos: [],
      rescisoes: [],
    }
    return [
      ...funcionarios.map(({ id, adiantamentoQuinzenalPct }) =>
        documento('funcionarios', { id, adiantamentoQuinzenalPct }),
      ),
      ...mesesJaPagos(hoje).flatMap(meses => jaPago(somarMeses(hoje, meses).slice(0, 7), registros)),
    ]
  },
}
