/*
 * Prepares lookups from the acervo collections, then hands back the work to be measured as a
 * closure. That closure follows the same chain as the reports: agendas, then coverage lines, then
 * the two summaries drawn from those lines. The period and today's date both come from
 * DIA_DAS_MEDIDAS, so the dates do not drift between runs.
 */
import { DIA_DAS_MEDIDAS, medirCrescimento } from '@ferramentas/medidas/empresaGrande'
import type { Medir } from '@ferramentas/medidas/medida'
import type { Funcionario } from '@/cadastro/tipos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { periodoDosUltimosDias } from '@/data/ui/listas/periodo'
import type { Lotacao, Posto, Turno } from '../tipos'
import { expedientesDosPostos } from '../valendo/expedientes'
import { coberturaPorPosto } from './coberturaPorPosto'
import { agendasDasPessoas, coberturasDoPeriodo } from './coberturasDoPeriodo'
import { quemMaisCobre } from './quemMaisCobre'

export const medir: Medir = () =>
  medirCrescimento('os relatórios das coberturas de 30 dias', acervo => {
    const postos = acervo<Posto>('postos')
    const escalas = acervo<Lotacao>('escalas')
    const turnos = acervo<Turno>('turnos')
    const periodo = periodoDosUltimosDias(30, DIA_DAS_MEDIDAS)
    const expedientes = expedientesDosPostos({ postos, config: null })
    const cadastros = {
      periodo,
      turnos,
      pessoas: mapaPorId(acervo<Funcionario>('funcionarios')),
      postos: mapaPorId(postos),
      hojeISO: DIA_DAS_MEDIDAS,
    }
    return () => {
      // Agendas are rebuilt within the closure, so their cost belongs to each run instead of being
      // paid once in the setup above.
      const pedido = { ...cadastros, agendaDe: agendasDasPessoas({ ...cadastros, escalas, expedientes }) }
      const linhas = coberturasDoPeriodo(pedido)
      return [coberturaPorPosto(linhas), quemMaisCobre(linhas, pedido)]
    }
  })
