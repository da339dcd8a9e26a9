import { limitar, ordenarPor } from '@nuvem/cliente/banco'
import type { Mes } from '@/data/calendario/dias'
import { agoraEmISO } from '@/data/calendario/fuso'
import { addItem, updateItem } from '@/data/gravacao/itens'
import { lerUmaVez } from '@/data/leituras/umaVez'
import type { Quem } from '../aprovar/tipos'

/** O que se faz a cada fatura depois de emitida. */
export interface EscolhasDaEmissao {
  notas: boolean
  enviar: boolean
}

/** Coleção `faturamento_lotes`: só avisa os colegas de uma emissão em curso, e por isso nunca a impede. */
export interface LoteDeEmissao {
  id: string
  porUid: string
  porNome: string
  status: 'rodando' | 'concluido'
  inicioEm: string
  competencias: Mes[]
  total: number
  /** Só de quem emitiu o mês inteiro. */
  escolhas?: EscolhasDaEmissao
  fimEm?: string
  resumo?: Record<string, number>
}

export const abrirLoteDeEmissao = (
  { competencias, total, escolhas }: Pick<LoteDeEmissao, 'competencias' | 'total' | 'escolhas'>,
  quem: Quem,
): Promise<string | null> =>
  addItem('faturamento_lotes', {
    porUid: quem.uid,
    porNome: quem.nome,
    status: 'rodando',
    inicioEm: agoraEmISO(),
    competencias: [...new Set(competencias)].sort(),
    total,
    ...(escolhas && { escolhas }),
  }).catch(() => null)

const LOTES_A_PROCURAR = 50

/** As do último mês que se emitiu: o costume da casa muda pouco de um mês para o outro. */
export async function lerUltimasEscolhas(): Promise<EscolhasDaEmissao | undefined> {
  const lotes = await lerUmaVez('faturamento_lotes', ordenarPor('inicioEm', 'desc'), limitar(LOTES_A_PROCURAR))
  return lotes.find(({ escolhas }) => escolhas)?.escolhas
}

export async function concluirLoteDeEmissao(id: string | null, resumo: Record<string, number>): Promise<void> {
  if (id)
    await updateItem('faturamento_lotes', id, { status: 'concluido', fimEm: agoraEmISO(), resumo }).catch(() => null)
}
