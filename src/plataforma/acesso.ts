import type { RegraDaColecao, TabelaDeAcesso } from '@nuvem/comum/acesso'
import { type Ator, cuidaDaPlataforma } from '@/sessao/permissoes/ator'

const soOServidorGrava: RegraDaColecao<Ator> = { le: cuidaDaPlataforma, escreve: () => false }

export const acesso: TabelaDeAcesso<Ator> = {
  '/fiscal_global_publicacoes': { ...soOServidorGrava, indices: [['em'], ['atualizacoes.situacao']] },
  '/fiscal_global_execucoes': { ...soOServidorGrava, indices: [['criadaEm']] },
  '/fiscal_global_extracoes': { ...soOServidorGrava, indices: [['situacao', 'lidaEm']] },
  '/fiscal_global_fontes': soOServidorGrava,
  '/fiscal_global_definicoes': soOServidorGrava,
}
