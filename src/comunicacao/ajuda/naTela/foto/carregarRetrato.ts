import type { IndiceDeRetratos, RetratoDaTela } from './retratoDaTela'

const indices = new Map<string, IndiceDeRetratos>()

async function indiceDaPasta(pasta: string): Promise<IndiceDeRetratos> {
  const guardado = indices.get(pasta)
  if (guardado) return guardado
  const resposta = await fetch(`/aulas/${pasta}/telas/telas.v1.json`, { cache: 'no-cache' })
  if (!resposta.ok) throw new Error(`as fotos não responderam (${resposta.status})`)
  const indice = (await resposta.json()) as IndiceDeRetratos
  indices.set(pasta, indice)
  return indice
}

export interface RetratoAchado {
  retrato: RetratoDaTela
  endereco: string
}

/** "geral:ferias": a pasta e a chave da foto no índice dela. */
export async function carregarRetrato(tela: string): Promise<RetratoAchado> {
  const corte = tela.indexOf(':')
  const pasta = tela.slice(0, corte)
  const chave = tela.slice(corte + 1)
  const indice = await indiceDaPasta(pasta)
  const retrato = Object.hasOwn(indice, chave) ? indice[chave] : undefined
  if (!retrato) throw new Error('esta foto saiu do índice das telas')
  return { retrato, endereco: `/aulas/${pasta}/telas/${retrato.arquivo}` }
}
