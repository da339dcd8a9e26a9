import type { Mes } from '@/data/calendario/dias'
import { agoraEmISO } from '@/data/calendario/fuso'
import { addItem, updateItem } from '@/data/gravacao/itens'
import type { Quem } from '../aprovar/tipos'

/** Coleção `faturamento_lotes`: só avisa os colegas de uma emissão em curso, e por isso nunca a impede. */
export interface LoteDeEmissao {
  id: string
  porUid: string
  porNome: string
  status: 'rodando' | 'concluido'
  inicioEm: string
  competencias: Mes[]
  total: number
  fimEm?: string
  resumo?: Record<string, number>
}

export const abrirLoteDeEmissao = (
  { competencias, total }: Pick<LoteDeEmissao, 'competencias' | 'total'>,
  quem: Quem,
): Promise<string | null> =>
  addItem('faturamento_lotes', {
    porUid: quem.uid,
    porNome: quem.nome,
    status: 'rodando',
    inicioEm: agoraEmISO(),
    competencias: [...new Set(competencias)].sort(),
    total,
  }).catch(() => null)

export async function concluirLoteDeEmissao(id: string | null, resumo: Record<string, number>): Promise<void> {
  if (id)
    await updateItem('faturamento_lotes', id, { status: 'concluido', fimEm: agoraEmISO(), resumo }).catch(() => null)
}
