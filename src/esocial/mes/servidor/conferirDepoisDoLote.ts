/*
 * Finds the periods touched by a finished lote and refreshes each one that has no events still on
 * their way.
 */
import type { Banco } from '@nuvem/servidor/banco'
import type { CompetenciaDoEsocial } from '@/cadastro/esocial/competencia'
import type { Empresa } from '@/cadastro/tipos'
import { COLECOES_DO_ESOCIAL } from '../../eventos/colecoes'
import type { EventoEsocial, LoteEsocial } from '../../tipos'
import { idDaCompetencia } from '../conferirPeriodo'
import { atualizarCompetencia } from './atualizarCompetencia'

/** Um mês sai em muitos lotes, e a conferência lê o mês inteiro: só se faz depois do último. */
export async function conferirDepoisDoLote(banco: Banco, orgId: string, lote: LoteEsocial): Promise<void> {
  const { empresaId, ambiente, processadoEm } = lote
  const raiz = `orgs/${orgId}`
  const colecao = `${raiz}/${COLECOES_DO_ESOCIAL.eventos}`
  const empresa = await banco.ler<Empresa>(`${raiz}/empresas/${empresaId}`)
  const eventos = await banco.buscar<EventoEsocial>(colecao, { filtros: [['loteId', '==', lote.id]] })
  // The Set handles each period once, however many events of the lote share it; events without a
  // perApur are passed over below.
  for (const perApur of new Set(eventos.map(({ entrada }) => entrada?.perApur))) {
    if (!empresa || typeof perApur !== 'string') continue
    const registro = await banco.ler<CompetenciaDoEsocial>(
      `${raiz}/${COLECOES_DO_ESOCIAL.competencias}/${idDaCompetencia(empresaId, ambiente, perApur)}`,
    )
    // A record read after this lote was processed already reflects it, so the period is not
    // redone.
    if (processadoEm && (registro?.atualizadaEm ?? '') > processadoEm) continue
    // One hit is enough to wait: the lote that carries that event will run this same check when it
    // finishes.
    const aCaminho = await banco.buscar(colecao, {
      filtros: [
        ['empresaId', '==', empresaId],
        ['situacao', 'in', ['na_fila', 'enviado']],
        ['entrada.perApur', '==', perApur],
        ['ambiente', '==', ambiente],
      ],
      limite: 1,
    })
    if (!aCaminho.length) await atualizarCompetencia({ banco, orgId, empresa, ambiente, perApur })
  }
}
