import type { Dia } from '@/data/calendario/dias'
import { agoraEmISO } from '@/data/calendario/fuso'
import { deleteItem, setItem } from '@/data/gravacao/itens'
import { lerVersaoAnterior } from '@/data/gravacao/leituraAnterior'
import { idDoAjuste } from '@/escalas/batidas/tiposDeBatida'
import type { AjusteDeFrequencia, SituacaoLancada } from '../tipos'
import { avisoDoMesmoAtestado } from './mesmoAtestado'

const AJUSTES = 'frequencia_ajustes'

/**
 * Quem chama já perguntou pelo mês fechado. O autor só aparece até o servidor assinar o dele por cima. Devolve o que há a acrescentar ao
 * aviso de que se gravou; quase sempre, nada.
 */
export async function gravarAjusteDoDia(
  funcionarioId: string,
  data: Dia,
  status: SituacaoLancada,
  motivo: string,
  autor: { uid: string; nome: string },
): Promise<string> {
  const id = idDoAjuste(funcionarioId, data)
  const antes = (await lerVersaoAnterior(AJUSTES, id)) as Partial<AjusteDeFrequencia> | null
  await setItem(AJUSTES, id, {
    funcionarioId,
    data,
    status,
    motivo: motivo.trim() || null,
    anterior: antes?.status ?? 'automatico',
    porUid: autor.uid,
    porNome: autor.nome,
    em: agoraEmISO(),
    autoriaConferida: true,
  } satisfies Omit<AjusteDeFrequencia, 'id'>)
  return status === 'atestado' ? avisoDoMesmoAtestado(funcionarioId, data) : ''
}

/** O dia volta a ser o que a escala e as batidas dizem. */
export const removerAjusteDoDia = (funcionarioId: string, data: Dia): Promise<void> =>
  deleteItem(AJUSTES, idDoAjuste(funcionarioId, data))
