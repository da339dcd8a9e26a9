/*
 * Applies one operation to many rubricas of a company and gathers the refusals instead of stopping
 * at the first. The S-1010 events are fetched once and grouped by code, so the callback receives
 * each row with its own events. It returns null for success or a refusal, which is filled out for
 * display.
 */
import { z } from 'zod'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { EventoEsocial } from '@/esocial/tipos'
import { LIMITE_DE_LINHAS } from '../importar/tipos'
import type { RecusaDaRubrica } from '../podeDesativarLinha'
import type { RubricaDaEmpresa } from '../rubricaDaEmpresa'
import type { TabelaDaEmpresa } from './tabelaDaEmpresa'

export const codigosPedidos = z.array(z.string().max(30)).min(1).max(LIMITE_DE_LINHAS)

type Recusa = Pick<RecusaDaRubrica, 'motivo'> & Partial<RecusaDaRubrica>

/** Uma a uma, com os S-1010 dela: a que `fazer` recusa fica como estava, e as outras seguem. */
export async function paraCadaRubrica(
  tabela: TabelaDaEmpresa,
  codigos: readonly string[],
  fazer: (linha: RubricaDaEmpresa, eventos: EventoEsocial[]) => Recusa | null,
) {
  const eventos = await tabela.t.buscar<EventoEsocial>(tabela.colecao('esocial_eventos'), {
    filtros: [
      ['empresaId', '==', tabela.empresa.id],
      ['codigo', '==', 'S-1010'],
    ],
  })
  const porRubrica = agruparPor(eventos, ({ referencia }) => referencia?.codRubr)
  // Repeated codes count once: ['5', '5'] calls `fazer` a single time, and `feitas` is 1 if it
  // succeeds.
  const pedidos = [...new Set(codigos)]
  const recusadas = pedidos.flatMap(codigo => {
    const linha = tabela.comOCodigo(codigo)
    const recusa: Recusa | null = linha ? fazer(linha, porRubrica.get(codigo) ?? []) : { motivo: 'Não está na tabela.' }
    if (!recusa) return []
    const { motivo, oQueFazer = null, onde = null } = recusa
    return { codigo, nome: linha?.dados.dscRubr || codigo, motivo, oQueFazer, onde }
  })
  return { feitas: pedidos.length - recusadas.length, recusadas }
}
