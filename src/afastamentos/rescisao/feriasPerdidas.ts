/*
 * Warns about vacation periods during which the person spent too long on INSS. Each leave is first
 * cut down to the days after the company-paid ones, then its overlap with every expired period and
 * the current one, if any, is added up. A period whose sum passes the limit yields one message,
 * and the others yield nothing.
 */
import { type Dia, diasEntre, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { somaDe } from '@/data/empresa/somaDe'
import { DIAS_PAGOS_PELA_EMPRESA_NO_AFASTAMENTO } from '@/folha/salario/diasDaEmpresa'
import { fatosDeAfastamento } from '@/folha/salario/fatosDeAfastamento'
import type { Acerto } from './apurarAcerto'
import { afastamentosNoContrato } from './registrosDoAcerto'

const SEIS_MESES = 180

const PERDEU =
  'Mais de 6 meses no INSS neste período tiram o direito a estas férias (CLT, art. 133, IV): confira com o contador.'

/** O termo paga-as na mesma: se o benefício as tirou, di-lo o contador. */
export function avisosDasFeriasPerdidas(
  registros: Parameters<typeof afastamentosNoContrato>[0],
  {
    ferias,
    desligamento,
  }: Pick<Acerto, 'desligamento'> & { ferias: Pick<Acerto['ferias'], 'feriasVencidas' | 'aquisitivo'> },
): string[] {
  // Days already consumed by an earlier leave shorten the company's share, never below zero. An
  // open leave runs to the dismissal, and one ending later is cut there.
  const noInss = fatosDeAfastamento(afastamentosNoContrato(registros)).map(({ inicio, fim, consumidoAntes }) => ({
    de: somarDias(inicio, Math.max(0, DIAS_PAGOS_PELA_EMPRESA_NO_AFASTAMENTO - consumidoAntes)),
    ate: [fim ?? desligamento, desligamento].sort()[0]!,
  }))
  // ISO dates sort as text, so this takes the later start and the earlier end. Both ends count: a
  // stretch from the 10th to the 20th against a period starting on the 15th gives 5 + 1 = 6. No
  // overlap gives 0.
  const diasEm = (de: Dia, ate: Dia) =>
    somaDe(noInss, trecho => Math.max(0, (diasEntre([trecho.de, de].sort()[1], [trecho.ate, ate].sort()[0]) ?? -1) + 1))
  return [...ferias.feriasVencidas, ...(ferias.aquisitivo ? [ferias.aquisitivo] : [])].flatMap(({ de, ate }) =>
    diasEm(de, ate) > SEIS_MESES ? `Férias de ${diaBr(de)} a ${diaBr(ate)}: ${PERDEU}` : [],
  )
}
