import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { temPapel } from '@/sessao/permissoes/ator'
import { EQUIPE } from '@/sessao/permissoes/conjuntos'
import type { Posicao } from '../../posicao'
import { abrirServicoDeVias, emPedacos } from './servicoDeVias'
import { contarUsoDasRotas } from './usoDasRotas'

/** Uma semana na rua; cada cem pontos são uma consulta paga. */
const MAIS_PONTOS = 5_000

export interface TrilhaEncaixada {
  origem: 'vias' | 'bruto'
  pontos: Posicao[]
  /** Por que ficou como o GPS mediu. */
  motivo?: string
}

/** Põe uma trilha de GPS em cima das ruas. O que o serviço recusar volta como veio, com o motivo. */
export default funcao({
  entrada: z.object({
    pontos: z.array(z.object({ lat: z.number().min(-90).max(90), lng: z.number().min(-180).max(180) })).min(2),
  }),
  quem: ator => temPapel(ator, ...EQUIPE, 'Cliente'),
  porPessoa: 300,
  gasta: ({ pontos }) => (pontos.length > MAIS_PONTOS ? 0 : emPedacos(pontos).length),
  async executar({ pontos }, { ator, ajustes, banco }): Promise<TrilhaEncaixada> {
    const bruto = (motivo: string): TrilhaEncaixada => ({ origem: 'bruto', pontos, motivo })
    const encaixar = abrirServicoDeVias(ajustes)
    if (!encaixar) return bruto('não configurado')
    if (pontos.length > MAIS_PONTOS) return bruto('trajeto longo demais')
    const pedacos = emPedacos(pontos)
    await contarUsoDasRotas(banco, ator.orgId, pedacos.length)
    try {
      const naVia = await encaixar(pedacos)
      return naVia.length > 1 ? { origem: 'vias', pontos: naVia } : bruto('nenhuma rua por perto')
    } catch (erro) {
      return bruto((erro as Error).message)
    }
  },
})
