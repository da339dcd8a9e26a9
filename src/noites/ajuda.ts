/*
 * Holds the help articles for three event screens: the finances, the live view and the check-in
 * devices. It is plain data with no logic: each article names its screens in 'telas', carries
 * search wording in 'palavras', and splits its advice into tasks whose steps are read in order.
 * Hints and questions are optional, so a reader of this list has to cope with their absence: the
 * live view article has no 'perguntas', and the task about recording what a house paid has no
 * 'dica'.
 */
import type { Artigo } from '@/comunicacao/ajuda/tipos'

/**
 * Button and block names appear in double quotes inside the steps and are copied by hand, so
 * renaming one on a screen means changing it here too. "Lucro por casa" and "Lucro por função",
 * for instance, are titles in AoVivoNoPeriodo, which draws them only for those who may see values;
 * the hint beside them says the same. The texts also state rules kept elsewhere, such as the door
 * opening four hours ahead or two nights paid in a single Pix, and nothing here follows those
 * rules if they change. Put everyday wording in 'palavras' when the title lacks it, as with
 * 'quiosque de eventos'.
 */
export const artigos: readonly Artigo[] = [
  {
    id: 'financeiro-dos-eventos',
    titulo: 'Financeiro dos Eventos: quanto cada noite deixa e cobra',
    resumo: 'A margem de cada casa, as diárias que se pagam e as faturas das noites.',
    palavras: [
      'fatura do evento',
      'cobrar a casa',
      'margem da noite',
      'pix da casa',
      'pagar diárias',
      'retorno do banco',
    ],
    telas: ['eventos-financeiro'],
    tarefas: [
      {
        titulo: 'Pagar as diárias do período',
        passos: [
          'Abra "Diárias a pagar". Cada linha diz o que falta para pagá-la.',
          'Marque as pessoas, ou aperte "Marcar as prontas", e escolha "Gerar o arquivo do banco".',
          'Confira a conta e o dia, aperte "Gerar o arquivo" e suba-o no internet banking.',
        ],
        dica: 'Quem trabalhou em duas noites recebe um Pix só.',
      },
      {
        titulo: 'Dar baixa com o retorno do banco',
        passos: [
          'Baixe o arquivo .RET no site do banco.',
          'Em "Remessas", aperte "Importar o retorno do banco". Quem o banco recusou volta sozinho para a fila.',
          'Para ver um a um, ou reparar um Pix, aperte "ver Pix a Pix".',
        ],
        dica: 'Importar, cancelar e liquidar são atos do Administrador.',
      },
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
  {
    id: 'aparelhos-de-check-in',
    titulo: 'Aparelhos de Check-in: o tablet de cada porta',
    resumo: 'Cria o tablet da porta de uma casa, mostra o ID e o código dele e diz se está no ar.',
    palavras: ['tablet da porta', 'quiosque de eventos', 'parear tablet', 'check-in facial'],
    telas: ['eventos-aparelhos'],
    tarefas: [
      {
        titulo: 'Pôr um tablet na porta',
        passos: [
          'Aperte "Novo aparelho", dê um nome, escolha a casa e aperte "Criar aparelho".',
          'No tablet, abra a página de pareamento e digite o "ID" e o "Código" que aparecem.',
          'Antes de a equipe chegar, confira aqui se ele está "Conectado" e com bateria.',
        ],
        dica: 'A porta abre sozinha quatro horas antes da chegada da equipe.',
      },
      {
        titulo: 'Tirar do ar um tablet perdido',
        passos: ['Abra o aparelho e aperte "Desativar".', 'Para voltar, aperte "Reativar" e pareie o tablet de novo.'],
      },
    ],
    perguntas: [
      {
        pergunta: 'A internet da casa caiu. A equipe ainda entra?',
        resposta:
          'Sim. O tablet guarda as entradas, as saídas e as substituições e as manda quando a rede voltar. Não o recarregue à toa, e não o desative antes disso.',
      },
      {
        pergunta: 'Quem pode autorizar alguém que não está na escala?',
        resposta:
          'Os prestadores marcados como autorizadores em "Prestadores", e quem tem acesso de administração ou de operação com o rosto cadastrado. Ninguém autoriza a própria entrada.',
      },
    ],
  },
]
