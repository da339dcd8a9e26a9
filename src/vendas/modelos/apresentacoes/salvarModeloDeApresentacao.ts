import { addItem, criarComId, updateItem } from '@/data/gravacao/itens'
import { avisoDeTamanhoDoDeck } from '../../apresentacao/deck'
import { idDaApresentacaoDaEmpresa } from '../../apresentacao/resolverApresentacao'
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

/** Devolve o id, com que o próximo "Salvar" muda o mesmo modelo. `existe` diz se a empresa já tem a apresentação dela. */
export async function salvarModeloDeApresentacao(
  { id, nome, descricao }: ModeloNoEstudio,
  deck: DeckDaApresentacao,
  quem: QuemGrava,
  existe: boolean,
): Promise<string> {
  const grande = avisoDeTamanhoDoDeck(deck)
  if (grande) throw new Error(grande)
  const registro = {
    ...rotuloDoModelo(nome, descricao),
    deck: JSON.parse(JSON.stringify(deck)) as DeckDaApresentacao,
    atualizadoPor: quem.nome,
    porUid: quem.uid,
  }
  if (!id) return addItem(COLECAO_DAS_APRESENTACOES, registro)
  if (id === idDaApresentacaoDaEmpresa && !existe) await criarComId(COLECAO_DAS_APRESENTACOES, id, registro)
  else await updateItem(COLECAO_DAS_APRESENTACOES, id, registro)
  return id
}
