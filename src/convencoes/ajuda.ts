/*
 * Holds the help articles on unions and agreements and on the company's payroll codes, as data
 * with no logic. Each article names the screens it belongs to in `telas` and carries search words,
 * tasks with ordered steps and, where useful, photos, a tip or a list of symptoms with their
 * remedy.
 */
import type { Artigo } from '@/data/salas/artigo'

/**
 * Button, tab and column names are quoted inside plain strings, so renaming one on the screen
 * neither breaks the build nor updates the text here: search for the old label when changing it.
 * The steps are kept in the order in which the user performs them. `fotos`, `dica` and `problemas`
 * may be left out, as the second article shows by having neither a tip nor a list of problems. In
 * both articles the `id` is also the name of the screen.
 */
export const artigos: readonly Artigo[] = [
  {
    id: 'sindicatos',
    titulo: 'Sindicatos e Convenções: que regra vale para cada pessoa',
    resumo: 'As convenções em vigor, os pisos e os reajustes, e qual delas rege cada função em cada lugar.',
    palavras: ['CCT', 'dissídio', 'piso salarial', 'reajuste', 'acordo coletivo', 'data-base'],
    telas: ['sindicatos'],
    tarefas: [
      {
        titulo: 'Pôr uma convenção em uso',
        passos: [
          'Aperte "Importar da biblioteca" e escolha a convenção.',
          'Ela entra em rascunho: abra, confira os valores e marque as empresas que a seguem.',
          'Salve. Em "Pessoas" se vê quem passou a segui-la.',
        ],
        fotos: [{ tela: 'geral:sindicatos', passo: 1 }],
        dica: 'A que deixou de valer apaga-se a partir de um dia: fica no cadastro como "Apagada", os meses de antes contam-se por ela, e "Restaurar" a traz de volta.',
      },
      {
        titulo: 'Aplicar o reajuste do ano',
        passos: [
          'Em "Convenções", aperte "Prévia do reajuste".',
          'Confira o salário de hoje e o novo de cada pessoa, e marque as que entram.',
          'Aperte "Registrar o reajuste".',
        ],
        dica: 'Quem entrou depois do início recebe só o piso, desde a admissão, e com até 30 horas por semana a parte dele que cabe a essas horas. Se o sindicato corrigir o percentual, mude-o na versão e registre de novo: só falta a diferença. No fim aparece o que se lança à mão: o dos meses que a empresa pagou noutro sistema, o que faltou a quem teve outro aumento, ou mudou de piso, de posto, de empresa ou de convenção, no meio, e a quem saiu depois do início, ou antes mas com aviso prévio indenizado até depois dele.',
      },
    ],
    problemas: [
      {
        sintoma: 'Uma pessoa aparece "Sem convenção".',
        oQueFazer: 'Em "Funções", diga a "Categoria sindical" do cargo dela, e confira no posto o estado e a cidade.',
      },
    ],
  },
  {
    id: 'rubricas-da-empresa',
    titulo: 'Rubricas da empresa: os códigos do contracheque',
    resumo: 'Diz com que código e nome cada valor da folha aparece no contracheque.',
    palavras: ['verba', 'código da folha', 'natureza da rubrica'],
    telas: ['rubricas-da-empresa'],
    tarefas: [
      {
        titulo: 'Dar o seu código a um valor da folha',
        passos: [
          'Vá a "Verbas da folha" e ache o valor.',
          'Escolha a rubrica da sua empresa. Se o valor está em "Sem rubrica de vocês", aperte "Criar rubrica com código próprio".',
          'Aperte "Salvar as escolhas".',
        ],
        fotos: [{ tela: 'geral:rubricas-da-empresa', passo: 1 }],
      },
    ],
  },
]
