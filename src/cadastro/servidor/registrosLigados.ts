import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { tabelaDeAcesso } from '@/acesso'
import { nomeDoTipo } from '@/data/trilha/colecoes'
import { papeisQueLeem } from '@/sessao/permissoes/dados'

const ehListaDoAmbiente = (nome: string) => !/[/*]/.test(nome) && nome !== 'logs' && !tabelaDeAcesso[nome]?.copiaDe

const colecoes = [...new Set([...Object.keys(papeisQueLeem), ...Object.keys(tabelaDeAcesso)])].filter(ehListaDoAmbiente)

/** O que há em todas as salas com este valor no campo: "colaborador (12), posto (3)", ou "" quando nada. */
export async function registrosLigados({ ator, banco }: Contexto, campo: string, valor: string): Promise<string> {
  const achados: string[] = []
  for (const colecao of colecoes) {
    const n = await banco.contar(caminhoDaColecao(ator.orgId, colecao), { filtros: [[campo, '==', valor]] })
    if (n) achados.push(`${nomeDoTipo(colecao)} (${n})`)
  }
  return achados.join(', ')
}

/** O mesmo de dentro da transação que apaga o dono, só onde há índice: o que entre enquanto isso a faz recomeçar. */
export async function temRegistroLigado(t: Transacao, orgId: string, campo: string, valor: string): Promise<boolean> {
  const comIndice = colecoes.filter(nome => tabelaDeAcesso[nome]?.indices?.some(([primeiro]) => primeiro === campo))
  const achados = await Promise.all(
    comIndice.map(nome => t.buscar(caminhoDaColecao(orgId, nome), { filtros: [[campo, '==', valor]], limite: 1 })),
  )
  return achados.some(({ length }) => length)
}
