import { caminhoDaColecao } from '@nuvem/comum/caminhos'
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
