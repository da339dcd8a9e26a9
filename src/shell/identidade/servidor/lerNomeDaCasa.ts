import type { Banco } from '@nuvem/servidor/banco'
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
