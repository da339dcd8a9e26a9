import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { hoje } from '@/data/calendario/fuso'
import { AMBIENTE_DE_DEMONSTRACAO } from '@/data/demonstracao/quemEntra'
import { atorPode } from '@/sessao/permissoes/ator'
import { type FeedDeTarifas, FONTES_DAS_TARIFAS, type FonteDasTarifas } from '../transporte/feed/fontes'
import { baixarFeed, feedDeEnsaio } from './conectores/feedDeTarifas'

const UM_DIA_MS = 86_400_000

/** Em texto: os nomes das tarifas vêm de fora, e não servem de chave de um registro. */
type FeedGuardado = { buscadoEmMs: number; json: string }

/** O pacote é grande: quem chega enquanto ele baixa espera pelo mesmo. */
const baixando = new Map<FonteDasTarifas, Promise<FeedDeTarifas>>()

/** As tarifas que a cidade publica. São públicas, e a cópia de um dia serve a todos os ambientes. */
export default funcao({
  entrada: z.object({
    fonte: z.enum(Object.keys(FONTES_DAS_TARIFAS) as FonteDasTarifas[]),
    forcar: z.boolean().optional(),
  }),
  quem: quem => atorPode(quem, 'dpParametros'),
  async executar({ fonte, forcar }, { ator, ajustes, banco }): Promise<FeedDeTarifas> {
    if (ator.orgId === AMBIENTE_DE_DEMONSTRACAO) return feedDeEnsaio(fonte, hoje())
    const caminho = `feeds_de_tarifas/${fonte}`
    const guardado = forcar ? null : await banco.ler<FeedGuardado>(caminho)
    if (guardado && Date.now() - guardado.buscadoEmMs < UM_DIA_MS) return JSON.parse(guardado.json)
    const busca = baixando.get(fonte) ?? baixarFeed(ajustes, fonte).finally(() => baixando.delete(fonte))
    baixando.set(fonte, busca)
    const feed = await busca
    await banco.mesclar(caminho, { buscadoEmMs: Date.now(), json: JSON.stringify(feed) })
    return feed
  },
})
