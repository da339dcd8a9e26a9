import type { TabelaDeAcesso } from '@nuvem/comum/acesso'
import { type Ator, leituraDe } from '@/sessao/permissoes/ator'
import type { RegrasDeConfig } from '@/sessao/permissoes/config'
import { leColecaoInteira } from '@/sessao/permissoes/dados'

export const config: RegrasDeConfig = { assinaturas: { le: quem => leColecaoInteira('assinaturas', quem) } }

export const acesso: TabelaDeAcesso<Ator> = {
  assinaturas: { ...leituraDe('assinaturas'), escreve: () => false, indices: [['origem.competencia']] },
}
