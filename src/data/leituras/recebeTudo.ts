import { lerAtorAtual } from '@/sessao/atual'
import { type ColecaoConhecida, leColecaoInteira } from '@/sessao/permissoes/dados'
import { limitesDaPessoa } from '@/sessao/permissoes/limites'
import type { Leitura } from './estado'

/**
 * Se a quem está aqui chegam todos os registros da coleção: só então o que não veio não existe. No servidor ninguém entrou, e as
 * contas leem tudo.
 */
export function recebeTudo(colecao: ColecaoConhecida): boolean {
  const quem = lerAtorAtual()
  return !quem || (leColecaoInteira(colecao, quem) && !limitesDaPessoa(colecao, quem).length)
}

/**
 * O que se diz de um registro que não está entre os lidos: `seNaoVeio('postos', 'Posto removido')`. A quem só recebe uma parte
 * responde "Posto fora do seu acesso"; com a leitura, reticências enquanto ela não chega ou se falhou.
 */
export function seNaoVeio(
  colecao: ColecaoConhecida,
  removido: string,
  leitura?: Pick<Leitura, 'carregando' | 'erro' | 'porAtualizar'>,
): string {
  if (leitura && (leitura.carregando || leitura.erro || leitura.porAtualizar)) return '…'
  return recebeTudo(colecao)
    ? removido
    : removido.replace(/(removid|excluíd|apagad)[oa]( do cadastro)?/, 'fora do seu acesso')
}
