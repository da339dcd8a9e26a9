import type { IndiceDeRetratos, RetratoDaTela } from './retratoDaTela'

const indices = new Map<string, Promise<IndiceDeRetratos>>()

async function buscarIndice(pasta: string): Promise<IndiceDeRetratos> {
  const resposta = await fetch(`/aulas/${pasta}/telas/telas.v1.json`, { cache: 'no-cache' })
  if (!resposta.ok) throw new Error(`as fotos não responderam (${resposta.status})`)
  return (await resposta.json()) as IndiceDeRetratos
}

/** As fotos de um artigo aparecem juntas e esperam pelo mesmo pedido; o que falhou não fica guardado. */
function indiceDaPasta(pasta: string): Promise<IndiceDeRetratos> {
  const guardado = indices.get(pasta)
  if (guardado) return guardado
  const pedido = buscarIndice(pasta)
  indices.set(pasta, pedido)
  pedido.catch(() => indices.delete(pasta))
  return pedido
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
