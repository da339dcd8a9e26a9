import { addItem, criarComId, updateItem } from '@/data/gravacao/itens'
import { avisoDeTamanhoDoDeck } from '../../apresentacao/deck'
import type { DeckDaApresentacao } from '../../apresentacao/tipos'

export const COLECAO_DAS_APRESENTACOES = 'propostas_apresentacoes'
export const MAX_NOME = 120
export const MAX_DESCRICAO = 200

export interface QuemGrava {
  uid: string
  nome: string
}

export interface ModeloNoEstudio {
  /** Nulo enquanto não foi salvo. */
  id: string | null
  nome: string
  descricao: string
}

export const rotuloDoModelo = (nome: string, descricao: string) => ({
  nome: nome.trim().slice(0, MAX_NOME) || 'Sem nome',
  descricao: descricao.trim().slice(0, MAX_DESCRICAO),
})

/**
 * Devolve o que ficou guardado: com o id, o próximo "Salvar" muda o mesmo modelo. `existe` diz se ele ainda está lá: a empresa
 * pode não ter a apresentação dela, e um colega pode ter apagado o modelo enquanto se editava.
 */
export async function salvarModeloDeApresentacao(
  { id, nome, descricao }: ModeloNoEstudio,
  deck: DeckDaApresentacao,
  quem: QuemGrava,
  existe: boolean,
): Promise<{ id: string; deck: DeckDaApresentacao }> {
  const grande = avisoDeTamanhoDoDeck(deck)
  if (grande) throw new Error(grande)
  const gravado = JSON.parse(JSON.stringify(deck)) as DeckDaApresentacao
  const registro = {
    ...rotuloDoModelo(nome, descricao),
    deck: gravado,
    atualizadoPor: quem.nome,
    porUid: quem.uid,
  }
  if (!id) return { id: await addItem(COLECAO_DAS_APRESENTACOES, registro), deck: gravado }
  if (existe) await updateItem(COLECAO_DAS_APRESENTACOES, id, registro)
  else await criarComId(COLECAO_DAS_APRESENTACOES, id, registro)
  return { id, deck: gravado }
}
