import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { CamposDe } from '@nuvem/comum/colecoes'
import type { Banco } from '@nuvem/servidor/banco'
import type { Mes } from '@/data/calendario/dias'
import { type CabecalhoDaFolha, FOLHA_COM_LINHAS } from '../../folhaFechada'

/** Coleção `meses_pagos_a_rever`: um por mês. */
export interface PedidoDeRevisao {
  em: string
  /** De quem falta refazer a conta: nulo, de todos; vazia, de ninguém. */
  quem: string[] | null
}

/** Com mais gente que isto, refaz-se a conta de todos. */
const PESSOAS_POR_PEDIDO = 50

export const caminhoDoPedido = (ambiente: string, mes: Mes): string =>
  `${caminhoDaColecao(ambiente, 'meses_pagos_a_rever')}/${mes}`

/** Pede que se refaça cada um destes meses que já se pagou: a conta de todos, ou só a destas pessoas. */
export async function pedirRevisao(
  banco: Banco,
  ambiente: string,
  meses: readonly Mes[],
  { em, pessoas }: { em: Date; pessoas?: readonly string[] },
): Promise<void> {
  if (!meses.length) return
  const fechadas = await banco.buscar<CabecalhoDaFolha>(caminhoDaColecao(ambiente, FOLHA_COM_LINHAS.colecao), {
    filtros: [['competencia', 'in', [...meses]]],
  })
  const pagos = new Set(fechadas.flatMap(({ competencia, reabertaEm }) => (reabertaEm ? [] : competencia)))
  for (const mes of pagos)
    await banco.transacao(async t => {
      const caminho = caminhoDoPedido(ambiente, mes)
      const { quem: faltam } = (await t.ler<PedidoDeRevisao>(caminho)) ?? { quem: [] }
      const quem = pessoas && faltam ? [...new Set([...faltam, ...pessoas])] : null
      t.mesclar(caminho, {
        em: em.toISOString(),
        quem: quem && quem.length <= PESSOAS_POR_PEDIDO ? quem : null,
      } satisfies CamposDe<'meses_pagos_a_rever'>)
    })
}
