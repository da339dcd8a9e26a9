/*
 * Builds the data of one invented employee's monthly timesheet. The jornada picks one of two
 * schedules, and the choice also decides the job title and whether absences and an extra shift
 * appear. The schedule, the post's calendar and those events then go into gradeDaFolhaManual,
 * which produces the grid for the period.
 */
import { calendarioDoPosto } from '@/data/calendario/calendarioDoPosto'
import type { Ausencia } from '@/escalas/jornada/ausenciasPorDia'
import { jornadaParaFrequencia } from '@/escalas/jornada/jornadaParaFrequencia'
import type { Lotacao } from '@/escalas/tipos'
import { gradeDaFolhaManual } from '@/ponto/folhaManual/grade'
import type { FolhaManual } from '@/ponto/folhaManual/montarFolhas'
import { periodoDaCompetencia } from '@/ponto/folhaManual/periodo'

interface EmpresaDeExemplo {
  empresa: string
  logoDataUrl?: string | null
}

/**
 * Shared by the assignment and the absences, so both point to the same person.
 */
const FUNCIONARIO = 'funcionario-exemplo'
const POSTO = { id: 'posto-exemplo', municipio: 'Rio de Janeiro', uf: 'RJ' }
const LOTACAO = { id: 'lotacao-exemplo', funcionarioId: FUNCIONARIO, postoId: POSTO.id, status: 'Ativo' } as const

/**
 * 19:00 to 07:00 crosses midnight and spans 12 hours, with a 60-minute break inside.
 */
const ESCALA_12X36: Lotacao = {
  ...LOTACAO,
  tipoJornada: '12x36',
  horaEntrada: '19:00',
  horaSaida: '07:00',
  diaBase: '2026-10-21',
  intervaloMin: 60,
}
/**
 * 08:00 to 17:00 is nine hours; the fixed lunch from 12:00 to 13:00 matches intervaloMin and
 * leaves eight.
 */
const ESCALA_5X2: Lotacao = {
  ...LOTACAO,
  tipoJornada: '5x2',
  horaEntrada: '08:00',
  horaSaida: '17:00',
  almocoFixo: true,
  almocoSaida: '12:00',
  almocoVolta: '13:00',
  intervaloMin: 60,
}

/**
 * A Thursday and a Friday, one record per day, tied together by the same grupoId.
 */
const ATESTADO = ['2026-11-05', '2026-11-06'].map(
  (data): Ausencia => ({
    id: `atestado-${data}`,
    funcionarioId: FUNCIONARIO,
    data,
    status: 'Atestado',
    motivo: 'licenca',
    grupoId: 'atestado-exemplo',
  }),
)
/**
 * A six-hour shift on a Saturday.
 */
const PLANTAO_EXTRA = {
  data: '2026-10-31',
  horario: '08:00–14:00',
  postoNome: 'Posto de exemplo',
  estado: 'publicado',
}

/** Um mês inventado, para ver as folhas de ponto sem abrir a de ninguém. */
export function dadosDeExemploDoPonto(
  { empresa, logoDataUrl }: EmpresaDeExemplo,
  jornada: string,
  emitidoEm = '2026-10-21T15:00:00.000Z',
): FolhaManual {
  // Just '12x36' selects the night schedule; any other value falls to 5x2, which is also the one
  // that carries the sick note and the extra shift.
  const plantonista = jornada === '12x36'
  const escala = plantonista ? ESCALA_12X36 : ESCALA_5X2
  // The same period feeds the grid and the returned sheet, so the two cover the same days.
  const periodo = periodoDaCompetencia('2026-11', 21)!
  const admissao = '2024-03-04'
  return {
    pessoa: {
      nome: 'Ana Ribeiro (exemplo)',
      matricula: '000123',
      cpf: '123.456.789-09',
      pis: '120.12345.67-8',
      cargo: plantonista ? 'Vigilante' : 'Auxiliar de serviços gerais',
    },
    lotacao: { postoNome: 'Posto de exemplo', clienteNome: 'Cliente de exemplo' },
    escala,
    grade: gradeDaFolhaManual({
      ...periodo,
      escala: jornadaParaFrequencia(escala, { admissao }),
      calendario: calendarioDoPosto(POSTO, null),
      ocorrencias: plantonista ? [] : ATESTADO,
      turnos: plantonista ? [] : [PLANTAO_EXTRA],
    }),
    periodo,
    empresa: {
      razaoSocial: empresa,
      cnpj: '12.345.678/0001-90',
      endereco: 'Rua do Exemplo, 100 — Centro, Rio de Janeiro/RJ',
      ...(logoDataUrl && { logoDataUrl }),
    },
    emitidoEm,
  }
}
