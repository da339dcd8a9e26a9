import type { Transacao } from '@nuvem/servidor/banco'
import { abrirMesa, mudarNaMesa } from '@/data/servidor/mesa'
import type { Ator } from '@/sessao/permissoes/ator'
import type { PresencaDeEvento } from '../../tiposDaNoite'

export const lerPresencas = (t: Transacao, ambiente: string, eventoId: string): Promise<PresencaDeEvento[]> =>
  t.buscar<PresencaDeEvento>(`orgs/${ambiente}/eventos_presencas`, { filtros: [['eventoId', '==', eventoId]] })

/** Muda uma presença que se leu nesta transação, e conta na trilha o que mudou. */
export function mudarPresenca(
  t: Transacao,
  ator: Ator,
  presenca: PresencaDeEvento,
  mudanca: Partial<PresencaDeEvento>,
): void {
  mudarNaMesa(abrirMesa(t, ator), 'eventos_presencas', presenca, mudanca)
}
