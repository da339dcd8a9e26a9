import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { tabelaDeAcesso } from '@/acesso'
import { COLECOES, nomeDoTipo } from '@/sessao/permissoes/colecoes'

const ehListaDoAmbiente = (nome: string) => !/[/*]/.test(nome) && nome !== 'logs' && !tabelaDeAcesso[nome]?.copiaDe

type Campo = 'empresaId' | 'clienteId'

/**
 * As que crescem todo dia e não têm o campo: dizem de quem são pela pessoa, pela ficha ou pelo destino, e procurá-lo nelas
 * leria cada registro para nada.
 */
const SEM_O_CAMPO: Record<Campo, readonly string[]> = {
  empresaId: ['pontos', 'equipe_rastro', 'almox_movimentos', 'funcionarios_historico'],
  clienteId: ['equipe_rastro', 'almox_movimentos', 'funcionarios_historico'],
}

const colecoes = [...new Set([...Object.keys(COLECOES), ...Object.keys(tabelaDeAcesso)])].filter(ehListaDoAmbiente)

/** O que há em todas as salas com este valor no campo: "colaborador (12), posto (3)", ou "" quando nada. */
export async function registrosLigados({ ator, banco }: Contexto, campo: Campo, valor: string): Promise<string> {
  const achados: string[] = []
  let semNome = 0
  for (const colecao of colecoes.filter(nome => !SEM_O_CAMPO[campo].includes(nome))) {
    const n = await banco.contar(caminhoDaColecao(ator.orgId, colecao), { filtros: [[campo, '==', valor]] })
    const tipo = nomeDoTipo(colecao)
    if (tipo === colecao) semNome += n
    else if (n) achados.push(`${tipo} (${n})`)
  }
  if (semNome) achados.push(`outros registros (${semNome})`)
  return achados.join(', ')
}

/** O mesmo de dentro da transação que apaga o dono, só onde há índice: o que entre enquanto isso a faz recomeçar. */
export async function temRegistroLigado(t: Transacao, orgId: string, campo: Campo, valor: string): Promise<boolean> {
  const comIndice = colecoes.filter(nome => tabelaDeAcesso[nome]?.indices?.some(([primeiro]) => primeiro === campo))
  const achados = await Promise.all(
    comIndice.map(nome => t.buscar(caminhoDaColecao(orgId, nome), { filtros: [[campo, '==', valor]], limite: 1 })),
  )
  return achados.some(({ length }) => length)
}
