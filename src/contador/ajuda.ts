/*
 * Holds the help article about the Central Contábil as plain data: search words, the screen it
 * belongs to, and the steps for inviting a contador and approving a change.
 */
import type { Artigo } from '@/data/salas/artigo'

/**
 * The steps quote tab names, the word ATIVAR and the 7 days of the invitation as fixed text, so
 * they need changing along with the screens.
 */
export const artigos: readonly Artigo[] = [
  {
    id: 'central-contabil',
    titulo: 'Central Contábil: o trabalho do contador de fora',
    resumo: 'O contador cuida dos valores fiscais de cada empresa, sem entrar no resto do sistema.',
    palavras: ['contador', 'escritório contábil', 'valores fiscais'],
    telas: ['central-contador'],
    tarefas: [
      {
        titulo: 'Convidar o contador',
        passos: [
          'Da primeira vez, em "Ativação", digite ATIVAR e aperte "Ativar a Central".',
          'Em "Contadores e permissões", aperte "Convidar contador".',
          'Preencha o e-mail e escolha as empresas de que ele cuida.',
          'Confirme. O convite vai por e-mail e vale 7 dias.',
        ],
        fotos: [{ tela: 'geral:central-contabil', passo: 2 }],
      },
      {
        titulo: 'Aprovar o que o contador mudou',
        passos: [
          'Em "Pedidos e publicações", ache a que espera e aperte "Ver o que muda".',
          'Confira e aperte "Aprovar", ou "Recusar" com o motivo.',
        ],
      },
    ],
  },
]
