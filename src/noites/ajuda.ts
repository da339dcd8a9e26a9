import type { Artigo } from '@/comunicacao/ajuda/tipos'

export const artigos: readonly Artigo[] = [
  {
    id: 'financeiro-dos-eventos',
    titulo: 'Financeiro dos Eventos: quanto cada noite deixa e cobra',
    resumo: 'A margem de cada casa, o caixa que a operação pede e as faturas das noites.',
    palavras: ['fatura do evento', 'cobrar a casa', 'margem da noite', 'pix da casa'],
    telas: ['eventos-financeiro'],
    tarefas: [
      {
        titulo: 'Cobrar as noites de uma casa',
        passos: [
          'Abra "Faturas" e aperte "Emitir fatura".',
          'Escolha o "Contratante". As noites encerradas que ainda não foram cobradas vêm marcadas.',
          'Confira o total e aperte "Emitir a fatura".',
          'Nas ações da fatura, escolha "Mandar por e-mail".',
        ],
        dica: 'Quando a casa assina o termo da noite, a fatura dela sai sozinha.',
      },
      {
        titulo: 'Dar baixa no que a casa pagou',
        passos: ['Nas ações da fatura, escolha "Dar baixa".', 'Escreva o valor recebido: pode ser só uma parte.'],
      },
    ],
    perguntas: [
      {
        pergunta: 'A fatura saiu errada. E agora?',
        resposta:
          'Escolha "Cancelar" nas ações dela: as noites voltam para a fila. Corrija o evento e emita outra. O número da cancelada não se repete.',
      },
    ],
  },
]
