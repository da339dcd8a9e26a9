/*
 * Reads a company's rubric and its S-1010 events, and answers which dated version of the row was
 * in force in a given month. The preparation of the event and the drafting after a save both rely
 * on these answers.
 */
import type { RubricaDaEmpresa } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { type Mes, mesAnterior } from '@/data/calendario/dias'
import { naData } from '@/data/passado/passado'
import { COLECOES_DO_ESOCIAL } from '../../eventos/colecoes'
import type { MesaDoEsocial } from '../../eventos/servidor/mesa'

/**
 * Without a code the search is for '', and with no match the result is undefined, so callers must
 * handle both.
 */
export const lerRubrica = async (
  mesa: MesaDoEsocial,
  empresaId: string,
  codigo = '',
): Promise<RubricaDaEmpresa | undefined> =>
  (
    await mesa.buscar<RubricaDaEmpresa>(
      COLECOES_DO_ESOCIAL.tabelas,
      ['empresaId', '==', empresaId],
      ['tipo', '==', 'rubrica'],
      ['codigo', '==', codigo],
    )
  )[0]

/** O começo da linha que valia no mês. */
export const inicioNoMes = (linha: RubricaDaEmpresa, mes: Mes): Mes => naData(linha, `${mes}-01`).iniValid

/**
 * With one version from 2025-01 and the current one from 2026-05, the month before is 2026-04,
 * where the start is 2025-01, so the answer is true.
 */
export const abriuOutraLinha = (linha: RubricaDaEmpresa): boolean =>
  inicioNoMes(linha, mesAnterior(linha.iniValid)) !== linha.iniValid

export const eventosDaRubrica = (mesa: MesaDoEsocial, { empresaId, codigo }: RubricaDaEmpresa, ambiente: string) =>
  mesa.eventos(
    ['empresaId', '==', empresaId],
    ['codigo', '==', 'S-1010'],
    ['referencia.codRubr', '==', codigo],
    ['ambiente', '==', ambiente],
  )
