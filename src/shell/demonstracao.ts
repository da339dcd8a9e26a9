/*
 * Supplies the demonstration's identity and user groups as documents. Calling `gerar` builds four
 * of them: one in `config` and three in `grupos`.
 */
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import type { Grupo } from '@/sessao/tipos'
import { identidadePadrao } from './identidade/identidade'

/**
 * The defaults are spread first so that the fields below win. The id `layout` is the key under
 * which the identity type is declared in `Documentos`.
 */
const identidade = {
  ...identidadePadrao,
  id: 'layout',
  nomeExibicao: 'Grupo Atalaia',
  slogan: 'Vigilância, limpeza e portaria',
}

/** Não limitam ninguém: quem entra para conhecer vê tudo o que o papel permite. */
const grupos: readonly Grupo[] = [
  {
    id: 'grupo-operacoes',
    nome: 'Supervisão de campo',
    descricao: 'Postos, escalas e visitas',
    role: 'Operacional',
    permissoes: { acoes: { frotaReceber: true, escalaLiberarTrava: true } },
  },
  {
    id: 'grupo-dp',
    nome: 'Departamento Pessoal',
    descricao: 'Admissão, ponto e folha',
    role: 'RH',
    permissoes: {},
  },
  {
    id: 'grupo-postos',
    nome: 'Equipe dos postos',
    descricao: 'Só autoatendimento',
    role: 'Colaborador',
    permissoes: {},
  },
]

export const parte: ParteDaDemonstracao = {
  // The `demo` mark is added here to the groups, not to the identity.
  gerar: () => [documento('config', identidade), ...grupos.map(g => documento('grupos', { ...g, demo: true }))],
}
