import type { Artigo } from '@/comunicacao/ajuda/tipos'

export const artigos: readonly Artigo[] = [
  {
    id: 'cartas-de-apresentacao',
    titulo: 'Cartas de apresentação: quem foi apresentado a cada posto',
    resumo: 'As cartas que apresentam uma pessoa ao posto do cliente, com o número e a situação de cada uma.',
    palavras: ['carta', 'apresentar ao cliente', 'cobertura'],
    telas: ['cartas-apresentacao'],
    tarefas: [
      {
        titulo: 'Achar e imprimir uma carta',
        passos: ['Busque pela pessoa, pelo número ou pelo posto.', 'Aperte "Imprimir": saem duas vias.'],
        fotos: [{ tela: 'geral:cartas-de-apresentacao', passo: 2 }],
        dica: 'Uma carta nova se faz na ficha do colaborador, na parte "Documentos".',
      },
    ],
  },
]
