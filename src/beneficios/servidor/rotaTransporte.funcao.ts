import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { AMBIENTE_DE_DEMONSTRACAO } from '@/data/demonstracao/quemEntra'
import { contarUsoDasRotas } from '@/data/mapa/vias/servidor/usoDasRotas'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import type { RotaDeTransporte } from '../transporte/rotaTransporte'
import { pedirRotas, rotasDeEnsaio } from './conectores/rotasDeTransporte'

/** As rotas de transporte público de casa ao posto. Não achar nenhuma é uma lista vazia, e não um erro. */
export default funcao({
  entrada: z.object({
    origem: z.string().trim().min(8).max(500),
    destinoLat: z.number().min(-90).max(90),
    destinoLng: z.number().min(-180).max(180),
    chegadaISO: z.iso.datetime(),
  }),
  // Quem traça uma rota manda para fora o endereço de alguém: só quem pode ler a ficha.
  quem: quem => leColecaoInteira('funcionarios', quem),
  async executar(pedido, { ator, ajustes, banco }): Promise<{ rotas: RotaDeTransporte[]; ensaio?: boolean }> {
    if (ator.orgId === AMBIENTE_DE_DEMONSTRACAO) return { rotas: rotasDeEnsaio(pedido), ensaio: true }
    const rotas = await pedirRotas(ajustes, pedido)
    await contarUsoDasRotas(banco, ator.orgId, 1)
    return { rotas }
  },
})
