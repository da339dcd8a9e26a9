import type { Banco } from '@nuvem/servidor/banco'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import type { Ambiente } from '@/sessao/tipos'
import { comPadroes, nomeDaCasa } from '../identidade'

/** O nome que um convite, uma carta ou uma mensagem diz de quem a manda. */
export async function lerNomeDaCasa(de: Pick<Banco, 'ler'>, ambiente: string): Promise<string> {
  const [layout, casa] = await Promise.all([
    de.ler(`orgs/${ambiente}/config/layout`),
    de.ler<Ambiente>(`orgs/${ambiente}`),
  ])
  return nomeDaCasa(comPadroes(layout), casa?.nome)
}

/**
 * O nome do registro, que só a plataforma muda: o que uma empresa escolhe para mostrar podia ser o de um banco, ou do governo. A do
 * dono do servidor nasce com um provisório, e diz o dela.
 */
export async function lerNomeRegistrado(
  { banco, ajustes }: Pick<Meios, 'banco' | 'ajustes'>,
  ambiente: string,
): Promise<string> {
  if (ambiente === ajustes.ambientePadrao) return lerNomeDaCasa(banco, ambiente)
  return (await banco.ler<Ambiente>(`orgs/${ambiente}`))?.nome || ambiente
}
