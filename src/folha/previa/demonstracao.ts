/*
 * Builds the sample records for three employees whose payroll cases differ: a plain salary with
 * hazard pay, a high salary with one dependent, and a month split between the company and INSS.
 * `gerar` receives today's date and returns the three employee documents, then the leave of the
 * porter. The dates are counted from `hoje`, so the cases keep their distance from the current
 * month. The leave finds its employee through the `id`, which both documents carry.
 */
import { SERVICOS, VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import type { Funcionario } from '@/cadastro/tipos'
import { vinculoPadrao } from '@/cadastro/vinculo'
import { type Dia, mesAnterior, somarDias, somarMeses } from '@/data/calendario/dias'
import { cpfDeExemplo, pisDeExemplo } from '@/data/demonstracao/numeros'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import type { PeriodoZerado } from '@/escalas/tipos'
import { copiaDoPeriodo } from '@/escalas/zerar/trilha'

/** Salário e periculosidade, e mais nada: a conta que se confere de cabeça. */
const VIGILANTE = {
  id: 'folha-vigilante',
  nome: 'Valdemar Antunes Rocha',
  empresaId: VIGILANCIA,
  matricula: '2001',
  cargo: 'Vigilante',
  setor: 'RESERVA TÉCNICA',
  salarioCentavos: 2_502_40,
  adicionalPericulosidade: true,
}

const ACIMA_DO_TETO = {
  id: 'folha-coordenadora',
  nome: 'Yolanda Sampaio Fontes',
  empresaId: VIGILANCIA,
  matricula: '2002',
  cargo: 'Coordenador',
  setor: 'OPERAÇÕES',
  salarioCentavos: 11_800_00,
  dependentesIrrf: 1,
}

const VOLTOU_DO_INSS = {
  id: 'folha-porteiro',
  nome: 'Zacarias Moura Telles',
  empresaId: SERVICOS,
  matricula: '2003',
  cargo: 'Porteiro',
  setor: 'RESERVA TÉCNICA',
  salarioCentavos: 1_950_00,
}

/**
 * The fixed fields come after the spread of `pessoa`, so they win over anything it brings. The two
 * guard validities are added only when the job title equals that of `VIGILANTE`; otherwise the
 * spread of `false` adds nothing.
 */
function ficha(pessoa: Funcionario, hoje: Dia) {
  const sorteio = criarSorteio(pessoa.id)
  return documento<Funcionario>('funcionarios', {
    ...pessoa,
    cpf: cpfDeExemplo(sorteio),
    pis: pisDeExemplo(sorteio),
    status: 'Ativo',
    vinculo: vinculoPadrao,
    admissao: somarMeses(hoje, -10),
    asoValidade: somarMeses(hoje, 2),
    ...(pessoa.cargo === VIGILANTE.cargo && {
      cnvValidade: somarMeses(hoje, 40),
      reciclagemValidade: somarMeses(hoje, 14),
    }),
  })
}

/** Vinte e quatro dias do mês passado: quinze da empresa, nove do INSS. */
function afastamento({ id: funcionarioId, nome }: Funcionario, hoje: Dia) {
  // With `hoje` at 2026-03-15 the leave runs from 2026-02-03 to 2026-02-26: adding 23 days gives
  // 24, counting both ends. Starting on the 3rd, it fits even in a February of 28 days.
  const inicio = `${mesAnterior(hoje.slice(0, 7))}-03`
  const quem = { porNome: 'Departamento pessoal', em: `${inicio}T13:00:00.000Z` }
  const periodo: PeriodoZerado = {
    ...quem,
    id: `exemplo_${funcionarioId}`,
    inicio,
    fim: somarDias(inicio, 23),
    motivo: 'inss-doenca',
  }
  return documento('escalas_zeradas', copiaDoPeriodo(periodo, { funcionarioId, nome }, [{ ...quem, acao: 'zerar' }]))
}

/** Os casos da folha que o quadro não traz. Entram por último: ninguém lhes dá posto, vale ou lançamento. */
export const parte: ParteDaDemonstracao = {
  depoisDe: [
    'escalas/agenda',
    'ponto/lotes',
    'cadastro/importacao',
    'cadastro/contrato',
    'folha/lancamentos',
    'folha/adiantamento',
  ],
  gerar: hoje => [
    ...[VIGILANTE, ACIMA_DO_TETO, VOLTOU_DO_INSS].map(pessoa => ficha(pessoa, hoje)),
    afastamento(VOLTOU_DO_INSS, hoje),
  ],
}
