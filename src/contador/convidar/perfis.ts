/*
 * Holds the wording that explains the two profiles to people. These lists grant nothing by
 * themselves, though convidarContador takes nome for the letter and the trail.
 */
import type { PerfilDoContador } from '@/sessao/permissoes/ator'

interface Perfil {
  nome: string
  resumo: string
  pode: string[]
  naoPode: string[]
}

const NUNCA = 'Abrir as telas do sistema, os cadastros e os arquivos'

/**
 * The Record type demands an entry for every PerfilDoContador, so a profile added there does not
 * compile until it is described here.
 */
export const PERFIS: Record<PerfilDoContador, Perfil> = {
  responsavel: {
    nome: 'Contador responsável',
    resumo: 'Responde pelos valores fiscais das empresas que atende.',
    pode: [
      'Tudo o que o assistente pode',
      'Publicar valores e desfazer publicações',
      'Aceitar divergências e fechar o mês',
    ],
    naoPode: ['Ver o salário de cada pessoa sem a sua liberação', NUNCA],
  },
  assistente: {
    nome: 'Assistente',
    resumo: 'Prepara o trabalho para o responsável publicar.',
    pode: ['Preparar rascunhos e responder pedidos', 'Marcar a agenda de obrigações', 'Consultar totais e exportar'],
    naoPode: ['Publicar, desfazer, aceitar divergências ou fechar o mês', NUNCA],
  },
}
