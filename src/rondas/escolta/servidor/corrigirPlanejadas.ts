import type { Banco, Transacao } from '@nuvem/servidor/banco'
import type { Escolta } from '../tipos'
import { caminhoDaEscolta } from './abrirEscolta'

type Correcao = Partial<Escolta> | null

/** O que um cadastro corrige passa às missões por sair que falam dele; depois da saída, a missão fica como saiu. */
export async function corrigirPlanejadas(
  banco: Banco,
  ambiente: string,
  falaDele: (missao: Escolta) => boolean | undefined,
  corrigir: (missao: Escolta, t: Transacao) => Correcao | Promise<Correcao>,
): Promise<void> {
  const planejadas = await banco.buscar<Escolta>(`orgs/${ambiente}/escoltas`, {
    filtros: [['status', '==', 'planejada']],
  })
  for (const { id } of planejadas.filter(falaDele))
    await banco.transacao(async t => {
      const missao = await t.ler<Escolta>(caminhoDaEscolta(ambiente, id))
      const correcao = missao?.status === 'planejada' && (await corrigir(missao, t))
      if (correcao) t.atualizar(caminhoDaEscolta(ambiente, id), correcao)
    })
}
