import { itemDaTela } from './telasDaBusca'
import type { GrupoDaBusca, IndiceDaBusca, ItemDaBusca } from './tipos'

const CHAVE = 'tarvo.buscaRecente'
const QUANTOS = 5

interface Escolha {
  grupo: GrupoDaBusca
  id: string
}

const chaveDe = (orgId: string, uid: string) => `${CHAVE}:${orgId}:${uid}`

export function lerRecentes(orgId: string, uid: string): Escolha[] {
  try {
    const lidas: unknown = JSON.parse(localStorage.getItem(chaveDe(orgId, uid)) ?? '[]')
    return Array.isArray(lidas) ? lidas : []
  } catch {
    return []
  }
}

/** Só o id: o nome de uma pessoa não fica num aparelho que outros usam. */
export function guardarRecente(orgId: string, uid: string, { grupo, id }: Escolha): void {
  const outras = lerRecentes(orgId, uid).filter(escolha => escolha.grupo !== grupo || escolha.id !== id)
  try {
    localStorage.setItem(chaveDe(orgId, uid), JSON.stringify([{ grupo, id }, ...outras].slice(0, QUANTOS)))
  } catch {
    // Sem onde guardar, a busca só não lembra.
  }
}

function acharEscolha({ telas, acoes, cadastros }: IndiceDaBusca, { grupo, id }: Escolha): ItemDaBusca | undefined {
  const eEste = (item: { id: string }) => item.id === id
  if (grupo === 'telas') {
    const tela = telas.find(eEste)
    return tela && itemDaTela(tela)
  }
  return (grupo === 'acoes' ? acoes : cadastros[grupo])?.find(eEste)
}

export interface Recente extends ItemDaBusca {
  grupo: GrupoDaBusca
}

/** O que se abriu por aqui da última vez; o que a pessoa já não alcança não volta. */
export const recentesNoIndice = (indice: IndiceDaBusca, escolhas: readonly Escolha[]): Recente[] =>
  escolhas.flatMap(escolha => {
    const item = acharEscolha(indice, escolha)
    return item ? [{ ...item, grupo: escolha.grupo }] : []
  })
