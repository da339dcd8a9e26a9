import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { Banco } from '@nuvem/servidor/banco'
import type { Mes } from '@/data/calendario/dias'
import { type CabecalhoDaFolha, FOLHA_COM_LINHAS } from '../../folhaFechada'

/** Pede que se refaça cada um destes meses que já se pagou. */
export async function pedirRevisao(banco: Banco, ambiente: string, meses: readonly Mes[], em: Date): Promise<void> {
  if (!meses.length) return
  const fechadas = await banco.buscar<CabecalhoDaFolha>(caminhoDaColecao(ambiente, FOLHA_COM_LINHAS.colecao), {
    filtros: [['competencia', 'in', [...meses]]],
  })
  const pagos = new Set(fechadas.flatMap(({ competencia, reabertaEm }) => (reabertaEm ? [] : competencia)))
  for (const mes of pagos)
    await banco.mesclar(`${caminhoDaColecao(ambiente, 'meses_pagos_a_rever')}/${mes}`, { em: em.toISOString() })
}
