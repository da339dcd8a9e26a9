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
  {
    id: 'eventos-ao-vivo',
    titulo: 'Eventos ao vivo: a noite de agora e as que passaram',
    resumo: 'Quem está na casa, o que pede atenção, e quanto as noites deixaram.',
    palavras: ['quem está na casa', 'resultado dos eventos', 'ranking das casas', 'painel da noite'],
    telas: ['eventos-aovivo'],
    tarefas: [
      {
        titulo: 'Acompanhar uma noite',
        passos: [
          'Abra "Agora". Cada evento em operação mostra as entradas e as saídas por hora.',
          'Quem ficou sem check-out depois do fim aparece pelo nome: registre ou justifique a saída em "Eventos".',
        ],
      },
      {
        titulo: 'Comparar as casas e as funções',
        passos: ['Abra "No período" e escolha os dias.', 'Veja "Lucro por casa" e "Lucro por função".'],
        dica: 'Só quem pode ver os valores dos eventos vê dinheiro aqui.',
      },
    ],
  },
]
