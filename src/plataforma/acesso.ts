/*
 * Declares who reads and writes the platform's collections, path by path, with two shared rules
 * spread into most entries and indexes added where they are listed.
 */
import type { RegraDaColecao, TabelaDeAcesso } from '@nuvem/comum/acesso'
import { type Ator, cuidaDaPlataforma } from '@/sessao/permissoes/ator'

/**
 * `escreve` refuses whoever asks, so a write to these collections never passes through this rule.
 */
const soOServidorGrava: RegraDaColecao<Ator> = { le: cuidaDaPlataforma, escreve: () => false }

/** Quem atende um cliente só vê a implantação dele. */
const daImplantacao: RegraDaColecao<Ator> = {
  le: ({ isSuperAdmin }) => isSuperAdmin,
  // `le` lets a super admin in, and this narrows the rows: no filter for whoever looks after the
  // platform, otherwise the documents whose `orgId` equals the caller's `soAtende`.
  linhas: quem => (cuidaDaPlataforma(quem) ? [] : [['orgId', '==', quem.soAtende]]),
  escreve: () => false,
  indices: [['orgId']],
}

export const acesso: TabelaDeAcesso<Ator> = {
  '/fiscal_global_publicacoes': { ...soOServidorGrava, indices: [['em'], ['atualizacoes.situacao']] },
  '/fiscal_global_execucoes': { ...soOServidorGrava, indices: [['criadaEm']] },
  '/fiscal_global_extracoes': { ...soOServidorGrava, indices: [['situacao', 'lidaEm']] },
  '/fiscal_global_fontes': soOServidorGrava,
  '/fiscal_global_definicoes': soOServidorGrava,
  '/plataforma_alertas': { ...soOServidorGrava, indices: [['ultimaEm']] },
  '/rotinas': soOServidorGrava,
  '/uso_dados_mes': { ...soOServidorGrava, indices: [['mes']] },
  '/uso_dados_projeto': { ...soOServidorGrava, indices: [['dia']] },
  '/uso_dados_config': { le: cuidaDaPlataforma, escreve: cuidaDaPlataforma },
  '/implantacoes': { ...daImplantacao, indices: [['orgId'], ['situacao']] },
  '/implantacoes_respostas': daImplantacao,
  '/implantacoes_links': daImplantacao,
  '/implantacoes_aplicacoes': daImplantacao,
}
